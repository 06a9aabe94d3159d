#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <type_traits>

#include "framework/core/base/Exceptions.h"
#include "framework/io/stream/NumberBytes.h"

namespace Varnis::IO {

// The archive for structures of fixed layout (vectors, sizes, bit sets), which travel as one block: their
// numbers in declaration order, without gaps. A type takes part by naming its fields:
//
//     template <class Archive>
//     void io(Archive& archive) {
//         archive.F32(X);
//         archive.F32(Y);
//     }
//
// Single numbers need no io function. A layout is never larger than its structure, so a block of sizeof(T)
// bytes holds it.
template <bool Writes>
class StructLayout {
public:
    static constexpr bool IsWriting = Writes;
    using Block = std::span<std::conditional_t<Writes, std::uint8_t, const std::uint8_t>>;

    explicit StructLayout(Block block) : block_(block) {}

    void U8(std::uint8_t& value) { Number(value); }
    void S8(std::int8_t& value) { Number(value); }
    void U16(std::uint16_t& value) { Number(value); }
    void S16(std::int16_t& value) { Number(value); }
    void U32(std::uint32_t& value) { Number(value); }
    void S32(std::int32_t& value) { Number(value); }
    void U64(std::uint64_t& value) { Number(value); }
    void S64(std::int64_t& value) { Number(value); }
    void F32(float& value) { Number(value); }
    void F64(double& value) { Number(value); }

    // The whole structure, or one inside another.
    template <class T>
    void Body(T& value) {
        if constexpr (std::is_arithmetic_v<T>) {
            Number(value);
        } else {
            value.io(*this);
        }
    }

    // The bytes passed so far.
    Block Passed() const { return block_.first(size_); }

private:
    template <class T>
    void Number(T& value) {
        if (block_.size() - size_ < sizeof(T)) throw IndexOutOfRangeException();
        if constexpr (Writes) {
            StoreNumber(block_.data() + size_, value);
        } else {
            value = LoadNumber<T>(block_.data() + size_);
        }
        size_ += sizeof(T);
    }

    Block block_;
    std::size_t size_ = 0;
};

}  // namespace Varnis::IO
