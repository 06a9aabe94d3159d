#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "protocol/messages/match/MatchRooms.schema.h"
#include "simulation/model/frame/Frame.h"
#include "tables/sheets/GameDataManager.h"

// Makes the configuration of a match's rounds from the design tables and the match room. All clients of a
// match get the same one, and so does the lobby, which lets nobody play by other rules.
namespace Kavra::Rounds {

using Room = Data::Info::GameMatchRoomData;
using Data::GameDataManager;
using Data::Info::GameMember;
using Lockstep::AssetDatabase;
using Simulation::RuntimeConfig;

// In seconds, before the race. The first round begins by showing who takes part. Every round shows how its
// course is chosen.
inline constexpr int kTimeForRunners = 6;
constexpr int TimeToDraw(int round) {
    return round == 0 ? 15 : 7;
}

// Sets all that belongs to the course. Returns false when there is no course for this row.
bool SetCourse(RuntimeConfig& config, const AssetDatabase& assets, const Data::Table::Data::Map& row);

// Whether no table tells how many take part in this round. Then everybody who is left does.
bool IsOpen(const GameDataManager& tables, const Room& room, int round);
// Sets up a round of the room's match, without its bots. Returns false when there is no such round.
bool SetRound(RuntimeConfig& config, const GameDataManager& tables, const AssetDatabase& assets,
              const Room& room, int round);

// The id by which battles know a member; 0 for a role without a number.
std::int32_t UserIdOf(const GameMember& member);
Simulation::RuntimePlayer MakeRunner(const AssetDatabase& assets, const GameMember& member);
// The bots of the first round.
std::vector<Simulation::RuntimePlayer> MakeBots(const AssetDatabase& assets, const Room& room);
// Sets the bots of a later round: those that have passed the round of `frame` play on. When the round is open
// (IsOpen), also sets how many players take part.
void TakeThosePassed(RuntimeConfig& next, const Simulation::Frame& frame, bool isOpen);

// RuntimePlayer::teamID by user id.
using Sides = std::map<std::int32_t, std::uint8_t>;
// In a ball game, sends half of the runners to each side, and tells the bots of the round. Who came together
// plays together, as far as a side has room. Call it when the bots are known; `before` is a frame of the
// match after the round before, and null in the first one. Other rounds have no sides.
Sides DealSides(RuntimeConfig& round, const Room& room, const Simulation::Frame* before);

// A skill as a race knows it. `change` is added to the seconds between two uses.
Simulation::PlayerSkill MakeSkill(const Data::Table::Data::Skill& skill, float change);

// The place that a player gets for a rank in a round.
int PlaceOf(const RuntimeConfig& round, int rank, bool isPassed);

}  // namespace Kavra::Rounds
