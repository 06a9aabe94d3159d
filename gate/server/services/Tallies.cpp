#include <algorithm>

#include "gate/server/Flags.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/role/Roles.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using Kavra::Data::GameDataManager;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {

namespace {

// Sets flags that tasks count, and badges that depend on what a player owns. Flags that concern a single
// service are set there.

void CountSpent(Player& player, const GoodsSpent& news) {
    if (news.Source == ItemSourceEnum::SHOP_BUY_COST) Flags::Add(player, "fCount_bought", 1);
    if (news.Source != ItemSourceEnum::DECOMPOSE_ITEM) return;
    std::int64_t pieces = 0;
    for (const auto& [item, count] : news.Spent) pieces += count;
    Flags::Add(player, "fCount_takenApart", static_cast<std::int32_t>(pieces));
}

void CountSkills(Player& player, const FlagChanged& news) {
    const bool isSkill = GameDataManager::GetOriginIdByFlagKey(news.Key) != news.Key;
    if (!isSkill) return;
    const auto skills = std::ranges::count_if(
        player.Lobby().Tables().SkillTemplates.Keys(),
        [&](std::int32_t id) { return Flags::Get(player, GameDataManager::GetSkillFlagKey(id)) != 0; });
    Flags::Set(player, "fCount_skills", static_cast<std::int32_t>(skills));
}

void CountStyle(Player& player) {
    const std::int32_t style = player.Lobby().Tables().GetAvatarValue(*player.Role->Avatar->avatar);
    if (style > Flags::Get(player, "fBest_style")) Flags::Set(player, "fBest_style", style);
}

void CountClothes(Player& player, const Dressed&) {
    Flags::Add(player, "fCount_dressed", 1);
    CountStyle(player);
    // The outfit may be of the other sex now, for which other clothes are new.
    Flags::Set(player, "redItem", 0);
}

// ---- Badges

// Sets the badge when the player has enough of an item now and did not before, or the other way round.
void ShowWhenEnough(Player& player, std::string_view badge, const Goods::Item& enough, std::int64_t gained) {
    const std::int64_t owned = Bags::Count(player, enough.id);
    const bool isEnough = owned >= enough.num;
    if (isEnough != (owned - gained >= enough.num)) Flags::Set(player, badge, isEnough ? 1 : 0);
}

void ShowBadges(Player& player, const Goods& changed, int direction) {
    using Kavra::Data::Items::kDrawTickets;
    Goods::Item tickets;
    tickets.id = kDrawTickets;
    tickets.num = Kavra::Data::kManyEggs;
    ShowWhenEnough(player, "redTicket", tickets, direction * changed.Count(kDrawTickets));
    for (const auto& reward : player.Lobby().Tables().TaskPointRewardTemplate.Values())
        if (reward->Type == Kavra::Data::PointRewards::kWheel)
            ShowWhenEnough(player, "redWheel", *reward->CostItem,
                           direction * changed.Count(reward->CostItem->id));
}

// Shows the badge for new items. Money is never new.
void ShowNewItems(Player& player, const Goods& gained) {
    const bool isNew = std::ranges::any_of(gained, [&](const auto& entry) {
        const auto item = player.Lobby().Tables().GetItemDetail(entry.first);
        return item != nullptr && item->ItemClass != Kavra::Data::ItemClasses::kMoney;
    });
    if (isNew) Flags::Set(player, "redItem", 1);
}

}  // namespace

void AddTallies(Services& services) {
    Lobby& lobby = services.Lobby;
    lobby.On<GoodsSpent>().Add([](Player& player, const GoodsSpent& news) {
        CountSpent(player, news);
        ShowBadges(player, news.Spent, -1);
    });
    lobby.On<GoodsGained>().Add([](Player& player, const GoodsGained& news) {
        ShowBadges(player, news.Gained, 1);
        ShowNewItems(player, news.Gained);
    });
    lobby.On<FlagChanged>().Add(CountSkills);
    lobby.On<Dressed>().Add(CountClothes);
    // The first clothes have a style, too.
    lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { CountStyle(player); });
}

}  // namespace Gate::Server
