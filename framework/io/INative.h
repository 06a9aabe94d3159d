#pragma once

#include <cstdint>
#include <span>

namespace Varnis::IO {

// Compression by a library of the platform. Each operation fills `dst`, and returns false if it could not.
class INative {
public:
    virtual ~INative() = default;

    virtual bool Decompressor(std::span<const std::uint8_t> src, std::span<std::uint8_t> dst) = 0;
    virtual bool Compress(std::span<const std::uint8_t> src, std::span<std::uint8_t> dst) = 0;
};

}  // namespace Varnis::IO
