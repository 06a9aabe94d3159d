#include "client/modules/BagModule.h"
#include "client/modules/RaceModule.h"
#include "framework/uikit/lists/List.h"
#include "tests/app/battle/session/BattleEvening.h"
#include "tests/app/game/Thumbs.h"

namespace Quen {
namespace {

// Somebody who chooses a mode by taps, runs, and comes back to where she began.
class RoadsTest : public BattleEvening {
protected:
    RoadsTest() : BattleEvening("") {
        home.GiveRole("Ann");
        home.Server().WithPlayers([](Gate::Server::Players& players) {
            for (Gate::Server::Player* const player : players.All()) {
                player->Get<Kavra::Data::Proto::QuenRaceInfo>().segmentScore = 145;
                player->Role->exp = 10'000'000;  // which opens all modes
            }
        });
        LogIn("Ann");
    }

    std::string TextOf(const std::string& path) const { return player->Find(path)->Text(); }

    // Through the whole match. A busy machine may need longer than a minute for it, but not for ten seconds.
    void RunTo(UITag results) {
        for (bool isThere = false; !isThere;) {
            int steps = 0;
            PassUntil([&] {
                thumbs_.Steer();
                home.Server().Advance(Varnis::TimeSpan::FromMilliseconds(kStep.count()));
                isThere = IsOnTop(results);
                return isThere || ++steps == 40;
            });
        }
        EXPECT_TRUE(thumbs_.HasSteered());
    }

private:
    Thumbs thumbs_{*player};
};

TEST_F(RoadsTest, ARankedRaceLeadsToTheNextRankAndItsGift) {
    TapTo("btn_battle", UITag::RaceMode);
    TapTo("Content/RankingBtn", UITag::RankingRace);
    Until([&] { return TextOf("SegmentTxt") == "Pebble"; });
    TapTo("sngleRaceBtn", UITag::Match);
    RunTo(UITag::GameChampion);
    TapTo("fullscreen_bgBackBtn", UITag::GameAccounts);
    TapTo("accounts/closeBtn", UITag::GameMultiCommonSuccess);
    TapTo("MainContent/backBtn", UITag::RankingRace);
    Until([&] { return TextOf("SegmentTxt") == "Leaf"; });

    TapTo("LastRewardBtn", UITag::GameReward);
    const std::string gift = "rewardPackage/reward1/RewardBtn";
    Tap(gift);
    TapTo("btn_close", UITag::GameReward);
    Until([&] { return !CanTap(gift); });
    TapTo("backBtn", UITag::RankingRace);
    TapTo("CompetitionSeasonBtn", UITag::CompetitionSeasonInfo);
    TapTo("backBtn", UITag::RankingRace);
    TapTo("BackBtn", UITag::RaceMode);
}

TEST_F(RoadsTest, ATrainingIsAMatchOnTheIceAndCountsOnce) {
    TapTo("btn_battle", UITag::RaceMode);
    TapTo("Content/MatchBtn", UITag::SimulationTraining);
    const auto tries = [&] { return TextOf("ModeList/0/remainTime"); };
    Until([&] { return tries() == "3"; });
    Tap("btn_onclick");
    TapTo("Btn_StartMatch", UITag::Match);
    RunTo(UITag::GameChampion);
    EXPECT_EQ(Data().CurrentRoundData.CurrentMapId, 2001);
    TapTo("fullscreen_bgBackBtn", UITag::GameMultiCommonSuccess);
    TapTo("MainContent/backBtn", UITag::SimulationTraining);
    Until([&] { return tries() == "2"; });
}

// ---- What the windows of these modes tell

class ModesTest : public Evening {
protected:
    ModesTest() {
        LogIn("Ann");
        GameGlobal::CharacterModule()->RoleInfo->exp = 10'000'000;
    }
    std::string TextOf(const std::string& path) const { return player->Find(path)->Text(); }
};

TEST_F(ModesTest, TheNextSeasonShowsAsSoonAsTheWindowOpens) {
    home.Server().Advance(Varnis::DateTime(2025, 2, 28, 3) - Varnis::DateTime(2024, 5, 15, 4));
    UIManager::Instance().OpenUI(UITag::RankingRace);
    Until([&] { return TextOf("seasonOpenTimeTxt") == "1 December 2024\nto 28 February 2025"; });
    TapTo("BackBtn", UITag::RaceMode);
    home.Server().Advance(Varnis::TimeSpan::FromDays(1));
    UIManager::Instance().OpenUI(UITag::RankingRace);
    Until([&] { return TextOf("seasonOpenTimeTxt") == "1 March 2025\nto 31 May 2025"; });
}

}  // namespace
}  // namespace Quen
