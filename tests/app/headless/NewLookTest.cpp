#include "app/battle/view/PlayerView.h"
#include "app/core/GameGlobal.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/ui/UIManager.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

constexpr std::int32_t kCoins = 2;
constexpr std::uint32_t kYarnBalls = 103002;

std::int64_t Coins() {
    return GameGlobal::BagModule()->GetItemAmountByTemplateID(kCoins);
}
const PartMap& Worn() {
    return *GameGlobal::CharacterModule()->GetAvatarInfo()->avatar;
}
bool StandsAtHomeIn(const PartMap& worn) {
    const auto figure = SceneManager::Instance().GetPlayer(0);
    return figure && figure->IsSame(worn);
}

void Race(ClientProcess& process, Finger& finger) {
    process.Client.LookForMatch();
    process.Until([&] { return process.Client.IsOver(); });
    process.Until([&] {
        for (const char* const button :
             {"fullscreen_bgBackBtn", "accounts/closeBtn", "MainContent/backBtn", "ContentBackBtn"})
            if (!UIManager::Instance().IsOnTop(UITag::HUD)) finger.TryTap(button);
        return finger.CanTap("btn_store");
    });
}

void BuyAndWear(ClientProcess& process, Finger& finger) {
    const std::int64_t coins = Coins();
    const auto tapAll = [&](std::initializer_list<const char*> buttons) {
        for (const char* const button : buttons) {
            finger.Tap(button);
            process.Pass();  // lists show what was chosen from the next frame on
        }
    };
    const auto goHome = [&] {
        process.Until([&] {
            for (const char* const button : {"CommonRewardWnd/btn_close", "BackTitleBtn"})
                finger.TryTap(button);
            return finger.CanTap("btn_wardrobe");
        });
    };
    tapAll({"btn_store", "select_list/3", "show_item_list/1", "btn_buy", "btn_ok"});
    process.Until([] {
        return GameGlobal::BagModule()->GetItemAmountByTemplateID(static_cast<std::int32_t>(kYarnBalls)) == 1;
    });
    EXPECT_EQ(Coins(), coins - 140);
    goHome();
    tapAll({"btn_wardrobe", "part_list/btn_part3", "item_raw_list/0"});
    goHome();
    process.Until([] { return StandsAtHomeIn(Worn()) && Worn().Get(AvatarPart::Ear) == kYarnBalls; });
}

// Whether a runner has the figure that ann's clothes make.
bool SeesAnnRun(ClientProcess& process) {
    const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
    if (!room || !process.Client.VerifiedFrame()) return false;
    for (const auto& member : *room->GameMembers) {
        if (member->Role->name != "ann") continue;
        const PartMap& worn = *member->Role->Avatar->avatar;
        EXPECT_EQ(worn.Get(AvatarPart::Ear), kYarnBalls);
        const auto dressed = ModelManager::Instance().GetLoaderWithConfig(worn);
        if (!dressed || !dressed->IsBuilt(worn, AvatarModeType::l_)) return false;
        const auto meshOf = [](Engine::GameObject& object) {
            const auto figure = object.FindComponent<Engine::FigureRenderer>(Engine::Search::Everything);
            return figure ? figure->Mesh : nullptr;
        };
        for (const auto& runner : process.Application.Scenes().FindComponents<Fight::PlayerView>())
            if (meshOf(runner->Object()) == meshOf(*dressed->Avatar())) return true;
    }
    return false;
}

void PlayTheFirstDay(ClientProcess& process) {
    process.Until([&] { return process.Client.IsAtHome(); });
    Finger finger(process);
    if (process.Name == "ann") {
        EXPECT_EQ(Coins(), 0);
        Race(process, finger);
        process.Facts.WantsGift = true;
        process.Until([] { return Coins() >= 140; });
        BuyAndWear(process, finger);
        process.Facts.Coins = Coins();
    }
    ++process.Facts.AtHome;
    process.Until([&] { return process.Facts.AtHome == 2; });
    Fight::FightStatus::Instance().IsShown = true;
    process.Client.LookForMatch();
    process.Until([&] { return SeesAnnRun(process); });
    ++process.Facts.AtHome;
    process.Until([&] { return process.Facts.AtHome == 4; });
    if (testing::Test::HasFailure()) throw Varnis::Exception("Somebody wears something else");
}

void ComeBackTheNextDay(ClientProcess& process) {
    process.Until([&] { return process.Client.IsAtHome(); });
    process.Until([] { return StandsAtHomeIn(Worn()); });
    EXPECT_EQ(Worn().Get(AvatarPart::Ear), kYarnBalls);
    EXPECT_EQ(Coins(), process.Facts.Coins);
    if (testing::Test::HasFailure()) throw Varnis::Exception("She has lost something");
}

TEST(NewLook, IsBoughtAfterARaceAndSeenInTheNextOne) {
    Together together;
    together.KeepsPlayers = true;
    ASSERT_NO_FATAL_FAILURE(
        together.Play({"ann", "bob"}, PlayTheFirstDay, [&](Gate::Server::LocalServer& server) {
            if (!together.Facts.WantsGift.exchange(false)) return;
            server.WithPlayers([](Gate::Server::Players& players) {
                for (Gate::Server::Player* const player : players.All())
                    if (player->Role->name == "ann")
                        Gate::Server::Bags::Give(*player, Gate::Server::Goods(kCoins, 200),
                                                 Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
            });
        }));
    ASSERT_NO_FATAL_FAILURE(together.Play({"ann"}, ComeBackTheNextDay));
}

}  // namespace
}  // namespace Quen
