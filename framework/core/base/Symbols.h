#pragma once

#include <span>
#include <string>
#include <typeinfo>

// What the running program knows of its own code, for call stacks and reports.
namespace Varnis {

// A name as compilers write it, in readable form: "Varnis::IO::Stream::Dispose()".
std::string Demangle(const char* symbol);

// The name of a C++ type as type descriptions write it, "Varnis.IOException". Arguments of a template keep
// their C++ form.
std::string FullNameOf(const std::type_info& type);
// The name of a C++ type without its namespace.
std::string ClassNameOf(const std::type_info& type);

struct CodePlace {
    std::string File;      // the program or library that holds the code, by its whole path
    std::string Position;  // the offset in File, like "0x1f40"; addr2line turns it into a source line
    std::string Function;  // empty when File has no name for the place
};

// Where the function or static object at this address lies.
CodePlace PlaceOfCode(const void* address);
// Where a call was made, by an address from backtrace.
CodePlace PlaceOfCall(const void* returnAddress);
// A line "   at FUNCTION" for each address.
std::string TextOfCalls(std::span<void* const> returnAddresses);

}  // namespace Varnis
