#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <typeinfo>
#include <utility>

#include "framework/core/stream/TextWriter.h"
#include "framework/io/side/TextBased.h"
#include "framework/io/stream/IOutputStream.h"

namespace Varnis::IO {

// Writes values as text, each with a separator behind it:
//
//   numbers, Bool     -5,  0.1,  True,
//   UTF, Unicode      the count of UTF-16 units and the characters as they are: 3,a,b,
//                     null is -1, and an empty text 0, without a second separator
//   Bytes, RawBytes   the text of their hexadecimal digits: 4,0aff,
//   DateTime          the text of Parser::DateTimeFormat: 19,20240131_235959_123,
//   Struct            NotSupportedException
class TextOutputStream : public TextBased<IOutputStream> {
public:
    explicit TextOutputStream(Ref<TextWriter> output, Ref<const IExternalizableFactory> factory = nullptr);

    // Disposing this stream disposes the writer.
    const Ref<TextWriter>& GetWriter() const noexcept { return output_; }
    void SetWriter(Ref<TextWriter> output) noexcept { output_ = std::move(output); }
    // The whole text if the writer is a StringWriter; otherwise only the name of the writer's class.
    std::string ToString() const;

    // Lines for people who look at the text. The reader skips them with ReadLine.
    void WriteLine() { output_->WriteLine(); }
    void WriteLine(const Value& txt) { output_->WriteLine(txt.ToString()); }

    // Writes the text of any value and the separator.
    void PutNext(const Value& src) { PutNext(src, Separator); }
    virtual void PutNext(const Value& src, char16_t separator);
    // Writes a text as UTF.
    virtual void Put(const Text& text);

    void PutUTF(const Text& text) override { Put(text); }
    void PutUnicode(char16_t unit) override;
    void PutDEC(const Decimal& value) override { PutNext(value); }
    void PutDateTime(DateTime time) override;
    void PutBytes(const Ref<ByteArray>& bytes) override;
    void PutBytes(std::span<const std::uint8_t> bytes) override;
    void PutRawBytes(std::span<const std::uint8_t> bytes) override { PutBytes(bytes); }

protected:
    void Disposing() override;

    void WriteBool(bool value) override { PutNext(value); }
    void WriteU8(std::uint8_t value) override { PutNext(value); }
    void WriteS8(std::int8_t value) override { PutNext(value); }
    void WriteU16(std::uint16_t value) override { PutNext(value); }
    void WriteS16(std::int16_t value) override { PutNext(value); }
    void WriteU32(std::uint32_t value) override { PutNext(value); }
    void WriteS32(std::int32_t value) override { PutNext(value); }
    void WriteU64(std::uint64_t value) override { PutNext(value); }
    void WriteS64(std::int64_t value) override { PutNext(value); }
    void WriteF32(float value) override { PutNext(value); }
    void WriteF64(double value) override { PutNext(value); }
    void WriteVS32(std::int32_t value) override { PutNext(value); }
    void WriteVU32(std::uint32_t value) override { PutNext(value); }
    void WriteVS64(std::int64_t value) override { PutNext(value); }
    void WriteVU64(std::uint64_t value) override { PutNext(value); }
    void WriteStruct(std::span<const std::uint8_t> layout, const std::type_info& type) override;

private:
    Ref<TextWriter> output_;
};

}  // namespace Varnis::IO
