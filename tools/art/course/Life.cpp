/*
 * Builds balloons, boats, gulls, toy animals, penguins and lanterns from simple solids and sets
 * them moving in slow circles on both sides of a course. A table pairs each name with the function
 * that builds the shape and with the measures that place it. For each piece, AddLife picks a place
 * along the way, pushes it outwards until it is clear, has the shape built around 0, shifts it to
 * the rim of its circle and hands it over to be shown turning. Swimmers also go into a list of
 * taken water, which those after them avoid.
 */
#include "tools/art/course/Life.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "platform/engine/scene/Scenes.h"
#include "tools/art/course/Dice.h"

namespace Art {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// ---- each around 0, on its way towards +Z

constexpr std::array Colours = {"Coral", "Sun", "Grape", "Sky", "Candy", "Leaf"};

// Ten metres high, with pale stripes from top to bottom.
Shape Balloon(const Props& props, int number) {
    // Numbers past the end of the table start again: 7 % 6 gives 1, which is Sun. The number must
    // not be negative, since the cast would turn it into a huge index before the remainder is
    // taken; AddLife counts from 0.
    const char* const colour = Colours[static_cast<std::size_t>(number) % Colours.size()];
    Shape balloon(0.22f);
    balloon.In({props[colour]}, 0.6f)
        .Ball({0, 1, 0}, {3.3f, 3.4f, 3.3f})
        .Limb({0, -0.9f, 0}, 2.2f, {0, -3.1f, 0}, 0.75f);
    balloon.In({props["LightCream"]}, 0.3f);
    // Each stripe is a thin ball through the middle that is slightly larger than the balloon, 3.46
    // against 3.4 in height, so only its rim shows. One ball gives two opposite stripes, hence
    // three of them at 60 degrees make six. If the balloon grows, these have to grow with it or
    // they vanish inside.
    for (const float turn : {0.0f, 60.0f, 120.0f})
        balloon.Ball({0, 1, 0}, {0.85f, 3.46f, 3.37f}, {0, turn, 0});
    balloon.In({props["LightCream"]}, 0.05f).Ring({0, -3.4f, 0}, 0.72f, 0.2f);
    balloon.In({props["DarkWood"]}, 0.02f);
    for (const float x : {-0.55f, 0.55f})
        for (const float z : {-0.55f, 0.55f}) balloon.Limb({x, -3.4f, z}, 0.07f, {x, -5, z}, 0.07f);
    balloon.In({props["Wood"]}, 0.1f).Box({0, -5.4f, 0}, {0.85f, 0.6f, 0.85f}, 0.3f);
    balloon.In({props[colour]}, 0.05f).Ring({0, -4.8f, 0}, 0.85f, 0.17f);
    return balloon;
}

// The sails stand along the boat, so that one sees both from the way.
Shape Boat(const Props& props, int number) {
    const char* const colour = Colours[static_cast<std::size_t>(number) % Colours.size()];
    Shape boat(0.16f);
    // The box reaches from 1 to 5 in height and is cut out of the ball, which leaves an
    // open-topped hull with its rim at 1. The keel is at 1.2 - 1.7 = -0.5, so the boat's 0 is the
    // water line.
    boat.In({props[colour]}, 0.1f).Ball({0, 1.2f, 0}, {1.35f, 1.7f, 3}).Box({0, 3, 0}, {3, 2, 4}, 0.1f).Cut();
    boat.In({props["LightWood"]}, 0.05f).Box({0, 0.8f, 0}, {0.95f, 0.14f, 2.4f}, 0.12f);
    boat.In({props["Wood"]}, 0.05f).Limb({0, 0.4f, 0.3f}, 0.13f, {0, 7.3f, 0.3f}, 0.1f);
    // A sail is a slab from which everything above a line was cut.
    const auto addSail = [&](std::string_view sail, float direction, float length, float height) {
        // The cut runs along the slab's diagonal, from the top beside the mast to the far lower
        // corner. For a length of 2.7 and a height of 5.4 the slope is about 63 degrees. The box
        // that cuts is centred `far` out from the slab's middle and is `far` deep on either side,
        // so its face passes exactly through that middle. The edge stays 0.25 away from the mast,
        // which stands at 0.3.
        const float slope = std::atan2(height, length), edge = 0.3f + direction * 0.25f;
        const Vector3 along(0, std::cos(slope), direction * std::sin(slope));  // out of the sail
        const Vector3 end(0, 1.5f + height / 2, edge + direction * length / 2);
        constexpr float far = 5;
        boat.In({props[sail]}, 0.02f)
            .Box({0, 1.5f + height / 2, edge + direction * length / 2}, {0.15f, height / 2, length / 2}, 0.1f)
            .Box(end + along * far, {2, far, 9}, 0.05f, {direction * slope * 180 / Pi, 0, 0})
            .Cut();
    };
    addSail("White", -1, 2.7f, 5.4f);
    addSail(colour, 1, 2, 4.2f);
    boat.In({props["Sun"]}, 0.05f).Box({0, 7.2f, -0.25f}, {0.06f, 0.25f, 0.5f}, 0.05f);
    return boat;
}

// Three gulls that glide.
Shape Gulls(const Props& props, int number) {
    Shape gulls(0.09f);
    for (const Vector3& place :
         {Vector3(0, 0, 1.2f), Vector3(2.8f, 0.9f, -1.6f), Vector3(-2.5f, 1.6f, -2.2f)}) {
        // Odd groups hold the bend of their wings 0.18 higher, at 0.73 instead of 0.55. Both
        // halves of a wing use this same point, so they have to change together or the wing comes
        // apart.
        const float lift = 0.18f * static_cast<float>(number % 2);
        gulls.In({props["White"]}, 0.15f)
            .Ball(place, {0.34f, 0.3f, 0.85f})
            .Ball(place + Vector3(0, 0.16f, 0.75f), Vector3(0.3f));
        for (const float side : {-1.0f, 1.0f})
            gulls.Limb(place + Vector3(side * 0.2f, 0.1f, 0.1f), 0.2f,
                       place + Vector3(side * 1.05f, 0.55f + lift, 0.15f), 0.15f);
        gulls.In({props["DarkStone"]}, 0.05f);
        for (const float side : {-1.0f, 1.0f})
            gulls.Limb(place + Vector3(side * 1.05f, 0.55f + lift, 0.15f), 0.15f,
                       place + Vector3(side * 2, 0.35f, -0.25f), 0.07f);
        gulls.In({props["Ginger"]})
            .Limb(place + Vector3(0, 0.12f, 1), 0.1f, place + Vector3(0, 0.06f, 1.3f), 0.05f);
    }
    return gulls;
}

// The key that winds up a toy. It stands in the toy's back, across its way.
void AddKey(const Props& props, Shape& toy, const Vector3& foot, float size) {
    // Only the key is scaled by `size`, not `foot`, which is a point on the toy as it stands. Both
    // callers put it slightly below the surface of the back, so that no gap shows under the stem.
    toy.In({props["Sun"]}, 0.05f).Limb(foot, 0.13f * size, foot + Vector3(0, 0.7f, 0) * size, 0.13f * size);
    for (const float side : {-1.0f, 1.0f})
        toy.Ring(foot + Vector3(side * 0.42f, 1, 0) * size, 0.36f * size, 0.15f * size,
                 Engine::Space::Forward);
}

// The number has no name because all whales look alike, but the parameter has to stay for the
// function to fit Kind::Make.
Shape Whale(const Props& props, int) {
    Shape whale(0.2f);
    whale.In({props["Sky"]}, 0.9f)
        .Ball({0, 0.6f, 0.8f}, {2.5f, 2.1f, 3.5f})
        .Limb({0, 0.7f, -1.6f}, 1.5f, {0, 1.5f, -4.3f}, 0.45f)
        .Limb({0, 1.5f, -4.3f}, 0.42f, {0, 2.7f, -5.2f}, 0.3f);
    whale.In({props["Sky"]}, 0.3f);
    // To mirror a part across the middle, its X and its turns about Y and Z change sign, whereas a
    // turn about X would keep its sign, as with the duck's wings.
    for (const float side : {-1.0f, 1.0f})
        whale.Ball({side * 0.95f, 3, -5.4f}, {1.15f, 0.3f, 0.65f}, {0, side * 22, side * 16})
            .Ball({side * 2.6f, 0.1f, 0.6f}, {1.2f, 0.25f, 0.7f}, {0, side * 30, side * -18});
    whale.In({props["LightCream"]}, 0.3f).Ball({0, 0, 1.15f}, {2.35f, 1.7f, 3.4f});
    whale.In({props["Ink"]});
    for (const float side : {-1.0f, 1.0f}) whale.Ball({side * 2.1f, 1.15f, 2.5f}, Vector3(0.27f));
    whale.In({props["Candy"]}, 0.1f);
    for (const float side : {-1.0f, 1.0f}) whale.Ball({side * 2.05f, 0.6f, 2.75f}, {0.3f, 0.24f, 0.3f});
    AddKey(props, whale, {0, 2.3f, -0.7f}, 1.25f);
    whale.In({props["Foam"], props["Foam"], Look::Cloud}, 0.25f)
        .Limb({0, 2.6f, 1.5f}, 0.16f, {0, 4, 1.5f}, 0.24f)
        .Ball({0.62f, 4.3f, 1.5f}, Vector3(0.48f))
        .Ball({-0.62f, 4.3f, 1.5f}, Vector3(0.48f))
        .Ball({0, 4.6f, 1.5f}, Vector3(0.5f));
    return whale;
}

Shape Duck(const Props& props, int) {
    Shape duck(0.18f);
    duck.In({props["Sun"]}, 0.5f)
        .Ball({0, 0.9f, -0.2f}, {2.1f, 1.5f, 2.7f})
        .Limb({0, 1.3f, -2}, 0.9f, {0, 2.5f, -3}, 0.25f)
        .Ball({0, 3.3f, 1.3f}, Vector3(1.45f));
    duck.In({props["LightSun"]}, 0.2f);
    for (const float side : {-1.0f, 1.0f})
        duck.Ball({side * 1.9f, 1.3f, -0.5f}, {0.4f, 0.8f, 1.4f}, {-14, 0, side * -8});
    duck.In({props["Ginger"]}, 0.1f).Ball({0, 3, 2.75f}, {0.75f, 0.28f, 0.75f});
    duck.In({props["Ink"]});
    for (const float side : {-1.0f, 1.0f}) duck.Ball({side * 0.72f, 3.7f, 2.38f}, {0.2f, 0.28f, 0.2f});
    duck.In({props["Candy"]});
    for (const float side : {-1.0f, 1.0f}) duck.Ball({side * 1.08f, 3.1f, 2.2f}, {0.22f, 0.18f, 0.2f});
    AddKey(props, duck, {0, 2.2f, -0.9f}, 1.05f);
    return duck;
}

// Three toy penguins on a floe.
Shape Penguins(const Props& props, int number) {
    Shape floe(0.13f);
    floe.In({props["Ice"]}, 0.3f).Box({0, 0.1f, 0}, {3.9f, 0.45f, 3}, 0.4f, {0, 20, 0});
    floe.In({props["White"]}, 0.2f).Box({0, 0.55f, 0}, {3.6f, 0.2f, 2.7f}, 0.2f, {0, 20, 0});
    const auto add = [&](const Vector3& foot, float size, float degrees, std::string_view scarf) {
        const Quaternion turn = Engine::Space::Euler({0, degrees, 0});
        // Takes a point of an upright penguin of size 1 that looks towards +Z, and turns and
        // scales it around the foot. This moves centres only, so parts that aren't round also need
        // `degrees` themselves.
        const auto at = [&](const Vector3& way) { return foot + Engine::Space::Turn(turn, way) * size; };
        floe.In({props["Denim"]}, 0.15f)
            .Ball(at({0, 1, 0}), Vector3(0.72f, 1, 0.66f) * size, {0, degrees, 0})
            .Ball(at({0, 2.1f, 0.05f}), Vector3(0.62f) * size);
        for (const float side : {-1.0f, 1.0f})
            floe.Limb(at({side * 0.55f, 1.4f, 0}), 0.16f * size, at({side * 1.15f, 0.85f, 0.1f}),
                      0.12f * size);
        floe.In({props["White"]}, 0.1f)
            .Ball(at({0, 0.92f, 0.2f}), Vector3(0.56f, 0.82f, 0.56f) * size, {0, degrees, 0})
            .Ball(at({-0.2f, 2.08f, 0.32f}), Vector3(0.36f) * size)
            .Ball(at({0.2f, 2.08f, 0.32f}), Vector3(0.36f) * size);
        floe.In({props["Ginger"]}, 0.05f)
            .Limb(at({0, 2, 0.62f}), 0.14f * size, at({0, 1.95f, 0.95f}), 0.07f * size)
            .Ball(at({-0.32f, 0.06f, 0.3f}), Vector3(0.3f, 0.13f, 0.42f) * size, {0, degrees, 0})
            .Ball(at({0.32f, 0.06f, 0.3f}), Vector3(0.3f, 0.13f, 0.42f) * size, {0, degrees, 0});
        floe.In({props["Ink"]});
        for (const float side : {-1.0f, 1.0f})
            floe.Ball(at({side * 0.25f, 2.2f, 0.63f}), Vector3(0.1f) * size);
        floe.In({props[scarf]}, 0.05f).Ring(at({0, 1.62f, 0}), 0.52f * size, 0.17f * size);
    };
    const auto colour = [&](int one) {
        return Colours[static_cast<std::size_t>(number + one) % Colours.size()];
    };
    // The feet are at 0.72, just below the top of the snow at 0.55 + 0.2 = 0.75. The steps 0, 1
    // and 4 differ within six colours, so no two scarves on a floe are the same: number 2 gives
    // Grape, Sky and, with 6 % 6 = 0, Coral.
    add({-1.5f, 0.72f, 0.5f}, 1.25f, -50, colour(0));
    add({0.9f, 0.72f, 0.9f}, 1, 10, colour(1));
    add({1.9f, 0.72f, -0.6f}, 0.72f, 65, colour(4));
    return floe;
}

// Paper lanterns. Look::Backdrop keeps them bright at night.
Shape Lanterns(const Props& props, int number) {
    const auto lit = [&](std::string_view colour) {
        return Paint{props[colour], props[colour], Look::Backdrop};
    };
    Shape lanterns(0.14f);
    constexpr std::array lights = {"LightSun", "Ginger", "LightCandy", "Sun", "LightCoral"};
    for (int i = 0; i < 5; ++i) {
        // The lanterns climb in a widening spiral, each about 137 degrees further round than the
        // last, so that none hangs straight above another. The number turns the whole group. The
        // last centre is 2.4 + 4.4 = 6.8 away, which with the lantern's own width still fits the 8
        // metres in Kinds.
        const float angle = 2.4f * static_cast<float>(i + number), away = 2.4f + 1.1f * static_cast<float>(i);
        const Vector3 place(away * std::cos(angle), 1.9f * static_cast<float>(i) - 3, away * std::sin(angle));
        const float size = 1.05f - 0.09f * static_cast<float>(i);
        lanterns.In(lit(lights[static_cast<std::size_t>(i)]), 0.15f)
            .Limb(place, 0.62f * size, place + Vector3(0, 1.2f, 0) * size, 0.95f * size);
        lanterns.In(lit("Coral"), 0.05f)
            .Disc(place - Vector3(0, 0.52f, 0) * size, 0.6f * size, 0.14f * size, 0.05f)
            .Disc(place + Vector3(0, 2.08f, 0) * size, 0.5f * size, 0.12f * size, 0.05f);
    }
    return lanterns;
}

// ---- where they are

struct Kind {
    std::string_view Name;
    Shape (*Make)(const Props&, int number);
    // Radius and Circle are measured before Size is applied, and AddLife scales their sum. A shape
    // that outgrows its Radius may reach the way or its neighbours.
    float Radius;       // metres, of one of them, whichever way it turns
    float Circle;       // the radius of the circle on which it moves
    // Divided by Circle to get the rate of turning, so Circle must not be 0.
    float Speed;        // in metres a second
    float Least, Most;  // metres beside the way
    // AddLife takes a High of 0 to mean that the kind swims, so anything that flies needs a High
    // other than 0.
    float Low, High;    // metres above the way; both 0 on the water
    float Size = 1;
};
constexpr std::array Kinds = {
    Kind{"balloons", Balloon, 7, 5, 0.35f, 14, 62, 7, 21, 1.15f},
    Kind{"boats", Boat, 3.2f, 3, 0.3f, 1, 1, 0, 0, 1.2f},
    Kind{"gulls", Gulls, 5, 9, 4, 4, 16, 5, 10},
    Kind{"whales", Whale, 6, 4, 0.5f, 2, 2, 0, 0, 1.3f},
    Kind{"ducks", Duck, 4, 2, 0.25f, 1, 1, 0, 0, 1.4f},
    Kind{"penguins", Penguins, 4.5f, 1.5f, 0.12f, 1, 1, 0, 0, 1.3f},
    Kind{"lanterns", Lanterns, 8, 4, 0.4f, 5, 34, 4, 14, 1.35f},
};

// Whether something in the water touches a disc on it.
bool IsOnShore(const std::vector<Vector4>& shores, const Vector3& place, float radius) {
    return std::ranges::any_of(shores, [&](const Vector4& shore) {
        // X and Y of a shore are its centre along X and Z, while Z and W are half its size.
        // Distances are measured in shares of that half size plus the radius, so below 1 means
        // touching. With a half size of 10 and a radius of 5, a place 12 away in both directions
        // gives 0.8 twice: it touches a rectangle, but clears an island, as 0.64 + 0.64 is more
        // than 1.
        const float x = std::abs(place.X - shore.X) / (std::abs(shore.Z) + radius);
        const float z = std::abs(place.Z - shore.Y) / (std::abs(shore.W) + radius);
        return shore.Z < 0 ? x * x + z * z < 1 : std::max(x, z) < 1;  // islands are round
    });
}

}  // namespace

// AddLife dereferences what it finds for a name without a check, so names have to pass here first.
bool IsLife(std::string_view name) {
    return std::ranges::find(Kinds, name, &Kind::Name) != Kinds.end();
}

void AddLife(Props& props, GameObject& course, const Site& site, const Scene& scene,
             const std::vector<Vector4>& shores) {
    Dice dice;
    // A copy, because swimmers are added to it as they find their places.
    std::vector<Vector4> taken = shores;
    for (const Scene::Life& life : scene.Lives) {
        const Kind& kind = *std::ranges::find(Kinds, life.Name, &Kind::Name);
        const bool swims = kind.High == 0;
        // The radius of the disc that a piece sweeps on its round. For balloons it is (5 + 7) *
        // 1.15 = 13.8 metres.
        const float around = (kind.Circle + kind.Radius) * kind.Size;
        const float start = site.Centre().Z - site.Half().Z, length = 2 * site.Half().Z;
        for (int i = 0; i < life.Count; ++i) {
            // Beyond the end as well, since one looks there all the time.
            const float share =
                (static_cast<float>(i) + 0.6f + dice.Roll(0.3f)) / static_cast<float>(life.Count);
            // With four pieces and a roll of 0, the shares are 0.15, 0.4, 0.65 and 0.9. On a
            // course 200 metres long the last one is then at 12 + 0.9 * 255 = 241.5, well past the
            // end. Sides alternate, beginning on the right.
            const float z = start + 12 + share * (length + 55), side = i % 2 == 0 ? 1.0f : -1.0f;
            const Site::Span span = site.SpanAt(z);
            const float away = around + kind.Least + dice.Roll(kind.Most - kind.Least);
            Vector3 place(side > 0 ? span.Right + away : span.Left - away,
                          swims ? site.WaterLevel() : span.Top + kind.Low + dice.Roll(kind.High - kind.Low),
                          z);
            // Clouds are higher than the water between them.
            if (swims && scene.IsInClouds) place.Y += 3.5f;
            const Vector3 outwards(side, 0, 0);
            // Moving clear of the shores comes second and goes only outwards, a metre at a time,
            // so it never brings a swimmer back towards the way. It ends because the list is
            // finite.
            place = site.MoveOutOfReach(place, outwards, around);
            while (swims && IsOnShore(taken, place, around)) place = place + outwards;
            if (swims) taken.emplace_back(place.X, place.Z, around, around);
            // Each moves around its place, half of them the other way.
            const float direction = dice.Roll(1) < 0.5f ? -1.0f : 1.0f;
            Shape shape = kind.Make(props, i);
            // The shape is shifted sideways while its pivot stays at `place`, so turning carries
            // it round a circle. The side depends on the direction, as the shape looks towards +Z
            // and would otherwise travel backwards on half of the rounds.
            for (Skin& skin : shape.Skins)
                for (Solid& solid : skin.Solids) solid.Centre.X += -direction * kind.Circle;
            // Speed over Circle is an angle in radians, turned into degrees here: 0.35 / 5 gives
            // about 4 for a balloon. The random angle starts each piece elsewhere on its circle.
            props.ShowTurning(*course.Home().Create(std::string(kind.Name), course), shape,
                              {place, {0, dice.Roll(360), 0}, kind.Size},
                              direction * kind.Speed / kind.Circle * 180 / Pi, 0.05f);
        }
    }
}

}  // namespace Art
