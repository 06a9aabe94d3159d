#include "framework/core/diag/Printer.h"

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Symbols.h"
#include "framework/core/pool/StreamPools.h"
#include "framework/core/types/ReflectionExt.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextUtils.h"

namespace Varnis::Printer {

namespace {

constexpr std::int32_t kToTheRight = 1;

std::string Widened(std::string_view name, std::int32_t width) {
    return CUtils::FillPlaceHolder(name, width, ' ', kToTheRight);
}

}  // namespace

void PrintTitle(IO::TextWriter& output, std::string_view name, const Value& value, std::string_view prefix,
                std::int32_t namePlaceHolder) {
    const std::string column = Widened("[" + std::string(name), namePlaceHolder);
    output.WriteLine(Format("{0}{1} : {2}]", prefix, column, value));
}

void PrintLine(IO::TextWriter& output, std::string_view name, const Value& value, std::string_view prefix,
               std::int32_t namePlaceHolder, std::string_view suffix) {
    output.WriteLine(Format("{0}{1} = {2}{3}", prefix, Widened(name, namePlaceHolder), value, suffix));
}

void PrintLineSeparator(IO::TextWriter& output, std::int32_t totalPlaceHolder) {
    output.WriteLine(CUtils::SequenceChar('-', totalPlaceHolder));
}

void FullStackTrace(const std::exception& error, IO::TextWriter& output, const ErrorFormat& format) {
    for (const std::exception* one = &error; one != nullptr; one = ExceptionExt::InnerOf(*one)) {
        if (format) {
            format(*one, output);
        } else {
            output.WriteLine((one == &error ? "Exception : " : "InnerException : ") +
                             FullNameOf(typeid(*one)) + " : " + one->what() + ExceptionExt::StackTrim(*one));
        }
    }
}

std::string FullStackTrace(const std::exception& error, const ErrorFormat& format) {
    const auto output = StringBuilderObjectPool::AllocAutoRelease();
    FullStackTrace(error, *output, format);
    return output->ToString();
}

std::string ToVisibleName(const TypeInfo& type) {
    const std::string own = ReflectionExt::ToTypeDefineName(type);
    // "Namespace.Outer`1+" in front of the type's own name.
    std::string_view outer(type.FullName().data(), type.Name().data());
    if (!outer.ends_with('+')) return own;
    outer.remove_suffix(1);
    outer.remove_prefix(outer.find_last_of(".+") + 1);
    return std::string(outer.substr(0, outer.find('`'))) + "." + own;
}

}  // namespace Varnis::Printer
