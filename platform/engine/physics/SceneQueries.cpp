/*
 * Answers questions about rays, boxes and points from a copy of the scene's triangles in world
 * coordinates. The constructor turns colliders and shown meshes into triangles, gives those of one
 * collider a common surface number, and sorts them into a tree of boxes. The queries walk this
 * tree through Search, which skips branches whose box the query misses, and differ in the two
 * functions they hand to it. What moves after the construction is not noticed, so a changed scene
 * needs a new object.
 */
#include "platform/engine/physics/SceneQueries.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <tuple>
#include <utility>

#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/MeshCollider.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Renderers.h"

namespace Engine {

namespace {

float Part(const Vector3& vector, int axis) {
    return axis == 0 ? vector.X : axis == 1 ? vector.Y : vector.Z;
}

BoundingBox Around(const std::array<Vector3, 3>& corners) {
    const auto& [a, b, c] = corners;
    return {std::min({a.X, b.X, c.X}), std::min({a.Y, b.Y, c.Y}), std::min({a.Z, b.Z, c.Z}),
            std::max({a.X, b.X, c.X}), std::max({a.Y, b.Y, c.Y}), std::max({a.Z, b.Z, c.Z})};
}
BoundingBox Around(const BoundingBox& a, const BoundingBox& b) {
    return {std::min(a.Min.X, b.Min.X), std::min(a.Min.Y, b.Min.Y), std::min(a.Min.Z, b.Min.Z),
            std::max(a.Max.X, b.Max.X), std::max(a.Max.Y, b.Max.Y), std::max(a.Max.Z, b.Max.Z)};
}

// The sides of a solid, as triangles: the surface of a cube, blown up to a ball and moved out by the solid's
// box. Without a radius, all corners fall into those of the box, and only the middle triangles of each side
// are left.
std::vector<std::array<Vector3, 3>> SidesOf(const Solid& solid) {
    // An odd number, so that no corner lies on the border between two halves of the box.
    constexpr int parts = 7;
    // Takes a point of the cube's grid to the surface of the solid. The signs of its direction
    // choose a corner of the box, and the direction times the radius leads on from there.
    const auto place = [&](int x, int y, int z) {
        const Vector3 out =
            Vector3::Normalize({static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)});
        Vector3 result = solid.Centre;
        for (std::size_t i = 0; i < 3; ++i) {
            const float part = Part(out, static_cast<int>(i));
            result = result + solid.Axes[i] * (std::copysign(solid.Half[i], part) + part * solid.Radius);
        }
        return result;
    };
    std::vector<std::array<Vector3, 3>> triangles;
    const auto add = [&](const Vector3& a, const Vector3& b, const Vector3& c) {
        // Without a radius, just the middle square of a side keeps four different corners, so a
        // box ends up with two triangles a side, twelve in all. The others have shrunk to lines or
        // points and are dropped here.
        if (a != b && b != c && c != a) triangles.push_back({a, b, c});
    };
    for (int axis = 0; axis < 3; ++axis) {
        for (const int side : {-parts, parts}) {
            const auto corner = [&](int u, int v) {
                // Turns the triangles of this side, so that they also face out.
                if (side < 0) std::swap(u, v);
                return axis == 0 ? place(side, u, v) : axis == 1 ? place(v, side, u) : place(u, v, side);
            };
            for (int u = -parts; u < parts; u += 2) {
                for (int v = -parts; v < parts; v += 2) {
                    add(corner(u, v), corner(u + 2, v), corner(u + 2, v + 2));
                    add(corner(u, v), corner(u + 2, v + 2), corner(u, v + 2));
                }
            }
        }
    }
    return triangles;
}

// A surface is closed when each edge is used as often in one direction as in the other.
template <class Triangles>
bool IsClosed(const Triangles& triangles) {
    // Corners are compared by their exact place, not by their index, so vertices that a mesh
    // repeats for the sake of its texture still join.
    const auto key = [](const Vector3& place) { return std::tuple(place.X, place.Y, place.Z); };
    using Key = decltype(key(Vector3()));
    std::map<std::pair<Key, Key>, int> edges;
    for (const auto& triangle : triangles) {
        for (std::size_t i = 0; i < 3; ++i) {
            const Key from = key(triangle.Corners[i]);
            const Key to = key(triangle.Corners[(i + 1) % 3]);
            // Both directions of an edge share one entry, with the smaller corner first. Two
            // neighbours that face the same way run along their edge in opposite directions, and 1
            // - 1 gives 0. An edge at a hole is left with 1 or -1.
            from < to ? ++edges[{from, to}] : --edges[{to, from}];
        }
    }
    return std::ranges::all_of(edges, [](const auto& edge) { return edge.second == 0; });
}

// Follows the stretch of the ray that lies between the two limits of each axis, in multiples of
// the direction. It starts at 0, so a box behind the start is missed. From 0 with a speed of 2,
// limits of 4 and 6 give the stretch from 2 to 3.
bool Meets(const Vector3& from, const Vector3& direction, const BoundingBox& box) {
    float begin = 0;
    float end = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < 3; ++axis) {
        const float start = Part(from, axis);
        const float low = Part(box.Min, axis);
        const float high = Part(box.Max, axis);
        const float speed = Part(direction, axis);
        // Dividing by 0 could give no number here. The ray stays at `start` on this axis, so it is
        // either always between the limits or never.
        if (speed == 0) {
            if (start < low || start > high) return false;
            continue;
        }
        const float a = (low - start) / speed;
        const float b = (high - start) / speed;
        begin = std::max(begin, std::min(a, b));
        end = std::min(end, std::max(a, b));
    }
    return begin <= end;
}

struct Crossing {
    float distance;  // in multiples of the direction
    float second;    // the weights of the second and the third corner
    float third;
    bool isFront;  // whether the ray comes from the front
};
// A ray that meets an edge hits the triangle, so that it cannot pass between two triangles.
std::optional<Crossing> Cross(const std::array<Vector3, 3>& corners, const Vector3& from,
                              const Vector3& direction) {
    constexpr float tolerance = 1e-5F;
    const Vector3 toSecond = corners[1] - corners[0];
    const Vector3 toThird = corners[2] - corners[0];
    const Vector3 across = Vector3::Cross(direction, toThird);
    // Zero if the ray runs along the plane of the triangle or the triangle has no area. Positive
    // if the ray comes from the side on which the corners run counterclockwise.
    const float volume = Vector3::Dot(toSecond, across);
    if (volume == 0) return {};
    const Vector3 start = from - corners[0];
    const float second = Vector3::Dot(start, across) / volume;
    const Vector3 other = Vector3::Cross(start, toSecond);
    const float third = Vector3::Dot(direction, other) / volume;
    const float distance = Vector3::Dot(toThird, other) / volume;
    // A value that is not a number fails these comparisons, and the negation then rejects it.
    if (!(second >= -tolerance && third >= -tolerance && second + third <= 1 + tolerance && distance >= 0))
        return {};
    return Crossing{distance, second, third, volume > 0};
}

// Whether a triangle and a box share more than a border. They do not if they are separate along one of these
// axes.
bool Overlap(const std::array<Vector3, 3>& corners, const Vector3& centre, const Vector3& half) {
    const std::array<Vector3, 3> places = {corners[0] - centre, corners[1] - centre, corners[2] - centre};
    const auto isApartAlong = [&](const Vector3& axis) {
        const float reach = std::abs(axis.X) * half.X + std::abs(axis.Y) * half.Y + std::abs(axis.Z) * half.Z;
        // The cross product of two parallel edges is zero and says nothing about a gap.
        if (reach == 0) return false;
        const std::array along = {Vector3::Dot(places[0], axis), Vector3::Dot(places[1], axis),
                                  Vector3::Dot(places[2], axis)};
        const auto [low, high] = std::ranges::minmax(along);
        // Touching counts as apart: with a half side of 1, a triangle that reaches from 1 to 2
        // along the axis does not overlap.
        return low >= reach || high <= -reach;
    };
    constexpr std::array sides = {Space::Right, Space::Up, Space::Forward};
    if (std::ranges::any_of(sides, isApartAlong)) return false;
    const std::array edges = {places[1] - places[0], places[2] - places[1], places[0] - places[2]};
    if (isApartAlong(Vector3::Cross(edges[0], edges[1]))) return false;
    // Flat sides alone do not show every gap. Two shapes can also pass each other edge to edge,
    // which takes an axis across both edges.
    for (const Vector3& edge : edges)
        for (const Vector3& side : sides)
            if (isApartAlong(Vector3::Cross(edge, side))) return false;
    return true;
}

// Cuts a flat shape at a limit on one axis: keeps the part below it if `sign` is 1, and the part above it if
// -1.
void Cut(std::vector<Vector3>& shape, int axis, float limit, float sign) {
    std::vector<Vector3> left;
    for (std::size_t i = 0; i < shape.size(); ++i) {
        const Vector3& a = shape[i];
        const Vector3& b = shape[(i + 1) % shape.size()];
        const float outA = (Part(a, axis) - limit) * sign;
        const float outB = (Part(b, axis) - limit) * sign;
        if (outA <= 0) left.push_back(a);
        // Adds the point where the edge meets the limit. With outA -1 and outB 3 it lies at -1 /
        // -4 = a quarter of the way from a to b. A corner exactly on the limit is kept above and
        // must not be added again, hence the strict comparisons.
        if ((outA < 0 && outB > 0) || (outA > 0 && outB < 0))
            left.push_back(a + (b - a) * (outA / (outA - outB)));
    }
    shape = std::move(left);
}

}  // namespace

// Takes what is switched on and lies in one of the wanted layers. Triggers are left out, since
// they do not stop anything.
SceneQueries::SceneQueries(Scenes& scenes, std::uint32_t layers) {
    const auto isWanted = [layers](const Component& component) {
        return component.IsOn() && (Layers::MaskOf(component.Object().Layer()) & layers) != 0;
    };
    for (Component* const component : scenes.FindComponents<Collider>()) {
        const auto& collider = static_cast<const Collider&>(*component);
        if (!isWanted(collider) || collider.IsTrigger) continue;
        std::vector<Triangle> triangles;
        // Colliders have no texture, so their places in it stay empty. Add replaces the 0 by the
        // number of the surface.
        for (const auto& corners : SidesOf(collider.Solid())) triangles.push_back({corners, {}, 0});
        Add(collider.Object(), std::move(triangles));
    }
    for (Component* const component : scenes.FindComponents<MeshCollider>()) {
        GameObject& object = component->Object();
        const Handle<MeshRenderer> renderer = object.GetComponent<MeshRenderer>();
        // The mesh comes from the renderer on the same object; without one, or without a mesh,
        // there is nothing to hit.
        if (!isWanted(*component) || !renderer || renderer->Mesh == nullptr) continue;
        const Mesh& mesh = *renderer->Mesh;
        const Matrix& place = object.Transform().ToWorld();
        // Three indices make a triangle; one or two left over at the end are ignored.
        std::vector<Triangle> triangles(mesh.Triangles.size() / 3);
        for (std::size_t i = 0; i < triangles.size() * 3; ++i) {
            const Vertex& vertex = mesh.Vertices[mesh.Triangles[i]];
            triangles[i / 3].Corners[i % 3] = Vector3::Transform(vertex.Place, place);
            triangles[i / 3].Texture[i % 3] = vertex.Texture;
        }
        Add(object, std::move(triangles));
    }
    // Sort reads the first triangle at once, so it must not be called without any.
    if (!triangles_.empty()) Sort(0, static_cast<std::uint32_t>(triangles_.size()));
}

void SceneQueries::Add(GameObject& object, std::vector<Triangle> triangles) {
    // The number is the index that the surface gets in the next line, so it has to be read before
    // the surface is added. An object with two colliders has two surfaces and can be hit twice by
    // one query.
    for (Triangle& triangle : triangles) triangle.Surface = static_cast<std::uint32_t>(surfaces_.size());
    surfaces_.push_back({&object, IsClosed(triangles)});
    triangles_.insert(triangles_.end(), triangles.begin(), triangles.end());
}

// Writes a node for a range of triangles_, followed by the nodes of its halves. The first half
// therefore always starts at index + 1, and just the start of the second one is stored. With 10
// triangles, the root is node 0, the first half takes nodes 1 to 3, and the root's Second is 4.
void SceneQueries::Sort(std::uint32_t first, std::uint32_t count) {
    constexpr std::uint32_t fewest = 4;
    // An index, since the calls below add to nodes_ and may move its contents.
    const std::size_t index = nodes_.size();
    const auto begin = triangles_.begin() + first;
    BoundingBox around = Around(begin->Corners);
    for (auto i = begin; i != begin + count; ++i) around = Around(around, Around(i->Corners));
    // Second stays 0 in a node that is not split. No second half can start at 0, where the root
    // is.
    nodes_.push_back({around, first, count, 0});
    if (count <= fewest) return;

    // Splits them into halves along the longest side.
    const Vector3 size = around.Size();
    const int axis = size.X >= size.Y && size.X >= size.Z ? 0 : size.Y >= size.Z ? 1 : 2;
    const std::uint32_t half = count / 2;
    // Puts the triangles with the smaller middles in front, without sorting them further. The sum
    // of the corners is three times the middle, which orders them just as well. Splitting by
    // number rather than by place makes each level halve the count, even if many middles are
    // equal.
    std::nth_element(begin, begin + half, begin + count, [axis](const Triangle& a, const Triangle& b) {
        const auto middle = [axis](const Triangle& triangle) {
            return Part(triangle.Corners[0] + triangle.Corners[1] + triangle.Corners[2], axis);
        };
        return middle(a) < middle(b);
    });
    Sort(first, half);
    nodes_[index].Second = static_cast<std::uint32_t>(nodes_.size());
    Sort(first + half, count - half);
}

// Visits the triangles in the nodes that `meets` accepts, and stops with true as soon as `visit`
// returns true. The order follows the tree and not the distance, so a caller that wants the
// nearest triangle has to compare them itself.
template <class Meets, class Visit>
bool SceneQueries::Search(const Meets& meets, const Visit& visit) const {
    std::array<std::uint32_t, 64> waiting;  // enough, since each level halves the triangles
    std::size_t count = 0;
    if (!nodes_.empty()) waiting[count++] = 0;
    while (count > 0) {
        const std::uint32_t index = waiting[--count];
        const Node& node = nodes_[index];
        if (!meets(node.Around)) continue;
        if (node.Second != 0) {
            waiting[count++] = node.Second;
            // Put on top, so that the first half is finished before the second one is taken. This
            // way, each level leaves at most one node waiting.
            waiting[count++] = index + 1;
            continue;
        }
        for (std::uint32_t i = node.First; i < node.First + node.Count; ++i)
            if (visit(triangles_[i])) return true;
    }
    return false;
}

// Returns the nearest hit of each surface that the ray meets, in the order in which the surfaces
// were found. The direction need not have the length 1, since distances count in multiples of it.
std::vector<SceneQueries::Hit> SceneQueries::CastRay(const Vector3& from, const Vector3& direction) const {
    struct Nearest {
        std::uint32_t surface;
        float distance;
    };
    std::vector<Nearest> nearest;
    std::vector<Hit> hits;
    Search([&](const BoundingBox& box) { return Meets(from, direction, box); },
           [&](const Triangle& triangle) {
               const std::optional<Crossing> crossing = Cross(triangle.Corners, from, direction);
               if (!crossing || !(crossing->isFront || HitsBackFaces)) return false;
               auto known = std::ranges::find(nearest, triangle.Surface, &Nearest::surface);
               if (known == nearest.end()) {
                   // An entry of `nearest` and the hit at the same index belong together, so both
                   // lists grow at once. The infinite distance lets the first crossing replace the
                   // empty hit.
                   known = nearest.insert(known, {triangle.Surface, std::numeric_limits<float>::infinity()});
                   hits.emplace_back();
               }
               if (crossing->distance >= known->distance) return false;
               known->distance = crossing->distance;
               const auto& [a, b, c] = triangle.Texture;
               // Mixes the texture places of the corners by their weights: with 0.25 for the
               // second and 0.5 for the third, the first one counts 0.25.
               hits[static_cast<std::size_t>(known - nearest.begin())] = {
                   surfaces_[triangle.Surface].Object, from + direction * crossing->distance,
                   a + (b - a) * crossing->second + (c - a) * crossing->third};
               return false;
           });
    return hits;
}

// Moves a box straight up or down and returns, for each surface in its way, the point it would
// meet first. Multiplying heights by `up` makes smaller values come first in both directions, so
// one comparison serves both.
std::vector<SceneQueries::Hit> SceneQueries::CastBox(const Vector3& from, const Vector3& half,
                                                     Way way) const {
    const float up = way == Way::Up ? 1.0F : -1.0F;
    // The height of the box's leading side. What lies behind it is cut away below, so the box can
    // hit something that already reaches into it.
    const float start = from.Y + up * half.Y;
    const Vector3 low = from - half;
    const Vector3 high = from + half;
    std::vector<std::uint32_t> surfaces;
    std::vector<Hit> hits;
    std::vector<Vector3> shape;
    Search(
        [&](const BoundingBox& box) {
            // Heights are not compared here; the last cut takes care of them.
            return box.Max.X > low.X && box.Min.X < high.X && box.Max.Z > low.Z && box.Min.Z < high.Z;
        },
        [&](const Triangle& triangle) {
            const auto& [a, b, c] = triangle.Corners;
            // The cross product points out of the front. If it points the way the box moves, the
            // box comes from behind.
            if (!HitsBackFaces && Vector3::Cross(b - a, c - a).Y * up > 0) return false;
            // The part of the triangle that lies in the way of the box.
            shape.assign(triangle.Corners.begin(), triangle.Corners.end());
            Cut(shape, 0, low.X, -1);
            Cut(shape, 0, high.X, 1);
            Cut(shape, 2, low.Z, -1);
            Cut(shape, 2, high.Z, 1);
            Cut(shape, 1, start, -up);
            // The part left is flat with straight edges, so one of its corners is the nearest
            // point. Going down, places at heights 3 and 1 compare as -3 and -1, and the higher
            // one is met first.
            const auto first =
                std::ranges::min_element(shape, {}, [up](const Vector3& place) { return place.Y * up; });
            // Nothing of the triangle lies in the way, though the box around its node did.
            if (first == shape.end()) return false;
            const auto known = std::ranges::find(surfaces, triangle.Surface);
            if (known == surfaces.end()) {
                surfaces.push_back(triangle.Surface);
                hits.push_back({surfaces_[triangle.Surface].Object, *first, {}});
            } else if (Hit& hit = hits[static_cast<std::size_t>(known - surfaces.begin())];
                       first->Y * up < hit.Place.Y * up) {
                hit.Place = *first;
            }
            return false;
        });
    return hits;
}

// Looks for a triangle that reaches into the box. If there is none, no surface divides the box, so
// it lies wholly inside or outside a closed one, and its centre can answer for all of it.
bool SceneQueries::IsFilled(const BoundingBox& box) const {
    const Vector3 half = box.Size() / 2;
    const Vector3 centre = box.Min + half;
    return Search([&](const BoundingBox& around) { return around.Intersects(box); },
                  [&](const Triangle& triangle) { return Overlap(triangle.Corners, centre, half); }) ||
           IsInside(centre);
}

bool SceneQueries::IsInside(const Vector3& point) const {
    // From inside, a ray leaves a surface once more often than it enters it. The ray is a little askew, since
    // a vertical one would run along the edges of many things.
    const Vector3 direction(0.0123F, 1, 0.0071F);
    std::vector<std::pair<std::uint32_t, int>> turns;
    Search([&](const BoundingBox& box) { return Meets(point, direction, box); },
           [&](const Triangle& triangle) {
               // An open surface has no inside, and a ray may leave it through a hole without
               // being counted.
               if (!surfaces_[triangle.Surface].IsClosed) return false;
               const std::optional<Crossing> crossing = Cross(triangle.Corners, point, direction);
               if (!crossing) return false;
               auto known = std::ranges::find(turns, triangle.Surface, &std::pair<std::uint32_t, int>::first);
               if (known == turns.end()) known = turns.insert(known, {triangle.Surface, 0});
               // Counted for each surface on its own, and from both sides whatever HitsBackFaces
               // says. A ray from below a cube enters and leaves it, 1 - 1 = 0; one from its
               // middle just leaves, which gives -1.
               known->second += crossing->isFront ? 1 : -1;
               return false;
           });
    return std::ranges::any_of(turns, [](const auto& turn) { return turn.second != 0; });
}

}  // namespace Engine
