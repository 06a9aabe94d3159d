#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace Engine {

// The patterns that the shader "World" paints without a texture. The alpha of a vertex's Accent has the
// number of its pattern. In the comments below, "paint" is the vertex's Colour and "accent" its Accent. Art
// files and the shader use these names.
enum class Look : std::uint8_t {
    Plain,
    // Eyes, brows, cheeks and mouth on the front of a head; accent is the colour of the eyes. The position of
    // the fourth bone tells how far eyes and mouth are open and the brows are raised (a mouth below 0 is
    // sad). The two texture coordinates, taken as four numbers, are what this head adds to these three
    // values, and how much larger its eyes are.
    Face,
    Ground,   // a path of accent, with a rim of paint where one can fall down
    Stripes,  // slanted stripes
    Arrows,   // arrows that move forward
    Rings,    // rings around the middle
    Wet,      // a shining surface
    Squares,
    Hoops,  // horizontal bands
    Cloud,
    Boards,  // boards with joints
    Piles,   // boards that stand in the water, darker below
    Backdrop,
    Skin,  // plain; Mesh::Join gives it the colour of the face in the same figure
    // The patterns from Eyes to Mud are for slabs and balls, which have their size in Renderer::Values.
    Eyes,    // eyes on both sides, which look at the camera
    Panel,   // a frame of paint around a field of accent
    Target,  // like Panel, with rings in the field
    Mud,     // mud with bubbles, in a frame of accent
    Hair,    // a parting, and locks that fall from the crown of a head, between strands of accent
};

inline constexpr std::array<std::string_view, 19> LookNames = {
    "Plain",  "Face",  "Ground",   "Stripes", "Arrows", "Rings", "Wet",    "Squares", "Hoops", "Cloud",
    "Boards", "Piles", "Backdrop", "Skin",    "Eyes",   "Panel", "Target", "Mud",     "Hair"};

}  // namespace Engine
