/*
 * Reads the words of one solid, checks them and calls the method of Shape that adds it. The place
 * comes first for each kind, so it is read before the kind is looked at, and the small readers
 * take the rest in the order of the text. The shape must already have a skin.
 */
#include "tools/art/solids/SolidText.h"

#include <cmath>

namespace Art {

void ReadSolid(std::string_view kind, Words& words, Shape& shape) {
    const Vector3 centre = words.NextVector("the place");
    const auto number = [&](std::string_view what) {
        const float value = words.NextNumber(what);
        if (!(value > 0)) Refuse(words.Where(), std::string(what) + " is not larger than 0");
        return value;
    };
    const auto size = [&] {
        // Declarations run from left to right, but the order of arguments in a call is open. So
        // words are read into names first, and a call reads at most one more value.
        const float x = number("the size"), y = number("the size"), z = number("the size");
        return Vector3(x, y, z);
    };
    const auto turn = [&] { return words.IsAtEnd() ? Vector3() : words.NextVector("the turn"); };
    const auto axis = [&] {
        const Vector3 value = words.NextVector("the axis");
        if (value == Vector3()) Refuse(words.Where(), "the axis leads nowhere");
        return value;
    };
    if (kind == "ball") {
        const Vector3 radii = size();
        shape.Ball(centre, radii, turn());
    } else if (kind == "limb") {
        const float radius = number("the radius");
        const Vector3 end = words.NextVector("the end");
        const float endRadius = number("the radius of the end");
        // The side of a limb leans by an angle whose sine is the difference of the radii over the
        // length, and that must stay below 1. Radii of 0.3 and 0.1 need more than 0.2 between the
        // ends.
        if (!(Vector3::Distance(centre, end) > std::abs(radius - endRadius)))
            Refuse(words.Where(), "one end of the limb lies within the other");
        shape.Limb(centre, radius, end, endRadius);
    } else if (kind == "ring") {
        const float radius = number("the radius"), rodRadius = number("the radius of the rod");
        shape.Ring(centre, radius, rodRadius, axis());
    } else if (kind == "disc") {
        const float radius = number("the radius"), half = number("half the height"),
                    edge = number("the edge");
        shape.Disc(centre, radius, half, edge, axis());
    } else if (kind == "box") {
        const Vector3 half = size();
        // This one may be 0, for sharp edges. Shape::Box lowers an edge that is too large.
        const float edge = words.NextNumber("the edge");
        shape.Box(centre, half, edge, turn());
    } else {
        Refuse(words.Where(), "there is no solid \"" + std::string(kind) + "\"");
    }
    words.End();
}

}  // namespace Art
