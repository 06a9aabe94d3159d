#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace Engine {

// The patterns that the shader "World" paints without a texture. A vertex has its number in the alpha of
// Accent; the first colour is called paint here, the second one accent. Sources of art and the shader use the
// names.
enum class Look : std::uint8_t {
    Plain,
    Face,     // eyes, brows, cheeks and mouth on the front of a head; accent is the colour of the eyes
    Ground,   // a path of accent with a rim of paint where one can fall
    Stripes,  // slanted
    Arrows,   // that run forward
    Rings,    // around the middle
    Wet,      // shines
    Squares,
    Hoops,  // around the height
    Cloud,
    Boards,  // with joints
    Piles,   // boards that stand in the water, darker below
    Backdrop,
};

inline constexpr std::array<std::string_view, 13> LookNames = {
    "Plain",   "Face",  "Ground", "Stripes", "Arrows", "Rings",   "Wet",
    "Squares", "Hoops", "Cloud",  "Boards",  "Piles",  "Backdrop"};

}  // namespace Engine
