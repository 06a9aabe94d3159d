#include "framework/io/side/TextOutputStream.h"

#include <string_view>

#include "framework/core/base/Symbols.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/Utf16.h"
#include "framework/reflect/text/Parser.h"

namespace Varnis::IO {

namespace {

std::string TextOf(char16_t unit) {
    return FromUtf16({&unit, 1});
}

}  // namespace

TextOutputStream::TextOutputStream(Ref<TextWriter> output, Ref<const IExternalizableFactory> factory)
    : output_(std::move(output)) {
    SetFactory(std::move(factory));
}

std::string TextOutputStream::ToString() const {
    const TextWriter& writer = *output_;
    const auto* const text = dynamic_cast<const StringWriter*>(&writer);
    return text != nullptr ? text->ToString() : FullNameOf(typeid(writer));
}

void TextOutputStream::PutNext(const Value& src, char16_t separator) {
    output_->Write(src.ToString());
    output_->Write(TextOf(separator));
}

void TextOutputStream::Put(const Text& text) {
    const std::int64_t length = text.IsNull() ? -1 : static_cast<std::int64_t>(LengthUtf16(text));
    PutNext(length, SizeSeparator);
    if (length > 0) PutNext(text);
}

void TextOutputStream::PutUnicode(char16_t unit) {
    Put(TextOf(unit));
}

void TextOutputStream::PutDateTime(DateTime time) {
    Put(time.ToString(Parser::DateTimeFormat));
}

void TextOutputStream::PutBytes(const Ref<ByteArray>& bytes) {
    Put(bytes != nullptr ? Text(CUtils::BinToHex(bytes->AsSpan())) : nullptr);
}

void TextOutputStream::PutBytes(std::span<const std::uint8_t> bytes) {
    // These digits are upper-case, those of the other form lower-case. Readers accept both.
    Put(CUtils::BinToHex(bytes, 0, static_cast<std::int32_t>(bytes.size())));
}

void TextOutputStream::WriteStruct(std::span<const std::uint8_t>, const std::type_info&) {
    throw NotSupportedException();
}

void TextOutputStream::Disposing() {
    if (output_) output_->Dispose();
}

}  // namespace Varnis::IO
