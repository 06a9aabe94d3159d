#include "tools/colliders/CourseCheck.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <sstream>

#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/view/Renderers.h"
#include "simulation/model/Characters.schema.h"
#include "simulation/obstacles/ObstacleKinds.h"
#include "tools/art/course/RoundGrounds.h"

namespace Colliders {

using namespace Simulation;
using Engine::GameObject;
using Engine::MeshRenderer;
using Lockstep::EntityRef;
namespace Space = Engine::Space;

namespace {

Matrix PlaceOf(const Lockstep::Transform3D& place) {
    return Space::Place(ToVector(place.Position), ToQuaternion(place.Rotation), Vector3(1));
}

// In metres: how far the boxes of round ground may be from its rim.
constexpr float Notch = 0.38f;

// The largest distance between the corners of a shape at the places `a` and `b`.
float ShiftBetween(const Solid& solid, const Matrix& a, const Matrix& b) {
    float most = 0;
    for (const Vector3& corner : solid.Bounds().GetCorners())
        most =
            std::max(most, Vector3::Distance(Vector3::Transform(corner, a), Vector3::Transform(corner, b)));
    return most;
}

// All triangles that an object shows, in its own space.
std::vector<Triangle> TrianglesOf(const GameObject& object) {
    std::vector<Triangle> triangles;
    const Matrix toLocal = object.Transform().ToLocal();
    for (const auto& renderer : object.FindComponents<MeshRenderer>(Engine::Search::Everything))
        AddTriangles(*renderer->Mesh, renderer->Object().Transform().ToWorld() * toLocal, triangles);
    return triangles;
}

// Objects with the same description look the same in their own space.
std::string DescriptionOf(const GameObject& object, const Lockstep::Collider3D& collider) {
    std::ostringstream text;
    const Lockstep::Shape3D& shape = collider.Shape;
    const auto add = [&](const Vector3& v) { text << v.X << ' ' << v.Y << ' ' << v.Z << ' '; };
    text << static_cast<int>(shape.Kind) << ' ' << shape.Radius.Raw << ' ' << shape.Height.Raw << ' ';
    add(ToVector(shape.Offset));
    add(ToVector(shape.HalfExtents));
    for (const auto& renderer : object.FindComponents<MeshRenderer>(Engine::Search::Everything)) {
        text << renderer->Mesh.get() << ' ';
        const Engine::Transform& place = renderer->Object().Transform();
        if (&renderer->Object() == &object) continue;
        add(place.LocalPosition());
        add(place.LocalAngles());
    }
    return text.str();
}

// An entity can be of several kinds. One that acts when it is touched counts most.
ObstacleArea AreaOf(const Frame& frame, EntityRef entity) {
    ObstacleArea area = ObstacleArea::NoArea;
    ObstacleKinds::Visit([&]<class TKind>(TKind) {
        if (frame.Has<typename TKind::Component>(entity)) area = std::max(area, TKind::Area);
    });
    return area;
}

}  // namespace

void CourseCheck::Fail(const std::string& what, const std::string& reason) {
    faults_.insert(name_ + ": " + what + " " + reason);
}

void CourseCheck::Note(const std::string& what, const Fit& fit) {
    ++count_;
    worst_.Outside = std::max(worst_.Outside, fit.Outside);
    worst_.Gap = std::max(worst_.Gap, fit.Gap);
    const auto centimetres = [](float metres) { return std::to_string(std::lround(metres * 1000) / 10.0); };
    if (fit.Outside > Fit::MostOutside)
        Fail(what, "is drawn " + centimetres(fit.Outside).substr(0, 4) + " cm too large");
    if (fit.Gap > Fit::WidestGap)
        Fail(what, "stops people " + centimetres(fit.Gap).substr(0, 4) + " cm from what is drawn");
}

// ---- Everything that never moves

CourseCheck::CourseCheck(std::string name, const Map& map) : name_(std::move(name)), map_(map), site_(map) {
    for (const Lockstep::StaticCollider3D& collider : map.StaticColliders) {
        if (collider.IsTrigger) continue;
        const Matrix place =
            Space::Place(ToVector(collider.Position), Space::Euler(ToVector(collider.Rotation)), Vector3(1));
        const Vector3 centre = ToVector(collider.Position);
        if (Art::IsRound(collider.Tag))
            rounds_.push_back({collider.Name, centre,
                               ToVector(collider.Shape.HalfExtents) *
                                   Vector3(std::numbers::sqrt2_v<float>, 1, std::numbers::sqrt2_v<float>)});
        // The collider with the tag comes first in its group.
        const bool isRound = !rounds_.empty() && rounds_.back().Centre == centre;
        statics_.push_back({collider.Name, Solid(collider.Shape), Space::Invert(place), isRound,
                            !isRound && collider.Tag == "Unseen"});
    }
}

void CourseCheck::CheckLand(const GameObject& course) {
    const GameObject& land = *course.Transform().Find("Land");
    const std::vector<Triangle> ofLand = TrianglesOf(land), ofAll = TrianglesOf(course);
    for (const Static& collider : statics_) {
        std::vector<Triangle> near;
        const BoundingBox bounds = collider.Shape.Bounds();
        const Vector3 reach(collider.IsRound ? Notch + 0.2f : 0.2f);
        for (const Triangle& triangle : collider.IsUnseen ? ofAll : ofLand) {
            Triangle own = triangle;
            for (Vector3& corner : own) corner = Vector3::Transform(corner, collider.FromWorld);
            const Vector3 low = Vector3::Min(Vector3::Min(own[0], own[1]), own[2]);
            const Vector3 high = Vector3::Max(Vector3::Max(own[0], own[1]), own[2]);
            if (bounds.Intersects(BoundingBox(low - reach, high + reach))) near.push_back(own);
        }
        // Nobody can touch points that have another collider right in front of them.
        std::vector<Vector3> points = collider.Shape.SurfacePoints();
        const Matrix toWorld = Space::Invert(collider.FromWorld);
        std::erase_if(points, [&](const Vector3& point) {
            const Vector3 front = Vector3::Transform(collider.Shape.InFrontOf(point), toWorld);
            return std::ranges::any_of(statics_, [&](const Static& other) {
                return &other != &collider && other.DistanceTo(front) == 0;
            });
        });
        const float gap = FindGap(points, near);
        Note('"' + collider.Name + '"', {0, collider.IsRound ? std::max(gap - Notch, 0.0f) : gap});
    }
    CheckRims();
    CheckScenery(land);
}

void CourseCheck::CheckRims() {
    for (const Round& round : rounds_) {
        float widest = 0;
        for (int degrees = 0; degrees < 360; degrees += 2) {
            const float angle = static_cast<float>(degrees) * std::numbers::pi_v<float> / 180;
            const Vector3 rim = round.Centre + round.Half * Vector3(std::cos(angle), 1, std::sin(angle));
            float nearest = round.Half.X;
            for (const Static& one : statics_) nearest = std::min(nearest, one.DistanceTo(rim));
            widest = std::max(widest, nearest);
        }
        Note("the rim of \"" + round.Name + '"', {0, std::max(widest - Notch, 0.0f)});
    }
}

bool CourseCheck::IsInTheWay(const Triangle& triangle) const {
    const auto isPartOf = [](const Static& collider, const Vector3& point) {
        return collider.DistanceTo(point) <= Fit::MostOutside;
    };
    const auto isPartOfRound = [](const Round& round, const Vector3& point) {
        const Vector3 way = (point - round.Centre) / (round.Half + Vector3(Notch, Fit::MostOutside, Notch));
        return std::abs(way.Y) <= 1 && way.X * way.X + way.Z * way.Z <= 1;
    };
    for (const Static& collider : statics_)
        if (std::ranges::all_of(triangle, [&](const Vector3& corner) { return isPartOf(collider, corner); }))
            return false;
    // The triangle is checked in steps of less than half a metre.
    const auto& [a, b, c] = triangle;
    const float longest = std::max(Vector3::Distance(a, b), Vector3::Distance(a, c));
    const int steps = std::clamp(static_cast<int>(longest / 0.4f) + 1, 1, 60);
    for (int i = 0; i <= steps; ++i)
        for (int j = 0; i + j <= steps; ++j) {
            const float share = 1 / static_cast<float>(steps);
            const Vector3 point =
                a + (b - a) * (static_cast<float>(i) * share) + (c - a) * (static_cast<float>(j) * share);
            if (site_.IsWithinReach(point, 0) &&
                std::ranges::none_of(statics_, [&](const Static& one) { return isPartOf(one, point); }) &&
                std::ranges::none_of(rounds_, [&](const Round& one) { return isPartOfRound(one, point); }))
                return true;
        }
    return false;
}

void CourseCheck::CheckScenery(const GameObject& object) {
    const auto check = [&](const std::string& name, const Engine::Mesh& mesh, const Matrix& place) {
        std::vector<Triangle> own;
        AddTriangles(mesh, place, own);
        const auto fault =
            std::ranges::find_if(own, [&](const Triangle& triangle) { return IsInTheWay(triangle); });
        if (fault == own.end()) return;
        const auto at = [&](float value) { return " " + std::to_string(std::lround(value)); };
        Fail("something in \"" + name + "\"", "stands where people get, and stops nobody, near" +
                                                  at((*fault)[0].X) + at((*fault)[0].Y) + at((*fault)[0].Z));
    };
    for (const auto& renderer : object.FindComponents<MeshRenderer>(Engine::Search::Everything))
        check(renderer->Object().Name(), *renderer->Mesh, renderer->Object().Transform().ToWorld());
    // Objects that turn are checked at all angles.
    for (const auto& system : object.FindComponents<Engine::ParticleSystem>(Engine::Search::Everything))
        for (float degrees = 0; degrees < 360; degrees += 30)
            check(system->Object().Transform().Parent()->Name(), *system->Mesh,
                  Space::Place({}, Space::Euler({0, degrees, 0}), Vector3(1)) *
                      system->Object().Transform().ToWorld());
}

// ---- Entities

Fit CourseCheck::CompareArea(const Frame& frame, EntityRef entity, const Lockstep::Shape3D& shape,
                             const std::vector<Triangle>& drawn) const {
    // Both are compared as seen from above, without heights.
    Lockstep::Shape3D ground = shape;
    ground.Offset.Y = ground.HalfExtents.Y = 0;
    std::vector<Triangle> flat = drawn;
    for (Triangle& triangle : flat)
        for (Vector3& corner : triangle) corner.Y = 0;
    Fit fit = Compare(Solid(ground), flat);
    const Vector3 place = ToVector(frame.Get<Lockstep::Transform3D>(entity).Position);
    const Art::Site::Ground* const below = site_.GroundBelow(place);
    const bool isTouched = AreaOf(frame, entity) == ObstacleArea::Touched;
    const float top = isTouched ? (shape.Offset.Y + shape.HalfExtents.Y).ToFloat()
                      : below   ? below->Top() - place.Y
                                : 0;
    for (const Triangle& triangle : drawn)
        for (const Vector3& corner : triangle) fit.Outside = std::max(fit.Outside, corner.Y - top);
    return fit;
}

void CourseCheck::CheckEntity(const Frame& frame, EntityRef entity, const Lockstep::Collider3D& collider,
                              const GameObject* object) {
    const auto* const link = frame.TryGet<Lockstep::MapEntityLink>(entity);
    const std::string name = link ? map_.Names.at(static_cast<std::size_t>(link->MapEntity))
                                  : "something that came during the match";
    const bool stops = !collider.IsDisabled && !collider.IsTrigger;
    const auto isDrawn = [](const auto& renderer) { return renderer->IsOn(); };
    const bool isSeen =
        object && std::ranges::any_of(object->FindComponents<Engine::MeshRenderer>(), isDrawn);
    if (!isSeen) {
        if (stops) Fail(name, "stops people, and nobody can see it");
        if (!stops && !collider.IsDisabled && AreaOf(frame, entity) != ObstacleArea::NoArea)
            Fail(name, "cannot be seen");
        return;
    }
    if (collider.IsDisabled) return Fail(name, "can be seen, and is not there");
    const std::string description = DescriptionOf(*object, collider) + (stops ? "" : name);
    const auto [known, isNew] = known_.try_emplace(description);
    if (isNew) {
        const std::vector<Triangle> drawn = TrianglesOf(*object);
        const Solid solid(collider.Shape);
        if (stops)
            known->second = Compare(solid, drawn);
        else if (collider.Shape.Kind == Lockstep::ShapeKind3D::Box)
            known->second = CompareArea(frame, entity, collider.Shape, drawn);
        else
            known->second.Outside =
                Compare(solid, drawn).Outside;  // players can take it, so a gap does not matter
    }
    Fit fit = known->second;
    const float shift = ShiftBetween(Solid(collider.Shape), object->Transform().ToWorld(),
                                     PlaceOf(frame.Get<Lockstep::Transform3D>(entity)));
    if (shift > 0.002f) {
        fit.Outside += shift;
        fit.Gap += shift;
    }
    Note(name, fit);
}

void CourseCheck::CheckEntities(const Frame& frame, const ::Fight::EntityViewUpdater& views) {
    for (const auto [entity, collider] : frame.Walk<Lockstep::Collider3D>()) {
        if (frame.Has<Role>(entity)) continue;
        const auto view = views.GetView(entity);
        CheckEntity(frame, entity, *collider, view ? &view->Object() : nullptr);
    }
    // Entities without a collider are scenery, too.
    for (const auto [entity, place] : frame.Walk<Lockstep::Transform3D>())
        if (const auto view = views.GetView(entity); view && view->Object().IsActive() &&
                                                     !frame.Has<Lockstep::Collider3D>(entity) &&
                                                     !frame.Has<Role>(entity))
            CheckScenery(view->Object());
}

}  // namespace Colliders
