#pragma once

#include <cstddef>
#include <cstring>
#include <span>
#include <vector>

#include "platform/graphics/IDevice.h"

namespace Render {

// Collects the constants of the draw calls that are sent together, and keeps its memory for the next time.
// Sizes are in bytes.
class Constants {
public:
    void Clear() noexcept { size_ = 0; }

    // Moves the end to the next place where a block may begin, and returns it.
    std::uint32_t Align() {
        size_ = (size_ + Graphics::ConstantsStep - 1) / Graphics::ConstantsStep * Graphics::ConstantsStep;
        return size_;
    }
    std::uint32_t Size() const noexcept { return size_; }

    template <class T>
    void Add(const T& value) {
        AddBytes(std::as_bytes(std::span(&value, 1)));
    }
    template <class T>
    Graphics::Block AddBlock(const T& values) {
        const std::uint32_t start = Align();
        if constexpr (requires { values.data(); }) {
            AddBytes(std::as_bytes(std::span(values)));
        } else {
            Add(values);
        }
        return {start, Graphics::BlockLimit};
    }

    // All constants, with room at the end: each block is announced to the device with the largest size, which
    // must lie within the constants.
    std::span<const std::byte> Bytes() {
        Grow(Graphics::BlockLimit);
        return {bytes_.data(), size_ + Graphics::BlockLimit};
    }

private:
    void AddBytes(std::span<const std::byte> bytes) {
        Grow(bytes.size());
        std::memcpy(&bytes_[size_], bytes.data(), bytes.size());
        size_ += static_cast<std::uint32_t>(bytes.size());
    }
    void Grow(std::size_t more) {
        if (size_ + more > bytes_.size()) bytes_.resize((size_ + more) * 2);
    }

    std::vector<std::byte> bytes_;
    std::uint32_t size_ = 0;
};

}  // namespace Render
