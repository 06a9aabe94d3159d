/*
 * Builds trees, mounds and ships out of simple solids and shows them on ground whose colliders are
 * boxes. AddRoundGround picks the shape by tag and hangs it on the ground's object, while trunks
 * and beaches are fixed in the world and need Props::JoinFixed to appear. It also appends to the
 * caller's list of shores where a tree or the lowest mound meets the water. The length of that
 * list chooses the colours of the next tree, so the order of calls shows in the picture.
 */
#include "tools/art/course/RoundGrounds.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace Art {

namespace {

// ---- each with the middle of its top on 0

// `kind` is 0 or 1 for green trees, and 2 for one in bloom.
Shape Treetop(const Props& props, float radius, float thickness, std::size_t kind) {
    constexpr std::array colours = {std::array{"LightLeaf", "Leaf"}, std::array{"Lawn", "DarkLeaf"},
                                    std::array{"LightCandy", "Candy"}};
    const auto& [top, leaves] = colours[kind];
    Shape tree(0.16f);
    tree.In({props[top]}, 0.02f).Disc({0, -0.3f, 0}, radius, 0.3f, 0.15f);
    // Tufts all around, a little out and just below the top.
    tree.In({props[leaves]}, 0.15f)
        .Disc({0, -thickness / 2 - 0.1f, 0}, radius - 0.2f, thickness / 2 - 0.1f, 0.2f)
        .Ball({0, -thickness + 0.2f, 0}, {0.85f * radius, 0.55f, 0.85f * radius});
    // A radius of 4 gives 18 tufts to a ring, about 1.25 m apart. Neighbours have radii of 0.72
    // and 0.58, together 1.3, so they just close the ring.
    const int count = static_cast<int>(std::lround(4.5f * radius));
    const auto around = [&](float place, float out, float height) {
        const float angle = 2 * std::numbers::pi_v<float> * place / static_cast<float>(count);
        return Vector3(out * std::cos(angle), height, out * std::sin(angle));
    };
    // One ring every 0.9 m downwards. A thickness of 3 puts the limit at -2.4 and gives three
    // rings, at -0.08, -0.98 and -1.88, each drawn in 13.5 cm further than the one above.
    for (float top = -0.08f; top > 0.6f - thickness; top -= 0.9f)
        for (int i = 0; i < count; ++i) {
            const float size = i % 2 == 0 ? 0.72f : 0.58f;
            // Taking off the size puts the highest point of a tuft at `top` or below, whatever its
            // radius, so none sticks out of the ground that players run on.
            tree.Ball(around(static_cast<float>(i) + top, radius - 0.42f + 0.15f * top,
                             top - size - (i % 3 == 0 ? 0.22f : 0)),
                      Vector3(size));
        }
    tree.In({props["Sun"]}, 0.02f);
    // The half step sets these balls between the tufts. As i grows by 3, it is even and odd by
    // turns, and so the two heights alternate.
    for (int i = static_cast<int>(kind); i < count; i += 3)
        tree.Ball(around(static_cast<float>(i) + 0.5f, radius + 0.1f, i % 2 == 0 ? -0.7f : -1.3f),
                  Vector3(0.24f));
    return tree;
}

// From below the leaves down to the root.
Shape Trunk(const Props& props, float radius, float thickness, float depth) {
    Shape trunk(0.16f);
    trunk.In({props["Wood"]}, 0.3f)
        .Limb({0, -thickness, 0}, 0.5f, {0, -depth, 0}, 0.7f)
        .Limb({0, -thickness - 1.2f, 0}, 0.35f, {0.5f * radius, -thickness, 0.3f * radius}, 0.25f)
        .Limb({0, -thickness - 1.5f, 0}, 0.35f, {-0.5f * radius, -thickness, -0.3f * radius}, 0.25f);
    return trunk;
}

Shape Mound(const Props& props, float radius, float thickness) {
    Shape mound(0.18f);
    mound.In({props["Lawn"]}, 0.02f).Disc({0, -0.25f, 0}, radius, 0.25f, 0.18f);
    // The wood reaches from -0.2 down to 0.2 below the thickness, so it overlaps the lawn, which
    // ends at -0.5 and juts out 15 cm over it.
    mound.In({props["Wood"]}, 0.02f).Disc({0, -thickness / 2 - 0.2f, 0}, radius - 0.15f, thickness / 2, 0.2f);
    return mound;
}

// Sand around the foot of a mound, in the water. It is narrow and hardly rises above the water, since players
// who fall there fall into the water.
constexpr float BeachWidth = 1.5f;
Shape Beach(const Props& props, float radius) {
    const float wide = radius + 2 * BeachWidth;
    Shape beach(0.18f);
    // The origin is the water level. For a radius of 10 the ball is 13 wide to each side: the sand
    // is about 27 cm high at the mound's rim and goes under water about 2.1 m beyond it.
    beach.In({props["Cream"]}).Ball({0, -0.35f, 0}, {wide, 0.97f, wide});
    return beach;
}

// A ship that stands on a hill. `half` is half the size of its deck.
Shape Ship(const Props& props, const Vector3& half) {
    const float x = half.X, z = half.Z;
    Shape ship(0.1f);
    // The box starts at height 0 and is larger than the upper half of the ball on every side, so
    // cutting it away leaves a hull with a flat deck.
    ship.In({props["Wood"], props["LightWood"], Look::Boards}, 0.1f)
        .Ball({}, {x, 5, z})
        .Box({0, 3, 0}, {x + 1, 3, z + 1}, 0)
        .Cut();
    std::vector<Vector3> rail;
    // The last point, at a full turn, repeats the first and closes the rail.
    for (int i = 0; i <= 32; ++i) {
        const float angle = std::numbers::pi_v<float> * static_cast<float>(i) / 16;
        rail.emplace_back((x + 0.05f) * std::cos(angle), -0.3f, (z + 0.05f) * std::sin(angle));
    }
    ship.In({props["Coral"]}, 0.1f).Tube(rail, 0.2f);
    ship.In({props["DarkWood"]}, 0.05f)
        .Limb({-3.4f, 9.2f, -0.3f}, 0.12f, {3.4f, 9.2f, -0.3f}, 0.12f)
        .Limb({-4, 6.3f, -0.3f}, 0.12f, {4, 6.3f, -0.3f}, 0.12f);
    // The sail fills the space between the two yards, and its back just meets the mast that
    // AddRoundGround adds.
    ship.In({props["LightCream"], props["LightCoral"], Look::Stripes}, 0.1f)
        .Box({0, 7.75f, -0.3f}, {3.2f, 1.4f, 0.12f}, 0.1f);
    ship.In({props["Sun"]}, 0.05f)
        .Box({-0.9f, 10.2f, 0}, {0.9f, 0.42f, 0.06f}, 0.05f, {0, 0, 6})
        .Ball({0, 10.7f, 0}, Vector3(0.24f))
        .Ball({x + 0.02f, -0.34f, 0}, Vector3(0.32f))
        .Ball({-x - 0.02f, -0.34f, 0}, Vector3(0.32f));
    return ship;
}

}  // namespace

bool AddRoundGround(Props& props, GameObject& object, const Site& site, const Site::Ground& ground,
                    std::string_view tag, std::vector<Vector4>& shores) {
    // From half a side to the distance of a corner: a square box with a half side of 5 has its
    // corners on a rim of radius 7.07. Y grows too, so heights below come from ground.Half.Y.
    const Vector3 half = ground.Half * std::numbers::sqrt2_v<float>;
    const float thickness = 2 * ground.Half.Y, depth = ground.Top() - site.WaterLevel() + 1;
    const auto show = [&](const Shape& shape, float slack) {
        props.Show(object, shape, {{0, ground.Half.Y, 0}}, Shadow::Falls, slack);
    };
    const auto stand = [&](float radius) {
        shores.emplace_back(ground.Centre.X, ground.Centre.Z, -radius, radius);
    };
    if (tag == "Tree") {
        // Counted before this tree adds its own shore. Numbers 0 to 5 give kinds 0, 1, 0, 2, 0, 1.
        const std::size_t number = shores.size();
        show(Treetop(props, half.X, thickness, number % 5 == 3 ? 2 : number % 2), 0.02f);
        props.Fix(Trunk(props, half.X, thickness, depth), {ground.Centre + Vector3(0, ground.Half.Y, 0)});
        stand(0.7f);
    } else if (tag == "Mound") {
        // A mound that stands on a wider, lower ground does not touch the water, so it gets
        // neither beach nor shore.
        const bool isLowest = std::ranges::none_of(site.Grounds(), [&](const Site::Ground& other) {
            return other.Half.X > ground.Half.X && other.Top() < ground.Top() - 0.1f &&
                   (other.Centre - ground.Centre).Length() < other.Half.X;
        });
        show(Mound(props, half.X, thickness), 0.01f);
        if (isLowest) {
            props.Fix(Beach(props, half.X), {{ground.Centre.X, site.WaterLevel(), ground.Centre.Z}});
            stand(half.X + BeachWidth);
        }
    } else if (tag == "Ship") {
        show(Ship(props, half), 0.01f);
        // The mast is solid, so it is a slab that fills its collider.
        constexpr Vector3 mast(0.2f, 5.3f, 0.2f);
        props.Show(object, Slab{mast, TouchedEdge, {props["DarkWood"]}}, {{0, ground.Half.Y + mast.Y, 0}});
    } else {
        return false;
    }
    return true;
}

}  // namespace Art
