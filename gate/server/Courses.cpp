#include "gate/server/Courses.h"

#include <algorithm>

#include "framework/core/base/Exceptions.h"
#include "platform/lockstep/numbers/FixedQuaternion.h"
#include "simulation/model/BattleAssets.schema.h"
#include "simulation/model/text/BattleData.h"

using Lockstep::Fixed;
using Lockstep::FixedQuaternion;
using Lockstep::FixedVector3;
using Lockstep::StaticCollider3D;
using Simulation::MapSetting;
using Simulation::RoleConfig;

namespace Gate::Server {

namespace {

template <class T>
const T* Find(const Lockstep::AssetDatabase& assets, const std::string& name) {
    return dynamic_cast<const T*>(Simulation::FindBattleAsset(assets, name));
}

Fixed TopSpeed(const RoleConfig& runner) {
    return std::max({runner.runSpeed, runner.airSpeed, runner.rush.maxSpeed, runner.slide.maxSpeed});
}

// The distance along the ground to the nearest point of a box.
Fixed Distance(const FixedVector3& from, const StaticCollider3D& box) {
    const FixedVector3 way = FixedQuaternion::Euler(box.Rotation).Inverse() * (from - box.Position);
    const auto beyond = [](Fixed offset, Fixed half) {
        return std::max((offset < 0 ? -offset : offset) - half, Fixed::Zero);
    };
    const FixedVector3 inside = way - box.Shape.Offset, &half = box.Shape.HalfExtents;
    return FixedVector3(beyond(inside.X, half.X), 0, beyond(inside.Z, half.Z)).Length();
}

// The shortest straight way from a start to a finish. Below 0 when there is none of either.
Fixed StraightWay(const Lockstep::MapAsset& map, const MapSetting& setting) {
    constexpr std::string_view finish = "FinishArea";
    Fixed shortest = -1;
    for (const StaticCollider3D& collider : map.StaticColliders) {
        if (collider.Tag != finish) continue;
        for (const auto& group : setting.startGrounps)
            for (const auto& start : group.startPoints) {
                const Fixed way = Distance(start.position, collider);
                if (shortest < 0 || way < shortest) shortest = way;
            }
    }
    return shortest;
}

}  // namespace

Courses::Courses(const Lobby& lobby)
    : known_(std::async(std::launch::async, [&tables = lobby.Tables()] { return Read(tables); })) {}

Courses::Known Courses::Read(const Kavra::Data::GameDataManager& tables) {
    // The path has to be the same as in clients, so that the assets get the same ids.
    Known known{
        Simulation::ReadBattleData("data/battle", Simulation::LoadBattleFiles(tables.DataRoot() + "/battle")),
        {}};
    const Lockstep::AssetDatabase& assets = known.Assets;
    const auto* const runner = Find<RoleConfig>(assets, "Character/Runner");
    if (runner == nullptr) throw Varnis::IOException("there is no Character/Runner");
    for (const auto& row : tables.MapTemplates.Values()) {
        const std::string name = row->MapId.Str(), path = "Map/" + name + "/" + name;
        const auto* const map = Find<Lockstep::MapAsset>(assets, path);
        const auto* const setting = Find<MapSetting>(assets, path + "_setting");
        const Fixed way = map != nullptr && setting != nullptr ? StraightWay(*map, *setting) : -1;
        if (way >= 0) known.Shortest[name] = (way * 1000 / TopSpeed(*runner)).ToInt();
    }
    return known;
}

std::optional<TimeSpan> Courses::Shortest(const Row& map) const {
    const auto& times = known_.get().Shortest;
    const auto shortest = times.find(map.MapId.View());
    if (shortest == times.end()) return {};
    return TimeSpan::FromMilliseconds(shortest->second);
}

bool Courses::CanTake(const Row& map, std::int64_t milliseconds) const {
    const auto shortest = Shortest(map);
    return shortest && TimeSpan::FromMilliseconds(milliseconds) >= *shortest;
}

}  // namespace Gate::Server
