/*
 * Starts a lockstep game with bots on a chosen map, lets it run for 60 ticks and stores a snapshot
 * in Start, which callers can load to play on from the same moment. The map is altered before the
 * game is built, and the frame furnished before the game is initialized. The fairgrounds use both
 * hooks with the same offset, so that copied colliders and copied entities lie on top of each
 * other.
 */
#include "benchmarks/simulation/obstacles/Race.h"

#include <algorithm>
#include <set>

#include "simulation/rules/match/FightRules.h"

namespace Simulation {

namespace {

constexpr int Fairgrounds = 4;
constexpr int Width = 40;

void BuildFairgrounds(Lockstep::MapAsset& map) {
    // Needs a copy, because the loop below appends to the vector that it would otherwise walk.
    const std::vector<Lockstep::StaticCollider3D> first = map.StaticColliders;
    for (int i = 1; i < Fairgrounds; ++i)
        for (Lockstep::StaticCollider3D collider : first) {
            collider.Position.X += i * Width;
            map.StaticColliders.push_back(collider);
        }
}

// Adds all fairgrounds except the first, which the rules make from the map.
void FurnishFairgrounds(Frame& frame) {
    // Remembers which entities have their place. Each pass walks the entities of earlier passes
    // too, and without this those at 40 would be moved again by 80.
    std::set<Lockstep::EntityRef> placed;
    for (int i = 1; i < Fairgrounds; ++i) {
        frame.CreateMapEntities();
        for (const auto [entity, place] : frame.Walk<Lockstep::Transform3D>())
            if (placed.insert(entity).second) place->Position.X += i * Width;
    }
}

}  // namespace

Race::Race(const std::string& map, int bots, const Change& change, const Furnish& furnish) {
    RuntimeConfig config;
    config.Seed = 7;
    config.Map = {Assets.Find("battle/Map/" + map)->Guid};
    config.MapSetting = {Assets.Find("battle/Map/" + map + "_setting")->Guid};
    config.LevelType = LevelType::Speed;
    config.isNormal = true;
    // Stays at 1 or more, even in a race without bots.
    config.PlayerCount = config.MaxPassCount = static_cast<std::uint8_t>(std::max(bots, 1));
    for (int i = 0; i < bots; ++i) {
        RuntimePlayer& bot = config.AIPlayers.emplace_back();
        bot.UserID = 100 + i;
        bot.PlayerPrototype = {Assets.Find("battle/Character/PlayerCharacter|EntityPrototype")->Guid};
    }
    change(dynamic_cast<Lockstep::MapAsset&>(*Assets.All().at(config.Map.Id)));
    Game = std::make_unique<Lockstep::Game>(Definition, config, nullptr, Assets, 30, 0, Log);
    if (furnish) furnish(TheFrame());
    Game->Initialize();
    FightRules::OnPlayerConnected(TheFrame(), TheFrame().fight());
    for (int i = 0; i < 60; ++i) Tick();
    TheFrame().Snapshot(Start);
}

Race Race::OnFairgrounds(int bots) {
    return {"Obstacles/Fairground", bots, BuildFairgrounds, FurnishFairgrounds};
}

}  // namespace Simulation
