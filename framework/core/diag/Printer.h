#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <string>
#include <string_view>

#include "framework/core/stream/TextWriter.h"
#include "framework/core/types/Value.h"

// Lines of diagnostic reports: titles and values below one another, names to the right of their column. A
// name that is longer than the column shifts its line; nothing is cut.
namespace Varnis::Printer {

// "     [Name : value]"
void PrintTitle(IO::TextWriter& output, std::string_view name, const Value& value, std::string_view prefix,
                std::int32_t namePlaceHolder);

// "      Name = value", and the suffix.
void PrintLine(IO::TextWriter& output, std::string_view name, const Value& value, std::string_view prefix,
               std::int32_t namePlaceHolder, std::string_view suffix);

// A line of `totalPlaceHolder` minus characters.
void PrintLineSeparator(IO::TextWriter& output, std::int32_t totalPlaceHolder);

// Writes one error of a chain in its own way.
using ErrorFormat = std::function<void(const std::exception& error, IO::TextWriter& output)>;

// The error and then each inner one, the nearest first: a line with type and message, and the stack. With
// `format`, that function writes each error in place of this.
void FullStackTrace(const std::exception& error, IO::TextWriter& output, const ErrorFormat& format = nullptr);
std::string FullStackTrace(const std::exception& error, const ErrorFormat& format = nullptr);

// The type's name as source code writes it; that of a nested type after its declaring type, "Outer.Inner".
std::string ToVisibleName(const TypeInfo& type);

}  // namespace Varnis::Printer
