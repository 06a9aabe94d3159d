#include "app/battle/view/CameraRig.h"

#include <algorithm>

#include "platform/engine/Application.h"
#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/rules/match/FightRules.h"

namespace Fight {

using namespace Simulation;
using Engine::Vector3;
using Lockstep::EntityRef;
using Points = std::vector<Engine::CameraFlight::Point>;
namespace Space = Engine::Space;

namespace {

// Degrees in a frame or settings that lead from one place to another.
float YawOf(const Vector3& way) {
    return Space::Angles(Space::LookRotation({way.X, 0, way.Z})).Y;
}

struct Start {
    Vector3 Place;
    float Yaw = 0;
};

Start MiddleOf(const MapStartGrounp& group) {
    Start start;
    for (const MapPoint& point : group.startPoints)
        start.Place = start.Place + ToVector(point.position) / static_cast<float>(group.startPoints.size());
    if (!group.startPoints.empty()) start.Yaw = group.startPoints.front().rotation.ToFloat();
    return start;
}

Vector3 PlaceOf(const Frame& frame, EntityRef entity) {
    return ToVector(frame.Get<Lockstep::Transform3D>(entity).Position);
}

bool IsPlace(const Frame& frame, EntityRef entity) {
    return frame.TryGet<BotPaths>(entity) && frame.TryGet<Lockstep::Transform3D>(entity);
}

EntityRef Next(const Frame& frame, EntityRef waypoint) {
    const auto ways = frame.Heap().TryResolve(frame.Get<BotPaths>(waypoint).Paths);
    return ways && ways.Count() > 0 ? ways[0].NextEntity : EntityRef();
}

// Where bots come by on their way from the start, if they find one.
std::vector<Vector3> WayOfBots(const Frame& frame, const Vector3& start) {
    EntityRef next;
    for (const auto [entity, paths] : frame.Walk<BotPaths>())
        if (IsPlace(frame, entity) && (!next || Vector3::Distance(PlaceOf(frame, entity), start) <
                                                    Vector3::Distance(PlaceOf(frame, next), start)))
            next = entity;
    std::vector<EntityRef> seen;
    std::vector<Vector3> way;
    for (; IsPlace(frame, next) && std::ranges::find(seen, next) == seen.end(); next = Next(frame, next)) {
        seen.push_back(next);
        way.push_back(PlaceOf(frame, next));
    }
    return way;
}

// One looks ahead, as in the race, and sees what is to come at a glance.
Points Along(const std::vector<Vector3>& way, const Start& start) {
    Points points;
    for (std::size_t i = way.size() - 1; i > 0; --i) {
        const float yaw = YawOf(way[i] - way[i - 1]);
        const Vector3 back = Space::Turn(Space::Euler({0, yaw, 0}), {0, 9, -12});
        points.push_back({way[i] + back, {30, yaw, 0}});
    }
    points.push_back(
        {start.Place + Space::Turn(Space::Euler({0, start.Yaw, 0}), {0, 5, -9}), {20, start.Yaw, 0}});
    return points;
}

Points Around(const Vector3& middle, const Start& start) {
    Points points;
    const float radius = std::max(Vector3::Distance(middle, start.Place), 8.0f) + 9;
    const float first = YawOf(middle - start.Place);
    for (int i = 4; i >= 0; --i) {
        const float yaw = first + static_cast<float>(i) * 45;
        points.push_back({middle + Space::Turn(Space::Euler({0, yaw, 0}), {0, 12, -radius}), {30, yaw, 0}});
    }
    return points;
}

Points FlightOver(const Frame& frame) {
    const MapSetting& map = FightRules::GetMapSetting(frame);
    if (map.startGrounps.empty()) return {};
    const Start start = MiddleOf(map.startGrounps.front());
    if (map.endGrounps.empty()) {
        Vector3 middle;
        for (const MapStartGrounp& group : map.startGrounps)
            middle = middle + MiddleOf(group).Place / static_cast<float>(map.startGrounps.size());
        return Around(middle, start);
    }
    std::vector<Vector3> way = WayOfBots(frame, start.Place);
    way.insert(way.begin(), start.Place);
    // Where a course winds around something, the point that decides about places lies far above it.
    if (way.size() == 1) way.push_back(ToVector(map.endGrounps.front().finishPoint));
    return Along(way, start);
}

}  // namespace

CameraRig MakeCameraRig(Engine::GameObject& parent) {
    Engine::Scenes& scenes = parent.Home();
    const auto root = scenes.Create("CameraRoot", parent);
    CameraRig rig;
    rig.Control = root->AddComponent<CameraController>();
    const Engine::Platform platform = Engine::Application::Current().Platform();
    const bool isPhone = platform == Engine::Platform::IPhone || platform == Engine::Platform::Android;
    // Low enough to see the horizon, and with it where to go next.
    rig.Control->initCameraPos = {0, 3.7f, -6.2f};
    rig.Control->initCameraRot = {17, 0, 0};
    // Half of the screen turns it halfway round, and a hand's breadth of the mouse as well.
    rig.Control->rotateSpeed = isPhone ? Engine::Vector2(9, 5) : Engine::Vector2(2, 1.2f);
    rig.Control->Initialized();
    // After it: the flight has the last word about where the camera is.
    rig.Path = scenes.Create("CameraPath", parent)->AddComponent<CameraPath>();
    if (const auto camera = rig.Control->RoleCamera()) rig.Path->targetCamera = camera->Object();
    return rig;
}

void AddFlight(CameraPath& path, const Frame& frame, float seconds) {
    path.playTime.resize(1, seconds);
    if (!path.Object().Transform().Children().empty()) return;
    const auto flight = path.Object().Home().Create("Flight", path.Object());
    flight->AddComponent<Engine::CameraFlight>()->Points = FlightOver(frame);
}

}  // namespace Fight
