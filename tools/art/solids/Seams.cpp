/*
 * Finds where a skin crosses its neighbours and moves nearby knots of its net onto that line.
 * DrawSeams measures each knot's height above the neighbours, picks the nearer end of each edge
 * whose heights change sign, and lets FindSeam slide it along the surface to height 0. Neighbours
 * keeps pointers to the skins, so they must stay in place for as long as it is used.
 */
#include "tools/art/solids/Seams.h"

namespace Art {

namespace {

// Cuts are passed over, a tie keeps the earlier solid, and a skin without any other solids gives
// bone 0.
std::uint8_t BoneAt(const Skin& skin, const Vector3& point) {
    const Solid* nearest = nullptr;
    float least = 0;
    for (const Solid& solid : skin.Solids)
        if (const float distance = solid.Distance(point); !solid.IsCut && (!nearest || distance < least)) {
            nearest = &solid;
            least = distance;
        }
    return nearest ? nearest->Bone : 0;
}

}  // namespace

float Neighbours::Distance(const Vector3& point, float reach) const {
    float nearest = reach;
    for (const auto& [skin, around] : all_)
        if (Vector3::Distance(point, Vector3::Clamp(point, around.Min, around.Max)) < nearest)
            nearest = std::min(nearest, skin->Distance(point));
    return nearest;
}

Vector3 Neighbours::Slope(const Vector3& point, float reach) const {
    constexpr float step = 0.002f;
    const auto along = [&](const Vector3& axis) {
        // Where both samples are beyond reach they are equal, so the slope is 0 there.
        return Distance(point + axis * step, reach) - Distance(point - axis * step, reach);
    };
    return Vector3(along(Vector3::UnitX), along(Vector3::UnitY), along(Vector3::UnitZ)) / (2 * step);
}

bool Neighbours::Hide(const Vector3& point, std::uint8_t bone) const {
    // A point that follows another bone has to lie deeper, since it comes out further when the figure bends.
    constexpr float depth = 0.025f, otherDepth = 0.14f;
    return std::ranges::any_of(all_, [&](const One& one) {
        if (Vector3::Clamp(point, one.Around.Min, one.Around.Max) != point) return false;
        const float inside = -one.Skin->Distance(point);
        return inside > otherDepth || (inside > depth && BoneAt(*one.Skin, point) == bone);
    });
}

namespace {

// Moves from a place along the surface to where the neighbours cross it.
Vector3 FindSeam(const Surface& surface, const Neighbours& neighbours, Vector3 place, float cell) {
    for (int step = 0; step < 4; ++step) {
        const Vector3 normal = surface.Normal(place), up = neighbours.Slope(place, 2 * cell);
        const Vector3 along = up - normal * Vector3::Dot(up, normal);
        const float square = along.LengthSquared();
        if (square < 0.003f) break;  // both are parallel
        // A Newton step: at height 0.01 with a slope of 0.5 along the surface, way is 0.01 / 0.25
        // = 0.04 and the move 0.04 * 0.5 = 0.02.
        const float way = neighbours.Distance(place, 2 * cell) / square;
        place = surface.Pull(place - along * std::clamp(way, -cell, cell));
    }
    return place;
}

}  // namespace

void DrawSeams(std::vector<Knot>& knots, std::span<const Square> squares, const Neighbours& neighbours,
               float cell) {
    for (Knot& knot : knots) knot.Height = neighbours.Distance(knot.Place, 2 * cell);
    // Where each knot has to go, and how far that is, as a share of the edge.
    struct Way {
        float Share = 1;
        Vector3 Target;
    };
    std::vector<Way> ways(knots.size());
    const auto offer = [&](std::uint32_t from, std::uint32_t to) {
        // Heights 0.01 and -0.03 give shares of 0.25 and 0.75, so only the first knot is offered
        // the crossing. The caller passes ends of different sign, which keeps the divisor from
        // being 0.
        const float share = knots[from].Height / (knots[from].Height - knots[to].Height);
        if (share <= 0.5f && share < ways[from].Share)
            ways[from] = {share, Vector3::Lerp(knots[from].Place, knots[to].Place, share)};
    };
    for (const Square& square : squares)
        for (std::size_t i = 0; i < 4; ++i) {
            const std::uint32_t a = square[i], b = square[(i + 1) % 4];
            if ((knots[a].Height < 0) == (knots[b].Height < 0)) continue;
            offer(a, b);
            offer(b, a);
        }
    for (std::size_t i = 0; i < knots.size(); ++i) {
        // Without an offer the share is still 1.
        if (ways[i].Share > 0.5f) continue;
        Knot& knot = knots[i];
        const Vector3 place = FindSeam(*knot.Surface, neighbours, ways[i].Target, cell);
        // A knot that would go further than a cell keeps its place and height.
        if (Vector3::Distance(place, knot.Place) > cell) continue;
        knot.Place = place;
        // Exactly 0, not the small height left over: the mesher knows a seam by this.
        knot.Height = 0;
    }
}

}  // namespace Art
