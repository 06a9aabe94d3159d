#include "client/rounds/Rounds.h"

#include <algorithm>
#include <array>

#include "framework/core/util/NumberText.h"
#include "protocol/messages/role/Roles.schema.h"
#include "protocol/messages/team/GameTeamProto.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/rules/match/RoundSetup.h"
#include "tables/sheets/PointsToPass.h"
#include "tables/sheets/TimeToGo.h"

namespace Kavra::Rounds {

using Lockstep::Fixed;
using Simulation::EPlayerType;
using Simulation::RuntimePlayer;
using Varnis::Ref;

namespace {

// How many characters take part, round by round.
constexpr std::array<std::uint8_t, 3> kPlayerCounts = {32, 16, 8};
constexpr std::size_t kMostBots = 32;

std::uint8_t ByteOf(int count) {
    return static_cast<std::uint8_t>(std::clamp(count, 0, 255));
}

// Null for a round that no table knows.
Ref<Data::Table::Data::T_MatchMap> RowOf(const GameDataManager& tables, const Room& room, int round) {
    const auto& rounds = room.MatchRandomTemplate ? room.MatchRandomTemplate->MatchMapId : nullptr;
    return rounds && round < rounds->Count() ? tables.GetMatchMap((*rounds)[round]) : nullptr;
}

}  // namespace

bool SetCourse(RuntimeConfig& config, const AssetDatabase& assets, const Data::Table::Data::Map& row) {
    const std::string name = row.MapId.Str();
    const auto* const map = Simulation::FindBattleAsset(assets, "Map/" + name + "/" + name);
    if (map == nullptr) return false;
    Simulation::SetMap(config, assets, *map);
    config.LevelType = static_cast<Simulation::LevelType>(row.MapType);
    config.MaxTime = row.TimeLim;
    config.StartTime = Data::kCountDown;
    config.WaitingTime = Data::TimeToCountDown(row);
    config.levelSetId = row.MapLevelConfig;
    config.TargetScore = Data::PointsToPass(row);
    config.isNormal = true;
    return true;
}

bool IsOpen(const GameDataManager& tables, const Room& room, int round) {
    return static_cast<std::size_t>(round) >= kPlayerCounts.size() || !RowOf(tables, room, round);
}

bool SetRound(RuntimeConfig& config, const GameDataManager& tables, const AssetDatabase& assets,
              const Room& room, int round) {
    if (!room.FixedMap || round < 0 || round >= room.FixedMap->Count()) return false;
    const auto course = tables.GetMapTemplate((*room.FixedMap)[round]);
    if (!course || !SetCourse(config, assets, *course)) return false;
    config.Seed = room.RandomSeed;
    config.RoundCount = round;
    config.WaitingTime += TimeToDraw(round) + (round == 0 ? kTimeForRunners : 0);
    config.GameMode = Simulation::GameMode::CommonMatch;
    const auto row = RowOf(tables, room, round);
    const std::uint8_t members = ByteOf(room.GameMembers->Count());
    config.MaxPassCount = row                      ? ByteOf(row->MapPassCount)
                          : room.MatchInfoTemplate ? ByteOf(room.MatchInfoTemplate->MatchCount)
                                                   : 0;
    config.PlayerCount =
        IsOpen(tables, room, round) ? members : kPlayerCounts[static_cast<std::size_t>(round)];
    // The tables count for a whole field. In a small match, half of it passes.
    if (members < config.PlayerCount) {
        config.PlayerCount = members;
        config.MaxPassCount = std::min<std::uint8_t>(config.MaxPassCount, (members + 1) / 2);
    }
    config.vipId = UserIdOf(*(*room.GameMembers)[0]);
    return true;
}

std::int32_t UserIdOf(const GameMember& member) {
    std::int32_t id = 0;
    return Varnis::TryParseNumber(member.Role->digitID.View(), id) ? id : 0;
}

RuntimePlayer MakeRunner(const AssetDatabase& assets, const GameMember& member) {
    return Simulation::MakePlayer(assets, member.IsAI ? EPlayerType::AI : EPlayerType::Player,
                                  UserIdOf(member), member.Role->name.Str());
}

std::vector<RuntimePlayer> MakeBots(const AssetDatabase& assets, const Room& room) {
    std::vector<RuntimePlayer> bots;
    // A bot's id is also the number of its character. The numbers below MaxPlayers belong to people.
    for (const Ref<GameMember>& member : *room.GameMembers)
        if (member->IsAI && UserIdOf(*member) >= Lockstep::MaxPlayers && bots.size() < kMostBots)
            bots.push_back(MakeRunner(assets, *member));
    return bots;
}

void TakeThosePassed(RuntimeConfig& next, const Simulation::Frame& frame, bool isOpen) {
    if (isOpen) next.PlayerCount = ByteOf(static_cast<int>(frame.Global().GetPassPlayer(frame).size()));
    next.AIPlayers = Simulation::BotsOfNextRound(frame, next.PlayerCount);
}

Sides DealSides(RuntimeConfig& round, const Room& room, const Simulation::Frame* before) {
    Sides sides;
    if (round.LevelType != Simulation::LevelType::Oppose) return sides;
    std::vector<std::int32_t> passed;
    if (before) passed = before->Global().GetPassPlayer(*before, round.RoundCount - 1);
    std::vector<Ref<GameMember>> runners;
    for (const Ref<GameMember>& member : *room.GameMembers)
        if (!before || std::ranges::find(passed, UserIdOf(*member)) != passed.end())
            runners.push_back(member);
    const std::vector<std::int32_t> split = Data::Info::GameTeamProto::SplitIntoSides(runners);
    // Nobody plays on the same side in every match.
    const bool isTurned = (room.RandomSeed + round.RoundCount) % 2 != 0;
    for (std::size_t i = 0; i < runners.size(); ++i)
        sides[UserIdOf(*runners[i])] = static_cast<std::uint8_t>(isTurned ? 3 - split[i] : split[i]);
    for (RuntimePlayer& bot : round.AIPlayers)
        if (const auto side = sides.find(bot.UserID); side != sides.end()) bot.teamID = side->second;
    return sides;
}

Simulation::PlayerSkill MakeSkill(const Data::Table::Data::Skill& skill, float change) {
    return {.type = static_cast<Simulation::SkillType>(skill.ActiveType),
            .maxCD = Fixed::FromFloat(skill.CD + change)};
}

// All members of a team that has won are first, and all who survive share the last place that passes. Where
// players are thrown out one by one, their ranks begin at 1 again, and stand for the places behind those who
// pass.
int PlaceOf(const RuntimeConfig& round, int rank, bool isPassed) {
    if (isPassed && round.LevelType == Simulation::LevelType::Oppose) return 1;
    if (isPassed && round.LevelType == Simulation::LevelType::Eliminate) return round.MaxPassCount;
    const bool isFromBehind = !isPassed && rank <= round.MaxPassCount;
    return isFromBehind ? rank + round.PlayerCount - round.MaxPassCount : rank;
}

}  // namespace Kavra::Rounds
