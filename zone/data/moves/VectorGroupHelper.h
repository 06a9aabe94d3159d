#pragma once

#include <vector>

#include "base/geometry/CMath.h"
#include "framework/core/util/Random.h"
#include "zone/data/moves/MathVector.h"

// Places groups of objects around a centre, in the order of `objects`, a list of references to one kind of
// IVector2. Neighbours are `spacing` apart.
namespace Orbel::Data::Helper::VectorGroupHelper {

// The place of member `index` of a group of `count`, relative to the centre.
using PlaceInGroup = Geometry::Vector2 (*)(int index, int count, float spacing);

// On hexagons, one around the other.
Geometry::Vector2 BeehivePlace(int index, int count, float spacing);
// All on one circle.
Geometry::Vector2 CyclePlace(int index, int count, float spacing);
// On circles, one around the other. With a spacing of 0 all are at the centre.
Geometry::Vector2 RoundPlace(int index, int count, float spacing);
// In rows that form a square.
Geometry::Vector2 SquarePlace(int index, int count, float spacing);

template <class Objects>
void Distribute(const IVector2& center, const Objects& objects, float spacing, PlaceInGroup place) {
    // `center` may be one of the objects, so it is read before any of them moves.
    const Geometry::Vector2 middle = center.ToGeometry2();
    const auto count = static_cast<int>(objects.size());
    int index = 0;
    for (const auto& one : objects) one->FromGeometry2(middle + place(index++, count, spacing));
}

// Moves `obj` by `distance` and pushes away the objects that are then nearer to it than twice the spacing.
// See MathVector::pushAway.
template <class Objects, class T>
void MoveImpactInner(const Objects& objects, T& obj, float spacing, float angle, float distance, int depth,
                     int max_depth) {
    MathVector::pushAway(objects, obj, angle, distance, depth, max_depth,
                         [=](const IVector2& /*a*/, const IVector2& /*b*/) { return 2 * spacing; });
}

// Lets each object in turn push away its neighbours. These do not push others.
template <class Objects>
void DistributeRandom(const Objects& objects, float spacing, Varnis::Random& random) {
    for (const auto& one : objects)
        MoveImpactInner(objects, *one, spacing, Varnis::CMath::RandomRadians(random), 0, 0, 1);
}

// The middle of the rectangle around all places. (0, 0) if there are none.
Geometry::Vector2 GetCenterOf(const std::vector<Geometry::Vector2>& places);

}  // namespace Orbel::Data::Helper::VectorGroupHelper
