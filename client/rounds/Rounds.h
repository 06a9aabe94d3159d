#pragma once

#include <cstdint>
#include <vector>

#include "protocol/messages/match/MatchRooms.schema.h"
#include "simulation/model/frame/Frame.h"
#include "tables/sheets/GameDataManager.h"

// What the rounds of a match start from, out of the tables and its room: the same for all clients that play
// it, and for the lobby, which lets nobody play by rules of his own.
namespace Kavra::Rounds {

using Room = Data::Info::GameMatchRoomData;
using Data::GameDataManager;
using Data::Info::GameMember;
using Lockstep::AssetDatabase;
using Simulation::RuntimeConfig;

// Seconds before the race. In the first round one sees who takes part, and then always how the course is
// drawn.
inline constexpr int kTimeForRunners = 6;
constexpr int TimeToDraw(int round) {
    return round == 0 ? 15 : 7;
}

// All that belongs to the course. False when the data has none for this row.
bool SetCourse(RuntimeConfig& config, const AssetDatabase& assets, const Data::Table::Data::Map& row);

// How many take part in this round is said by no table: as many as are left.
bool IsOpen(const GameDataManager& tables, const Room& room, int round);
// A round in this room, apart from its bots. False when there is no such round.
bool SetRound(RuntimeConfig& config, const GameDataManager& tables, const AssetDatabase& assets,
              const Room& room, int round);

// By which battles know somebody; 0 for a role without a number.
std::int32_t UserIdOf(const GameMember& member);
// In some matches, the room says who plays on which side.
Simulation::RuntimePlayer MakeRunner(const AssetDatabase& assets, const GameMember& member, bool hasSides);
// Those of the first round.
std::vector<Simulation::RuntimePlayer> MakeBots(const AssetDatabase& assets, const Room& room, bool hasSides);
// Those of each later one: who has passed the round of this frame plays on.
void TakeThosePassed(RuntimeConfig& next, const Simulation::Frame& frame, bool isOpen);

// What this skill can do in a race; `change` seconds more or less between two uses.
Simulation::PlayerSkill MakeSkill(const Data::Table::Data::Skill& skill, float change);

// Which place somebody gets for his rank in a round.
int PlaceOf(const RuntimeConfig& round, int rank, bool isPassed);

}  // namespace Kavra::Rounds
