#pragma once

#include <cstdint>
#include <string_view>

namespace Engine {

// The number by which animators find states and parameters. Never 0, which stands for none.
constexpr std::int32_t NameHash(std::string_view name) noexcept {
    std::uint32_t hash = 2166136261u;
    for (const char character : name) hash = (hash ^ static_cast<std::uint8_t>(character)) * 16777619u;
    return hash != 0 ? static_cast<std::int32_t>(hash) : 1;
}

}  // namespace Engine
