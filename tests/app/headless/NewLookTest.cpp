#include "app/battle/view/PlayerView.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/ui/OwnOutfit.h"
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
bool StandsAtHomeDressed() {
    const auto figure = SceneManager::Instance().GetPlayer(0);
    return figure && figure->IsSame(*OwnOutfit::Instance().Get().Worn());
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

void TapAll(ClientProcess& process, Finger& finger, std::initializer_list<const char*> buttons) {
    for (const char* const button : buttons) {
        finger.Tap(button);
        process.Pass();  // lists show what was chosen from the next frame on
    }
}
void GoHome(ClientProcess& process, Finger& finger) {
    process.Until([&] {
        for (const char* const button : {"CommonRewardWnd/btn_close", "btn_close", "BackTitleBtn"})
            if (!finger.CanTap("btn_store")) finger.TryTap(button);
        return finger.CanTap("btn_store");
    });
}

void TakeTheFirstGift(ClientProcess& process, Finger& finger) {
    const std::int64_t coins = Coins();
    TapAll(process, finger, {"btn_event", "btn_claim"});
    process.Until([&] { return Coins() >= coins + 200; });
    GoHome(process, finger);
}

void BuyAndWear(ClientProcess& process, Finger& finger) {
    const std::int64_t coins = Coins();
    TapAll(process, finger, {"btn_store", "select_list/3", "show_item_list/1", "btn_buy", "btn_ok"});
    process.Until([] {
        return GameGlobal::BagModule()->GetItemAmountByTemplateID(static_cast<std::int32_t>(kYarnBalls)) == 1;
    });
    EXPECT_EQ(Coins(), coins - 140);
    GoHome(process, finger);
    TapAll(process, finger, {"btn_wardrobe", "part_list/btn_part3", "item_raw_list/0"});
    GoHome(process, finger);
    process.Until([] { return StandsAtHomeDressed() && Worn().Get(AvatarPart::Ear) == kYarnBalls; });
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
        TakeTheFirstGift(process, finger);
        BuyAndWear(process, finger);
    }
    ++process.Facts.AtHome;
    process.Until([&] { return process.Facts.AtHome == 2; });
    Fight::FightStatus::Instance().IsShown = true;
    process.Client.LookForMatch();
    process.Until([&] { return SeesAnnRun(process); });
    ++process.Facts.AtHome;
    process.Until([&] { return process.Facts.AtHome == 4; });
    if (process.Name == "ann") process.Facts.Coins = Coins();
    if (testing::Test::HasFailure()) throw Varnis::Exception("Somebody wears something else");
}

void ComeBackTheNextDay(ClientProcess& process) {
    if (process.Name != "ann") return;
    process.Until([&] { return process.Client.IsAtHome(); });
    process.Until([] { return StandsAtHomeDressed(); });
    EXPECT_EQ(Worn().Get(AvatarPart::Ear), kYarnBalls);
    if (testing::Test::HasFailure()) throw Varnis::Exception("She has lost something");
}

std::int64_t CoinsOnServer(Gate::Server::LobbyServer& server) {
    std::int64_t coins = 0;
    server.WithPlayers([&](Gate::Server::Players& players) {
        for (const Gate::Server::Player* const player : players.All())
            if (player->Role->name == "ann") coins = Gate::Server::Bags::Count(*player, kCoins);
    });
    return coins;
}

TEST(NewLook, IsBoughtAfterARaceAndSeenInTheNextOne) {
    Together together;
    together.KeepsPlayers = true;
    together.RacesShortly = true;
    ASSERT_NO_FATAL_FAILURE(together.Play({"ann", "bob"}, PlayTheFirstDay));
    std::optional<std::int64_t> coins;  // of ann, before her second client starts
    ASSERT_NO_FATAL_FAILURE(
        together.Play({"ann", "bob"}, ComeBackTheNextDay, [&](Gate::Server::LobbyServer& server) {
            if (!coins) coins = CoinsOnServer(server);
        }));
    EXPECT_EQ(coins, together.Facts.Coins.load());
}

}  // namespace
}  // namespace Quen
