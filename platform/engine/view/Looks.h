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
    // Eyes, brows, cheeks and mouth on the front of a head; accent is the colour of the eyes. The place of
    // the fourth bone tells how far eyes and mouth are open and the brows are up (a mouth below 0 is sad).
    // The two texture coordinates are what this head adds to that, and how much larger its eyes are.
    Face,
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
    Skin,  // plain; Mesh::Join gives it the colour of the face that it is joined with
    // Of slabs and balls, which tell their size in Renderer::Values.
    Eyes,    // on both sides; they look at whoever looks
    Panel,   // a frame of paint around a field of accent
    Target,  // the same with rings in the field
    Mud,     // with bubbles, in a frame of accent
    Hair,    // a parting, and locks that fall from the crown of a head, between strands of accent
};

inline constexpr std::array<std::string_view, 19> LookNames = {
    "Plain",  "Face",  "Ground",   "Stripes", "Arrows", "Rings", "Wet",    "Squares", "Hoops", "Cloud",
    "Boards", "Piles", "Backdrop", "Skin",    "Eyes",   "Panel", "Target", "Mud",     "Hair"};

}  // namespace Engine
