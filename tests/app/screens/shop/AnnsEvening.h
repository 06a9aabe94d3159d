#pragma once

#include "app/core/figures/Dressing.h"
#include "client/modules/BagModule.h"
#include "gate/households/Household.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "tests/app/game/Evening.h"

namespace Quen {

// Ann has logged in, and owns what a test gives her.
class AnnsEvening : public Evening {
protected:
    using Player = Gate::Server::Player;

    explicit AnnsEvening(Gate::Server::Household household = Gate::Server::Household::New)
        : Evening(WherePaymentsAreMade(), false) {
        home.GiveRole("Ann");
        WithAnn([&](Player& ann) {
            Furnish(ann, household);
            // The clothes of a new role are random, from both sexes. Dressing makes an outfit for each sex of
            // them.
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
    // What Ann owns on the server.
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

    // Taps and loses the connection. Without `hasHeard`, that is before the server hears of the tap. With it,
    // the server does what `isDone` waits for, and only the answer is lost. Then the client connects again.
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
