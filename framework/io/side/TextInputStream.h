#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/stream/TextReader.h"
#include "framework/core/types/Convert.h"
#include "framework/io/side/TextBased.h"
#include "framework/io/stream/IInputStream.h"

namespace Varnis::IO {

// Reads what a TextOutputStream has written. Raises EOFException if the text ends before a separator, and
// FormatException or OverflowException if a value is not of the wanted type.
class TextInputStream : public TextBased<IInputStream> {
public:
    explicit TextInputStream(Ref<TextReader> input, Ref<const IExternalizableFactory> factory = nullptr);

    // Disposing this stream releases the reader, but does not dispose it.
    const Ref<TextReader>& GetReader() const noexcept { return input_; }
    void SetReader(Ref<TextReader> input) noexcept { input_ = std::move(input); }
    // The reader's whole text.
    std::string ToString() const { return input_->ToString(); }

    Text ReadLine() { return input_->ReadLine(); }

    // Everything before the next separator.
    std::string GetNext() { return GetNext(Separator); }
    virtual std::string GetNext(char16_t separator);
    // Reads a text as PutUTF writes it. Null also if the length is no number.
    virtual Text Get();

    Text GetUTF() override { return Get(); }
    char16_t GetUnicode() override { return ConvertTo<char16_t>(Get().Str()); }
    Decimal GetDEC() override { return GetAs<Decimal>(); }
    DateTime GetDateTime() override;
    Ref<ByteArray> GetBytes() override;
    // The rest of a longer block is dropped; a shorter block raises ArgumentException.
    void GetRawBytes(std::span<std::uint8_t> bytes) override;
    std::vector<std::uint8_t> GetRawBytes(std::int32_t count) override;

protected:
    void Disposing() override { input_ = nullptr; }

    bool ReadBool() override { return GetAs<bool>(); }
    std::uint8_t ReadU8() override { return GetAs<std::uint8_t>(); }
    std::int8_t ReadS8() override { return GetAs<std::int8_t>(); }
    std::uint16_t ReadU16() override { return GetAs<std::uint16_t>(); }
    std::int16_t ReadS16() override { return GetAs<std::int16_t>(); }
    std::uint32_t ReadU32() override { return GetAs<std::uint32_t>(); }
    std::int32_t ReadS32() override { return GetAs<std::int32_t>(); }
    std::uint64_t ReadU64() override { return GetAs<std::uint64_t>(); }
    std::int64_t ReadS64() override { return GetAs<std::int64_t>(); }
    float ReadF32() override { return GetAs<float>(); }
    double ReadF64() override { return GetAs<double>(); }
    std::int32_t ReadVS32() override { return GetAs<std::int32_t>(); }
    std::uint32_t ReadVU32() override { return GetAs<std::uint32_t>(); }
    std::int64_t ReadVS64() override { return GetAs<std::int64_t>(); }
    std::uint64_t ReadVU64() override { return GetAs<std::uint64_t>(); }
    void ReadStruct(std::span<std::uint8_t> block) override;

private:
    template <class T>
    T GetAs() {
        return ConvertTo<T>(GetNext());
    }

    Ref<TextReader> input_;
};

}  // namespace Varnis::IO
