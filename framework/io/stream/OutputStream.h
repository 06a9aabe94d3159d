#pragma once

#include <cstdint>
#include <span>

#include "framework/io/stream/IOutputStream.h"
#include "framework/io/stream/StreamBased.h"

namespace Varnis::IO {

// Writes values to a byte stream, all numbers little-endian:
//
//   Bool, U8, S8      1 byte
//   U16 … F64         2, 4 or 8 bytes
//   DEC               16 bytes: flags, high, low, middle word
//   VS32 … VU64       full width, or as VLQEdian writes them when USE_VLQ is on
//   UTF               S16 count of UTF-16 units, -1 for null; the units. At most 32766.
//   Bytes             S32 length, -1 for null; the bytes
//   Struct            S16 size; the layout
//
// Values go directly into the memory of a MemoryStream. Between two values the byte stream may also be used
// itself.
class OutputStream : public StreamBased<IOutputStream> {
public:
    OutputStream() = default;
    explicit OutputStream(Ref<Stream> stream, Ref<const IExternalizableFactory> factory = nullptr);

    // Disposing the writer disposes the byte stream.
    void SetStream(Ref<Stream> stream);

    void PutDEC(const Decimal& value) override;
    void PutUnicode(char16_t unit) override { PutU16(unit); }
    void PutUTF(const Text& text) override { text.IsNull() ? PutS16(-1) : PutUTFView(text); }
    void PutUTFView(std::string_view text) override;
    void PutBytes(const Ref<ByteArray>& bytes) override;
    void PutBytes(std::span<const std::uint8_t> bytes) override;
    void PutRawBytes(std::span<const std::uint8_t> bytes) override { GetStream()->Write(bytes); }

protected:
    void WriteBool(bool value) override { WriteNumber<std::uint8_t>(value); }
    void WriteU8(std::uint8_t value) override { WriteNumber(value); }
    void WriteS8(std::int8_t value) override { WriteNumber(value); }
    void WriteU16(std::uint16_t value) override { WriteNumber(value); }
    void WriteS16(std::int16_t value) override { WriteNumber(value); }
    void WriteU32(std::uint32_t value) override { WriteNumber(value); }
    void WriteS32(std::int32_t value) override { WriteNumber(value); }
    void WriteU64(std::uint64_t value) override { WriteNumber(value); }
    void WriteS64(std::int64_t value) override { WriteNumber(value); }
    void WriteF32(float value) override { WriteNumber(value); }
    void WriteF64(double value) override { WriteNumber(value); }
    void WriteVS32(std::int32_t value) override { WriteV(value); }
    void WriteVU32(std::uint32_t value) override { WriteV(value); }
    void WriteVS64(std::int64_t value) override { WriteV(value); }
    void WriteVU64(std::uint64_t value) override { WriteV(value); }
    void WriteStruct(std::span<const std::uint8_t> layout, const std::type_info& type) override;

private:
    template <class T>
    void WriteNumber(T value) {
        GetStream()->Write(NumberBytes(value));
    }
    template <class T>
    void WriteV(T value) {
        if (!USE_VLQ()) return WriteNumber(value);
        VLQEdian::PutVU64(*GetStream(), VLQEdian::ToCode(value));
    }
};

}  // namespace Varnis::IO
