/*
 * Builds all of a course that belongs to no entity. AddLand goes through the map's static
 * colliders once and picks a builder by tag and shape: areas, walls, slides, round grounds or
 * plain ones. Most shapes are fixed ones, which Props gathers for the caller to join, while plain
 * grounds get objects of their own. Piles record their outlines in a shared list of shores, which
 * the scenery, the life and finally the water receive. So the colliders have to be done before
 * these.
 */
#include "tools/art/course/Land.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/engine/scene/Scenes.h"
#include "tools/art/course/Dice.h"
#include "tools/art/course/Landmarks.h"
#include "tools/art/course/Life.h"
#include "tools/art/course/Nature.h"
#include "tools/art/course/RoundGrounds.h"
#include "tools/art/course/Scenery.h"

namespace Art {

namespace {

using Engine::MeshRenderer;
using Ground = Site::Ground;

constexpr std::string_view SlideTag = "Slide";

// Axis 0 is X, 1 is Y and 2 is Z, so that the code for joints can treat both directions along the
// ground alike.
float Component(const Vector3& v, int axis) {
    return axis == 0 ? v.X : axis == 1 ? v.Y : v.Z;
}
float& Component(Vector3& v, int axis) {
    return axis == 0 ? v.X : axis == 1 ? v.Y : v.Z;
}

// ---- the ground, and where one goes on in another: there is no rim between them

// Where `a` ends along an axis and `b` begins, and one can step over: a field that covers the rims of both.
// It is X and Z of its middle, seen from the middle of `from`, and half its size.
std::optional<Vector4> FindJoint(const Ground& a, const Ground& b, int axis, const Ground& from) {
    // Swaps 0 and 2, so `axis` has to be X or Z here.
    const int across = 2 - axis;
    const float edge = Component(a.Centre, axis) + Component(a.Half, axis);
    const float gap = Component(b.Centre, axis) - Component(b.Half, axis) - edge;
    // A negative gap is an overlap. Edges and tops may each differ by up to 5 cm, which covers
    // rounding in the map's numbers but no step that one would notice.
    if (std::abs(gap) > 0.05f || std::abs(b.Top() - a.Top()) > 0.05f) return {};
    // The stretch that both grounds share. If one runs from -5 to 5 and the other from 3 to 9,
    // they share 3 to 5: a middle of 4 and half a size of 1. Less than half a metre in common is
    // no joint, which also drops grounds that touch at a corner.
    const float start = std::max(Component(a.Centre, across) - Component(a.Half, across),
                                 Component(b.Centre, across) - Component(b.Half, across));
    const float end = std::min(Component(a.Centre, across) + Component(a.Half, across),
                               Component(b.Centre, across) + Component(b.Half, across));
    if (end - start < 0.5f) return {};
    Vector3 middle, half;
    Component(middle, axis) = edge;
    // Reaches up to 3 m to each side of the edge, but no further than the smaller ground is long:
    // a half size of 1 allows 2.
    Component(half, axis) = std::min({3.0f, 2 * Component(a.Half, axis), 2 * Component(b.Half, axis)});
    Component(middle, across) = (start + end) / 2;
    Component(half, across) = (end - start) / 2;
    middle = middle - from.Centre;
    return Vector4(middle.X, middle.Z, half.X, half.Z);
}

std::vector<Vector4> FindJoints(const Site& site, const Ground& ground) {
    std::vector<Vector4> joints;
    const auto add = [&](const Ground& a, const Ground& b) {
        for (const int axis : {0, 2})
            if (const auto joint = FindJoint(a, b, axis, ground)) joints.push_back(*joint);
    };
    for (const Ground& other : site.Grounds()) {
        if (&other == &ground || other.IsEntity || other.Degrees != Vector3()) continue;
        // FindJoint only compares the far end of its first ground with the near end of its second.
        // Both orders are needed to find neighbours on either side.
        add(ground, other);
        add(other, ground);
    }
    return joints;
}

Paint GroundPaint(const Props& props, const Vector3& half, bool isIce, const Scene& scene) {
    // The order matters: colours chosen by the scene win over ice, and ice wins over size.
    if (!scene.Ground.empty()) return {props[scene.Rim], props[scene.Ground], Look::Ground};
    if (isIce) return {props["LightSky"], props["Foam"], Look::Ground};
    // Wide fields are lawns with a pale rim.
    if (std::min(half.X, half.Z) > 14) return {props["Path"], props["Lawn"], Look::Ground};
    return {props["Leaf"], props["Path"], Look::Ground};
}

// Rings to aim at in the middle and before each goal, and what skates have left on the ice.
void AddCurling(Props& props, const Ground& ground) {
    struct Target {
        float Place, Radius;
        std::string_view Outside, Inside;
    };
    // The outer targets lie 8 m in from the ends: a half length of 30 puts them at 22 and -22.
    const float end = ground.Half.Z - 8;
    const std::array targets = {Target{0, 5, "Sky", "Coral"}, Target{end, 4, GoalColour(1), GoalColour(1)},
                                Target{-end, 4, GoalColour(2), GoalColour(2)}};
    Flat marks;
    // Goes by colour first, not by target, because each call of In lifts the paint. This way three
    // layers are enough for all targets. A target with a colour outside this list would miss its
    // ring.
    for (const std::string_view colour : {"Sky", "Coral"}) {
        marks.In(props[colour]);
        for (const Target& target : targets) {
            if (target.Outside == colour) marks.Ring(0, target.Place, target.Radius, 0.28f * target.Radius);
            if (target.Inside == colour)
                marks.Ring(0, target.Place, 0.44f * target.Radius, 0.29f * target.Radius);
        }
    }
    marks.In(props["White"]);
    // The white fills the space between the coloured rings exactly. For a radius of 5, the outer
    // ring covers 5 to 3.6, white 3.6 to 2.2, the inner ring 2.2 to 0.75, and a white disc the
    // rest.
    for (const Target& target : targets)
        marks.Ring(0, target.Place, 0.72f * target.Radius, 0.28f * target.Radius)
            .Disc(0, target.Place, 0.15f * target.Radius);
    Dice dice;
    for (int eights = 0; eights < 10; ++eights) {
        const float radius = 1.5f + dice.Roll(2.5f);
        // Two circles side by side reach 2 * radius along X but one radius along Z, so each range
        // is cut by that much and the eights stay on the ice. The radius stays below 4 and
        // AddRinkLines asks for a half width of at least 8, so neither range turns negative.
        const float x = (dice.Roll(2) - 1) * (ground.Half.X - 2 * radius),
                    z = (dice.Roll(2) - 1) * (ground.Half.Z - radius);
        for (const float side : {-radius, radius}) marks.Ring(x + side, z, radius, 0.07f);
    }
    props.Fix(marks, {{ground.Centre.X, ground.Top(), ground.Centre.Z}});
}

// Two halves, each with a field before its goal.
void AddCourt(Props& props, const Ground& ground) {
    constexpr float middle = 5, width = 0.15f, wide = 9, deep = 7;
    Flat lines;
    // The coloured ring ends 1 m from the middle, where the pale disc begins.
    lines.In(props["Candy"]).Ring(0, 0, middle, middle - 1);
    lines.In(props["LightCream"]).Ring(0, 0, middle, 2 * width).Disc(0, 0, 1);
    for (const float side : {-1.0f, 1.0f}) {
        // With a half length of 30, the line before a goal lies at 23, and the lines beside it are
        // centred at 26.5 with half a length of 3.5, so they join that line to the end of the
        // ground. The halves of the centre line start at the circle.
        const float end = side * ground.Half.Z, length = (ground.Half.X - middle) / 2;
        lines.Bar(side * (middle + length), 0, length, width).Bar(0, end - side * deep, wide, width);
        for (const float x : {-wide, wide}) lines.Bar(x, end - side * deep / 2, width, deep / 2);
    }
    props.Fix(lines, {{ground.Centre.X, ground.Top(), ground.Centre.Z}});
}

// A rink has a line across its middle, and a circle.
void AddRinkLines(Props& props, const Ground& ground, std::string_view field) {
    constexpr float radius = 4, width = 0.3f;
    // Tilted grounds get no lines, because the paint is laid level. The ground also has to be at
    // least 16 m long and wide, which the circle and the eights of AddCurling rely on.
    if (ground.Degrees != Vector3() || std::min(ground.Half.X, ground.Half.Z) < 2 * radius) return;
    if (field == "curling") return AddCurling(props, ground);
    if (field == "court") return AddCourt(props, ground);
    Flat lines;
    lines.In(props["Sky"]).Ring(0, 0, radius, width).Disc(0, 0, 0.4f);
    const float length = (ground.Half.X - radius) / 2;
    for (const float side : {-1.0f, 1.0f}) lines.Bar(side * (radius + length), 0, length, width / 2);
    props.Fix(lines, {{ground.Centre.X, ground.Top(), ground.Centre.Z}});
}

void AddGround(Props& props, GameObject& object, const Site& site, const Ground& ground, bool isIce,
               const Scene& scene) {
    // The rounding stays below half the height, so that a thin ground still has a flat side.
    props.Show(object, Slab{ground.Half, std::min(TouchedEdge, 0.9f * ground.Half.Y),
                            GroundPaint(props, ground.Half, isIce, scene)});
    if (isIce || !scene.Field.empty()) AddRinkLines(props, ground, scene.Field);
    const std::vector<Vector4> joints = FindJoints(site, ground);
    if (joints.empty()) return;
    // Joints differ from ground to ground, so a ground that has some gets a material of its own.
    // Show has to come first, since it makes the renderer that is changed here.
    const auto material = std::make_shared<Engine::Material>();
    material->SetVectors("_Lands", joints);
    object.GetComponent<MeshRenderer>()->SetMaterials({material});
}

// A block of boards. One that stands high above the water is a leg at each corner instead.
void AddPile(Props& props, const Vector3& centre, const Vector3& half, bool isIce,
             std::vector<Vector4>& shores) {
    constexpr float high = 6.5f, leg = 0.9f;
    const auto add = [&](const Vector3& place, const Vector3& size) {
        const Paint paint = isIce ? Paint{props["Sky"], props["DarkSky"], Look::Piles}
                                  : Paint{props["LightWood"], props["Wood"], Look::Piles};
        props.Fix(Slab{size, std::min({0.9f, size.X, size.Z}), paint}, {place});
        // X and Z of the middle and half the size, in the coordinates of the course. Each leg is a
        // shore of its own, so there is open water between legs.
        shores.emplace_back(place.X, place.Z, size.X, size.Z);
    };
    // Legs begin at a height of 13 m. A block narrower than two legs stays whole, as its legs
    // would run into each other.
    if (half.Y < high || std::min(half.X, half.Z) < 2 * leg) return add(centre, half);
    for (const float x : {leg - half.X, half.X - leg})
        for (const float z : {leg - half.Z, half.Z - leg}) add(centre + Vector3(x, 0, z), {leg, half.Y, leg});
}

// Adds piles below a ground, a little narrower than it, that reach into the water.
void AddPiles(Props& props, const Site& site, const Ground& ground, bool areIce,
              std::vector<Vector4>& shores) {
    // The piles start 0.3 m inside the ground and end 2 m under water, so that neither end shows.
    const float top = ground.Centre.Y - ground.Half.Y + 0.3f, bottom = site.WaterLevel() - 2;
    const Vector3 half(ground.Half.X - 0.55f, (top - bottom) / 2, ground.Half.Z - 0.55f);
    if (ground.Degrees != Vector3() || half.X < 0.3f || half.Z < 0.3f || half.Y < 0.5f) return;
    // A ground that stands on another one needs no piles.
    const Ground* const below = site.GroundBelow(ground.Centre - Vector3(0, ground.Half.Y, 0));
    if (below && below != &ground) return;
    AddPile(props, {ground.Centre.X, (top + bottom) / 2, ground.Centre.Z}, half, areIce, shores);
}

// Adds round clouds along the edges of a ground. They stick out, but lie so low that nobody takes them for
// ground.
void AddPuffs(Props& props, GameObject& object, const Site& site, const Ground& ground) {
    if (ground.Degrees != Vector3()) return;
    constexpr float apart = 2.3f, below = 0.3f;
    const Shape puff = Puff(props);
    const auto add = [&](float x, float z, int number) {
        // The size swings between 0.8 and 1.4 with the number, so neighbours differ but every run
        // gives the same clouds.
        const float size = 1.1f + 0.3f * std::sin(2.4f * static_cast<float>(number));
        // The place is relative to the ground's object. The middle lies its own size and another
        // 0.3 m below the top, so larger puffs hang lower.
        const Vector3 place(x, ground.Half.Y - below - size, z);
        if (!site.IsWithinReach(ground.Centre + place, size))
            props.Show(object, puff, {place, {0, 77.0f * static_cast<float>(number), 0}, size}, Shadow::None,
                       0.04f);
    };
    const auto along = [&](float half, float other, bool isAcross) {
        // Spreads the puffs evenly at about 2.3 m. A half length of 10 gives 20 / 2.3, rounded to
        // 9, and places from -8.9 to 8.9.
        const int count = std::max(1, static_cast<int>(std::lround(2 * half / apart)));
        for (int i = 0; i < count; ++i)
            for (const float side : {-1.0f, 1.0f}) {
                const float way = half * (2 * static_cast<float>(i) + 1 - static_cast<float>(count)) /
                                  static_cast<float>(count);
                // Moves the row half a metre in from the edge, but never past the middle of a
                // narrow ground.
                const float out = side * std::max(0.0f, other - 0.5f);
                if (isAcross)
                    add(way, out, 2 * i + (side > 0));
                else
                    add(out, way, 2 * i + (side > 0) + 5);
            }
    };
    along(ground.Half.X, ground.Half.Z, true);
    along(ground.Half.Z, ground.Half.X, false);
}

// A wall of one colour below a top of another, with panels painted on both long sides.
void AddPaintedWall(Props& props, const Vector3& position, const Vector3& degrees, const Vector3& half,
                    const Scene::Wall& wall) {
    constexpr float panel = 2, top = 0.16f, above = 0.002f;  // the first two are half sizes
    const Quaternion turn = Engine::Space::Euler(degrees);
    const auto at = [&](const Vector3& place) { return position + Engine::Space::Turn(turn, place); };
    // The body is lowered by as much as its half height shrinks, so its bottom stays in place.
    // With a half height of 1, it goes from -1 to 0.68 and the top from there to 1.
    props.Fix(Slab{{half.X, half.Y - top, half.Z}, TouchedEdge, {props[wall.Colour]}},
              {at({0, -top, 0}), degrees});
    props.Fix(Slab{{half.X, top, half.Z}, TouchedEdge, {props[wall.Top]}},
              {at({0, half.Y - top, 0}), degrees});
    const bool leadsAhead = half.Z > half.X;
    const float length = leadsAhead ? half.Z : half.X, depth = leadsAhead ? half.X : half.Z;
    const int count = std::max(1, static_cast<int>(std::lround(length / panel)));
    Flat panels;
    panels.In(props[wall.Panels]);
    // Paints every second field. A half length of 10 gives 5 fields of 4 m, with panels at -8, 0
    // and 8.
    for (int i = 0; i < count; i += 2)
        panels.Bar(length * static_cast<float>(2 * i + 1 - count) / static_cast<float>(count), 0,
                   length / static_cast<float>(count), half.Y - top - TouchedEdge);
    for (const float side : {0.0f, 180.0f}) {
        // Flat paint faces up. The pitch of -90 stands it upright, and the yaw turns it to one
        // long side and then to the other.
        const float yaw = side + (leadsAhead ? 90.0f : 0);
        const Vector3 out = Engine::Space::Turn(Engine::Space::Euler({0, yaw, 0}), {0, 0, -depth - above});
        // Keeps the paint 2 mm in front of the wall, as it would flicker in the same plane.
        props.Fix(panels, {at(out - Vector3(0, top, 0)), degrees + Vector3(-90, yaw, 0)});
    }
}

// Stone with a white cap, and a dark foot when it is high.
void AddWall(Props& props, const Vector3& position, const Vector3& degrees, const Vector3& half) {
    const Quaternion turn = Engine::Space::Euler(degrees);
    // `add` builds from the bottom up: each layer starts where the last one ended. A half height
    // of 1 gives a foot from -1 to -0.6, stone up to 0.68 and the cap up to 1. A wall with a half
    // height of 0.4 or less is all cap.
    float bottom = -half.Y;
    const auto add = [&](float top, std::string_view colour) {
        const Vector3 place = position + Engine::Space::Turn(turn, {0, (bottom + top) / 2, 0});
        props.Fix(Slab{{half.X, (top - bottom) / 2, half.Z}, TouchedEdge, {props[colour]}}, {place, degrees});
        bottom = top;
    };
    if (half.Y > 0.9f) add(bottom + 0.4f, "DarkStone");
    if (half.Y > 0.4f) add(half.Y - 0.32f, "Stone");
    add(half.Y, "LightCream");
}

// Lanes that lead down, side by side, each in a colour of its own.
void AddSlide(Props& props, const Site& site, const Ground& slide, const std::vector<std::string>& colours,
              std::vector<Vector4>& shores) {
    const Quaternion turn = Engine::Space::Euler(slide.Degrees);
    // Half the width of a lane. A slide with a half width of 6 and three colours has lanes at -4,
    // 0 and 4.
    const float width = slide.Half.X / static_cast<float>(colours.size());
    for (std::size_t i = 0; i < colours.size(); ++i) {
        const Vector3 lane((2 * static_cast<float>(i) + 1) * width - slide.Half.X, 0, 0);
        props.Fix(Slab{{width, slide.Half.Y, slide.Half.Z}, 0.03f, {props[colours[i]]}},
                  {slide.Centre + Engine::Space::Turn(turn, lane), slide.Degrees});
    }
    // Looks for support from 1 m under the slide's middle, and adds no piles when another ground
    // is there.
    const Ground* const below = site.GroundBelow(slide.Centre - Vector3(0, slide.Half.Y + 1, 0));
    if (below && below != &slide) return;
    // The slide rests on piles below its middle.
    const float top = slide.Centre.Y - 0.25f, bottom = site.WaterLevel() - 2;
    AddPile(props, {slide.Centre.X, (top + bottom) / 2, slide.Centre.Z},
            {slide.Half.X - 0.9f, (top - bottom) / 2, 0.8f}, false, shores);
}

// ---- areas

// Adds a mark as thin as paint to the ground below `centre`, if there is any.
void AddMark(Props& props, const Site& site, const Vector3& centre, const Vector3& half, const Paint& paint) {
    const Ground* const ground = site.GroundBelow(centre);
    if (!ground) return;
    // On a slope, the mark is turned like the slope.
    Vector3 size(half.X, 0.02f, half.Z);
    // The mark's size is given along the axes of the course, but the slope's turn is applied to
    // it. After an odd number of quarter turns, X and Z have to change places: 90 degrees swaps
    // them, 180 does not.
    if (ground->IsSlope() && std::lround(ground->Degrees.Y / 90) % 2 != 0) std::swap(size.X, size.Z);
    // The slab is 4 cm thick and its middle lies 1 cm deep, so 1 cm of it stands out of the
    // ground.
    props.Fix(Slab{size, 0.01f, paint},
              {{centre.X, ground->TopAt(centre) - 0.01f, centre.Z},
               ground->IsSlope() ? ground->Degrees : Vector3()},
              Shadow::None);
}

// The number of the thing that shows a collider (Props::SetThing). Lower numbers belong to entities.
std::uint32_t ThingOf(const Simulation::Map& map, const Lockstep::StaticCollider3D& collider) {
    // With 40 entities, which have the numbers 1 to 40, the first collider is 41. The index comes
    // from the address, so `collider` has to be an element of map.StaticColliders and not a copy.
    return static_cast<std::uint32_t>(map.Entities.size() + 1 +
                                      static_cast<std::size_t>(&collider - map.StaticColliders.data()));
}

// A field where balls score. Its colour is on the wall behind it, too, and that paint belongs to the wall.
void AddGoal(Props& props, const Site& site, const Simulation::Map& map, const Vector3& centre,
             const Vector3& half, std::string_view colour) {
    const Paint paint{props[colour], props["LightCream"], Look::Squares};
    AddMark(props, site, centre, half, paint);
    const bool isAcross = half.X > half.Z;
    // The wall is sought on the side of the field that faces away from the middle of the course,
    // across its shorter side.
    const Vector3 away = centre - site.Centre();
    const Vector3 out =
        isAcross ? Vector3(0, 0, std::copysign(1.0f, away.Z)) : Vector3(std::copysign(1.0f, away.X), 0, 0);
    // The middle of the field's outer side, at the height of the field's middle.
    const Vector3 edge = centre + out * half;
    for (const Lockstep::StaticCollider3D& wall : map.StaticColliders) {
        const Vector3 size = ToVector(wall.Shape.HalfExtents),
                      way = edge - ToVector(wall.Position) - ToVector(wall.Shape.Offset);
        // Takes the first solid wall that holds this point, with 1 cm to spare along X and Z for
        // walls that just touch the field.
        if (wall.IsTrigger || !IsWall(size) || std::abs(way.X) > size.X + 0.01f || std::abs(way.Y) > size.Y ||
            std::abs(way.Z) > size.Z + 0.01f)
            continue;
        // Paints the wall up to its cap.
        constexpr float top = 0.32f, thickness = 0.02f, paintDepth = 0.008f;
        // From here on, shapes belong to the wall. AddLand sets the number anew for its next
        // collider, so it is not set back.
        props.SetThing(ThingOf(map, wall));
        // edge.Y - way.Y is the height of the wall's middle, so `high` is the wall's top less the
        // cap.
        const float low = edge.Y - half.Y, high = edge.Y - way.Y + size.Y - top;
        props.Fix(Slab{{isAcross ? half.X : thickness, (high - low) / 2, isAcross ? thickness : half.Z},
                       0.01f,
                       paint},
                  Stand{Vector3(edge.X, (high + low) / 2, edge.Z) + out * (thickness - paintDepth)},
                  Shadow::None);
        return;
    }
}

// Degrees from Right to the longer side of an area, which lies across the way.
float TurnOf(const Vector3& half) {
    return half.X < half.Z ? -90.0f : 0;
}

// A place beside an area, out of everybody's reach, for something of that radius. `side` is 1 or -1. Null
// when there is none within 4 m, because the ground goes on there.
std::optional<Vector3> FindPlaceBeside(const Site& site, const Vector3& centre, const Vector3& half,
                                       float side, float radius) {
    const Vector3 way = Engine::Space::Turn(Engine::Space::Euler({0, TurnOf(half), 0}), {side, 0, 0});
    // Searches 1 m above the bottom of the area, and the result is lowered by that metre again, so
    // a foot stands level with the bottom.
    const Vector3 edge = centre + way * std::max(half.X, half.Z) + Vector3(0, 1 - half.Y, 0);
    const Vector3 place = site.MoveOutOfReach(edge, way, radius);
    if (Vector3::Distance(place, edge) > 4) return {};
    return place - Vector3(0, 1, 0);
}

// Two flags outside and a chequered line between them. Players who fall start again from here.
void AddCheckpoint(Props& props, const Site& site, const Vector3& centre, const Vector3& half) {
    Shape flag(0.09f);
    flag.In({props["LightCream"]}, 0.05f).Limb({0, -1.6f, 0}, 0.15f, {0, 3.9f, 0}, 0.11f);
    flag.In({props["Sun"]}).Ball({0, 4.05f, 0}, Vector3(0.25f));
    flag.In({props["Leaf"]}, 0.1f)
        .Box({0.75f, 3.25f, 0.02f}, {0.62f, 0.42f, 0.08f}, 0.08f, {0, 10, 0})
        .Box({1.75f, 3.17f, 0}, {0.55f, 0.34f, 0.08f}, 0.08f, {0, -12, -4});
    flag.In({props["LightCream"]}).Disc({0.75f, 3.25f, -0.02f}, 0.2f, 0.13f, 0.04f, Engine::Space::Forward);
    for (const float side : {-1.0f, 1.0f}) {
        // Each side is tried on its own, so one flag can stand without the other. The cloth points
        // to the flag's right, and half a turn on side -1 makes it point away from the way there
        // too.
        if (const auto foot = FindPlaceBeside(site, centre, half, side, 0.3f))
            props.Fix(flag, {*foot, {0, TurnOf(half) + (side < 0 ? 180.0f : 0), 0}});
    }
    AddMark(props, site, centre, half, {props["Leaf"], props["LightCream"], Look::Squares});
}

// Striped cloth on posts beside the way, over the heads of all who pass.
void AddAwning(Props& props, const Site& site, const Vector3& centre, const Vector3& half) {
    constexpr float thickness = 0.26f, slope = 16;
    // The posts need room where players move, not up at the cloth. So the search is made lower, by
    // half the area's height and the height of a jump.
    const auto side = FindPlaceBeside(site, {centre.X, centre.Y - half.Y - Site::JumpHeight, centre.Z},
                                      {half.X, 1, half.Z}, 1, thickness);
    if (!side) return;
    // One side is sought and then mirrored. The posts end 1 m under water, measured from the
    // middle of the area.
    const float reach = side->X - centre.X, foot = site.WaterLevel() - 1 - centre.Y;
    Shape frame(0.1f);
    frame.In({props["Wood"]}, 0.1f).Limb({-reach, 0.5f, 0}, 0.2f, {reach, 0.5f, 0}, 0.2f);
    for (const float x : {-reach, reach}) frame.Limb({x, foot, 0}, thickness, {x, 0.5f, 0}, thickness);
    props.Fix(frame, {centre});
    constexpr int stripes = 12;
    const float width = reach / stripes;
    Shape cloth(0.1f);
    // One pass for each colour, since In sets the paint for all that follows: the first takes
    // stripes 0, 2, 4 and so on, the second those between.
    for (const int first : {0, 1}) {
        cloth.In({props[first == 0 ? "Candy" : "LightCream"]}, 0.01f);
        for (int i = first; i < stripes; i += 2) {
            const float x = (2 * static_cast<float>(i) + 1) * width - reach;
            cloth.Box({x, 0.55f, -half.Z / 2}, {width, 0.1f, half.Z / 2 + 0.1f}, 0.05f, {-slope, 0, 0})
                .Box({x, 0.55f, half.Z / 2}, {width, 0.1f, half.Z / 2 + 0.1f}, 0.05f, {slope, 0, 0})
                .Ball({x, 0.05f, -half.Z}, {width, 0.4f, 0.1f});
        }
    }
    props.Fix(cloth, {centre});
}

// The one arch of a course, with a star on it.
void AddFinish(Props& props, const Site& site, const Vector3& centre, const Vector3& half) {
    AddMark(props, site, centre, half, {props["Ink"], props["LightCream"], Look::Squares});
    constexpr float height = 7.4f, foot = -1.6f, thickness = 0.48f;
    const Vector3 place(centre.X, centre.Y - half.Y, centre.Z);
    const auto side = FindPlaceBeside(site, centre, half, 1, thickness);
    if (!side) return;
    const Vector3 degrees(0, TurnOf(half), 0);
    // Taken at one height, so it is the level distance only. The same reach is used on both sides,
    // which keeps the arch centred on the area.
    const float reach = Vector3::Distance({side->X, place.Y, side->Z}, place) + 0.2f;
    std::vector<Vector3> points{{-reach, foot, 0}};
    // Makes the arch wider than a half circle, and rounder than a gate.
    const auto widen = [](float part) { return std::copysign(std::pow(std::abs(part), 0.55f), part); };
    // Runs from the left over the top to the right. The curve starts at 45% of the height, about
    // 3.3 m, and reaches 7.4 m at i = 7. The points added before and after are the feet.
    for (int i = 0; i <= 14; ++i) {
        const float angle = std::numbers::pi_v<float> * (1 - static_cast<float>(i) / 14);
        points.emplace_back(reach * widen(std::cos(angle)), height * (0.45f + 0.55f * widen(std::sin(angle))),
                            0);
    }
    points.emplace_back(reach, foot, 0);
    Shape arch(0.14f);
    arch.In({props["Sun"], props["LightCream"], Look::Stripes}, 0.25f).Tube(points, thickness);
    props.Fix(arch, {place, degrees});
    props.Fix(Slab{{3.6f, 0.85f, 0.78f}, 0.16f, {props["Ink"], props["LightCream"], Look::Squares}},
              {place + Vector3(0, height - 0.1f, 0), degrees});

    Shape star(0.06f);
    star.In({props["Sun"]}, 0.12f).Ball({}, {0.42f, 0.42f, 0.2f});
    // Five points, 72 degrees apart, with the first straight up.
    for (int i = 0; i < 5; ++i) {
        const float angle = std::numbers::pi_v<float> * (0.5f + 0.4f * static_cast<float>(i));
        star.Limb({}, 0.3f, {0.95f * std::cos(angle), 0.95f * std::sin(angle), 0}, 0.1f);
    }
    props.Fix(star, {place + Vector3(0, height + 1.5f, 0), degrees, 1.3f});
}

}  // namespace

void AddLand(Props& props, GameObject& land, const Simulation::Map& map, const Site& site,
             const Scene& scene) {
    std::vector<Vector4> shores;
    // Walks along with the colliders. The site has to list their grounds first and in the same
    // order, and each branch that handles a ground has to step on by one. If a branch forgets to,
    // all later grounds get the shape of another.
    auto ground = site.Grounds().begin();
    for (const Lockstep::StaticCollider3D& collider : map.StaticColliders) {
        const Vector3 position = ToVector(collider.Position) + ToVector(collider.Shape.Offset);
        const Vector3 half = ToVector(collider.Shape.HalfExtents), degrees = ToVector(collider.Rotation);
        props.SetThing(ThingOf(map, collider));
        // The tags of areas are tested before IsTrigger, so an area is shown even if it is a
        // trigger.
        if (collider.Tag == "CheckArea") {
            AddCheckpoint(props, site, position, half);
        } else if (collider.Tag == "FinishArea") {
            AddFinish(props, site, position, half);
        } else if (collider.Tag == "Awning") {
            AddAwning(props, site, position, half);
        } else if (collider.Tag == "ScoreTag") {
            AddGoal(props, site, map, position, half, GoalColour(collider.Name.ends_with('1') ? 1 : 2));
        } else if (collider.IsTrigger) {
            continue;  // nothing to see
        } else if (collider.Tag == "Unseen") {
            // A ground that is not shown is still in the site's list, so it is stepped over; walls
            // are not in it.
            ground += IsWall(half) ? 0 : 1;  // something else shows it
        } else if (collider.Tag == SlideTag && IsWall(half)) {
            props.Fix(Slab{half, TouchedEdge, {props["LightCream"]}}, {position, degrees});
        } else if (collider.Tag == SlideTag) {
            AddSlide(props, site, *ground, scene.Slide, shores);
            ++ground;
        } else if (IsWall(half)) {
            if (scene.Walls)
                AddPaintedWall(props, position, degrees, half, *scene.Walls);
            else
                AddWall(props, position, degrees, half);
        } else {
            GameObject& object = *land.Home().Create(collider.Name, land);
            object.Transform().SetLocal(position, Engine::Space::Euler(degrees), Vector3(1));
            if (!AddRoundGround(props, object, site, *ground, collider.Tag, shores)) {
                // A collider with an asset is painted as ice. The piles follow the snow of the
                // scene instead.
                AddGround(props, object, site, *ground, static_cast<bool>(collider.Asset), scene);
                if (scene.IsInClouds)
                    AddPuffs(props, object, site, *ground);
                else
                    AddPiles(props, site, *ground, scene.HasSnow, shores);
            }
            ++ground;
        }
    }
    // What follows belongs to no entity and no collider.
    props.SetThing(0);
    AddScenery(props, land, site, scene, shores);
    AddLandmarks(props, land, site, scene);
    AddLife(props, *land.Home().Create("Life", land), site, scene, shores);
    // Water comes last because it takes the list of shores away; after this call, `shores` must
    // not be used.
    AddWater(props, land, {site.Centre().X, site.WaterLevel(), site.Centre().Z}, std::move(shores), scene.Sea,
             scene.Foam);
}

}  // namespace Art
