#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <type_traits>

#include "framework/core/base/Exceptions.h"
#include "framework/io/stream/NumberBytes.h"

namespace Varnis::IO {

// Structures of a fixed layout (vectors, sizes, bit sets) travel as one block: their numbers in declaration
// order, without gaps. A number is such a structure by itself. Any other type names its fields in a member,
// in which it may also call the io of a field:
//
//     template <class Archive>
//     void io(Archive& archive) {
//         archive.F32(X);
//         archive.F32(Y);
//     }
enum class LayoutAction : bool { Read, Write };

template <LayoutAction Action>
class StructLayout {
public:
    using Block =
        std::span<std::conditional_t<Action == LayoutAction::Read, const std::uint8_t, std::uint8_t>>;

    // No layout is larger than its structure, so a block of sizeof(T) bytes holds it.
    explicit StructLayout(Block block) : block_(block) {}

    template <class T>
    void Pass(T& value) {
        if constexpr (std::is_arithmetic_v<T>) {
            Number(value);
        } else {
            value.io(*this);
        }
    }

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

    // What has been passed so far.
    Block Passed() const { return block_.first(size_); }

private:
    template <class T>
    void Number(T& value) {
        if (block_.size() - size_ < sizeof(T)) throw IndexOutOfRangeException();
        if constexpr (Action == LayoutAction::Read) {
            value = LoadNumber<T>(block_.data() + size_);
        } else {
            StoreNumber(block_.data() + size_, value);
        }
        size_ += sizeof(T);
    }

    Block block_;
    std::size_t size_ = 0;
};

}  // namespace Varnis::IO
