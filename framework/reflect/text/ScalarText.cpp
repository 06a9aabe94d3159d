/*
 * Writes single values in their one text form and reads blocks of bytes, so that callers handle
 * only composite values themselves.
 */
#include "framework/reflect/text/ScalarText.h"

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/NumberText.h"
#include "framework/reflect/text/Parser.h"

namespace Varnis {

using ByteBlock = Array<std::uint8_t>;

bool TryWriteScalar(const Value& value, Text& text) {
    const TypeInfo& type = value.Type();
    switch (type.Kind()) {
        case TypeKind::Char:
            // As a number, not as a character: 'A' becomes "65".
            text = ToText(static_cast<std::uint16_t>(value.As<char16_t>()));
            return true;
        case TypeKind::DateTime:
            text = value.As<DateTime>().ToString(Parser::DateTimeFormat);
            return true;
        case TypeKind::TimeSpan:
            text = ToText(value.As<TimeSpan>().Ticks());
            return true;
        case TypeKind::Struct:
        case TypeKind::Class:
        case TypeKind::List:
        case TypeKind::Map:
            return false;
        case TypeKind::Array:
            // Other arrays are left to the caller, with `text` unchanged.
            if (!IsByteBlock(type)) return false;
            text = CUtils::BinToHex(value.As<Ref<ByteBlock>>()->AsSpan());
            return true;
        default:
            // Every kind not named above counts as a single value, so a new composite kind needs a
            // case of its own.
            text = value.ToString();
            return true;
    }
}

bool IsByteBlock(const TypeInfo& type) {
    return type == TypeOf<ByteBlock>();
}

Value ReadByteBlock(const Text& text) {
    // Checked first so that null stays distinct from an empty text, which goes on to HexToBin.
    if (text.IsNull()) return nullptr;
    return ArrayOf(CUtils::HexToBin(text));
}

}  // namespace Varnis
