#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOUtil.h"
#include "framework/io/stream/StreamBased.h"

namespace Varnis::IO {

// Reads what an OutputStream has written.
class InputStream : public StreamBased<IInputStream> {
public:
    InputStream() = default;
    explicit InputStream(Ref<Stream> stream, Ref<const IExternalizableFactory> factory = nullptr);

    // Disposing the reader disposes the byte stream.
    void SetStream(Ref<Stream> stream);

    Decimal GetDEC() override;
    char16_t GetUnicode() override { return GetU16(); }
    Text GetUTF() override;
    Ref<ByteArray> GetBytes() override;
    void GetRawBytes(std::span<std::uint8_t> bytes) override { IOUtil::ReadToEnd(*GetStream(), bytes); }
    std::vector<std::uint8_t> GetRawBytes(std::int32_t count) override {
        return IOUtil::ReadExpect(*GetStream(), count);
    }

protected:
    bool ReadBool() override { return ReadNumber<std::uint8_t>() != 0; }
    std::uint8_t ReadU8() override { return ReadNumber<std::uint8_t>(); }
    std::int8_t ReadS8() override { return ReadNumber<std::int8_t>(); }
    std::uint16_t ReadU16() override { return ReadNumber<std::uint16_t>(); }
    std::int16_t ReadS16() override { return ReadNumber<std::int16_t>(); }
    std::uint32_t ReadU32() override { return ReadNumber<std::uint32_t>(); }
    std::int32_t ReadS32() override { return ReadNumber<std::int32_t>(); }
    std::uint64_t ReadU64() override { return ReadNumber<std::uint64_t>(); }
    std::int64_t ReadS64() override { return ReadNumber<std::int64_t>(); }
    float ReadF32() override { return ReadNumber<float>(); }
    double ReadF64() override { return ReadNumber<double>(); }
    std::int32_t ReadVS32() override { return ReadV<std::int32_t>(); }
    std::uint32_t ReadVU32() override { return ReadV<std::uint32_t>(); }
    std::int64_t ReadVS64() override { return ReadV<std::int64_t>(); }
    std::uint64_t ReadVU64() override { return ReadV<std::uint64_t>(); }
    void ReadStruct(std::span<std::uint8_t> block) override;

private:
    template <class T>
    T ReadNumber() {
        std::array<std::uint8_t, sizeof(T)> bytes;
        GetRawBytes(bytes);
        return LoadNumber<T>(bytes.data());
    }
    template <class T>
    T ReadV() {
        if (!USE_VLQ()) return ReadNumber<T>();
        return VLQEdian::FromCode<T>(VLQEdian::ReadCode([this] { return GetU8(); }));
    }
};

}  // namespace Varnis::IO
