#include "app/core/UITag.h"
#include "client/modules/MatchModule.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/app/battle/session/BattleEvening.h"
#include "tests/app/game/Thumbs.h"
#include "tests/tables/sheets/Changed.h"

namespace Quen {
namespace {

// A player who runs against the clock.
class TimeTrialTest : public BattleEvening {
protected:
    TimeTrialTest() : BattleEvening("") {
        home.GiveRole("Ann");
        // Beginners may not enter time trials. Ann has chosen a short course before, which is on offer now.
        home.Server().WithPlayers([](Gate::Server::Players& players) {
            Gate::Server::Player& ann = *players.All().front();
            ann.Role->exp = 10'000;
            ann.Get<Kavra::Data::Proto::QuenRaceInfo>().TimeTrial->selectedMapId = kShortest;
        });
        LogIn("Ann");
        onOffer_.emplace(Kavra::Data::GameDataManager::Instance().GetMapTemplate(kShortest)->IsDisplay, 1);
    }

    // Runs until the result is there. The runner first rests for `restSeconds`, and so needs longer.
    void Run(double restSeconds) {
        while (!IsOnTop(UITag::TimeingRaceAccounts)) {
            int steps = 0;
            PassUntil([&] {
                if (State() == EGameplayState::InProgress) {
                    restSeconds -= std::chrono::duration<double>(kStep).count();
                    if (restSeconds < 0) thumbs_.Steer();
                }
                if (State() == EGameplayState::Finished) HearLobby();
                return ++steps == 40 || IsOnTop(UITag::TimeingRaceAccounts);
            });
        }
    }
    // The lobby's answer only counts in the first seconds after the end, which pass at once here.
    void HearLobby() {
        const auto last = GameGlobal::CharacterModule()->GetFlag(nullptr);
        Varnis::StepUntil([&] { return last.IsCompleted(); },
                          [&] { application.Loop().Step(std::chrono::microseconds(1)); });
    }
    static std::int32_t Title() { return GameGlobal::Client()->MatchModule->TitleIndex; }
    std::string TextOf(const std::string& path) const { return player->Find(path)->Text(); }

    static constexpr std::int32_t kShortest = 1003;
    std::optional<Changed<std::int32_t>> onOffer_;
    Thumbs thumbs_{*player};
};

TEST_F(TimeTrialTest, ARecordStaysWhenTheNextRunIsSlower) {
    TapTo("btn_battle", UITag::RaceMode);
    TapTo("RacingBtn", UITag::TimingRace);
    EXPECT_EQ(TextOf("TimingRaceMain/MapNameTxt"), "Promenade");
    Tap("StartBtn");
    Run(0);
    const std::string record = TextOf("LastCostTimeTxt");
    EXPECT_EQ(TextOf("BestHisTimeTxt"), record);
    EXPECT_EQ(Title(), 1) << "nobody else has run";
    TapTo("ConfBtn", UITag::TimingRace);
    EXPECT_EQ(TextOf("BestTimeTxt"), record);
    Until([&] { return TextOf("TimingRaceMain/PlayerTimeTxt") == record; });

    // Starts again with the button of Ann's own row.
    Tap("RankExpandBtn");
    Tap("RankingPlayerList/0/playBtn");
    Run(4);
    EXPECT_GT(TextOf("LastCostTimeTxt"), record);
    EXPECT_EQ(TextOf("BestHisTimeTxt"), record);
    EXPECT_EQ(Title(), 2);
    TapTo("ConfBtn", UITag::TimingRace);
    EXPECT_EQ(TextOf("TimingRaceMain/MapNameTxt"), "Promenade");
    EXPECT_EQ(TextOf("BestTimeTxt"), record);
    EXPECT_EQ(TextOf("TimingRaceMain/PlayerTimeTxt"), record);
    TapTo("BackBtn", UITag::RaceMode);
}

TEST_F(TimeTrialTest, FromTheResultOneTapLeadsToTheNextRun) {
    TapTo("btn_battle", UITag::RaceMode);
    TapTo("RacingBtn", UITag::TimingRace);
    Tap("StartBtn");
    Run(0);
    Tap("AgainBtn");
    PassUntil([] { return State() == EGameplayState::InProgress; });
    EXPECT_TRUE(IsOnTop(UITag::HUD));
    Run(0);
}

}  // namespace
}  // namespace Quen
