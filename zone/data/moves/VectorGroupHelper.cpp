/*
 * Computes where the members of a group stand, relative to its centre. The place functions share
 * one signature, so that Distribute can take any of them, and some therefore ignore `count`. Each
 * place follows from the arguments alone and does not depend on earlier calls.
 */
#include "zone/data/moves/VectorGroupHelper.h"

#include <cmath>

#include "base/geometry/shapes/ShapeTests.h"

namespace Orbel::Data::Helper::VectorGroupHelper {

namespace CMath = Varnis::CMath;

namespace {

Geometry::Vector2 Polar(float angle, float distance) {
    return Geometry::VectorHelper::vectorAdd(Geometry::Vector2::Zero, angle, distance);
}

Geometry::Vector2 OnCircle(int index, int count, float radius) {
    return Polar(CMath::PI_MUL_2 / static_cast<float>(count) * static_cast<float>(index), radius);
}

}  // namespace

Geometry::Vector2 BeehivePlace(int index, int /*count*/, float spacing) {
    if (index == 0) return {};
    int ring = 1;
    // Ring n has 6 * n places. Index 8 becomes 7, ring 1 takes 6 of these, and 1 is left: the
    // second place of ring 2, halfway between two corners.
    for (--index; index >= 6 * ring; ++ring) index -= 6 * ring;
    // From a corner of the ring towards the next one.
    constexpr float sixth = CMath::PI_F / 3;
    const float corner = static_cast<float>(index / ring) * sixth;
    return Polar(corner, static_cast<float>(ring) * spacing) +
           Polar(corner + 2 * sixth, static_cast<float>(index % ring) * spacing);
}

Geometry::Vector2 CyclePlace(int index, int count, float spacing) {
    // The spacing is measured along the circle: 8 members that are 1 apart need a circumference of
    // 8, a radius of about 1.27.
    return OnCircle(index, count, static_cast<float>(count) * spacing / CMath::PI_F * 0.5F);
}

Geometry::Vector2 RoundPlace(int index, int /*count*/, float spacing) {
    if (index == 0) return {};
    --index;
    for (float circle = 1;; ++circle) {
        const float radius = circle * spacing;
        // The circles have room for 6, 12, 18 and so on, rounded down so that neighbours do not
        // come closer than the spacing along the circle.
        const auto room = Varnis::TruncateTo<int>(2 * radius * CMath::PI_F / spacing);
        if (room <= 0) return {};
        if (index < room) return OnCircle(index, room, radius);
        index -= room;
    }
}

Geometry::Vector2 SquarePlace(int index, int count, float spacing) {
    // `count` must be at least 1, or the divisions below are by 0. 12 members give 3 columns and 4
    // rows.
    const auto columns = static_cast<int>(std::lround(std::sqrt(count)));
    const auto place = [spacing](int line, int lines) {
        // Centres the lines around 0: three of them are at -1, 0 and 1 times the spacing.
        return (static_cast<float>(line) - static_cast<float>(lines - 1) / 2) * spacing;
    };
    return {place(index % columns, columns), place(index / columns, count / columns)};
}

Geometry::Vector2 GetCenterOf(const std::vector<Geometry::Vector2>& places) {
    if (places.empty()) return {};
    Geometry::Vector2 min, max;
    CMath::ToBoundingBox(places, min, max);
    return min + (max - min) * 0.5F;
}

}  // namespace Orbel::Data::Helper::VectorGroupHelper
