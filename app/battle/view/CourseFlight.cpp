#include "app/battle/view/CourseFlight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/engine/view/Renderers.h"
#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/numbers/Floats.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/rules/match/FightRules.h"

namespace Fight {

using namespace Simulation;
using Engine::BoundingBox;
using Engine::Vector3;
using Points = std::vector<Engine::CameraFlight::Point>;
namespace Space = Engine::Space;

namespace {

Vector3 MiddleOf(const MapStartGrounp& group) {
    Vector3 middle;
    for (const MapPoint& point : group.startPoints)
        middle = middle + ToVector(point.position) / static_cast<float>(group.startPoints.size());
    return middle;
}

// ---- A race

std::vector<Vector3> WayOf(const Frame& frame) {
    const MapSetting& map = FightRules::GetMapSetting(frame);
    std::vector<Vector3> way = {MiddleOf(map.startGrounps.front())};
    // Checkpoints of the same level lie side by side, so one of them is enough.
    int level = -1;
    for (const CheckPoint& point : map.checkPoints) {
        if (point.level <= level) continue;
        level = point.level;
        way.push_back(ToVector(point.rebirthPosition));
    }
    for (const Lockstep::StaticCollider3D& collider : frame.Map()->StaticColliders)
        if (collider.Tag == "FinishArea") way.push_back(ToVector(collider.Position));
    return way;
}

// The top of the things around a place, without those that are too high to fly over.
float TopAround(const Vector3& place, const std::vector<BoundingBox>& things) {
    constexpr float reach = 6, highest = 18;
    float top = place.Y;
    for (const BoundingBox& thing : things)
        if (thing.Min.X < place.X + reach && thing.Max.X > place.X - reach && thing.Min.Z < place.Z + reach &&
            thing.Max.Z > place.Z - reach && thing.Max.Y < place.Y + highest)
            top = std::max(top, thing.Max.Y);
    return top;
}

std::vector<BoundingBox> FindThings(Engine::Scenes& scenes) {
    std::vector<BoundingBox> things;
    for (Engine::Component* const component : scenes.FindComponents<Engine::MeshRenderer>()) {
        const auto& renderer = static_cast<const Engine::MeshRenderer&>(*component);
        if (!renderer.IsOn() || !renderer.Mesh) continue;
        for (const Engine::Mesh::Part& part : renderer.Mesh->Parts)
            things.push_back(Engine::Renderer::Around(renderer.Mesh->BoundsOf(part),
                                                      renderer.Object().Transform().ToWorld()));
    }
    return things;
}

// Adds places to the way, so that two neighbours are at most 10 metres apart.
std::vector<Vector3> Divide(const std::vector<Vector3>& way) {
    constexpr float longest = 10;
    std::vector<Vector3> places = {way.front()};
    for (std::size_t i = 1; i < way.size(); ++i) {
        const float steps = std::ceil(Vector3::Distance(way[i - 1], way[i]) / longest);
        for (float step = 1; step <= steps; ++step)
            places.push_back(Vector3::Lerp(way[i - 1], way[i], step / steps));
    }
    return places;
}

// A flight along the way. The camera looks ahead, as in the race.
Points Along(const std::vector<Vector3>& way, const std::vector<BoundingBox>& things) {
    constexpr float behind = 12, above = 9, clear = 5, steepest = 50;
    const std::size_t last = way.size() - 1;
    Points points;
    std::vector<float> tops;
    for (std::size_t i = 0; i <= last; ++i) {
        const Vector3 ahead = way[std::min(i + 1, last)] - way[i > 0 ? i - 1 : 0];
        const float yaw = Space::Angles(Space::LookRotation({ahead.X, 0, ahead.Z})).Y;
        const Vector3 back = Space::Turn(Space::Euler({0, yaw, 0}), {0, 0, -behind});
        points.push_back({way[i] + back, {0, yaw, 0}});
        // The last picture shows the finish itself, so things around it do not count.
        tops.push_back(std::max(TopAround(way[i] + back, things),
                                i < last ? TopAround(way[i] + back / 3, things) : way[i].Y));
    }
    for (std::size_t i = 0; i <= last; ++i) {
        // The neighbours count as well, so that the camera rises early and softly.
        const float top = std::max({tops[i > 0 ? i - 1 : 0], tops[i], i + 1 < last ? tops[i + 1] : tops[i]});
        const float height = std::max(above, top + clear - way[i].Y);
        points[i].Place.Y = way[i].Y + height;
        constexpr float farther = 4;  // metres that the camera looks beyond the place
        points[i].Angles.X =
            std::min(std::atan2(height, behind + farther) * 180 / std::numbers::pi_v<float>, steepest);
    }
    return points;
}

// ---- A field

// The bounding box of all solid things, without the floors below the one on which everybody starts.
BoundingBox FindField(const Frame& frame, const Vector3& start) {
    constexpr float sameFloor = 4;
    BoundingBox field(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    const auto add = [&](const Vector3& middle, const Lockstep::Shape3D& shape) {
        const Vector3 half = ToVector(shape.HalfExtents);
        if (middle.Y + half.Y < start.Y - sameFloor) return;
        field = {Vector3::Min(field.Min, middle - half), Vector3::Max(field.Max, middle + half)};
    };
    for (const Lockstep::StaticCollider3D& collider : frame.Map()->StaticColliders)
        if (!collider.IsTrigger) add(ToVector(collider.Position), collider.Shape);
    for (const auto [entity, collider] : frame.Walk<Lockstep::Collider3D>())
        if (!collider->IsTrigger && !frame.Has<Role>(entity))
            add(ToVector(frame.Get<Lockstep::Transform3D>(entity).Position), collider->Shape);
    return field;
}

// A flight along half a circle, which ends behind the start. At first the whole field is in the middle of the
// picture, and in the end, from nearer, the players.
Points Around(const BoundingBox& field, const std::vector<MapStartGrounp>& starts) {
    constexpr float pitch = 35, step = 45, nearest = 0.7f;
    constexpr int stations = 5;
    const Vector3 middle = (field.Min + field.Max) / 2, half = field.Size() / 2;
    const float away = 1.6f * std::max(half.X, half.Z) + 8;
    const Vector3 way = middle - MiddleOf(starts.front());
    const float last = Space::Angles(Space::LookRotation({way.X, 0, way.Z})).Y;
    Vector3 players;
    for (const MapStartGrounp& start : starts)
        players = players + MiddleOf(start) / static_cast<float>(starts.size());
    Points points;
    for (int i = stations - 1; i >= 0; --i) {
        const float share = static_cast<float>(i) / (stations - 1);
        const Vector3 angles(pitch, last + static_cast<float>(i) * step, 0);
        const Vector3 back(0, 0, -away * std::lerp(nearest, 1.0f, share));
        points.push_back(
            {Vector3::Lerp(players, middle, share) + Space::Turn(Space::Euler(angles), back), angles});
    }
    return points;
}

}  // namespace

Points FlightOver(const Frame& frame, Engine::Scenes& scenes) {
    const MapSetting& map = FightRules::GetMapSetting(frame);
    if (map.startGrounps.empty()) return {};
    const std::vector<Vector3> way = WayOf(frame);
    return map.endGrounps.empty() || way.size() == 1 ? Around(FindField(frame, way.front()), map.startGrounps)
                                                     : Along(Divide(way), FindThings(scenes));
}

}  // namespace Fight
