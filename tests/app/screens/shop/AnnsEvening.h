#pragma once

#include "app/core/figures/Dressing.h"
#include "client/modules/BagModule.h"
#include "gate/households/Household.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "tests/app/game/Evening.h"

namespace Quen {

// Ann is at home, and has whatever a test gives her.
class AnnsEvening : public Evening {
protected:
    using Player = Gate::Server::Player;

    explicit AnnsEvening(Gate::Server::Household household = Gate::Server::Household::New) {
        home.GiveRole("Ann");
        WithAnn([&](Player& ann) {
            Furnish(ann, household);
            // Chance has dressed her, in clothes of both sexes.
            const Dressing own(*ann.Role->Avatar);
            ann.Role->Avatar->avatar = own.Worn();
            ann.Role->Avatar->OtherAvatar = own.WornByOther();
        });
        LogIn("Ann");
    }

    void WithAnn(const std::function<void(Player&)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.All().front()); });
    }
    void Give(std::int32_t item, std::int64_t count) {
        using Gate::Server::Bags::ItemSourceEnum;
        WithAnn([&](Player& ann) {
            Gate::Server::Bags::Give(ann, Gate::Server::Goods(item, count), ItemSourceEnum::GetAndNoShow);
        });
        Until([&] { return SeenByHer(item) >= count; });
    }
    // On the server.
    std::int64_t Owned(std::int32_t item) {
        std::int64_t count = 0;
        WithAnn([&](Player& ann) { count = Gate::Server::Bags::Count(ann, item); });
        return count;
    }
    static std::int64_t SeenByHer(std::int32_t item) {
        return GameGlobal::BagModule()->GetItemAmountByTemplateID(item);
    }

    void Open(UITag tag) {
        UIManager::Instance().OpenUI(tag);
        Frame();
    }

    // The connection is lost before the server hears of the tap; or when it has done what she wants, and the
    // answer is lost. Then she comes back.
    template <class Condition>
    void TapAndLoseLine(const std::string& path, bool hasHeard, Condition isDone) {
        home.Server().Change([&](auto& rules) { rules.Faults.NoAnswers = hasHeard; });
        if (!hasHeard) home.Server().Cut();
        TryTap(path);
        if (hasHeard) {
            Until(isDone);
            home.Server().Change([](auto& rules) { rules.Faults.NoAnswers = false; });
            home.Server().Cut();
        }
        ComeBack("CommonRewardWnd/btn_close");
    }
};

}  // namespace Quen
