#pragma once

#include <cstdint>
#include <string_view>

namespace Engine {

// Each object is on one of 32 layers. Cameras choose by layers what they show. Some layers have names.
namespace Layers {

inline constexpr int Count = 32;
inline constexpr int Default = 0;
inline constexpr int Interface = 12;
inline constexpr std::uint32_t All = 0xffffffff;
// All layers except Interface, whose objects are drawn by the windows that contain them.
inline constexpr std::uint32_t World = All & ~(std::uint32_t{1} << Interface);

// -1 when no layer has that name.
int Find(std::string_view name) noexcept;
// Empty for a layer without a name.
std::string_view NameOf(int layer) noexcept;

constexpr std::uint32_t MaskOf(int layer) noexcept {
    return layer >= 0 && layer < Count ? std::uint32_t{1} << layer : 0;
}
// The mask of all layers with these names; unknown names add nothing.
template <class... Names>
std::uint32_t MaskOf(std::string_view name, Names... others) noexcept {
    return (MaskOf(Find(name)) | ... | MaskOf(Find(others)));
}

}  // namespace Layers
}  // namespace Engine
