#pragma once

#include <concepts>
#include <string_view>

#include "framework/core/stream/TextWriter.h"
#include "framework/core/types/Value.h"

// Append any values as text, one after the other:
//
//     AppendLine(Append(Append(writer, x), ","), y);
namespace Varnis::IO::IOUtil {

template <class T>
TextWriter& Append(TextWriter& writer, const T& any) {
    if constexpr (std::convertible_to<const T&, std::string_view>) {
        writer.Write(any);
    } else {
        writer.Write(Value(any).ToString());
    }
    return writer;
}

inline TextWriter& AppendLine(TextWriter& writer) {
    writer.WriteLine();
    return writer;
}
template <class T>
TextWriter& AppendLine(TextWriter& writer, const T& any) {
    return AppendLine(Append(writer, any));
}

}  // namespace Varnis::IO::IOUtil
