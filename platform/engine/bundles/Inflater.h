#pragma once

#include <array>
#include <zlib.h>

#include "platform/engine/bundles/IByteSource.h"

namespace Engine {

// Unpacks a zlib stream. Read throws std::invalid_argument when the stream is broken.
class Inflater final : public IByteSource {
public:
    explicit Inflater(IByteSource& packed);
    ~Inflater() override { inflateEnd(&stream_); }
    Inflater(const Inflater&) = delete;
    Inflater& operator=(const Inflater&) = delete;

    std::size_t Read(std::span<std::byte> room) override;

private:
    IByteSource& packed_;
    z_stream stream_{};
    bool isAtEnd_ = false;
    std::array<std::byte, 64 * 1024> buffer_;
};

// Packs bytes into a zlib stream.
std::vector<std::byte> Deflate(std::span<const std::byte> bytes);

}  // namespace Engine
