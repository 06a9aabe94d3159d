#include <numeric>

#include "app/screens/shop/gacha/Eggs.h"
#include "app/ui/OwnOutfit.h"
#include "client/modules/BagModule.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "gate/server/Rewards.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Kavra::Data::GameDataManager;

constexpr std::int32_t kDiamonds = 3, kTickets = 4;

class GachaTest : public Evening {
protected:
    GachaTest() {
        LogIn("Ann");
        UIManager::Instance().CloseAll(true);
    }

    void WithAnn(const std::function<void(Player&)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.All().front()); });
    }
    void Give(std::int32_t item, std::int64_t count) {
        WithAnn([&](Player& ann) {
            Gate::Server::Bags::Give(ann, Gate::Server::Goods(item, count),
                                     Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
        });
        Until([&] { return Owned(item) >= count; });
    }
    static std::int64_t Owned(std::int32_t item) {
        return GameGlobal::BagModule()->GetItemAmountByTemplateID(item);
    }
    std::int64_t OwnedOnServer(std::int32_t item) {
        std::int64_t count = 0;
        WithAnn([&](Player& ann) { count = Gate::Server::Bags::Count(ann, item); });
        return count;
    }
    // All pieces of clothing.
    std::int64_t Clothes() {
        std::int64_t count = 0;
        WithAnn([&](Player& ann) {
            for (const auto& [id, piece] : ann.Lobby().Tables().AvatarTemplates)
                count += Gate::Server::Bags::Count(ann, static_cast<std::int32_t>(id));
        });
        return count;
    }
    void Open() {
        UIManager::Instance().OpenUI(UITag::Gacha);
        Until([&] { return CanTap("oneBtn"); });
    }
    // Whether the machine is at work, or its eggs are.
    static bool ShowsEggs() {
        return UIManager::Instance().GetUI(UITag::Gacha)->View()->Controller("showGacha")->Selected() == 1;
    }
    // In the time of the game, from when the eggs are there until all are open.
    double SecondsToOpen(const std::string& button) {
        Tap(button);
        Until([] { return ShowsEggs(); });
        int frames = 0;
        Until([&] { return ++frames, CanTap("gachaReward/okBtn"); });
        Tap("gachaReward/okBtn");
        return frames * 0.016;
    }
};

TEST_F(GachaTest, NobodyWaitsLong) {
    Give(kTickets, 100);
    Open();
    // Only once does anything have to be loaded.
    SecondsToOpen("oneBtn");
    EXPECT_LT(SecondsToOpen("oneBtn"), 4);
    // As long as it can take.
    WithAnn([](Player& ann) {
        for (const auto& [id, drop] : ann.Lobby().Tables().DropTemplates)
            if (id == 10 || id == 11)
                for (int i = 2; i < drop->DropList->power->Count(); ++i) (*drop->DropList->power)[i] = 0;
    });
    EXPECT_LT(SecondsToOpen("tenBtn"), 12);
    Tap("animRadioBtn");
    EXPECT_LT(SecondsToOpen("oneBtn"), 1);
    EXPECT_LT(SecondsToOpen("tenBtn"), 1);
}

}  // namespace
}  // namespace Quen
