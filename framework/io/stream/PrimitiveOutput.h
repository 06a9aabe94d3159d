#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <typeinfo>

#include "framework/core/base/Text.h"
#include "framework/core/types/Decimal.h"
#include "framework/io/stream/ByteArray.h"
#include "framework/io/stream/IOStream.h"
#include "framework/io/stream/NumberBytes.h"
#include "framework/io/stream/StructLayout.h"
#include "framework/io/stream/VLQEdian.h"

namespace Varnis::IO {

// Writes values one after the other. A reader must ask for the same types in the same order. OutputStream
// tells the bytes of each type; other classes write other formats.
//
// A value that cannot be written raises an exception; the bytes of earlier values stay.
class PrimitiveOutput : public IOStream {
public:
    void PutBool(bool value) {
        if (!Store<std::uint8_t>(value)) WriteBool(value);
    }
    void PutU8(std::uint8_t value) {
        if (!Store(value)) WriteU8(value);
    }
    void PutS8(std::int8_t value) {
        if (!Store(value)) WriteS8(value);
    }
    void PutU16(std::uint16_t value) {
        if (!Store(value)) WriteU16(value);
    }
    void PutS16(std::int16_t value) {
        if (!Store(value)) WriteS16(value);
    }
    void PutU32(std::uint32_t value) {
        if (!Store(value)) WriteU32(value);
    }
    void PutS32(std::int32_t value) {
        if (!Store(value)) WriteS32(value);
    }
    void PutU64(std::uint64_t value) {
        if (!Store(value)) WriteU64(value);
    }
    void PutS64(std::int64_t value) {
        if (!Store(value)) WriteS64(value);
    }
    void PutF32(float value) {
        if (!Store(value)) WriteF32(value);
    }
    void PutF64(double value) {
        if (!Store(value)) WriteF64(value);
    }

    // Integers that may take fewer bytes, see USE_VLQ.
    void PutVS32(std::int32_t value) {
        if (!StoreV(value)) WriteVS32(value);
    }
    void PutVU32(std::uint32_t value) {
        if (!StoreV(value)) WriteVU32(value);
    }
    void PutVS64(std::int64_t value) {
        if (!StoreV(value)) WriteVS64(value);
    }
    void PutVU64(std::uint64_t value) {
        if (!StoreV(value)) WriteVU64(value);
    }

    virtual void PutDEC(const Decimal& value) = 0;
    // One UTF-16 unit.
    virtual void PutUnicode(char16_t unit) = 0;
    virtual void PutUTF(const Text& text) = 0;
    // The same for a text that is not null, without a copy of it.
    virtual void PutUTFView(std::string_view text) { PutUTF(text); }

    // A block of at most BYTES_LIMIT bytes with its length.
    virtual void PutBytes(const Ref<ByteArray>& bytes) = 0;
    virtual void PutBytes(std::span<const std::uint8_t> bytes) = 0;
    // The bytes without their length.
    virtual void PutRawBytes(std::span<const std::uint8_t> bytes) = 0;

    // A structure of fixed layout, see StructLayout.
    template <class T>
    void PutStruct(T value) {
        std::array<std::uint8_t, sizeof(T)> block;
        StructLayout<true> layout(block);
        layout.Body(value);
        WriteStruct(layout.Passed(), typeid(T));
    }

protected:
    // Called for every value that does not fit into the window (see IOStream::UseMemory).
    virtual void WriteBool(bool value) = 0;
    virtual void WriteU8(std::uint8_t value) = 0;
    virtual void WriteS8(std::int8_t value) = 0;
    virtual void WriteU16(std::uint16_t value) = 0;
    virtual void WriteS16(std::int16_t value) = 0;
    virtual void WriteU32(std::uint32_t value) = 0;
    virtual void WriteS32(std::int32_t value) = 0;
    virtual void WriteU64(std::uint64_t value) = 0;
    virtual void WriteS64(std::int64_t value) = 0;
    virtual void WriteF32(float value) = 0;
    virtual void WriteF64(double value) = 0;
    virtual void WriteVS32(std::int32_t value) = 0;
    virtual void WriteVU32(std::uint32_t value) = 0;
    virtual void WriteVS64(std::int64_t value) = 0;
    virtual void WriteVU64(std::uint64_t value) = 0;
    virtual void WriteStruct(std::span<const std::uint8_t> layout, const std::type_info& type) = 0;

private:
    template <class T>
    bool Store(T value) {
        std::uint8_t* place = Window().Write(sizeof(T));
        if (place != nullptr) StoreNumber(place, value);
        return place != nullptr;
    }

    template <class T>
    bool StoreV(T value) {
        if (!USE_VLQ()) return Store(value);
        const std::uint64_t code = VLQEdian::ToCode(value);
        return code < 0x80 ? Store(static_cast<std::uint8_t>(code)) : StoreCode(code);
    }
    bool StoreCode(std::uint64_t code);
};

}  // namespace Varnis::IO
