/*
 * Wraps conversions of boxed values so that failures come back as false, and renders diagnostic
 * text for the call stack and for an object's fields. The shorter overloads forward to the fuller
 * ones, which clear their output before trying, so a caught Exception leaves it null. Nothing is
 * kept between calls.
 */
#include "framework/core/types/ValueUtils.h"

#include <algorithm>
#include <execinfo.h>
#include <vector>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Symbols.h"
#include "framework/core/types/Convert.h"
#include "framework/core/types/DescAttribute.h"
#include "framework/core/types/EnumText.h"
#include "framework/core/types/PropertyExt.h"
#include "framework/core/util/TextJoin.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::CUtils {

bool TryConvertTo(const Value& src, const TypeInfo& targetType, Value& target) {
    // Must come before the conversion: the return value is read from `target`, so an old value
    // left there would turn a caught error into success. `src` must therefore not be the same
    // Value as `target`.
    target = nullptr;
    try {
        target = Convert(src, targetType);
    } catch (const Exception& error) {
        ExceptionExt::PrintStackTrace(error);
    }
    return !target.IsNull();
}

bool TryConvertTo(const Value& src, const TypeInfo& targetType) {
    Value target;
    return TryConvertTo(src, targetType, target);
}

bool TryParseEnum(const TypeInfo& type, std::string_view value, Value& result) {
    return TryParseEnum(type, value, false, result);
}

bool TryParseEnum(const TypeInfo& type, std::string_view value, bool ignoreCase, Value& result) {
    result = nullptr;
    try {
        result = ParseEnum(type, value, ignoreCase);
    } catch (const Exception&) {
        return false;
    }
    // Success here means that nothing was thrown; unlike TryConvertTo, the result is not tested
    // for null.
    return true;
}

std::intptr_t ToIntPtr(const Value& obj) {
    return reinterpret_cast<std::intptr_t>(obj.Address());
}

BigInteger ToBigInteger(std::span<const std::uint8_t, 16> guid) {
    return BigInteger::FromBytes(guid);
}

std::string GetStackInfo() {
    // Limits the trace to 128 frames; in a deeper stack the outermost calls are missing.
    void* calls[128];
    const int count = backtrace(calls, static_cast<int>(std::size(calls)));
    std::string text;
    for (int number = 0; number < count; ++number) {
        const CodePlace place = PlaceOfCall(calls[number]);
        if (number > 0) text += '\n';
        text += std::to_string(number) + "\t" + place.File + ":" + place.Position;
    }
    return text;
}

std::string GetObjectFieldsInfo(const Value& object) {
    if (object.IsNull()) return {};
    struct Line {
        std::string name, value, desc;
    };
    // Lines are collected first because the column widths depend on the longest name and value
    // among the fields shown.
    std::vector<Line> lines;
    std::size_t nameWidth = 0;
    std::size_t valueWidth = 0;
    for (const FieldInfo* field : object.Type().FieldsByName()) {
        const Value value = field->Get(object.Address());
        if (value.IsNull() || field->Has(FieldFlags::Private)) continue;
        const auto desc = PropertyExt::GetAttribute<DescAttribute>(*field, true);
        lines.push_back({std::string(field->Name), value.ToString(), desc ? desc->Desc.Str() : ""});
        nameWidth = std::max(nameWidth, LengthUtf16(lines.back().name));
        valueWidth = std::max(valueWidth, LengthUtf16(lines.back().value));
    }
    // Rounds the width up to a multiple of 8: 9 gives (9 + 7) / 8 * 8 = 16, and 16 stays 16.
    const auto fill = [](const std::string& text, std::size_t width) {
        return FillPlaceHolder(text, static_cast<std::int32_t>((width + 7) / 8 * 8));
    };
    return ListToString(
        lines,
        [&](const Line& line) {
            return fill(line.name, nameWidth) + fill(line.value, valueWidth) + line.desc;
        },
        "\n");
}

}  // namespace Varnis::CUtils
