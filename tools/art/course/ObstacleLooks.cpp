#include "tools/art/course/ObstacleLooks.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "framework/core/base/Exceptions.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/SceneText.h"
#include "platform/lockstep/frame/Log.h"
#include "simulation/model/FrameTables.schema.io.h"
#include "simulation/obstacles/ObstacleKinds.h"
#include "simulation/rules/utilities/CustomUtilities.h"
#include "tools/art/course/Landmarks.h"

namespace Art {

namespace {

using namespace Simulation;
using Lockstep::ShapeKind3D;
namespace Space = Engine::Space;

const Lockstep::Shape3D* ShapeOf(const Obstacle& o) {
    return o.Parts.Collider3D.empty() ? nullptr : &o.Parts.Collider3D[0].Shape;
}
Vector3 PlaceOf(const Obstacle& o) {
    return o.Object.Transform().Position();
}
// The height of the entity above the ground, or 0 where there is no ground.
float HeightOf(const Obstacle& o) {
    const Site::Ground* const ground = o.Site ? o.Site->GroundBelow(PlaceOf(o)) : nullptr;
    return ground ? PlaceOf(o).Y - ground->Top() : 0;
}

// ---- bodies, which fill their colliders

// Fills the entity's collider. `paint` tells players what happens when they touch it.
void AddBody(const Obstacle& o, const Paint& paint) {
    const Lockstep::Shape3D* const shape = ShapeOf(o);
    if (!shape || o.Parts.Collider3D[0].IsTrigger) return;
    const Vector3 offset = ToVector(shape->Offset);
    const float radius = shape->Radius.ToFloat();
    if (shape->Kind == ShapeKind3D::Box) {
        o.Props.Show(o.Object, Slab{ToVector(shape->HalfExtents), TouchedEdge, paint}, {offset});
    } else if (shape->Kind == ShapeKind3D::Sphere) {
        Shape ball(0.12f * radius);
        ball.In(paint).Ball({}, Vector3(radius));
        o.Props.Show(o.Object, ball, {offset});
    } else if (shape->Kind == ShapeKind3D::Capsule) {
        const Vector3 end(0, shape->Height.ToFloat() / 2 - radius, 0);
        Shape rod(0.5f * radius);
        rod.In(paint).Limb(-end, radius, end, radius);
        o.Props.Show(o.Object, rod, {offset});
    }
}

Paint Hitting(const Props& props) {
    return {props["Coral"], props["LightCream"], Look::Eyes};
}
Paint Throwing(const Props& props) {
    return {props["Grape"], props["LightGrape"], Look::Target};
}
Paint Moving(const Props& props, Look look = Look::Panel) {
    return {props["Sun"], props["LightSun"], look};
}

// Ground that tilts, breaks or goes away.
Paint Planks(const Obstacle& o) {
    if (!o.Loose.empty()) return {o.Props["Sun"], o.Props[o.Loose], Look::Ground};
    return {o.Props["LightSun"], o.Props["DarkSun"], Look::Boards};
}
bool IsFlat(const Obstacle& o) {
    const Lockstep::Shape3D* const shape = ShapeOf(o);
    const Vector3 half = shape ? ToVector(shape->HalfExtents) : Vector3();
    return half.Y < 0.3f * std::min(half.X, half.Z);
}

// Shows something that moves. When it pushes, its paint tells how; `otherwise` is for all others.
void AddMover(const Obstacle& o, const Paint& otherwise) {
    const bool pushes = !o.Parts.bounce.empty();
    AddBody(o, !pushes ? otherwise : o.Parts.bounce[0].canHit ? Hitting(o.Props) : Throwing(o.Props));
}

void Nothing(const Obstacle&) {}

// Made of wood, with stripes that show how it rolls, and ends in the colour of what hits.
void RollingPin(const Obstacle& o) {
    const Lockstep::Shape3D& shape = *ShapeOf(o);
    const float radius = shape.Radius.ToFloat(), end = shape.Height.ToFloat() / 2 - radius;
    Shape pin(0.12f * radius);
    pin.In({o.Props["DarkWood"]}).Disc({}, 0.96f * radius, end + 0.15f * radius, 0.1f * radius);
    // Two stripes are what is left of a pipe after the cuts.
    constexpr float stripe = 0.2f;
    for (const float degrees : {0.0f, 90.0f}) {
        pin.In({o.Props["LightWood"]}, 0.005f).Disc({}, radius, 0.9f * end, 0.02f * radius);
        for (const float side : {-1.0f, 1.0f})
            pin.Box(Space::Turn(Space::Euler({0, degrees, 0}), {side * (1 + stripe) * radius, 0, 0}),
                    {radius, 2 * end, 2 * radius}, 0.01f, {0, degrees, 0})
                .Cut();
    }
    pin.In({o.Props["Coral"]});
    for (const float side : {-1.0f, 1.0f})
        pin.Ball({0, side * (end + 0.07f * radius), 0}, Vector3(0.93f * radius));
    o.Props.Show(o.Object, pin, {ToVector(shape.Offset)});
}

void PlainMover(const Obstacle& o) {
    const Lockstep::Shape3D* const shape = ShapeOf(o);
    if (shape && shape->Kind == ShapeKind3D::Capsule && !o.Parts.bounce.empty()) return RollingPin(o);
    // A mover whose ground can give way does not carry people as a ferry does, so it looks different.
    const bool isLoose = !o.Parts.TriggerNoGround.empty() || !o.Parts.ItemColliderCtrl.empty();
    AddMover(o, isLoose && !o.Loose.empty() && IsFlat(o) ? Planks(o) : Moving(o.Props));
}
void Hitter(const Obstacle& o) {
    AddBody(o, Hitting(o.Props));
}
void Toy(const Obstacle& o) {
    AddBody(o, {o.Props["Candy"], o.Props["LightCream"], Look::Stripes});
}

void Seesaw(const Obstacle& o) {
    AddBody(o, Planks(o));
    if (!o.Site) return;
    const Vector3 half = ToVector(ShapeOf(o)->HalfExtents);
    const bool isCentre = o.Parts.ItemSeesaw[0].isCenter;
    constexpr float radius = 0.4f;
    Shape pivot(0.12f);
    if (isCentre) {
        pivot.In({o.Props["Stone"]}).Ball({}, Vector3(radius));
    } else {
        const float length = half.X - 0.1f;
        pivot.In({o.Props["Stone"]}).Disc({}, radius, length, 0.12f, Space::Right);
    }
    const Vector3 place = PlaceOf(o) - Vector3(0, half.Y + radius, 0);
    const float depth = place.Y - o.Site->WaterLevel() + 1;
    pivot.In({o.Props["Wood"]}).Limb({}, 0.3f, {0, -depth, 0}, 0.3f);
    o.Props.Fix(pivot, {place, o.Object.Transform().Angles()});
}

// ---- the hammer: a ball or a block that swings on a rod below a wooden bow

// One half of a bow: up beside the ground, and over it with a round corner.
std::vector<Vector3> BowPoints(float side, float foot, float top) {
    constexpr float corner = 1.1f;
    std::vector<Vector3> points{{side, foot, 0}};
    for (int step = 0; step <= 6; ++step) {
        const float angle = static_cast<float>(step) / 6 * std::numbers::pi_v<float> / 2;
        points.emplace_back(side + std::copysign(corner - corner * std::cos(angle), -side),
                            top - corner + corner * std::sin(angle), 0);
    }
    return points;
}

// Adds a bow over the ground below `pivot`, out of everybody's reach. `degrees` are quarters of a turn.
// Returns the height of the bow's top, or 0 without ground.
float AddBow(const Obstacle& o, const Vector3& pivot, float degrees) {
    const Site::Ground* const ground = o.Site ? o.Site->GroundBelow(pivot) : nullptr;
    if (!ground) return 0;
    constexpr float thickness = 0.3f, sleeve = 0.42f;
    const Vector3 across = Space::Turn(Space::Euler({0, degrees, 0}), Space::Right);
    const float half = std::abs(across.X) > 0.5f ? ground->Half.X : ground->Half.Z;
    const float aside = Vector3::Dot(pivot - ground->Centre, across);
    const Vector3 middle(pivot.X - across.X * aside, ground->Top(), pivot.Z - across.Z * aside);
    // The feet stand clear of whatever lies beside that ground, too.
    const auto footAt = [&](float side) {
        const Vector3 way = across * side, edge = middle + way * (half + Site::Overhang + sleeve + 0.05f);
        return Vector3::Dot(o.Site->MoveOutOfReach(edge + Space::Up, way, sleeve) - middle, across);
    };
    const float foot = o.Site->WaterLevel() - 1 - ground->Top();
    const float top = std::max(pivot.Y - ground->Top(),
                               Site::JumpHeight + thickness + (ground->Degrees == Vector3() ? 0.3f : 0.8f)) +
                      0.1f;
    // Over a wide ground, the bow comes from the nearer side alone.
    const bool isWhole = half < 12;
    std::vector<Vector3> points = BowPoints(footAt(std::copysign(1.0f, aside)), foot, top);
    if (isWhole) {
        const std::vector<Vector3> others = BowPoints(footAt(-std::copysign(1.0f, aside)), foot, top);
        points.insert(points.end(), others.rbegin(), others.rend());
    } else {
        points.emplace_back(aside - std::copysign(0.6f, aside), top, 0);
    }
    Shape bow(0.12f);
    bow.In({o.Props["LightWood"]}).Tube(points, thickness);
    bow.In({o.Props["LightCream"]}, 0.05f).Disc({points.front().X, 0.25f, 0}, sleeve, 0.22f, 0.1f);
    if (isWhole) bow.Disc({points.back().X, 0.25f, 0}, sleeve, 0.22f, 0.1f);
    o.Props.Fix(bow, {middle, {0, degrees, 0}});
    return ground->Top() + top;
}

// Degrees. A bow stands in the plane of the swing, but over a long lane it leads across.
float BowTurnOf(const Obstacle& o, const Vector3& pivot, bool swingsAlongZ) {
    const Site::Ground* const ground = o.Site ? o.Site->GroundBelow(pivot) : nullptr;
    const float along = ground ? (swingsAlongZ ? ground->Half.Z : ground->Half.X) : 0;
    const float across = ground ? (swingsAlongZ ? ground->Half.X : ground->Half.Z) : 0;
    return swingsAlongZ != (along > 2 * across) ? 90 : 0;
}

void Hammer(const Obstacle& o) {
    if (ShapeOf(o)->Kind == ShapeKind3D::Capsule) return AddBody(o, {o.Props["LightCream"]});
    Hitter(o);
    const Vector3 pivot = PlaceOf(o);
    const bool swingsAlongZ = o.Parts.ItemPendulum[0].axis.X != 0;
    if (AddBow(o, pivot, BowTurnOf(o, pivot, swingsAlongZ)) == 0 || o.Site->IsWithinReach(pivot, 0.42f))
        return;
    Shape hub(0.08f);
    hub.In({o.Props["Sun"]}).Disc({}, 0.42f, 0.42f, 0.14f, swingsAlongZ ? Space::Right : Space::Forward);
    o.Props.Fix(hub, {pivot});
}

// Flat obstacles that turn carry people around; others push them. Those that turn over are the sails of a
// mill, which stands on a bow behind them.
void Turning(const Obstacle& o) {
    AddMover(o, Moving(o.Props, IsFlat(o) ? Look::Rings : Look::Panel));
    const Vector3 pivot = PlaceOf(o);
    // Several sails share a mill, which comes with the one that is not turned about Z.
    if (!TurnsOver(o.Parts) || o.Parts.Transform3D[0].Rotation.Z != 0 || !o.Site ||
        o.Site->IsWithinReach(pivot, 0.3f))
        return;
    constexpr float behind = 2.2f;
    const Vector3 degrees(0, o.Object.Transform().Angles().Y, 0);
    const Vector3 place = pivot + Space::Turn(Space::Euler(degrees), {0, 0, behind});
    const float top = AddBow(o, place, degrees.Y);
    if (top != 0) o.Props.Fix(MillHouse(o.Props, pivot.Y - top, behind), {{place.X, top, place.Z}, degrees});
}

// ---- areas on the ground, which stop nobody and show exactly what they cover

struct Area {
    Vector3 Centre;  // in the entity's space, on the ground
    Vector3 Half;
};

Area AreaOf(const Obstacle& o) {
    const Lockstep::Shape3D& shape = *ShapeOf(o);
    Vector3 centre = ToVector(shape.Offset);
    centre.Y = -HeightOf(o);
    return {centre, ToVector(shape.HalfExtents)};
}

// As thin as paint. `degrees` turns the pattern, in quarters.
void AddMark(const Obstacle& o, const Area& area, const Paint& paint, float degrees = 0) {
    constexpr float above = 0.01f, depth = 0.04f;
    const bool isAcross = std::lround(degrees / 90) % 2 != 0;
    const Vector3 half(isAcross ? area.Half.Z : area.Half.X, depth / 2, isAcross ? area.Half.X : area.Half.Z);
    o.Props.Show(o.Object, Slab{half, 0.01f, paint},
                 {area.Centre + Vector3(0, above - depth / 2, 0), {0, degrees, 0}}, Shadow::None);
}

void Mud(const Obstacle& o) {
    AddMark(o, AreaOf(o), {o.Props["DarkWood"], o.Props["Wood"], Look::Mud});
}
void Sand(const Obstacle& o) {
    AddMark(o, AreaOf(o), {o.Props["DarkWood"], o.Props["Wood"], Look::Stripes});
}
void Band(const Obstacle& o) {
    AddMark(o, AreaOf(o), {o.Props["Sun"], o.Props["LightCream"], Look::Arrows});
}

// Degrees, in quarters, from the entity's Forward to where `axis` leads, seen from above. Null when it leads
// up or down.
std::optional<float> LeadOf(const Obstacle& o, const ItemAxis_Prototype& axis) {
    Lockstep::Transform3D place;
    place.Rotation = Lockstep::FixedQuaternion::Euler(o.Parts.Transform3D[0].Rotation);
    const Vector3 way =
        ToVector(CustomUtilities::GetItemAxis(place, {axis.isLocal, {}, axis.axis}).Normalized());
    if (std::hypot(way.X, way.Z) < 0.3f) return {};
    const float turn = std::atan2(way.X, way.Z) * 180 / std::numbers::pi_v<float>;
    return 90 * std::round((turn - o.Parts.Transform3D[0].Rotation.Y.ToFloat()) / 90);
}

void AddDraught(const Obstacle& o, const ItemAxis_Prototype& axis) {
    const std::optional<float> lead = LeadOf(o, axis);
    AddMark(o, AreaOf(o), {o.Props["Sky"], o.Props["LightSky"], lead ? Look::Arrows : Look::Rings},
            lead.value_or(0));
}
void Draught(const Obstacle& o) {
    AddDraught(o, o.Parts.TriggerExtraVelocity[0].axis);
}

// A fan that blows along Forward. `foot` is the height at which its post ends, below the middle.
Shape Fan(const Props& props, float radius, float foot) {
    Shape fan(0.08f);
    fan.In({props["Sky"]}, 0.05f).Ring({}, radius, 0.2f, Space::Forward);
    fan.In({props["DarkSky"]}, 0.1f).Limb({0, -radius, -0.25f}, 0.24f, {0, foot, -0.25f}, 0.34f);
    fan.In({props["LightSky"]}, 0.1f);
    for (int blade = 0; blade < 5; ++blade) {
        const float turn = 72 * static_cast<float>(blade), angle = turn * std::numbers::pi_v<float> / 180;
        fan.Ball({-0.52f * radius * std::sin(angle), 0.52f * radius * std::cos(angle), 0},
                 {0.24f * radius, 0.42f * radius, 0.07f}, {0, 24, turn});
    }
    fan.In({props["LightCream"]}).Ball({0, 0, 0.08f}, {0.34f, 0.34f, 0.3f});
    return fan;
}

// An area of wind, and a fan beside the ground that blows it.
void Wind(const Obstacle& o) {
    const ItemAxis_Prototype& axis = o.Parts.TriggerForce[0].axis;
    AddDraught(o, axis);
    const std::optional<float> lead = LeadOf(o, axis);
    if (!o.Site || !lead) return;
    const Area area = AreaOf(o);
    const float turn = *lead + o.Object.Transform().Angles().Y, radius = std::min(1.9f, 0.95f * area.Half.Y);
    const Vector3 way = Space::Turn(Space::Euler({0, turn, 0}), Space::Forward);
    const Vector3 start = PlaceOf(o) + area.Centre + Vector3(0, radius + 0.3f, 0);
    const Vector3 place = o.Site->MoveOutOfReach(start, -way, 0.6f);
    o.Props.Fix(Fan(o.Props, radius, o.Site->WaterLevel() - 1 - place.Y), {place, {0, turn, 0}});
}

// Marks an area that sets something off when somebody enters it.
void Call(const Obstacle& o) {
    if (ShapeOf(o) && o.Parts.Collider3D[0].IsTrigger) AddMark(o, AreaOf(o), Moving(o.Props, Look::Target));
}

// ---- areas that act at a touch: they fill their triggers as others do their colliders

void Trampoline(const Obstacle& o) {
    o.Props.Show(o.Object, Slab{ToVector(ShapeOf(o)->HalfExtents), TouchedEdge, Throwing(o.Props)},
                 {ToVector(ShapeOf(o)->Offset)});
}

// Thorns on a plate.
void Thorns(const Obstacle& o) {
    const Vector3 half = ToVector(ShapeOf(o)->HalfExtents), offset = ToVector(ShapeOf(o)->Offset);
    AddMark(o, AreaOf(o), {o.Props["DarkCoral"]});
    constexpr float width = 0.16f;
    const float height = half.Y + offset.Y + HeightOf(o);
    const int columns = std::max(1, static_cast<int>(half.X / width)),
              rows = static_cast<int>(half.Z / width);
    Shape thorn(0.05f);
    thorn.In({o.Props["Coral"]}).Limb({0, 0, 0}, width - 0.02f, {0, height - 0.07f, 0}, 0.035f);
    for (int column = 0; column < columns; ++column)
        for (int row = 0; row < std::max(1, rows); ++row) {
            const auto along = [](int number, int count, float reach) {
                return (2 * static_cast<float>(number) + 1 - static_cast<float>(count)) /
                       static_cast<float>(count) * reach;
            };
            o.Props.Show(o.Object, thorn,
                         {offset + Vector3(along(column, columns, half.X), -offset.Y - HeightOf(o),
                                           along(row, std::max(1, rows), half.Z))});
        }
}

// ---- the pipe: rails along its points, above the heads of those whom it carries

// A smooth curve through all points: `place` is 0 at the first point, and 1 at the second.
Vector3 CurveAt(const std::vector<Vector3>& points, float place) {
    const int last = static_cast<int>(points.size()) - 1, from = std::min(static_cast<int>(place), last - 1);
    const auto point = [&](int i) { return points[static_cast<std::size_t>(std::clamp(i, 0, last))]; };
    const Vector3 a = point(from - 1), b = point(from), c = point(from + 1), d = point(from + 2);
    const float t = place - static_cast<float>(from);
    return b + ((c - a) + ((a * 2 - b * 5 + c * 4 - d) + (b * 3 - a - c * 3 + d) * t) * t) * (t / 2);
}

// Whether a post from the water up to `top` is in nobody's way.
bool IsFree(const Site& site, Vector3 foot, const Vector3& top) {
    for (; foot.Y < top.Y; foot.Y += 0.5f)
        if (site.IsWithinReach(foot, 0.25f)) return false;
    return !site.GroundBelow(top);
}

void Pipe(const Obstacle& o) {
    AddMark(o, AreaOf(o), {o.Props["Sky"], o.Props["LightSky"], Look::Arrows});
    std::vector<Vector3> points;
    for (const Lockstep::FixedVector3& point : o.Parts.ItemPipeline[0].points)
        points.push_back(ToVector(point));
    if (!o.Site || points.size() < 2) return;
    constexpr float above = 2.5f, width = 0.45f;
    Shape ties(0.09f), rails(0.08f), posts(0.12f);
    ties.In({o.Props["Sky"]});
    rails.In({o.Props["LightSky"]});
    posts.In({o.Props["LightWood"]});
    std::vector<Vector3> left, right;
    const auto end = [&] {
        if (left.size() > 1) rails.Tube(left, 0.1f).Tube(right, 0.1f);
        left.clear();
        right.clear();
    };
    Vector3 across = Space::Right;
    const int steps = 12 * (static_cast<int>(points.size()) - 1);
    for (int step = 0; step <= steps; ++step) {
        const float place = static_cast<float>(step) / 12;
        const Vector3 centre = CurveAt(points, place) + Vector3(0, above, 0);
        const Vector3 way = CurveAt(points, place + 0.01f) - CurveAt(points, place - 0.01f);
        const Vector3 side = Vector3::Cross(Space::Up, way);
        if (side.Length() > 0.2f * way.Length()) across = Vector3::Normalize(side);
        if (o.Site->IsWithinReach(centre, width + 0.2f)) {
            end();
            continue;
        }
        left.push_back(centre - across * width);
        right.push_back(centre + across * width);
        if (step % 3 == 0) ties.Limb(left.back(), 0.14f, right.back(), 0.14f);
        const Vector3 foot(centre.X, o.Site->WaterLevel() - 1, centre.Z);
        if (step % 6 == 0 && IsFree(*o.Site, foot, centre)) posts.Limb(foot, 0.2f, centre, 0.14f);
    }
    end();
    for (const Shape* const shape : {&ties, &rails, &posts})
        if (!shape->Skins[0].Solids.empty()) o.Props.Fix(*shape, {});
}

// ---- what sends others

// A board with stripes, where things come down or up.
void Hatch(const Obstacle& o) {
    constexpr float size = 1.2f;
    if (!o.Site || !o.Site->GroundBelow(PlaceOf(o))) return;
    AddMark(o, {{0, -HeightOf(o), 0}, Vector3(size)},
            {o.Props["Coral"], o.Props["LightCream"], Look::Stripes});
}

// The balls come out above a block, which stands in the water when there is no ground.
void Cannon(const Obstacle& o) {
    const Vector3 half(0.6f, 0.5f, 0.6f), offset(0, -1, 0);
    if (ShapeOf(o))
        Hitter(o);
    else if (o.Site && !o.Site->IsWithinReach(PlaceOf(o) + offset, half.Length()))
        o.Props.Show(o.Object, Slab{half, TouchedEdge, Hitting(o.Props)}, {offset});
    const Vector3 foot = PlaceOf(o) + offset - Vector3(0, half.Y, 0);
    if (!o.Site || o.Site->GroundBelow(foot)) return;
    Shape pile(0.15f);
    pile.In({o.Props["Wood"]}).Limb({}, 0.4f, {0, o.Site->WaterLevel() - 1 - foot.Y, 0}, 0.45f);
    o.Props.Fix(pile, {foot});
}

// ---- what one can take

Shape Apple(const Props& props) {
    Shape apple(0.045f);
    apple.In({props["Sun"]}, 0.12f)
        .Ball({0.13f, 0, 0}, {0.27f, 0.3f, 0.33f})
        .Ball({-0.13f, 0, 0}, {0.27f, 0.3f, 0.33f})
        .Ball({0.06f, -0.21f, 0}, {0.2f, 0.22f, 0.22f})
        .Ball({-0.06f, -0.21f, 0}, {0.2f, 0.22f, 0.22f})
        .Limb({0, 0.45f, 0}, 0.15f, {0, 0.27f, 0}, 0.05f)
        .Cut();
    apple.In({props["DarkWood"]}).Limb({0, 0.18f, 0}, 0.035f, {0.03f, 0.42f, 0}, 0.04f);
    apple.In({props["DarkLeaf"]}).Ball({0.14f, 0.38f, 0}, {0.15f, 0.045f, 0.08f});
    return apple;
}

Shape Star(const Props& props) {
    Shape star(0.045f);
    star.In({props["Sun"]}, 0.1f).Ball({}, {0.26f, 0.26f, 0.17f});
    for (int i = 0; i < 5; ++i) {
        const float angle = std::numbers::pi_v<float> * (0.5f + 0.4f * static_cast<float>(i));
        star.Limb({}, 0.19f, {0.42f * std::cos(angle), 0.42f * std::sin(angle), 0}, 0.075f);
    }
    return star;
}

void Goods(const Obstacle& o) {
    // The id tells what these goods count as in tasks.
    o.Props.Show(o.Object, o.Parts.ItemGoods[0].id == 1 ? Apple(o.Props) : Star(o.Props));
}

// A flat daisy on the ground below the place where goods appear.
void GoodsPlace(const Obstacle& o) {
    if (!o.Site) return;
    Flat daisy;
    daisy.In(o.Props["LightCream"]);
    for (int i = 0; i < 8; ++i) {
        const float angle = std::numbers::pi_v<float> * static_cast<float>(i) / 4;
        const float x = std::cos(angle), z = std::sin(angle);
        for (int step = 0; step < 4; ++step) {
            const float out = 0.36f + 0.1f * static_cast<float>(step);
            daisy.Disc(out * x, out * z, 0.12f + 0.13f * (out - 0.36f) / 0.3f);
        }
    }
    daisy.In(o.Props["Sun"]).Disc(0, 0, 0.33f);
    o.Props.Fix(daisy, {PlaceOf(o) - Vector3(0, HeightOf(o), 0)});
}

// ---- cells that show fruits

// Fruits differ in colour and in outline, and are 2 m wide.
Flat Fruit(const Props& props, int number) {
    Flat fruit;
    switch (number) {
        case 0:  // cherries
            fruit.In(props["DarkLeaf"]).Bar(-0.24f, 0.3f, 0.05f, 0.6f, 22).Bar(0.26f, 0.3f, 0.05f, 0.6f, -22);
            return fruit.In(props["Coral"]).Disc(-0.48f, -0.4f, 0.45f).Disc(0.52f, -0.4f, 0.45f);
        case 1:  // a lemon
            fruit.In(props["Sun"]);
            for (int i = -8; i <= 8; ++i) {
                const float x = 0.1f * static_cast<float>(i);
                fruit.Disc(x, 0, 0.64f - 0.72f * x * x);
            }
            fruit.Disc(-0.9f, 0, 0.15f).Disc(0.9f, 0, 0.15f).In(props["Leaf"]);
            for (int i = 0; i <= 8; ++i) {
                const float x = 0.07f * static_cast<float>(i);
                fruit.Disc(0.1f + x, 0.66f + 0.3f * x, 0.14f - 1.1f * (x - 0.28f) * (x - 0.28f));
            }
            return fruit;
        case 2:  // grapes
            fruit.In(props["DarkLeaf"]).Bar(0, 0.85f, 0.06f, 0.25f).In(props["Grape"]);
            for (int row = 0; row < 4; ++row)
                for (int i = 0; i <= row; ++i)
                    fruit.Disc(0.44f * (static_cast<float>(i) - 0.5f * static_cast<float>(row)),
                               0.4f * static_cast<float>(row) - 0.75f, 0.25f);
            return fruit;
        default:  // a pear
            fruit.In(props["DarkWood"]).Bar(0, 0.85f, 0.06f, 0.25f, 10).In(props["Leaf"]);
            for (int i = 0; i <= 10; ++i) {
                const float z = 0.1f * static_cast<float>(i);
                fruit.Disc(0, z - 0.35f, 0.62f - 0.62f * z + 0.28f * z * z);
            }
            return fruit;
    }
}

// All fruits of a cell are switched off at first. The game switches on the one that the cell shows.
void FruitCell(const Obstacle& o) {
    AddBody(o, {o.Props["Sun"], o.Props["Path"], Look::Panel});
    const Vector3 half = ToVector(ShapeOf(o)->HalfExtents);
    // As large as the cell allows, since many players stand on it.
    const float size = 0.7f * std::min(half.X, half.Z);
    for (int number = 0; number < 4; ++number) {
        GameObject& fruit = *o.Object.Home().Create("Fruit" + std::to_string(number), o.Object);
        fruit.Transform().SetLocal({0, half.Y, 0}, Engine::Quaternion::Identity, {size, 1, size});
        o.Props.Show(fruit, Fruit(o.Props, number));
        fruit.SetActive(false);
    }
}

// ---- boards beside the course, which tell numbers and fruits

constexpr Vector3 BoardHalf(2.7f, 2, 0.16f);

// Adds the text of a board. The board's Forward leads away from those who read it.
void AddNumber(const Obstacle& o, GameObject& board, float size) {
    GameObject& text = *o.Object.Home().Create("Text", board);
    text.Transform().SetLocalPosition({0, 0, -BoardHalf.Z - 0.06f});
    const auto letters = text.AddComponent<Engine::SceneText>();
    letters->SetFont(o.Font);
    letters->SetSize(size);
    letters->Tint = o.Props["Ink"];
}

// A place for a board out of everybody's reach, `height` above the entity and in the direction of `way`.
// `behind` moves it further, behind what throws things onto the course.
Vector3 FindBoardPlace(const Obstacle& o, const Vector3& way, float height, float behind = 0) {
    return o.Site->MoveOutOfReach(PlaceOf(o) + Vector3(0, height, 0), way, BoardHalf.X + 0.3f) + way * behind;
}

// Adds a board on a pile that goes down to the height `foot`. Players who look along `way` can read it.
GameObject& AddBoard(const Obstacle& o, GameObject& parent, const std::string& name, const Vector3& place,
                     const Vector3& way, const Paint& paint, float foot) {
    GameObject& board = *o.Object.Home().Create(name, parent);
    board.Transform().SetPosition(place);
    board.Transform().SetRotation(Space::LookRotation(way));
    o.Props.Show(board, Slab{BoardHalf, TouchedEdge, paint});
    Shape pile(0.12f);
    pile.In({o.Props["LightWood"]}).Limb({0, -BoardHalf.Y + 0.1f, 0}, 0.24f, {0, foot - place.Y, 0}, 0.3f);
    o.Props.Fix(pile, {place});
    return board;
}

// Heights of the floors on which people stand, above the entity and from below. Grounds that one jump
// connects are one floor.
std::vector<float> FloorsAround(const Obstacle& o) {
    std::vector<float> tops, floors;
    for (const Site::Ground& ground : o.Site->Grounds()) tops.push_back(ground.Top() - PlaceOf(o).Y);
    std::ranges::sort(tops);
    for (const float top : tops)
        if (floors.empty() || top > floors.back() + Site::JumpHeight) floors.push_back(top);
    return floors;
}

// Adds boards on all four sides, since players look in any direction, and for each floor.
void Screens(const Obstacle& o) {
    if (!o.Site) return;
    constexpr float above = 4.4f;
    const std::vector<float> floors = FloorsAround(o);
    GameObject& screens = *o.Object.Home().Create("Screens", o.Object);
    for (const Vector3& way : {Space::Forward, Space::Right, -Space::Forward, -Space::Right}) {
        // The boards of all floors on one side share a pile.
        Vector3 farthest = PlaceOf(o);
        for (const float floor : floors)
            if (const Vector3 place = FindBoardPlace(o, way, floor + above, 4);
                Vector3::Dot(place - farthest, way) > 0)
                farthest = place;
        float foot = o.Site->WaterLevel() - 1;
        for (const float floor : floors) {
            const Vector3 place(farthest.X, PlaceOf(o).Y + floor + above, farthest.Z);
            GameObject& screen = AddBoard(o, screens, "Screen", place, way,
                                          {o.Props["Sun"], o.Props["LightCream"], Look::Panel}, foot);
            foot = place.Y + BoardHalf.Y - 0.1f;
            AddNumber(o, screen, 2.6f);
            GameObject& fruits = *o.Object.Home().Create("TypeParent", screen);
            fruits.Transform().SetLocal({0, 0, -BoardHalf.Z - 0.04f}, Space::Euler({-90, 0, 0}),
                                        Vector3(1.5f));
            for (int number = 0; number < 4; ++number) {
                GameObject& fruit = *o.Object.Home().Create("Fruit" + std::to_string(number), fruits);
                o.Props.Show(fruit, Fruit(o.Props, number));
            }
            fruits.SetActive(false);
        }
    }
}

// Adds a board with the score of the goal, and a light above it. The map's static colliders show the goal
// itself.
void Goal(const Obstacle& o) {
    if (!o.Site) return;
    const Vector3 out = PlaceOf(o) - o.Site->Centre();
    const Vector3 way = std::abs(out.X) > std::abs(out.Z) ? Vector3(std::copysign(1.0f, out.X), 0, 0)
                                                          : Vector3(0, 0, std::copysign(1.0f, out.Z));
    GameObject& board =
        AddBoard(o, o.Object, "Board", FindBoardPlace(o, way, 6), way,
                 {o.Props[GoalColour(o.Parts.GoalArea[0].id)], o.Props["LightCream"], Look::Panel},
                 o.Site->WaterLevel() - 1);
    AddNumber(o, board, 2.6f);
    Shape lamps(0.07f);
    lamps.In({o.Props["Sun"]});
    for (const float x : {-0.8f, -0.4f, 0.0f, 0.4f, 0.8f})
        lamps.Ball({x * BoardHalf.X, BoardHalf.Y + 0.3f, 0}, Vector3(0.34f));
    GameObject& light = *o.Object.Home().Create("Light", o.Object);
    light.Transform().SetPlaceOf(board.Transform());
    o.Props.Show(light, lamps, {}, Shadow::None, 0.02f);
}

// Gold balls have stripes. The others look like beach balls, put together from six pieces.
void IceBall(const Obstacle& o) {
    if (o.Parts.ItemIceBall[0].type == IceBallEnum::Gold) return AddBody(o, Moving(o.Props, Look::Stripes));
    const Lockstep::Shape3D& shape = *ShapeOf(o);
    const float radius = shape.Radius.ToFloat(), far = 1.2f * radius;
    // The seams between the pieces look smooth, since their edges are rounder than the cells.
    Shape ball(0.025f * radius);
    ball.In({o.Props["LightCream"]}).Ball({}, Vector3(0.99f * radius));
    float middle = 0;
    for (const char* const colour : {"Grape", "Leaf", "Candy"}) {
        // Cuts off all that is not in this piece.
        ball.In({o.Props[colour]}, 0.05f * radius).Ball({}, Vector3(radius));
        for (const float degrees : {middle - 120, middle + 120})
            ball.Box(Space::Turn(Space::Euler({0, degrees, 0}), {0, 0, far}), Vector3(far), 0.01f,
                     {0, degrees, 0})
                .Cut();
        middle += 120;
    }
    o.Props.Show(o.Object, ball, {ToVector(shape.Offset)}, Shadow::Falls, 0.008f);
}

// ---- which kind looks like what

using AddKind = void (*)(const Obstacle&);

template <class TComponent>
constexpr AddKind LookOf = [] {
    static_assert(!sizeof(TComponent*), "this kind of obstacle has no look; give it one here");
    return Nothing;
}();

template <>
constexpr AddKind LookOf<ItemBase> = Nothing;
template <>
constexpr AddKind LookOf<DeadArea> = Thorns;
template <>
constexpr AddKind LookOf<GoalArea> = Goal;
template <>
constexpr AddKind LookOf<ItemMud> = Mud;
template <>
constexpr AddKind LookOf<ItemAccelerationBands> = Band;
template <>
constexpr AddKind LookOf<ItemSandWall> = Sand;
template <>
constexpr AddKind LookOf<TriggerForce> = Wind;
template <>
constexpr AddKind LookOf<TriggerExtraVelocity> = Draught;
template <>
constexpr AddKind LookOf<ItemTrampoline> = Trampoline;
template <>
constexpr AddKind LookOf<TriggerNoGround> = Nothing;
template <>
constexpr AddKind LookOf<ItemPendulum> = Hammer;
template <>
constexpr AddKind LookOf<ItemRotate> = Turning;
template <>
constexpr AddKind LookOf<ItemMutilRotate> = Turning;
template <>
constexpr AddKind LookOf<ItemSeesaw> = Seesaw;
template <>
constexpr AddKind LookOf<ItemMove> = PlainMover;
template <>
constexpr AddKind LookOf<ItemRollStone> = Hatch;
template <>
constexpr AddKind LookOf<ItemSurround> = PlainMover;
template <>
constexpr AddKind LookOf<ItemFollow> = PlainMover;
template <>
constexpr AddKind LookOf<ItemParent> = PlainMover;
template <>
constexpr AddKind LookOf<ItemPipeline> = Pipe;
template <>
constexpr AddKind LookOf<bounce> = PlainMover;
template <>
constexpr AddKind LookOf<ItemRoleHit> = Toy;
template <>
constexpr AddKind LookOf<ItemPhysialMove> = Hitter;
template <>
constexpr AddKind LookOf<ItemIceBallControl> = Nothing;
template <>
constexpr AddKind LookOf<ItemGoods> = Goods;
template <>
constexpr AddKind LookOf<ItemMatchControl> = Screens;
template <>
constexpr AddKind LookOf<ItemMatchGrid> = FruitCell;
template <>
constexpr AddKind LookOf<ItemLaunchControl> = Cannon;
template <>
constexpr AddKind LookOf<ItemPhysicsBody> = Hitter;
template <>
constexpr AddKind LookOf<ItemDropBoard> = PlainMover;
template <>
constexpr AddKind LookOf<ItemDropBoardControl> = Nothing;
template <>
constexpr AddKind LookOf<ItemIceBall> = IceBall;
template <>
constexpr AddKind LookOf<ItemGoodsControl> = GoodsPlace;
template <>
constexpr AddKind LookOf<ItemRotAround> = PlainMover;
template <>
constexpr AddKind LookOf<ItemColliderCtrl> = PlainMover;
template <>
constexpr AddKind LookOf<ItemSentroDoorCtrl> = Nothing;
template <>
constexpr AddKind LookOf<ItemSentroDoor> = Nothing;  // its leaves are entities of their own
template <>
constexpr AddKind LookOf<ItemBlokko> = Nothing;
template <>
constexpr AddKind LookOf<CheckPointArea> = Nothing;
template <>
constexpr AddKind LookOf<FinishArea> = Nothing;
template <>
constexpr AddKind LookOf<ItemColliderState> = Nothing;
template <>
constexpr AddKind LookOf<ItemMoveFloor> = PlainMover;
template <>
constexpr AddKind LookOf<ItemTest> = Nothing;

// Whether the entity has such a component.
template <class TComponent>
bool Has(const Components& parts) {
    static const std::string name = Lockstep::NameOf(typeid(TComponent));
    bool has = false;
    FieldsOf<ComponentPrototypes>::Visit(
        parts, [&](std::string_view field, const auto& list) { has |= field == name && !list.empty(); });
    return has;
}

}  // namespace

void AddLook(const Obstacle& obstacle) {
    // What an obstacle is counts more than that it moves, so a look of its own replaces that of plain movers.
    // Two such looks would hide each other.
    AddKind own = Nothing;
    std::string_view kind;
    bool isDone = false;
    ObstacleKinds::Visit([&]<class TKind>(TKind) {
        using Component = typename TKind::Component;
        constexpr AddKind add = LookOf<Component>;
        if (add == Nothing || !Has<Component>(obstacle.Parts)) return;
        isDone = true;
        if (add == PlainMover || add == own) return;
        static const std::string name = Lockstep::NameOf(typeid(Component));
        if (own != Nothing)
            throw Varnis::ArgumentException(obstacle.Object.Name() + " cannot look like an " +
                                            std::string(kind) + " and like an " + name);
        own = add;
        kind = name;
    });
    if (isDone) return own == Nothing ? PlainMover(obstacle) : own(obstacle);
    // Gates, bridges that come and go, things that others carry along, and places that set something off.
    AddBody(obstacle, obstacle.IsDoorLeaf ? Throwing(obstacle.Props)
                      : IsFlat(obstacle)  ? Planks(obstacle)
                                          : Moving(obstacle.Props));
    if (!obstacle.Parts.ActionCtrlComponent.empty()) Call(obstacle);
}

}  // namespace Art
