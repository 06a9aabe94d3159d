#pragma once

#include <cstdint>
#include <vector>

#include "gate/server/Goods.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/GoodsRows.schema.h"

// News of what players did, for services that want to know: tasks count it, friends see it. Each kind has a
// type, by which it is raised and heard; see Lobby::On. Services hear the same news in no particular order. A
// service that needs another one to act first calls it, as it does Quests::BeginDay.
namespace Gate::Server {

// A role was created. The client's wishes for it may be null, and have to be checked before anything is taken
// over.
struct RoleBegan {
    Ref<const QuenRoleInfo> Wishes;
};
// A role is about to be deleted. It stays when a listener fails.
struct RoleEnds {
    static constexpr bool MustSucceed = true;
};
// A role has entered the game. Raised before the client gets the answer, so that it first gets what listeners
// push.
struct EnteredGame {};
// A role has left the game, or has lost the connection.
struct LeftGame {};
// A day has begun. Raised for each player in the game.
struct DayBegan {};
struct FlagChanged {
    Text Key;
    std::int32_t Value;
};
struct GoodsGained {
    const Goods& Gained;
    Kavra::Data::ItemSourceEnum Source;
};
struct GoodsSpent {
    const Goods& Spent;
    Kavra::Data::ItemSourceEnum Source;
};
// A player has used an item without content. What it does is up to the listeners.
struct ItemUsed {
    std::int32_t Item;
};
// A player wants to buy a product for money. A listener can refuse by setting Refusal, the code of the
// answer; then there is no order.
struct OrderAsked {
    static constexpr bool MustSucceed = true;
    const Kavra::Data::Table::Data::Recharge& Product;
    std::int32_t& Refusal;
};
// A player has paid an order; raised once for each. For the product of an activity, the activity gives the
// goods.
struct OrderPaid {
    const Kavra::Data::Table::Data::Recharge& Product;
};
// The report of a round was accepted, and its rewards are given.
struct Raced {
    const Kavra::Data::Proto::CLSubmitGameEndDataReq& Report;
    std::int32_t SeasonId;
    bool HasRun = true;
};
struct LikeGiven {
    const Player& To;
};
struct LikeGot {
    const Player& From;
};
// Two players have become friends. Raised for both of them.
struct Befriended {
    const Player& With;
};
// The clients have been told to start a race. Raised for each of its players.
struct RaceBegan {
    Kavra::Data::Info::GameMode GameMode;
    Kavra::Data::Info::PlayerNumMode PlayerNumMode;
    // The row of the sheet T_Team; for a grand prix the id of the cup.
    std::int32_t TeamTemplate;
    // The map of each round.
    std::vector<std::int32_t> Maps;
    // The number of racers, with bots.
    std::int32_t Members;
    // The ids of the people among them.
    std::vector<Text> Racers = {};
    // How many get through each round.
    std::vector<std::int32_t> Passing = {};
};
// A round is over for a player. This is what the referee says, whatever the client reports.
struct RoundPlayed {
    int Round;  // from 0
    std::int32_t Rank;
    bool IsThrough;
    bool HasRun = true;  // false for who has never left his place by himself
};
// A player has played a course alone, whether he has reached the finish or not.
struct SingleGameOver {
    std::int32_t MapId;
    // From "Go", as the server measures it. 0 for a story game, whose beginning the server does not know, and
    // for a time in which nobody can reach the finish.
    std::int64_t Milliseconds;
};
// A player has changed clothes.
struct Dressed {};
// A player has opened eggs, several of them at once.
struct EggsOpened {
    std::int32_t Count;
};
// How often a player has jumped in one round of a race.
struct Jumped {
    std::int32_t Count;
};
// Tasks of a player have moved on, were taken, or began anew.
struct TasksChanged {
    const std::vector<Ref<Kavra::Data::Info::TaskInfo>>& Tasks;
};
// The race is over for a player, and his reward is given. Others may still be in the race.
struct RaceOver {
    const RaceBegan& Race;
    std::int32_t Rank;
};
// A player has left a race for good, and may not have reported its end.
struct RaceLeft {
    // It is not his doing, so he loses no points: his client was never in the battle, the race was closed, or
    // the server ends.
    bool IsExcused = false;
};
// A player has left a race before he had a result in it. There is no RaceOver then.
struct RaceMissed {
    const RaceBegan& Race;
    bool IsExcused;  // see RaceLeft
};
// The player's points of ranked races have changed.
struct ScoreChanged {};
// The visit of a player is over, and with it his team and his race: he has been away for a minute, has logged
// in anew, or his role is about to be deleted.
struct Gone {};
// The team of a player wants to look for a match; raised for each member. A listener can refuse as with
// OrderAsked. Nothing has happened yet.
struct MatchWanted {
    static constexpr bool MustSucceed = true;
    Kavra::Data::Info::GameMode GameMode;
    std::int32_t TeamTemplate;  // of a grand prix the id of its cup
    std::int32_t& Refusal;
};

}  // namespace Gate::Server
