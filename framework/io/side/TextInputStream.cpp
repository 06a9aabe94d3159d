#include "framework/io/side/TextInputStream.h"

#include <algorithm>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/NumberText.h"
#include "framework/reflect/text/Parser.h"

namespace Varnis::IO {

TextInputStream::TextInputStream(Ref<TextReader> input, Ref<const IExternalizableFactory> factory)
    : input_(std::move(input)) {
    SetFactory(std::move(factory));
}

std::string TextInputStream::GetNext(char16_t separator) {
    std::string text;
    if (!input_->TryReadTo(separator, text)) throw EOFException();
    return text;
}

Text TextInputStream::Get() {
    std::int32_t length = 0;
    if (!TryParseNumber(GetNext(SizeSeparator), length) || length < 0) return nullptr;
    if (length == 0) return "";
    std::string text = input_->Read(length);
    if (input_->Read() != Separator) throw Exception("Bat ending for : " + ToString());
    return text;
}

DateTime TextInputStream::GetDateTime() {
    DateTime time;
    if (!DateTime::TryParseExact(Get(), Parser::DateTimeFormat, time)) throw FormatException();
    return time;
}

Ref<ByteArray> TextInputStream::GetBytes() {
    const Text digits = Get();
    if (digits.IsNull()) return nullptr;
    return ArrayOf(CUtils::HexToBin(digits));
}

void TextInputStream::GetRawBytes(std::span<std::uint8_t> bytes) {
    std::ranges::copy(GetRawBytes(static_cast<std::int32_t>(bytes.size())), bytes.begin());
}

std::vector<std::uint8_t> TextInputStream::GetRawBytes(std::int32_t count) {
    std::vector<std::uint8_t> bytes = CUtils::HexToBin(Get());
    if (std::cmp_less(bytes.size(), count) || count < 0)
        throw ArgumentException("The block has fewer bytes than wanted.");
    bytes.resize(static_cast<std::size_t>(count));
    return bytes;
}

void TextInputStream::ReadStruct(std::span<std::uint8_t>) {
    throw NotSupportedException();
}

}  // namespace Varnis::IO
