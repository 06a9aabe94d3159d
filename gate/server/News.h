#pragma once

#include <cstdint>

#include "client/data/GoodsRows.schema.h"
#include "gate/server/Goods.h"
#include "protocol/messages/race/Seasons.schema.h"

// What players did, for services that want to know: tasks count it, friends see it. Each is raised and heard
// by its type, see Lobby::On.
namespace Gate::Server {

// What the player wanted to be, or null. Nothing of it is true before a service has looked at it.
struct RoleBegan {
    Ref<const QuenRoleInfo> Wishes;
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
// Somebody wants to pay money for a product. Who minds sets the code of the answer, and there is no order.
struct OrderAsked {
    const Kavra::Data::Table::Data::Recharge& Product;
    std::int32_t& Refusal;
};
// It was paid, and counts once. What the product of an activity brings, the activity gives.
struct OrderPaid {
    const Kavra::Data::Table::Data::Recharge& Product;
};

}  // namespace Gate::Server
