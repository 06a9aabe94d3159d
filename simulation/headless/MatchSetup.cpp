#include "simulation/headless/MatchSetup.h"

#include "framework/core/base/Exceptions.h"
#include "platform/lockstep/numbers/FixedRandom.h"
#include "simulation/model/text/BattleData.h"

namespace Simulation {
namespace {

// Empty when there is no such asset, or one of another kind.
template <class T>
Lockstep::AssetRef<T> RefOf(const Lockstep::AssetBase* asset) {
    return {dynamic_cast<const T*>(asset) ? asset->Guid : Lockstep::AssetGuid()};
}

}  // namespace

std::vector<Course> ChooseCourses(int seed) {
    auto chance = Lockstep::FixedRandom::FromSeed(seed);
    std::vector<Course> left(Courses.begin(), Courses.end());
    std::vector<Course> chosen;
    while (chosen.size() < 3 && !left.empty()) {
        chosen.push_back(left[static_cast<std::size_t>(chance.Next(0, static_cast<int>(left.size())))]);
        std::erase_if(left, [&](const Course& course) { return course.Type == chosen.back().Type; });
    }
    return chosen;
}

void SetMap(RuntimeConfig& config, const Lockstep::AssetDatabase& assets, const Lockstep::AssetBase& map) {
    config.Map = RefOf<Lockstep::MapAsset>(&map);
    config.MapSetting = RefOf<MapSetting>(assets.Find(map.Path + "_setting"));
}

RuntimePlayer MakePlayer(const Lockstep::AssetDatabase& assets, EPlayerType type, int userId,
                         std::string name) {
    RuntimePlayer player;
    player.UserID = player.SkinId = userId;
    player.PlayerType = static_cast<std::int32_t>(type);
    player.Nickname = std::move(name);
    player.PlayerPrototype = RefOf<Lockstep::EntityPrototype>(
        FindBattleAsset(assets, "Character/PlayerCharacter|EntityPrototype"));
    if (!player.PlayerPrototype) throw Varnis::IOException("there is no Character/PlayerCharacter");
    return player;
}

}  // namespace Simulation
