#include "framework/core/base/Symbols.h"

#include <charconv>
#include <cstdint>
#include <cstdlib>
#include <cxxabi.h>
#include <dlfcn.h>
#include <filesystem>
#include <iterator>
#include <link.h>
#include <system_error>

namespace Varnis {

namespace {

const std::string& ProgramFile() {
    static const auto& file = *new std::string([] {
        std::error_code error;
        return std::filesystem::read_symlink("/proc/self/exe", error).string();
    }());
    return file;
}

}  // namespace

std::string Demangle(const char* symbol) {
    int status = 0;
    char* readable = abi::__cxa_demangle(symbol, nullptr, nullptr, &status);
    std::string name = status == 0 ? readable : symbol;
    std::free(readable);
    return name;
}

std::string FullNameOf(const std::type_info& type) {
    std::string name = Demangle(type.name());
    for (std::size_t at = name.find("::"); at < name.find('<'); at = name.find("::"))
        name.replace(at, 2, ".");
    return name;
}

std::string ClassNameOf(const std::type_info& type) {
    const std::string name = Demangle(type.name());
    const std::size_t colon = name.rfind(':');
    return colon == std::string::npos ? name : name.substr(colon + 1);
}

CodePlace PlaceOfCode(const void* address) {
    Dl_info info{};
    void* found = nullptr;
    if (dladdr1(address, &info, &found, RTLD_DL_LINKMAP) == 0) return {};
    const auto& module = *static_cast<const link_map*>(found);
    // The system lists the program itself without a name.
    const bool isProgram = module.l_name[0] == '\0';
    char position[2 * sizeof address];
    const auto offset = reinterpret_cast<std::uintptr_t>(address) - module.l_addr;
    char* const end = std::to_chars(position, std::end(position), offset, 16).ptr;
    return {.File = isProgram ? ProgramFile() : module.l_name,
            .Position = "0x" + std::string(position, end),
            .Function = info.dli_sname != nullptr ? Demangle(info.dli_sname) : ""};
}

CodePlace PlaceOfCall(const void* returnAddress) {
    // A call returns to the next instruction, which may belong to the next line, even to the next function.
    return PlaceOfCode(static_cast<const char*>(returnAddress) - 1);
}

std::string TextOfCalls(std::span<void* const> returnAddresses) {
    std::string text;
    for (const void* const call : returnAddresses) {
        const CodePlace place = PlaceOfCall(call);
        if (!text.empty()) text += '\n';
        text += "   at " + (place.Function.empty() ? place.File + ":" + place.Position : place.Function);
    }
    return text;
}

}  // namespace Varnis
