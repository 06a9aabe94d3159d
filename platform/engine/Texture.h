#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "platform/engine/assets/Asset.h"

namespace Engine {

// A picture as it came: its size in pixels and the bytes of its file.
class Texture final : public Asset {
public:
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> file;

    // Null when the bytes are neither a PNG nor a JPEG file.
    static std::shared_ptr<const Texture> Read(std::span<const std::uint8_t> file);
};

}  // namespace Engine
