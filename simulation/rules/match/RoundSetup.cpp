#include "simulation/rules/match/RoundSetup.h"

#include <algorithm>

#include "framework/core/base/Exceptions.h"
#include "simulation/model/text/BattleData.h"

namespace Simulation {
namespace {

// Empty when there is no such asset, or one of another kind.
template <class T>
Lockstep::AssetRef<T> RefOf(const Lockstep::AssetBase* asset) {
    return {dynamic_cast<const T*>(asset) ? asset->Guid : Lockstep::AssetGuid()};
}

}  // namespace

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

std::vector<RuntimePlayer> BotsOfNextRound(const Frame& frame, int playerCount) {
    std::vector<RuntimePlayer> bots;
    const std::vector<std::int32_t> passed = frame.Global().GetPassPlayer(frame);
    const auto& played = frame.RuntimeConfig();
    for (const std::int32_t id : passed)
        for (const RuntimePlayer& bot : played.AIPlayers)
            if (bot.UserID == id) bots.push_back(bot);
    const int people = static_cast<int>(passed.size() - bots.size());
    const int places = std::max(playerCount - people, 0);
    if (bots.size() > static_cast<std::size_t>(places)) bots.resize(static_cast<std::size_t>(places));
    return bots;
}

}  // namespace Simulation
