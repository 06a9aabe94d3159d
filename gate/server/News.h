#pragma once

#include <cstdint>
#include <vector>

#include "gate/server/Goods.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/task/Tasks.schema.h"
#include "tables/sheets/GoodsRows.schema.h"

// What players did, for services that want to know: tasks count it, friends see it. Each is raised and heard
// by its type, see Lobby::On. Services hear the same news in no particular order: one that needs what another
// does on it calls that itself, as Quests::BeginDay.
namespace Gate::Server {

// What the player wanted to be, or null. Nothing of it is true before a service has looked at it.
struct RoleBegan {
    Ref<const QuenRoleInfo> Wishes;
};
// It is about to be deleted, and stays when somebody could not let go of it.
struct RoleEnds {
    static constexpr bool MustSucceed = true;
};
// Raised before the answer to who enters, so that what they push is there first.
struct EnteredGame {};
// Also when the connection is lost.
struct LeftGame {};
// To everybody in the game, when a day begins.
struct DayBegan {};
struct FlagChanged {
    Text Key;
    std::int32_t Value;
};
// More or less of them.
struct GoodsGained {
    const Goods& Gained;
    Kavra::Data::ItemSourceEnum Source;
};
struct GoodsSpent {
    const Goods& Spent;
    Kavra::Data::ItemSourceEnum Source;
};
// An item without content; what it does is up to who hears of it.
struct ItemUsed {
    std::int32_t Item;
};
// Somebody wants to pay money for a product. Who minds sets the code of the answer, and there is no order.
struct OrderAsked {
    static constexpr bool MustSucceed = true;
    const Kavra::Data::Table::Data::Recharge& Product;
    std::int32_t& Refusal;
};
// It was paid, and counts once. What the product of an activity brings, the activity gives.
struct OrderPaid {
    const Kavra::Data::Table::Data::Recharge& Product;
};
// The report of a race was accepted, and its rewards are given.
struct Raced {
    const Kavra::Data::Proto::CLSubmitGameEndDataReq& Report;
    std::int32_t SeasonId;
};
struct LikeGiven {
    const Player& To;
};
struct LikeGot {
    const Player& From;
};
// For both of them.
struct Befriended {
    const Player& With;
};
// The clients have been told to start a race; raised for each of its players.
struct RaceBegan {
    Kavra::Data::Info::GameMode GameMode;
    Kavra::Data::Info::PlayerNumMode PlayerNumMode;
    // The id of the cup for a grand prix.
    std::int32_t TeamTemplate;
    // One for each round.
    std::vector<std::int32_t> Maps;
    // With bots.
    std::int32_t Members;
    // The ids of the players among them.
    std::vector<Text> Racers = {};
    // How many get through each round.
    std::vector<std::int32_t> Passing = {};
};
// A round of his race is over for him: what the match itself says, whatever his client will report.
struct RoundPlayed {
    int Round;  // from 0
    std::int32_t Rank;
    bool IsThrough;
};
// Somebody has played a course alone, whether he got there or not.
struct SingleGameOver {
    std::int32_t MapId;
    // From "Go", as the server counts it; 0 for a story game, whose start it does not hear of, and for
    // whoever is there sooner than anybody can be.
    std::int64_t Milliseconds;
};
// Wears something else than before.
struct Dressed {};
// Has opened so many eggs at once.
struct EggsOpened {
    std::int32_t Count;
};
// So often in one round of a race.
struct Jumped {
    std::int32_t Count;
};
// Tasks have moved on, were taken, or began anew.
struct TasksChanged {
    const std::vector<Ref<Kavra::Data::Info::TaskInfo>>& Tasks;
};
// The race is over for him, and its reward is given; also when others are still in it.
struct RaceOver {
    const RaceBegan& Race;
    std::int32_t Rank;
};
// He is out of the race for good, and may not have reported its end.
struct RaceLeft {
    // He was never let into the battle, or it has ended with his connection.
    bool IsExcused = false;
};
// The points of ranked races that he has now.
struct ScoreChanged {};
// All that he was in the middle of is over: he has not come back for a minute, has logged in anew, or his
// role is about to be deleted.
struct Gone {};
// His team wants to look for others. Who knows a reason against it says so; nothing has happened yet.
struct MatchWanted {
    static constexpr bool MustSucceed = true;
    Kavra::Data::Info::GameMode GameMode;
    std::int32_t TeamTemplate;  // of a grand prix the id of its cup
    bool& IsAllowed;
    // What the answer says then.
    mutable std::int32_t Refusal = Varnis::Protocol::Response::CODE_ERROR;
};

}  // namespace Gate::Server
