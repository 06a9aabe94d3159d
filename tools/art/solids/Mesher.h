#pragma once

#include <limits>
#include <memory>

#include "tools/art/solids/Shape.h"

namespace Art {

// A box with round edges. It needs no grid, so it may be as large as the ground.
struct Slab {
    Vector3 Half;
    float Edge;
    Paint Coat;
    friend bool operator==(const Slab&, const Slab&) = default;
};

// The surface as triangles. Each vertex has the exact normal, the paint, how much light reaches it, and its
// two nearest bones. The mesh has one part and no bind poses.
//
// A skin gets a vertex in each cell of its grid that the surface crosses, which is then moved onto the
// surface. Where skins cross, their edges are drawn sharply. Triangles that are deep inside another skin are
// left out. `slack` is by how much triangles may miss the surface, to be fewer; with 0 all stay. `below` is
// what the shape sticks in without being made with it, like hair in a head. With more triangles than `limit`,
// the slack grows up to eight times.
//
// Any thread may call it; ForEachAtOnce makes many meshes in the shortest time.
std::shared_ptr<Engine::Mesh> MakeMesh(const Shape& shape, float slack = 0.0005f,
                                       const Shape* below = nullptr,
                                       std::size_t limit = std::numeric_limits<std::size_t>::max());
std::shared_ptr<Engine::Mesh> MakeMesh(const Slab& slab);

}  // namespace Art
