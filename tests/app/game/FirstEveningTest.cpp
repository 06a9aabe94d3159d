#include "app/core/AudioMixerManager.h"
#include "app/core/UITag.h"
#include "client/modules/RaceModule.h"
#include "tests/app/battle/session/BattleEvening.h"
#include "tests/app/game/Newcomer.h"
#include "tests/app/game/Thumbs.h"

namespace Quen {
namespace {

// A player who has never seen the game.
class FirstEveningTest : public BattleEvening {
protected:
    FirstEveningTest() : BattleEvening("") {}

    void PassTo(UITag tag) {
        PassUntil([&] { return IsOnTop(tag); });
    }
    // A busy machine may need longer than a minute for a whole round, but not for ten seconds of it.
    void PassWhileRacing() {
        while (State() == EGameplayState::InProgress) {
            int steps = 0;
            PassUntil([&] {
                thumbs_.Steer();
                return ++steps == 40 || State() != EGameplayState::InProgress;
            });
        }
    }

    // What the server has heard of the player's last round.
    static const Kavra::Data::Proto::SeasonRaceItem& Report() {
        return *GameGlobal::RaceModule()->last_CLSubmitGameEndDataReq->raceItem;
    }

    Thumbs thumbs_{*player};
    Newcomer newcomer_;
};

TEST_F(FirstEveningTest, LeadsByTapsToTheChampionAndHomeAgain) {
    TapTo("startBtn", UITag::CreateCharacter);
    Tap("btn_boy");
    Tap("character_avatar_page/btn_confirm");
    Tap("btn_random");
    Tap("nickname_page/btn_confirm");
    // The runner has to dive from an edge. Only short steps let the thumb do it in time.
    constexpr std::chrono::milliseconds kGlance(66);
    while (!newcomer_.IsThrough)
        Varnis::StepUntil([&] { return newcomer_.HasGoneOn(); },
                          [&] {
                              thumbs_.Steer();
                              Pass(kGlance);
                          });
    EXPECT_EQ(newcomer_.Lessons, Newcomer::All());

    TapTo("btn_battle", UITag::RaceMode);
    Tap("RestBtn");
    TapTo("SingleBtn", UITag::Match);
    const auto effects = AudioMixerManager::Instance().Object().FindComponents<Engine::AudioSource>()[1];
    PassUntil([&] { return effects->Clip && effects->Clip->Name() == "match_found"; });
    // Waits for each round by itself, since there is a time limit for every wait.
    for (int round = 0; round < 3; ++round) {
        PassTo(UITag::MapRandom);
        PassUntil([] { return State() == EGameplayState::InProgress; });
        PassWhileRacing();
        EXPECT_TRUE(thumbs_.HasSteered());
        if (round == 0) EXPECT_GT(Report().mileage, 10);  // metres; some rounds are no races
    }
    PassTo(UITag::GameChampion);

    TapTo("fullscreen_bgBackBtn", UITag::GameMultiCommonSuccess);
    TapTo("MainContent/backBtn", UITag::RaceMode);
    TapTo("ContentBackBtn", UITag::HUD);
    // The guide has a last message, above the hub.
    Tap("guide_veil");
    Until([&] { return CanTap("btn_battle"); });
}

}  // namespace
}  // namespace Quen
