/*
 * Builds the landmarks of a course as solid shapes, put together from balls, boxes, limbs, tubes
 * and rings in the colours of Props, and places them in the scene. The builders work around their
 * own origin, with the front towards -Z. The table Kinds ties a name to its builder, and Add looks
 * the name up, shows the still part and, where there is one, the part that turns on an axle.
 * AddLandmarks runs this twice: for landmarks along the course in their full colours, and for the
 * goals beyond the finish, which SeenFromAfar tints with the colour of the air first.
 */
#include "tools/art/course/Landmarks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>

#include "platform/engine/scene/Scenes.h"
#include "tools/art/course/Nature.h"

namespace Art {

namespace {

// ---- each on 0

// The hub of the windmill's sails, seen from the foot of the mill.
constexpr Vector3 MillAxle(0, 4, -2.2f);
// Takes the height and length of the axle from MillAxle, which the row in Kinds also uses to place
// the sails. So the house and the sails keep meeting at the hub when MillAxle changes. The sign of
// Z flips because MillHouse wants a length.
Shape Windmill(const Props& props) {
    return MillHouse(props, MillAxle.Y, -MillAxle.Z);
}
// Made lying flat, around its own Up, since Add tips turning parts over by 90 degrees. Two beams
// that cross at the hub give four sails: the sizes of a box are half sizes, so one beam reaches
// 4.6 to both sides, and 20 and 110 degrees are a right angle apart.
Shape Sails(const Props& props) {
    Shape sails(0.1f);
    sails.In({props["LightCream"], props["Wood"], Look::Stripes}, 0.05f);
    for (const float turn : {20.0f, 110.0f}) sails.Box({}, {0.45f, 0.1f, 4.6f}, 0.08f, {0, turn, 0});
    return sails;
}

// Three stalls, one on top of the other, that look towards -Z. Each floor is 2.5 m high.
Shape Stalls(const Props& props) {
    // `wide` and `deep` are measured from the middle, so the tower is 4.4 by 2.6 between its
    // posts.
    constexpr float between = 2.5f, wide = 2.2f, deep = 1.3f;
    constexpr std::array awnings = {"Leaf", "Sun", "Coral"};
    Shape tower(0.05f);
    tower.In({props["Wood"]});
    // The posts begin 1 below the origin, so that their feet are under water, and end at 2.5 * 3 -
    // 0.3 = 7.2, just below the edge of the top awning.
    for (const float x : {-wide, wide})
        for (const float z : {-deep, deep})
            tower.Limb({x, -1, z}, 0.13f, {x, between * awnings.size() - 0.3f, z}, 0.1f);
    tower.In({props["LightWood"], props["Wood"], Look::Boards});
    // The floor is a thin slab that juts out 0.25 past the posts. On it stands the counter,
    // centred 0.45 up with a half height of 0.45, so its top is 0.9 above the floor.
    for (int floor = 0; floor < 3; ++floor) {
        const float y = between * static_cast<float>(floor);
        tower.Box({0, y, 0}, {wide + 0.25f, 0.1f, deep + 0.25f}, 0.05f)
            .Box({0, y + 0.45f, -deep + 0.1f}, {wide - 0.15f, 0.45f, 0.1f}, 0.04f);
    }
    // The back walls stop short of the next floor: the lowest one runs from 0.025 to 2.225, out of
    // 2.5.
    tower.In({props["LightCream"]});
    for (int floor = 0; floor < 3; ++floor)
        tower.Box({0, between * (static_cast<float>(floor) + 0.45f), deep}, {wide, 1.1f, 0.06f}, 0.04f);
    // Heaps of fruit behind the counters.
    constexpr std::array fruits = {"Coral", "Sun", "Grape", "LightLeaf"};
    // The colour is the outer loop, so that In is called once for a kind of fruit and not once for
    // a heap.
    for (std::size_t kind = 0; kind < fruits.size(); ++kind) {
        tower.In({props[fruits[kind]]});
        for (int floor = 0; floor < 3; ++floor) {
            // Moves the fruits one place along with each floor, so that no column has the same
            // colour twice. Grape is kind 2: on floor 0 it lies at 0.5, on floor 1 at 1.5, and on
            // floor 2 the remainder wraps to 0 and puts it at -1.5. Within a floor the four kinds
            // never share a place.
            const float x = -1.5f + static_cast<float>((kind + static_cast<std::size_t>(floor)) % 4);
            // One metre up is just above the counter's top at 0.9, so the fruit can be seen from
            // the front.
            const Vector3 heap(x, between * static_cast<float>(floor) + 1, -deep + 0.4f);
            for (const Vector3& one : {Vector3(-0.25f, 0, 0), Vector3(0.25f, 0, 0), Vector3(0, 0, 0.3f),
                                       Vector3(0, 0, -0.25f), Vector3(0, 0.3f, 0)})
                tower.Ball(heap + one, Vector3(0.24f));
        }
    }
    // Each awning hangs over its counter, in stripes that end round.
    constexpr int stripes = 9;
    // Half the width of a stripe. Nine stripes together span 2.32 to both sides, a little more
    // than the counter.
    constexpr float stripe = (wide + 0.12f) / stripes;
    for (int floor = 0; floor < 3; ++floor)
        for (const bool isPale : {false, true}) {
            // The floor's own colour takes the even stripes and the pale one the odd ones. As the
            // number of stripes is odd, both ends of the awning are in the floor's colour.
            tower.In({props[isPale ? "LightCream" : awnings[static_cast<std::size_t>(floor)]]});
            const float top = between * static_cast<float>(floor + 1) - 0.25f;
            for (int i = isPale ? 1 : 0; i < stripes; i += 2) {
                // Centres the row on 0: stripe 0 lies at -8 half widths, about -2.06, stripe 4 at
                // 0 and stripe 8 at about 2.06.
                const float x = (2 * static_cast<float>(i) + 1 - stripes) * stripe;
                // The tilt of -20 degrees lowers the front edge. That edge ends up about 1.6 * sin
                // 20 = 0.55 below the middle and 1.5 in front of it, near (top - 0.85, -2.25),
                // which is where the ball that rounds off the stripe sits. Change the tilt or the
                // length, and the ball must move too.
                tower.Box({x, top - 0.3f, -0.75f}, {stripe, 0.06f, 1.6f}, 0.03f, {-20, 0, 0})
                    .Ball({x, top - 0.86f, -2.22f}, {stripe, 1.1f * stripe, 0.07f});
            }
        }
    return tower;
}

// A goal that stands in the sea, with its net behind it, towards +Z.
Shape Goal(const Props& props, std::string_view colour) {
    // The posts stand `wide` to both sides of the middle. The net is a slope, from the bar at
    // `high` down to `deep` behind the goal at the waterline.
    constexpr float wide = 2.4f, high = 3.6f, deep = 1.1f;
    Shape goal(0.05f);
    goal.In({props[colour], props["LightCream"], Look::Hoops}, 0.05f)
        .Tube({{-wide, -0.5f, 0}, {-wide, high, 0}, {wide, high, 0}, {wide, -0.5f, 0}}, 0.17f);
    goal.In({props["LightCream"]});
    constexpr int knots = 6;
    for (int i = 0; i <= knots; ++i) {
        // `part` runs from 0 to 1 and serves both directions of the net. It places a cord from
        // left to right, and a cross cord by height: at i = 3 it is 0.5, so the cross cord lies at
        // 1.8 high and 0.55 back, halfway down the slope.
        const float part = static_cast<float>(i) / knots, x = (2 * part - 1) * wide;
        goal.Limb({x, high, 0.05f}, 0.035f, {x, 0, deep}, 0.035f);
        // The last cross cord would lie inside the bar, so it is left out. The last cord from top
        // to bottom is still needed, at the right post.
        if (i < knots)
            goal.Limb({-wide, part * high, (1 - part) * deep}, 0.035f, {wide, part * high, (1 - part) * deep},
                      0.035f);
    }
    return goal;
}
Shape RedGoal(const Props& props) {
    return Goal(props, "Coral");
}
Shape BlueGoal(const Props& props) {
    return Goal(props, "Sky");
}

// An inflated arch.
Shape Arch(const Props& props, std::string_view colour) {
    // `wide` is also the radius of the round part, whose middle therefore lies at 3.9 - 2.3 = 1.6.
    // Below that the legs are straight.
    constexpr float wide = 2.3f, high = 3.9f, thickness = 0.42f;
    std::vector<Vector3> points{{-wide, -0.5f, 0}};
    for (int i = 0; i <= 12; ++i) {
        // Half a circle in 12 steps, from the left leg over the top to the right one. i = 0 gives
        // (-2.3, 1.6), i = 6 gives (0, 3.9).
        const float angle = std::numbers::pi_v<float> * static_cast<float>(i) / 12;
        points.emplace_back(-wide * std::cos(angle), high - wide + wide * std::sin(angle), 0);
    }
    points.emplace_back(wide, -0.5f, 0);
    Shape arch(0.07f);
    arch.In({props[colour]}, 0.05f).Tube(points, thickness);
    // Pale bands around the tube. A band takes its direction from the points before and after it,
    // so the first and last point, which have only one neighbour, get none. With a radius of 0.38
    // and a thickness of 0.1 a band stands out 0.06 from the tube.
    arch.In({props["LightCream"]}, 0.02f);
    for (std::size_t i = 1; i + 1 < points.size(); i += 2)
        arch.Ring(points[i], thickness - 0.04f, 0.1f, points[i + 1] - points[i - 1]);
    return arch;
}
Shape RedArch(const Props& props) {
    return Arch(props, "Coral");
}
Shape BlueArch(const Props& props) {
    return Arch(props, "Sky");
}

// ---- what stands in a row around a field. Its ground is 1.2 above the sea.

constexpr float RowGround = 1.2f;

// Houses on a quay, their gables towards -Z: snow on the roofs, and light in the windows.
Shape Town(const Props& props) {
    // `wide` is half the width of a house. The houses stand 2.1 apart, which leaves a gap of 0.1
    // between their walls. `front` is where the front walls are, and `back` is the middle of the
    // houses, not their rear.
    constexpr float wide = 1, back = 1.1f, front = 0.15f;
    struct House {
        std::string_view Wall;
        float X, Eaves;
    };
    constexpr std::array houses = {House{"Coral", -4.2f, 2.7f}, House{"LightSun", -2.1f, 3.2f},
                                   House{"Sky", 0, 2.8f}, House{"Candy", 2.1f, 3.3f},
                                   House{"Leaf", 4.2f, 2.65f}};
    // Half the side of a square which, stood on its corner, is exactly as wide as the house. Its
    // lower half hides in the wall and its upper half is the gable, so a ridge is 1 above the
    // eaves: 3.7 for eaves at 2.7.
    constexpr float slope = wide / std::numbers::sqrt2_v<float>;
    Shape town(0.08f);
    // The quay's top is at RowGround, where the walls begin, and its foot is 3 lower, well below
    // the sea.
    town.In({props["White"]}, 0.1f).Box({0, RowGround - 1.5f, 0.9f}, {5.6f, 1.5f, 1.9f}, 0.15f);
    for (const House& house : houses)
        town.In({props[house.Wall]}, 0.02f)
            .Box({house.X, (RowGround + house.Eaves) / 2, back},
                 {wide, (house.Eaves - RowGround) / 2 + 0.05f, back - front}, 0.04f)
            .Box({house.X, house.Eaves, back}, {slope, slope, back - front}, 0.02f, {0, 0, 45});
    // Snow slabs, turned by 45 degrees to lie along the gable. The middle of a gable's slope is
    // 0.5 out and 0.5 up; 0.56 lifts the slab a little off it, and the added length makes it hang
    // over.
    town.In({props["White"]}, 0.06f);
    for (const House& house : houses)
        for (const float side : {-1.0f, 1.0f})
            town.Box({house.X + side * 0.56f, house.Eaves + 0.56f, back - 0.08f},
                     {slope + 0.14f, 0.11f, back - front + 0.1f}, 0.1f, {0, 0, -45 * side});
    town.In({props["DarkCoral"]}, 0.02f);
    for (const House& house : houses)
        town.Box({house.X + 0.55f, house.Eaves + 0.95f, back}, {0.15f, 0.45f, 0.15f}, 0.03f);
    town.In({props["Sun"]}, 0.02f);
    // The windows are centred on the plane of the front walls and 0.12 deep to both sides, so half
    // of them stands out and can be seen. One is in the gable, two are below the eaves.
    for (const House& house : houses) {
        town.Box({house.X, house.Eaves + 0.22f, front}, {0.17f, 0.22f, 0.12f}, 0.03f);
        for (const float side : {-0.48f, 0.48f})
            town.Box({house.X + side, house.Eaves - 0.5f, front}, {0.2f, 0.27f, 0.12f}, 0.03f);
    }
    return town;
}

// Benches full of people who look towards -Z, below flags on a line.
Shape Stands(const Props& props) {
    constexpr int benches = 3, seats = 11;
    constexpr float wide = 5.2f, step = 0.5f;
    // Where somebody sits. Seats are centred on 0, and a bench is 0.5 higher and 0.5 further back
    // than the one before. Benches shift by 0.2 in turn to the right and left, so that nobody sits
    // straight behind another: seat 0 is at about -4.24 on bench 0 and -4.64 on bench 1.
    const auto seat = [](int bench, int number) {
        const float shift = bench % 2 == 0 ? 0.2f : -0.2f;
        return Vector3((2 * static_cast<float>(number) + 1 - seats) * wide / seats * 0.94f + shift,
                       2.1f + step * static_cast<float>(bench), 0.3f + step * static_cast<float>(bench));
    };
    Shape stands(0.08f);
    stands.In({props["Grape"]}, 0.02f);
    for (int bench = 0; bench < benches; ++bench) {
        // Only the height and depth of the seat are used here. The box below is sized so that its
        // top is at that height and its foot at -1.2, whatever the bench.
        const Vector3 place = seat(bench, 0);
        stands.Box({0, place.Y / 2 - 0.6f, place.Z + 0.3f}, {wide, place.Y / 2 + 0.6f, 0.32f}, 0.05f);
    }
    constexpr std::array shirts = {"Coral", "Sun", "LightLeaf", "LightCream", "Candy"};
    // People are numbered through all benches, bench by bench, and a colour takes every fifth. The
    // step has to equal the number of shirts, or some people would get two bodies or none. The
    // heads go by threes in the same way, so a pairing of shirt and head comes back only after 15
    // people.
    for (int colour = 0; colour < 5; ++colour) {
        stands.In({props[shirts[static_cast<std::size_t>(colour)]]}, 0.02f);
        for (int i = colour; i < benches * seats; i += 5)
            stands.Ball(seat(i / seats, i % seats) + Vector3(0, 0.16f, 0), {0.2f, 0.24f, 0.17f});
    }
    constexpr std::array heads = {"Skin", "SkinBrown", "SkinTan"};
    for (int colour = 0; colour < 3; ++colour) {
        stands.In({props[heads[static_cast<std::size_t>(colour)]]}, 0.02f);
        for (int i = colour; i < benches * seats; i += 3)
            stands.Ball(seat(i / seats, i % seats) + Vector3(0, 0.5f, 0), Vector3(0.2f));
    }
    // The line hangs between three poles.
    constexpr float top = 5, behind = 2.4f;
    stands.In({props["LightCream"]}, 0.02f);
    for (const float x : {-wide, 0.0f, wide}) stands.Limb({x, 0, behind}, 0.09f, {x, top, behind}, 0.07f);
    constexpr std::array flags = {"Sun", "Coral", "Sky"};
    // Nine flags between two poles. A multiple of both 2 and 3 gives the two spans equally many
    // flags and the three colours equal shares.
    constexpr int count = 18;
    for (int colour = 0; colour < 3; ++colour) {
        stands.In({props[flags[static_cast<std::size_t>(colour)]]}, 0.01f);
        for (int i = colour; i < count; i += 3) {
            // `way` counts the spans between poles, from 0 to 2. `hang` is the place within the
            // span, from -0.5 to 0.5, and its square makes the line sag. Flag 4 has way 0.5 and
            // hang 0, so it hangs lowest, at 4.25; flag 0, close to a pole, has hang -0.44 and
            // hangs at about 4.72.
            const float way = (2 * static_cast<float>(i) + 1) / count, hang = way - std::floor(way) - 0.5f;
            stands.Box({(way - 1) * wide, top - 0.75f + 2.4f * hang * hang, behind}, {0.2f, 0.2f, 0.05f},
                       0.03f, {0, 0, 45});
        }
    }
    return stands;
}

// A giant ball that floats beside a house, which shows how large the ball is.
Shape BigBall(const Props& props) {
    // How far to the side the cottage stands. Its ridge is at about 4, the top of the ball at 2.1
    // + 2.4 = 4.5, so the ball towers over it.
    constexpr float house = 4.6f;
    Shape ball(0.1f);
    ball.In({props["Sun"], props["LightCream"], Look::Stripes}).Ball({0, 2.1f, 0}, Vector3(2.4f));
    ball.In({props["LightLeaf"]}, 0.3f).Ball({house, 0, 0}, {2.1f, 0.5f, 2.1f});
    ball.In({props["Cream"]}, 0.3f).Ball({house, -0.1f, 0}, {2.6f, 0.35f, 2.6f});
    ball.In({props["LightCream"]})
        .Box({house, 1.5f, 0}, {1.3f, 1.2f, 1.2f}, 0.1f)
        .Box({house, 2.75f, 0}, {0.88f, 0.88f, 1.15f}, 0.05f, {0, 0, 45});
    ball.In({props["Coral"]}, 0.05f);
    for (const float side : {-1.0f, 1.0f})
        ball.Box({house + side * 0.74f, 3.3f, 0}, {1.2f, 0.12f, 1.45f}, 0.08f, {0, 0, -45 * side});
    ball.Box({house, 1, -1.2f}, {0.34f, 0.65f, 0.08f}, 0.06f);
    ball.In({props["DarkSky"]});
    for (const float side : {-1.0f, 1.0f})
        ball.Disc({house + side * 0.8f, 1.7f, -1.2f}, 0.27f, 0.06f, 0.03f, Engine::Space::Forward);
    ball.In({props["Stone"]}).Limb({house + 0.75f, 3.2f, 0.5f}, 0.2f, {house + 0.75f, 4.4f, 0.5f}, 0.2f);
    return ball;
}

// A cottage with an open window, and a pie that cools on its sill.
Shape Pie(const Props& props) {
    // The hill and the beach are balls whose middles lie below the sea, so that only their flat
    // tops show: the larger hill rises to 1.2 and the beach stays under water at -0.2, as a pale
    // shoal.
    Shape house(0.08f);
    house.In({props["LightLeaf"]}, 1).Ball({0, -1, 2}, {10, 2.2f, 8}).Ball({8, -1, 1}, {6, 1.8f, 6});
    house.In({props["Cream"]}, 0.8f).Ball({1.5f, -1, 1.5f}, {14, 0.8f, 10});
    // The second box is a square on its corner, as in Town, and makes the gable. The front wall is
    // at z = 0, which the window, its frame and the sill refer to.
    house.In({props["LightCream"]}, 0.05f)
        .Box({0, 3.5f, 2}, {4.6f, 4.5f, 2}, 0.3f)
        .Box({0, 7.6f, 2}, {3.4f, 3.4f, 1.9f}, 0.3f, {0, 0, 45});
    // The open window is a dark panel on the wall, not a hole, so nothing behind it has to be
    // made.
    house.In({props["Ink"]}, 0.05f).Box({0, 4.6f, 0}, {2.1f, 1.9f, 0.06f}, 0.05f);
    house.In({props["Coral"]}, 0.1f)
        .Box({-2.9f, 9.8f, 1.6f}, {4.5f, 0.35f, 3}, 0.25f, {0, 0, 45})
        .Box({2.9f, 9.8f, 1.6f}, {4.5f, 0.35f, 3}, 0.25f, {0, 0, -45});
    house.In({props["DarkCoral"]}, 0.05f).Box({3, 10.9f, 2.4f}, {0.6f, 1.8f, 0.6f}, 0.1f);
    // Two posts, the beam above them and the sill. The sill's top is at 2.55 + 0.22 = 2.77, right
    // below the dish; move the one and the other must follow.
    house.In({props["Wood"]}, 0.04f)
        .Box({-2.25f, 4.6f, -0.1f}, {0.2f, 2.1f, 0.2f}, 0.08f)
        .Box({2.25f, 4.6f, -0.1f}, {0.2f, 2.1f, 0.2f}, 0.08f)
        .Box({0, 6.6f, -0.1f}, {2.45f, 0.2f, 0.2f}, 0.08f)
        .Box({0, 2.55f, -0.9f}, {3, 0.22f, 1.3f}, 0.1f);
    house.In({props["Sky"], props["LightSky"], Look::Stripes}, 0.05f)
        .Box({-3.3f, 4.6f, -0.35f}, {0.85f, 1.95f, 0.1f}, 0.08f, {0, -25, 0})
        .Box({3.3f, 4.6f, -0.35f}, {0.85f, 1.95f, 0.1f}, 0.08f, {0, 25, 0});
    house.In({props["Candy"]}, 0.1f)
        .Limb({-1.9f, 6.3f, -0.1f}, 0.4f, {-1.7f, 4.6f, -0.1f}, 0.18f)
        .Limb({1.9f, 6.3f, -0.1f}, 0.4f, {1.7f, 4.6f, -0.1f}, 0.18f);

    // The dish, crust, rim, lattice and steam are placed from this point, so the pie can be moved
    // as a whole.
    const Vector3 pie(0, 3, -1.1f);
    house.In({props["DarkSky"]}, 0.05f).Disc(pie, 1.25f, 0.25f, 0.15f);
    house.In({props["DarkCoral"]}, 0.1f).Ball(pie + Vector3(0, 0.2f, 0), {1.25f, 0.5f, 1.25f});
    house.In({props["Sun"]}, 0.08f).Ring(pie + Vector3(0, 0.3f, 0), 1.3f, 0.22f);
    for (const float turn : {45.0f, -45.0f})
        for (const float aside : {-0.55f, 0.0f, 0.55f}) {
            // The strip is moved aside along its own turned axis, so that the three strips of one
            // direction stay parallel. The height falls with the square of the distance, to follow
            // the crust: 0.62 in the middle, about 0.5 at the outer strips.
            const Vector3 away = Engine::Space::Turn(Engine::Space::Euler({0, turn, 0}), {aside, 0, 0});
            house.Box(pie + away + Vector3(0, 0.62f - 0.4f * aside * aside, 0), {0.13f, 0.1f, 1}, 0.07f,
                      {0, turn, 0});
        }
    // The steam is four balls that grow from 0.3 to 0.75 as they rise, and drift a little towards
    // the front.
    house.In({props["LightCream"], props["LightCream"], Look::Cloud}, 0.3f)
        .Ball(pie + Vector3(0.1f, 1.5f, 0), Vector3(0.3f))
        .Ball(pie + Vector3(-0.25f, 2.2f, -0.1f), Vector3(0.42f))
        .Ball(pie + Vector3(0.2f, 3.1f, -0.2f), Vector3(0.55f))
        .Ball(pie + Vector3(-0.3f, 4.2f, -0.3f), Vector3(0.75f));
    return house;
}

// A giant hammer, asleep on its island in a nightcap.
Shape SleepingHammer(const Props& props) {
    // The front of the head is at -1.25, so what is drawn at this depth stands out just enough to
    // be seen.
    constexpr float face = -1.33f;
    Shape hammer(0.12f);
    hammer.In({props["Cream"]}, 0.5f)
        .Ball({0, -0.2f, 0}, {3.2f, 1, 2.8f})
        .Ball({1.6f, -0.3f, 0.8f}, {2.4f, 0.8f, 2});
    hammer.In({props["Wood"]}, 0.1f).Limb({0, 0, 0}, 0.62f, {0, 4.4f, 0}, 0.5f);
    hammer.In({props["DarkWood"]}, 0.05f).Disc({0, 4.1f, 0}, 0.75f, 0.25f, 0.12f);
    hammer.In({props["Coral"]}, 0.1f).Box({0, 5.4f, 0}, {2.1f, 1.25f, 1.25f}, 0.35f);
    hammer.In({props["LightCream"]}, 0.05f);
    for (const float side : {-1.0f, 1.0f}) hammer.Box({side * 2.35f, 5.4f, 0}, {0.45f, 1.42f, 1.42f}, 0.3f);
    // The face is asleep: the eyes are curves that sag in the middle, from 5.65 at the ends to
    // 5.3.
    hammer.In({props["Ink"]});
    for (const float side : {-0.75f, 0.75f})
        hammer.Tube({{side - 0.45f, 5.65f, face},
                     {side - 0.25f, 5.4f, face},
                     {side, 5.3f, face},
                     {side + 0.25f, 5.4f, face},
                     {side + 0.45f, 5.65f, face}},
                    0.1f);
    hammer.Ball({0, 4.75f, face + 0.06f}, {0.2f, 0.24f, 0.12f});
    hammer.In({props["LightCoral"]});
    for (const float side : {-1.45f, 1.45f}) hammer.Ball({side, 5, face + 0.08f}, {0.32f, 0.22f, 0.1f});
    // The cap hangs down on one side.
    hammer.In({props["Sky"], props["LightCream"], Look::Stripes}, 0.3f)
        .Limb({0.5f, 6.6f, 0}, 1.15f, {0.9f, 7.9f, 0}, 0.8f)
        .Limb({0.9f, 7.9f, 0}, 0.8f, {2.3f, 8.3f, -0.1f}, 0.5f)
        .Limb({2.3f, 8.3f, -0.1f}, 0.5f, {3.4f, 7.2f, -0.2f}, 0.26f);
    // The bobble sits just past the last limb of the cap, which ends at (3.4, 7.2).
    hammer.In({props["LightCream"]}, 0.1f)
        .Ring({0.42f, 6.72f, 0}, 1.12f, 0.34f, {-0.2f, 1, 0})
        .Ball({3.55f, 6.8f, -0.2f}, Vector3(0.52f));
    return hammer;
}

// A cloud whose upper right corner was cut off. The cut has a seam, and beside it is a flower.
Shape CutCloud(const Props& props) {
    constexpr float edge = 0.9f, depth = 1.35f;  // where the cut begins, and how far in front its seam is
    // The order matters for the cut: the box is added last, and Cut then takes it away from the
    // cloud. Its lower left corner is at (edge, edge), and with a half depth of 4 it goes through
    // the whole cloud, which is at most 1.5 deep to a side.
    Shape cloud(0.16f);
    cloud.In({props["LightCream"], props["LightCream"], Look::Cloud}, 0.5f)
        .Ball({0, 0.4f, 0}, {3.6f, 2.8f, 1.5f})
        .Ball({-3.1f, 1.9f, 0}, {1.9f, 1.8f, 1.4f})
        .Ball({-3.5f, -0.9f, 0}, {2, 1.8f, 1.4f})
        .Ball({-0.9f, 3, 0}, {2.1f, 1.9f, 1.4f})
        .Ball({2.2f, 2.6f, 0}, {2.3f, 2.2f, 1.4f})
        .Ball({3.3f, -0.6f, 0}, {2.1f, 2, 1.4f})
        .Ball({0.5f, -1.9f, 0}, {2.6f, 1.5f, 1.4f})
        .Box({edge + 5, edge + 5, 0}, {5, 5, 4}, 0.02f)
        .Cut();
    // The seam runs along both cuts.
    cloud.In({props["Coral"]}, 0.02f);
    // A pass adds one stitch beside the upright cut and one below the level cut, both 0.35 from
    // the edge. Stitches are 0.4 long with gaps of 0.35: the first runs from 1.05 to 1.45, the
    // last from 4.05 to 4.45.
    for (int i = 0; i < 5; ++i) {
        const float start = edge + 0.15f + 0.75f * static_cast<float>(i), end = start + 0.4f;
        cloud.Limb({edge - 0.35f, start, -depth}, 0.11f, {edge - 0.35f, end, -depth}, 0.11f);
        cloud.Limb({start, edge - 0.35f, -depth}, 0.11f, {end, edge - 0.35f, -depth}, 0.11f);
    }
    const Vector3 flower(-1.6f, 0.6f, -1.5f);
    cloud.In({props["Candy"]}, 0.05f);
    for (int i = 0; i < 5; ++i) {
        // Begins at the top, at 90 degrees, and goes on in fifths of a circle, 72 degrees each.
        const float angle = std::numbers::pi_v<float> * (0.5f + 0.4f * static_cast<float>(i));
        cloud.Ball(flower + Vector3(0.62f * std::cos(angle), 0.62f * std::sin(angle), 0),
                   {0.46f, 0.46f, 0.2f});
    }
    cloud.In({props["Sun"]}).Ball(flower - Vector3(0, 0, 0.1f), {0.36f, 0.36f, 0.22f});
    return cloud;
}

// Two icebergs, a tall one that leans and a low one, with a window of ice between them.
Shape Iceberg(const Props& props) {
    Shape ice(0.3f);
    // The dark slab at the waterline joins the feet of both icebergs.
    ice.In({props["DarkIce"]}, 0.4f).Box({0.4f, 0, 0}, {7.4f, 0.7f, 3.6f}, 0.6f);
    // Of the four blocks the first two are the tall berg and the third the low one. The fourth
    // lies across between them at a height of 5, and the gap under it is the window.
    ice.In({props["Ice"]}, 0.5f)
        .Box({-2.8f, 4.2f, 0}, {2.1f, 5.6f, 2.4f}, 0.5f, {6, 24, -12})
        .Box({-4.8f, 1.8f, 0.4f}, {1.9f, 3, 2.2f}, 0.5f, {0, -18, 16})
        .Box({4, 2.2f, 0}, {1.9f, 3.4f, 2.2f}, 0.5f, {-5, 30, 14})
        .Box({1.2f, 5, 0}, {3.6f, 1, 1.7f}, 0.5f, {0, 8, -14});
    // The caps of snow repeat the turns of the first three blocks, so that they lie flat on the
    // slanted tops. Whoever tilts a block has to tilt its cap by the same angles.
    ice.In({props["White"]}, 0.4f)
        .Box({-1.5f, 9.7f, -0.6f}, {2.25f, 0.6f, 2.55f}, 0.5f, {6, 24, -12})
        .Box({-5.7f, 4.8f, 0.4f}, {2, 0.5f, 2.3f}, 0.4f, {0, -18, 16})
        .Box({3.1f, 5.5f, 0.3f}, {2, 0.5f, 2.3f}, 0.4f, {-5, 30, 14});
    return ice;
}

// A lighthouse below a quilt of finish flags. Its lamp shows below the hem.
Shape LampInBed(const Props& props) {
    // `top` is five bands of 4.4 each. If the number or height of the bands changes, it has to
    // change with them, or the gallery and lamp come loose from the tower.
    constexpr float top = 22, width = 4.6f, step = 4.4f;
    Shape tower(0.22f);
    // Red and white, from the sea up.
    for (int i = 0; i < 5; ++i) {
        const float low = step * static_cast<float>(i), high = low + step;
        // The radius depends on the height alone, so a band starts as wide as the one below it
        // ends: 5.4 at the sea, about 4.19 at the top.
        const auto radius = [](float height) { return 5.4f - 0.055f * height; };
        tower.In({props[i % 2 == 0 ? "LightCream" : "Coral"]}, 0.02f)
            .Limb({0, low, 0}, radius(low), {0, high, 0}, radius(high));
    }
    tower.In({props["Cream"]}, 0.4f).Ball({0, 0, 0}, {9, 2.4f, 8}).Ball({5, -0.6f, 2}, {5, 2, 5});
    tower.In({props["DarkStone"]}, 0.05f).Disc({0, top, 0}, 5.6f, 0.35f, 0.2f);
    tower.In({props["Sun"]}, 0.05f).Disc({0, top + 1.5f, 0}, 3.2f, 1.4f, 0.4f);
    // The quilt hangs over the lamp, in folds.
    Shape& quilt = tower.In({props["Ink"], props["LightCream"], Look::Squares}, 0.7f);
    // The middle of the quilt reaches down to 22 + 4.4 - 3.1 = 23.3, while the lamp begins at
    // about 22.1, so a strip of light stays free.
    quilt.Ball({0, top + 4.4f, 0}, {width, 3.1f, width});
    for (int i = 0; i < 9; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / 9;
        const Vector3 out(std::cos(angle), 0, std::sin(angle));
        // Folds end at heights of 23.4 and 24.2 in turn, which makes the hem wavy. As nine is odd,
        // folds 8 and 0 are neighbours and both hang low.
        quilt.Limb(out * 3 + Vector3(0, top + 4.6f, 0), 1.3f,
                   out * 4.4f + Vector3(0, top + (i % 2 == 0 ? 1.4f : 2.2f), 0), 0.75f);
    }
    // The pillow.
    tower.In({props["Candy"]}, 0.3f).Box({0, top + 7.6f, 0}, {2.4f, 0.7f, 1.6f}, 0.65f, {0, 20, 8});
    return tower;
}

// A tower with a clock on each side, a minute before twelve, and the works that drive it.
Shape ClockTower(const Props& props) {
    // `wall` is half the width of the tower, and so the distance of a wall from the middle. `high`
    // is the height of the middle of the clocks.
    constexpr float pi = std::numbers::pi_v<float>, wall = 2.2f, high = 7;
    Shape tower(0.13f);
    tower.In({props["LightStone"]}, 0.2f).Box({0, 4, 0}, {wall, 5.2f, wall}, 0.3f);
    tower.In({props["Stone"]}, 0.1f)
        .Box({0, 0.2f, 0}, {2.7f, 0.9f, 2.7f}, 0.25f)
        .Box({0, 4.7f, 0}, {2.45f, 0.2f, 2.45f}, 0.12f)
        .Box({0, 9.3f, 0}, {2.6f, 0.3f, 2.6f}, 0.15f);
    tower.In({props["Grape"]}, 0.2f).Limb({0, 9.8f, 0}, 2.5f, {0, 13, 0}, 0.3f);
    tower.In({props["Sun"]}).Ball({0, 13.6f, 0}, Vector3(0.45f));

    // `at` gives a point in front of one of the walls: to the right, up and outwards.
    const auto onEachWall = [](const auto& add) {
        // Calls `add` once for each wall, and hands it a function that keeps the turn of that
        // wall. What `add` builds is thus written once, as if for the front.
        for (const float degrees : {0.0f, 90.0f, 180.0f, 270.0f})
            add([turn = Engine::Space::Euler({0, degrees, 0})](float right, float up, float out) {
                // The front wall is at -wall, and outwards is further towards -Z: on the front, a
                // point 0.16 out lies at z = -2.36.
                return Engine::Space::Turn(turn, {right, up, -wall - out});
            });
    };
    // A hand of the clock, or two teeth of a wheel.
    const auto addRay = [&](const auto& at, const Vector3& from, float degrees, float start, float end,
                            float radius) {
        // Degrees count from straight up, with sine for the right and cosine for up, so they run
        // clockwise like the hands.
        const float x = std::sin(degrees * pi / 180), y = std::cos(degrees * pi / 180);
        tower.Limb(at(from.X + start * x, from.Y + start * y, from.Z), radius,
                   at(from.X + end * x, from.Y + end * y, from.Z), radius);
    };
    // The wheels are 1.73 apart sideways and 0.65 in height, so about 1.85 in all. That is the
    // reach of their teeth together, 1.15 + 0.7, so they seem to mesh while the discs stay apart.
    // Move or resize one, and this sum has to hold again.
    constexpr Vector3 face(0, high, 0.16f), wheel(-0.75f, 2.7f, 0.15f), smallWheel(0.98f, 2.05f, 0.15f);
    tower.In({props["LightCream"]});
    onEachWall([&](const auto& at) {
        tower.Disc(at(0, high, -0.2f), 1.8f, 0.35f, 0.1f, at(0, 0, 1) - at(0, 0, 0));
    });
    tower.In({props["Sun"]}, 0.05f);
    onEachWall([&](const auto& at) {
        // The difference of two points cancels the distance of the wall and leaves the direction
        // that points away from it.
        const Vector3 out = at(0, 0, 1) - at(0, 0, 0);
        tower.Ring(at(0, high, 0.08f), 1.85f, 0.2f, out)
            .Disc(at(wheel.X, wheel.Y, wheel.Z), 0.95f, 0.16f, 0.06f, out)
            .Disc(at(smallWheel.X, smallWheel.Y, smallWheel.Z), 0.5f, 0.16f, 0.06f, out);
        // A ray with a start below 0 goes through the hub and comes out on the other side. So five
        // rays, 36 degrees apart, give ten teeth.
        for (int i = 0; i < 5; ++i) addRay(at, wheel, 36 * static_cast<float>(i), -1.15f, 1.15f, 0.15f);
        for (int i = 0; i < 3; ++i)
            addRay(at, smallWheel, 60 * static_cast<float>(i) + 20, -0.7f, 0.7f, 0.15f);
    });
    tower.In({props["Ink"]});
    // Both hands have negative angles and so stand just left of twelve. Their negative starts let
    // a short tail stick out behind the middle. Marks for the hours follow every 30 degrees near
    // the rim.
    onEachWall([&](const auto& at) {
        addRay(at, face, -3, -0.25f, 0.95f, 0.13f);
        addRay(at, face, -14, -0.3f, 1.4f, 0.1f);
        for (int hour = 0; hour < 12; ++hour)
            addRay(at, {0, high, 0.12f}, 30 * static_cast<float>(hour), 1.42f, 1.52f, 0.08f);
        tower.Ball(at(wheel.X, wheel.Y, 0.3f), Vector3(0.2f));
    });
    return tower;
}

// A bow over the way, from cloud to cloud. Its feet stand 30 m to both sides.
Shape Rainbow(const Props& props) {
    constexpr std::array colours = {"Coral", "Ginger", "Sun", "Leaf", "Sky", "Grape"};
    constexpr float radius = 33, width = 1.1f;
    constexpr int steps = 24;
    Shape rainbow(0.5f);
    for (std::size_t i = 0; i < colours.size(); ++i) {
        // Bands go inwards in steps of 1.87, less than the 2.2 that a tube is thick, so they
        // overlap and no sky shows between them. The outermost has a radius of 33, the sixth
        // 23.65.
        const float reach = radius - 1.7f * width * static_cast<float>(i);
        std::vector<Vector3> points;
        for (int step = 0; step <= steps; ++step) {
            const float angle = std::numbers::pi_v<float> * static_cast<float>(step) / steps;
            points.emplace_back(-reach * std::cos(angle), reach * std::sin(angle), 0);
        }
        rainbow.In({props[colours[i]], props[colours[i]], Look::Backdrop}, 0.05f).Tube(points, width);
    }
    // Three balls on a side hide the open ends of the bands, which come down between 23.65 and 33
    // from the middle.
    rainbow.In({props["LightCream"], props["LightCream"], Look::Cloud}, 1.2f);
    for (const float side : {-1.0f, 1.0f})
        rainbow.Ball({side * 29, 0, 0}, {7, 4.5f, 4.5f})
            .Ball({side * 34, -0.6f, 1}, {5, 3.2f, 4})
            .Ball({side * 24.5f, -0.8f, -1}, {3.6f, 2.6f, 3.4f});
    return rainbow;
}

// A sleeping moon in a nightcap. Look::Backdrop keeps it bright, however far away it is.
Shape Moon(const Props& props) {
    // Paint for the moon, the same colour twice, so that the look has nothing to blend between.
    const auto lit = [&](std::string_view colour) {
        return Paint{props[colour], props[colour], Look::Backdrop};
    };
    Shape moon(0.3f);
    // The second ball is taken away from the first and leaves a crescent that is open to the
    // right. It is deeper than the moon, 6 against 3, so that the bite goes right through.
    moon.In(lit("LightSun"), 0.2f).Ball({}, {10, 10, 3}).Ball({6.4f, 1.6f, 0}, {8.4f, 8.4f, 6}).Cut();
    // The eye and mouth lie at depths from -2.3 to -2.5, close to the curved front of the moon.
    // Points nearer to its edge need a smaller depth.
    moon.In(lit("Ink"), 0.05f)
        .Tube({{-6.6f, 1.6f, -2.3f}, {-5.8f, 0.9f, -2.5f}, {-4.8f, 0.8f, -2.5f}, {-4, 1.4f, -2.3f}}, 0.26f)
        .Tube({{-5.4f, -3.2f, -2.5f}, {-4.6f, -3.8f, -2.4f}, {-3.6f, -3.7f, -2.3f}}, 0.26f);
    moon.In(lit("Candy"), 0.1f).Ball({-6.4f, -1.4f, -2.1f}, {1, 0.8f, 0.5f});
    moon.In(lit("Grape"), 0.3f)
        .Limb({-3.4f, 8.4f, 0}, 3.6f, {-6.6f, 13, 0}, 1.9f)
        .Limb({-6.6f, 13, 0}, 1.9f, {-11.4f, 12, 0}, 0.9f);
    moon.In(lit("LightCream"), 0.3f)
        .Tube({{-7, 6.9f, 0}, {-3.6f, 8, 0}, {0, 9, 0}}, 1.3f)
        .Ball({-12.2f, 10.8f, 0}, Vector3(1.6f));
    return moon;
}

// A kiosk in a giant nightcap, which hangs down to its window.
Shape Nightcap(const Props& props) {
    Shape kiosk(0.14f);
    kiosk.In({props["Wood"]}, 0.1f).Disc({0, 0.3f, 0}, 3.6f, 0.4f, 0.2f);
    kiosk.In({props["LightCream"]}, 0.1f).Box({0, 2.6f, 0}, {2.3f, 2.3f, 2}, 0.35f);
    // The window is a dark panel that sticks out a little from the front wall at z = -2.
    kiosk.In({props["Ink"]}).Box({0, 3, -1.95f}, {1.5f, 0.8f, 0.12f}, 0.1f);
    kiosk.In({props["Sun"]}, 0.05f).Box({0, 2, -2.3f}, {1.9f, 0.14f, 0.5f}, 0.1f);
    // A chain of limbs: one begins at the point and with the radius where the last ended, so the
    // cap bends without steps. Change a joint in both places.
    kiosk.In({props["Grape"]}, 0.7f)
        .Limb({0, 4.9f, 0}, 2.7f, {0.4f, 7, 0}, 1.9f)
        .Limb({0.4f, 7, 0}, 1.9f, {2, 8.7f, -0.2f}, 1.1f)
        .Limb({2, 8.7f, -0.2f}, 1.1f, {4, 8.3f, -0.5f}, 0.7f)
        .Limb({4, 8.3f, -0.5f}, 0.7f, {4.9f, 6.5f, -0.7f}, 0.4f);
    kiosk.In({props["LightGrape"]}, 0.05f)
        .Ring({0.25f, 6.3f, 0}, 2.12f, 0.3f, {0.2f, 1, 0})
        .Ring({1.2f, 8, -0.1f}, 1.4f, 0.26f, {0.7f, 0.7f, -0.1f});
    // The brim's lower edge is at 4.4 - 0.62 = 3.78, which just touches the top of the window at
    // 3.8.
    kiosk.In({props["LightCream"]}, 0.2f)
        .Ring({0, 4.4f, 0}, 2.75f, 0.62f)
        .Ball({5, 5.7f, -0.7f}, Vector3(0.95f));
    return kiosk;
}

// A ship in full sail, aground on a hill.
Shape ShipOnHill(const Props& props) {
    constexpr float deck = 6, length = 6, width = 2.2f;
    Shape ship(0.14f);
    // The hill rises to 3.9 and the keel is at 6 - 3.4 = 2.6, so the ship sits 1.3 deep in the
    // ground.
    ship.In({props["LightLeaf"]}, 1).Ball({0, -0.5f, 0}, {9, 4.4f, 6}).Ball({7, -0.8f, 1}, {5, 2.4f, 4.5f});
    ship.In({props["Cream"]}, 0.8f).Ball({1, -0.9f, 0}, {13, 1.2f, 8});
    // The hull is a ball with its upper half cut off. The box starts at the height of the deck and
    // is larger than the hull on all sides, so that what is left ends in a flat deck.
    ship.In({props["Wood"], props["LightWood"], Look::Boards}, 0.1f)
        .Ball({0, deck, 0}, {length, 3.4f, width})
        .Box({0, deck + 2, 0}, {length + 1, 2, width + 1}, 0)
        .Cut();
    std::vector<Vector3> rail;
    // Follows the edge of the deck, with the hull's own length and width. The 33rd point falls on
    // the first, at a full turn, which closes the rail.
    for (int i = 0; i <= 32; ++i) {
        const float angle = std::numbers::pi_v<float> * static_cast<float>(i) / 16;
        rail.emplace_back(length * std::cos(angle), deck, width * std::sin(angle));
    }
    ship.In({props["Coral"]}, 0.1f).Tube(rail, 0.24f);
    ship.In({props["DarkWood"]}, 0.05f)
        .Limb({length - 0.4f, deck, 0}, 0.2f, {length + 2.6f, deck + 1.6f, 0}, 0.1f);
    for (const float x : {-2.3f, 2.1f}) {
        // The mast at -2.3 is the taller one and ends at 14.4, the other at 13.2. Sails hang at
        // equal heights on both, while the flag goes with the top.
        const float top = deck + (x < 0 ? 8.4f : 7.2f);
        ship.In({props["DarkWood"]}, 0.05f).Limb({x, deck - 1, 0}, 0.24f, {x, top, 0}, 0.14f);
        ship.In({props["LightCream"], props["Coral"], Look::Stripes}, 0.1f)
            .Box({x, deck + 2.9f, -0.35f}, {1.9f, 1.5f, 0.16f}, 0.12f, {-6, 0, 0})
            .Box({x, deck + 5.6f, -0.3f}, {1.35f, 0.9f, 0.14f}, 0.1f, {-6, 0, 0});
        ship.In({props["Sun"]}, 0.05f)
            .Box({x + 0.75f, top - 0.3f, 0}, {0.75f, 0.34f, 0.06f}, 0.05f, {0, 0, 6});
    }
    return ship;
}

// ---- what one runs to

struct Colours {
    // What differs between the castles. Names of colours, looked up in Props; doors, flags,
    // windows and the slide look the same in all of them.
    std::string_view Wall, Trim, Roof, Hill, Shore;
};
// A castle on its hill by the sea: five towers, flags, light in the windows, and a slide down to the water.
Shape Castle(const Props& props, const Colours& colours) {
    Shape castle(0.2f);
    castle.In({props[colours.Hill]}, 1.2f)
        .Ball({0, -0.6f, 0.5f}, {10.5f, 4, 7})
        .Ball({7.5f, -0.8f, 1}, {6.5f, 2.9f, 5})
        .Ball({-8, -0.8f, 0}, {6, 2.5f, 5});
    castle.In({props[colours.Shore]}, 0.8f).Ball({0, -0.5f, 0}, {16, 1.2f, 9});

    // `Radius` is that at the foot. Trim, roof, pole and flag are placed from `Top` in shares of
    // the radius, so a tower can be changed here alone.
    struct Tower {
        float X, Z, Radius, Top;
    };
    constexpr std::array towers = {Tower{0, 0.6f, 1.75f, 11}, Tower{-4.3f, 0, 1.3f, 7.4f},
                                   Tower{4.2f, 0, 1.3f, 6.4f}, Tower{-2.3f, 1.9f, 1, 9.4f},
                                   Tower{2.6f, 1.9f, 1.05f, 8.6f}};
    castle.In({props[colours.Wall]}, 0.02f).Box({0, 4, 0.2f}, {4.2f, 1.7f, 0.9f}, 0.15f);
    for (const Tower& tower : towers)
        castle.Limb({tower.X, 2, tower.Z}, tower.Radius, {tower.X, tower.Top, tower.Z}, 0.86f * tower.Radius);
    // Battlements on the wall, whose top is at 5.7. They leave out the middle, where the great
    // tower with its radius of 1.75 stands in the way.
    castle.In({props[colours.Trim]}, 0.02f);
    for (const float x : {-2.55f, -1.95f, 1.95f, 2.55f, -3.15f, 3.15f})
        castle.Box({x, 5.95f, -0.4f}, {0.2f, 0.35f, 0.3f}, 0.08f);
    for (const Tower& tower : towers)
        castle.Ring({tower.X, tower.Top + 0.2f, tower.Z}, 0.95f * tower.Radius, 0.22f * tower.Radius);
    // Roofs begin wider than the tower, at 1.12 times its radius, so that they have eaves. The
    // great tower's runs from about 12.3 up to 16.6.
    castle.In({props[colours.Roof]}, 0.1f);
    for (const Tower& tower : towers)
        castle.Limb({tower.X, tower.Top + 0.75f * tower.Radius, tower.Z}, 1.12f * tower.Radius,
                    {tower.X, tower.Top + 3.2f * tower.Radius, tower.Z}, 0.08f);
    castle.In({props["DarkWood"]}, 0.02f);
    for (const Tower& tower : towers) {
        // Slightly below the tip of the roof, at 3.1 instead of 3.2 radii, so that the pole is
        // rooted in it.
        const float top = tower.Top + 3.1f * tower.Radius;
        castle.Limb({tower.X, top, tower.Z}, 0.09f, {tower.X, top + 1.5f, tower.Z}, 0.09f);
    }
    castle.Ball({0, 3.4f, -1.1f}, {0.95f, 1.7f, 0.35f});
    castle.In({props["Coral"]}, 0.05f);
    for (const Tower& tower : towers)
        castle.Box({tower.X + 0.62f, tower.Top + 3.1f * tower.Radius + 1.15f, tower.Z}, {0.6f, 0.3f, 0.08f},
                   0.07f, {0, 0, -6});
    // A tower narrows to 0.86 of its radius at the top, so windows set at 0.87 lie about on its
    // surface and half of them shows.
    castle.In({props["Sun"]}, 0.05f);
    for (const Tower& tower : towers)
        castle.Ball({tower.X, tower.Top - 1.3f, tower.Z - 0.87f * tower.Radius}, {0.34f, 0.55f, 0.2f});
    castle.Ball({0, 7.2f, -1}, {0.34f, 0.55f, 0.2f});
    std::vector<Vector3> slide;
    for (int i = 0; i <= 14; ++i) {
        // `slow` eases from 0 to 1 with a level start and end, so the slide leaves the castle and
        // meets the water gently. Its height falls from 6 to 0.4 and is 3.2 halfway. The sine bows
        // the slide forward, to z = -4.4 at about t = 0.6, before it swings back to about -2.75.
        const float t = static_cast<float>(i) / 14, slow = t * t * (3 - 2 * t);
        slide.emplace_back(4.6f + 7.4f * t, 5.6f * (1 - slow) + 0.4f, -1 - 3.4f * std::sin(t * 2.6f));
    }
    castle.In({props["Sun"]}, 0.1f).Tube(slide, 0.55f);
    return castle;
}
Shape MeadowCastle(const Props& props) {
    return Castle(props, {"Candy", "LightCandy", "Grape", "LightLeaf", "Cream"});
}
Shape IceCastle(const Props& props) {
    return Castle(props, {"Ice", "White", "Sky", "White", "Ice"});
}
Shape CloudCastle(const Props& props) {
    return Castle(props, {"LightCream", "LightSun", "Sky", "LightCream", "LightCream"});
}

// A big wheel: the stand, and the wheel with its cabins, which turns on this axle.
constexpr Vector3 WheelAxle(0, 9, -0.3f);
// The two legs lean together behind the wheel, at z = 0.8, near the height of the axle. The deck's
// top is at 0.8, and a cabin at the bottom reaches down to 9 - 7 - 1.1 = 0.9, so the axle can't be
// much lower.
Shape WheelStand(const Props& props) {
    Shape stand(0.18f);
    stand.In({props["LightWood"]}, 0.1f).Box({0, 0.2f, 0.5f}, {7.5f, 0.6f, 3}, 0.3f);
    stand.In({props["Wood"]}, 0.05f);
    for (const float x : {-6.0f, -2.0f, 2.0f, 6.0f}) stand.Limb({x, -1, -1.8f}, 0.3f, {x, 0.2f, -1.8f}, 0.3f);
    stand.In({props["LightCream"]}, 0.1f);
    for (const float side : {-1.0f, 1.0f})
        stand.Limb({side * 4, 0.5f, 1}, 0.45f, {0, WheelAxle.Y, 0.8f}, 0.35f);
    stand.In({props["Candy"]}, 0.1f);
    for (const float side : {-1.0f, 1.0f})
        stand.Box({side * 5.4f, 1.7f, 0}, {1, 0.95f, 0.9f}, 0.2f)
            .Limb({side * 5.4f, 3, 0}, 1.2f, {side * 5.4f, 3.9f, 0}, 0.15f);
    return stand;
}
// Lies flat in X and Z like the sails, with its middle on 0, as Add tips it up and spins it about
// its own Up.
Shape Wheel(const Props& props) {
    constexpr float radius = 7;
    constexpr std::array cabins = {"Coral", "Sun", "Leaf", "Sky", "Grape", "Candy", "Ginger", "Sky"};
    const auto at = [](std::size_t cabin, float reach) {
        // An eighth of a circle for each cabin. The 4 goes with eight cabins and has to be half
        // their number.
        const float angle = std::numbers::pi_v<float> * static_cast<float>(cabin) / 4;
        return Vector3(reach * std::cos(angle), 0, reach * std::sin(angle));
    };
    Shape wheel(0.18f);
    wheel.In({props["Grape"]}, 0.05f).Ring({}, radius, 0.28f).Ring({}, 0.55f * radius, 0.2f);
    wheel.In({props["LightGrape"]}, 0.05f);
    for (std::size_t i = 0; i < cabins.size(); ++i) wheel.Limb({}, 0.17f, at(i, radius), 0.17f);
    wheel.In({props["Sun"]}, 0.05f).Disc({}, 1.1f, 0.5f, 0.2f);
    for (std::size_t i = 0; i < cabins.size(); ++i) {
        wheel.In({props[cabins[i]]}, 0.05f).Ball(at(i, radius), {1.1f, 0.9f, 1.1f});
        // The pale ball is narrower than the cabin but longer along the axle, 1 against 0.9, so it
        // peeps out at the front and back as a window.
        wheel.In({props["LightCream"]}, 0.05f).Ball(at(i, radius), {0.6f, 1, 0.6f});
    }
    return wheel;
}

// A row of the table below. What comes after `Make` has a default, so that a row names only what
// is special about it.
struct Kind {
    std::string_view Name;
    Shape (*Make)(const Props&);
    // The part that turns on an axle towards -Z, if there is one. It is made so that it turns about its own
    // Up.
    Shape (*MakeTurning)(const Props&) = nullptr;
    // In the landmark's own space, before its size and turn are applied.
    Vector3 Axle{};
    float Speed = 0;      // degrees in a second
    float Slack = 0.03f;  // metres; thin shapes need less
    Shadow Falls = Shadow::Falls;
};
// The names that scenes use. Both Add and IsLandmark search here, so a new landmark needs just its
// builder and a row.
constexpr std::array Kinds = {
    Kind{"castle", MeadowCastle},
    Kind{"icecastle", IceCastle},
    Kind{"cloudcastle", CloudCastle},
    Kind{"wheel", WheelStand, Wheel, WheelAxle, 4},
    Kind{"windmill", Windmill, Sails, MillAxle, 22},
    Kind{.Name = "stalls", .Make = Stalls, .Slack = 0.008f},
    Kind{"redgoal", RedGoal},
    Kind{"bluegoal", BlueGoal},
    Kind{.Name = "redarch", .Make = RedArch, .Falls = Shadow::None},
    Kind{.Name = "bluearch", .Make = BlueArch, .Falls = Shadow::None},
    Kind{.Name = "town", .Make = Town, .Slack = 0.02f, .Falls = Shadow::None},
    Kind{.Name = "stands", .Make = Stands, .Slack = 0.02f, .Falls = Shadow::None},
    Kind{"bigball", BigBall},
    Kind{"pie", Pie},
    Kind{"cloud", CutCloud},
    Kind{"hammer", SleepingHammer},
    Kind{"iceberg", Iceberg},
    Kind{"lamp", LampInBed},
    Kind{"clock", ClockTower},
    Kind{"rainbow", Rainbow},
    Kind{"moon", Moon},
    Kind{"nightcap", Nightcap},
    Kind{"ship", ShipOnHill},
};

// Shows one landmark, with `paint` applied to both of its parts so that they match. `name` has to
// be in Kinds, as the row is read straight from the search; IsLandmark answers that beforehand.
// `shadow` is a wish: a kind that is marked Shadow::None casts none either way.
void Add(Props& props, GameObject& landmarks, std::string_view name, const Stand& at, Shadow shadow,
         const std::function<Shape(Shape)>& paint) {
    const Kind& kind = *std::ranges::find(Kinds, name, &Kind::Name);
    props.Show(landmarks, paint(kind.Make(props)), at, kind.Falls == Shadow::None ? Shadow::None : shadow,
               kind.Slack);
    if (!kind.MakeTurning) return;
    // The axle has to be turned and scaled like the landmark itself. A windmill of size 2 without
    // a turn has its hub 8 up and 4.4 in front. The extra -90 degrees tip the part's own Up
    // towards -Z; adding them to the angles relies on landmarks being turned about Up alone, as
    // both callers do.
    const Quaternion turn = Engine::Space::Euler(at.Degrees);
    props.ShowTurning(landmarks, paint(kind.MakeTurning(props)),
                      {at.Position + Engine::Space::Turn(turn, kind.Axle) * at.Scale,
                       at.Degrees + Vector3(-90, 0, 0), at.Scale},
                      kind.Speed, kind.Slack);
}

// A landmark as it looks from far away: the air has taken a part of its colours. The weather does not change
// them.
Shape SeenFromAfar(Shape shape, const Engine::Colour& air) {
    // How much of the colour comes from the air.
    constexpr float share = 0.34f;
    // One channel. An own value of 200 in air of 100 becomes 0.66 * 200 + 0.34 * 100 = 166. A mean
    // of two bytes can't leave the range of a byte, so the cast loses nothing.
    const auto mix = [](std::uint8_t own, std::uint8_t other) {
        return static_cast<std::uint8_t>(
            std::lround((1 - share) * static_cast<float>(own) + share * static_cast<float>(other)));
    };
    // Only the first colour of a skin survives, and it fills both places. Stripes, squares and
    // boards turn plain, as such patterns would be lost at that distance.
    for (Skin& skin : shape.Skins) {
        const Engine::Colour own = skin.Coat.First;
        const Engine::Colour seen(mix(own.R, air.R), mix(own.G, air.G), mix(own.B, air.B), 255);
        skin.Coat = {seen, seen, Look::Backdrop};
    }
    return shape;
}

}  // namespace

// Compares the whole name, with upper and lower case apart.
bool IsLandmark(std::string_view name) {
    return std::ranges::find(Kinds, name, &Kind::Name) != Kinds.end();
}

// Landmarks are placed from 0 and goals from the finish, both at the level of the water, as the
// builders take 0 for the sea.
void AddLandmarks(Props& props, GameObject& land, const Site& site, const Scene& scene) {
    GameObject& landmarks = *land.Home().Create("Landmarks", land);
    // Courses that are put together begin at 0.
    const Vector3 start(0, site.WaterLevel(), 0);
    // These keep their colours, since std::identity hands the shape on as it is.
    for (const Scene::Landmark& landmark : scene.Landmarks) {
        Add(props, landmarks, landmark.Name, {start + landmark.Place, {0, landmark.Turn, 0}, landmark.Size},
            Shadow::Falls, std::identity());
    }
    const Engine::Colour air = ReadHour(scene).SkyLow;
    // Goals cast no shadow, and the air is mixed into their colours.
    for (const Scene::Goal& goal : scene.Goals) {
        // Takes only X and Z from the finish, so that a finish high above the sea doesn't lift the
        // goal out of the water.
        const Vector3 degrees(0, goal.Turn, 0), finish(site.Finish().X, site.WaterLevel(), site.Finish().Z);
        // The same angle turns the goal and chooses the direction in which it stands, so the
        // finish sees the same side of it whatever the turn.
        const Vector3 way = Engine::Space::Turn(Engine::Space::Euler(degrees), Engine::Space::Forward);
        Add(props, landmarks, goal.Name, {finish + way * goal.Away, degrees, goal.Size}, Shadow::None,
            [&](Shape shape) { return SeenFromAfar(std::move(shape), air); });
    }
}

Shape MillHouse(const Props& props, float axleHeight, float axleLength) {
    Shape mill(0.1f);
    mill.In({props["LightCream"]}, 0.1f).Limb({0, 0.2f, 0}, 1.7f, {0, axleHeight - 0.4f, 0}, 1.35f);
    mill.In({props["Wood"]}, 0.15f)
        .Limb({0, axleHeight + 0.5f, 0}, 1.6f, {0, axleHeight + 2.4f, 0}, 0.25f)
        .Disc({0, 0.1f, 0}, 2, 0.2f, 0.1f);
    mill.In({props["DarkWood"]}, 0.05f).Limb({0, axleHeight, 0}, 0.3f, {0, axleHeight, -axleLength}, 0.25f);
    mill.In({props["Sun"]}, 0.05f).Ball({0, axleHeight, -axleLength - 0.2f}, Vector3(0.45f));
    return mill;
}

}  // namespace Art
