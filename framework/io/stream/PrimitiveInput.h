#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/types/Decimal.h"
#include "framework/io/stream/ByteArray.h"
#include "framework/io/stream/IOStream.h"
#include "framework/io/stream/NumberBytes.h"
#include "framework/io/stream/StructLayout.h"
#include "framework/io/stream/VLQEdian.h"

namespace Varnis::IO {

// Reads what a PrimitiveOutput of the same kind has written. A stream that ends inside a value raises
// EOFException, and the bytes of that value are consumed.
class PrimitiveInput : public IOStream {
public:
    // Any byte but 0 is true.
    bool GetBool() {
        std::uint8_t value;
        return Load(value) ? value != 0 : ReadBool();
    }
    std::uint8_t GetU8() {
        std::uint8_t value;
        return Load(value) ? value : ReadU8();
    }
    std::int8_t GetS8() {
        std::int8_t value;
        return Load(value) ? value : ReadS8();
    }
    std::uint16_t GetU16() {
        std::uint16_t value;
        return Load(value) ? value : ReadU16();
    }
    std::int16_t GetS16() {
        std::int16_t value;
        return Load(value) ? value : ReadS16();
    }
    std::uint32_t GetU32() {
        std::uint32_t value;
        return Load(value) ? value : ReadU32();
    }
    std::int32_t GetS32() {
        std::int32_t value;
        return Load(value) ? value : ReadS32();
    }
    std::uint64_t GetU64() {
        std::uint64_t value;
        return Load(value) ? value : ReadU64();
    }
    std::int64_t GetS64() {
        std::int64_t value;
        return Load(value) ? value : ReadS64();
    }
    float GetF32() {
        float value;
        return Load(value) ? value : ReadF32();
    }
    double GetF64() {
        double value;
        return Load(value) ? value : ReadF64();
    }

    // Integers that may take fewer bytes, see USE_VLQ.
    std::int32_t GetVS32() {
        std::int32_t value;
        return LoadV(value) ? value : ReadVS32();
    }
    std::uint32_t GetVU32() {
        std::uint32_t value;
        return LoadV(value) ? value : ReadVU32();
    }
    std::int64_t GetVS64() {
        std::int64_t value;
        return LoadV(value) ? value : ReadVS64();
    }
    std::uint64_t GetVU64() {
        std::uint64_t value;
        return LoadV(value) ? value : ReadVU64();
    }

    virtual Decimal GetDEC() = 0;
    // One UTF-16 unit.
    virtual char16_t GetUnicode() = 0;
    virtual Text GetUTF() = 0;

    // A block of bytes with its length, which must not exceed BYTES_LIMIT. Null and empty stay different.
    virtual Ref<ByteArray> GetBytes() = 0;
    // Fills the whole range with the next bytes.
    virtual void GetRawBytes(std::span<std::uint8_t> bytes) = 0;
    // The next `count` bytes. The count may come from the data: memory grows with the bytes that arrive.
    virtual std::vector<std::uint8_t> GetRawBytes(std::int32_t count) = 0;

    // A structure of fixed layout, see StructLayout. If the data has a longer block, the rest is skipped; if
    // it has a shorter one, the missing fields are 0.
    template <class T>
    T GetStruct() {
        std::array<std::uint8_t, sizeof(T)> block{};
        ReadStruct(block);
        StructLayout<false> layout(block);
        T value{};
        layout.Body(value);
        return value;
    }

    // The full name of the type in the last head that was read. Only error texts show it.
    std::string_view LastResolvedHead() const noexcept { return lastResolvedHead_; }
    void SetLastResolvedHead(const TypeInfo& type) noexcept { lastResolvedHead_ = type.FullName(); }
    void SetLastResolvedHead(std::string nameFromData) noexcept {
        nameFromData_ = std::move(nameFromData);
        lastResolvedHead_ = nameFromData_;
    }

protected:
    // How many bytes are known to follow; 0 if the stream is not in memory.
    std::size_t BytesAtHand() const noexcept { return Window().Left(); }

    // Called for every value that is not completely inside the window (see IOStream::UseMemory).
    virtual bool ReadBool() = 0;
    virtual std::uint8_t ReadU8() = 0;
    virtual std::int8_t ReadS8() = 0;
    virtual std::uint16_t ReadU16() = 0;
    virtual std::int16_t ReadS16() = 0;
    virtual std::uint32_t ReadU32() = 0;
    virtual std::int32_t ReadS32() = 0;
    virtual std::uint64_t ReadU64() = 0;
    virtual std::int64_t ReadS64() = 0;
    virtual float ReadF32() = 0;
    virtual double ReadF64() = 0;
    virtual std::int32_t ReadVS32() = 0;
    virtual std::uint32_t ReadVU32() = 0;
    virtual std::int64_t ReadVS64() = 0;
    virtual std::uint64_t ReadVU64() = 0;
    // Copies the layout's bytes to the front of `block`. Bytes that have no room there are skipped.
    virtual void ReadStruct(std::span<std::uint8_t> block) = 0;

private:
    template <class T>
    bool Load(T& value) {
        const std::uint8_t* place = Window().Read(sizeof(T));
        if (place != nullptr) value = LoadNumber<T>(place);
        return place != nullptr;
    }

    template <class T>
    bool LoadV(T& value) {
        if (!USE_VLQ()) return Load(value);
        std::uint64_t code;
        if (!LoadCode(code)) return false;
        value = VLQEdian::FromCode<T>(code);
        return true;
    }
    // Most numbers take one byte, so this case is short.
    bool LoadCode(std::uint64_t& code) {
        const std::uint8_t* place = Window().Peek(1);
        if (place == nullptr || *place >= 0x80) return LoadLongCode(code);
        Window().Read(1);
        code = *place;
        return true;
    }
    bool LoadLongCode(std::uint64_t& code);

    std::string_view lastResolvedHead_;
    std::string nameFromData_;
};

}  // namespace Varnis::IO
