/*
 * Turns rows of the reward, drop and item tables into goods. Of reads a fixed list, while Draw
 * leaves it to chance through Opening, which follows drops within drops and gathers what comes out
 * in Found. Give is the one function here that changes a player: it checks and sets the flag of
 * the reward, lets Skills::Raise add to the goods and hands the result to the bags.
 */
#include "gate/server/Rewards.h"

#include <numeric>
#include <set>

#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "gate/server/Skills.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;

namespace Gate::Server::Rewards {

namespace {

// Probabilities count in ten thousandths.
constexpr std::int32_t kCertain = 10'000;

class Opening {
public:
    Opening(Lobby& lobby, std::int32_t sex) : lobby_(lobby), sex_(sex) {}

    void Open(std::int32_t dropId) {
        const auto drop = lobby_.Tables().TryGetDropList(dropId);
        // open_ holds the drops on the way from the first one to this one, so a drop met again
        // inside itself gives nothing instead of recursing without end. The id is erased at the
        // end, so the same drop can still be opened twice side by side.
        if (drop == nullptr || !open_.insert(dropId).second) return;
        const bool isForBoth = drop->Sex != 0 && drop->Sex != 1;
        if ((isForBoth || drop->Sex == sex_) && Happens(drop->Probability)) {
            const Kavra::Data::Table::Data::DropItem& items = *drop->DropList;
            if (drop->DropType == Kavra::Data::kDropsOneItem) {
                Take(items, Choose(*items.power));
            } else {
                // Here each power is a chance of its own, and several items or none may come out:
                // 2,500 stands for a quarter of the openings.
                for (int i = 0; i < items.id->Count(); ++i)
                    if (Happens((*items.power)[i])) Take(items, i);
            }
        }
        open_.erase(dropId);
    }

    Goods Found;

private:
    bool Happens(std::int32_t probability) { return lobby_.Random.Next(kCertain) < probability; }

    int Choose(const Array<std::int32_t>& weights) {
        std::int32_t draw = lobby_.Random.Next(std::accumulate(weights.begin(), weights.end(), 0));
        // Walks along the weights until the draw falls into one. With weights 10, 30 and 60, a
        // draw of 45 leaves 35 after the first and 5 after the second, which is below 60, so index
        // 2 is chosen.
        int chosen = 0;
        while (draw >= weights[chosen]) draw -= weights[chosen++];
        return chosen;
    }

    void Take(const Kavra::Data::Table::Data::DropItem& items, int i) {
        const std::int32_t id = (*items.id)[i];
        // With type 0 the id is that of another drop, and num is not looked at.
        if ((*items.type)[i] == 0)
            Open(id);
        else
            Found.Add(id, (*items.num)[i]);
    }

    Lobby& lobby_;
    const std::int32_t sex_;
    std::set<std::int32_t> open_;
};

}  // namespace

Goods Of(const Lobby& lobby, std::int32_t rewardId) {
    Goods goods;
    const auto reward = lobby.Tables().TryGetFlagRewardTemplate(rewardId);
    if (reward == nullptr || reward->items_id == nullptr) return goods;
    for (int i = 0; i < reward->items_id->Count(); ++i)
        goods.Add((*reward->items_id)[i], (*reward->items_num)[i]);
    return goods;
}

bool Give(Player& player, std::int32_t rewardId, Kavra::Data::ItemSourceEnum source) {
    const auto reward = player.Lobby().Tables().TryGetFlagRewardTemplate(rewardId);
    if (reward == nullptr) return false;
    // A reward without a flag can be given any number of times.
    if (!reward->flag_reward.IsNullOrEmpty()) {
        if (Flags::Get(player, reward->flag_reward) != 0) return false;
        Flags::Set(player, reward->flag_reward, 1);
    }
    Bags::Give(player, Skills::Raise(player, Of(player.Lobby(), rewardId)), source);
    return true;
}

Goods Draw(Lobby& lobby, std::int32_t dropId, std::int32_t sex) {
    Opening opening(lobby, sex);
    opening.Open(dropId);
    return opening.Found;
}

Goods Draw(const Player& player, std::int32_t dropId) {
    return Draw(player.Lobby(), dropId, SexOf(player));
}

std::int32_t SexOf(const Player& player) {
    return static_cast<std::int32_t>(player.Role->Avatar->Sex);
}

bool IsGift(const Kavra::Data::Table::Data::ItemInfo& item) {
    return item.DropId != 0 || (item.reward != nullptr && item.reward->Count() > 0);
}

Goods Inside(const Player& player, const Kavra::Data::Table::Data::ItemInfo& gift, std::int64_t count) {
    const Goods always(gift.reward);
    Goods inside;
    if (!always.IsEmpty()) inside.Add(always.Times(count));
    if (gift.DropId == 0) return inside;
    // Each gift is drawn anew, so three gifts can hold three different things, unlike the fixed
    // goods above, which are just multiplied.
    for (; count > 0; --count) inside.Add(Draw(player, gift.DropId));
    return inside;
}

}  // namespace Gate::Server::Rewards
