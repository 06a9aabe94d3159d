#include "simulation/headless/CoursePlayer.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

// Somebody who has never seen the game, and knows how to run.
class FirstEveningTest : public BattleEvening {
protected:
    FirstEveningTest() : BattleEvening("") {
        Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Add([this](Lockstep::InputPoll& poll) {
            const auto& frame = static_cast<const Simulation::Frame&>(*poll.Game.PredictedFrame());
            poll.Set(runner_.Play(frame, poll.Player));
        });
    }

    void PassTo(UITag tag) {
        PassUntil([&] {
            home.Server().Advance(Varnis::TimeSpan::FromMilliseconds(kStep.count()));
            return IsOnTop(tag);
        });
    }

private:
    Simulation::CoursePlayer runner_;
};

TEST_F(FirstEveningTest, LeadsByTapsToTheChampionAndHomeAgain) {
    TapTo("startBtn", UITag::CreateCharacter);
    Tap("btn_boy");
    Tap("character_avatar_page/btn_confirm");
    Tap("btn_random");
    Tap("nickname_page/btn_confirm");
    PassTo(UITag::HUD);

    TapTo("guide_ring", UITag::RaceMode);
    Tap("RestBtn");
    TapTo("SingleBtn", UITag::Match);
    PassTo(UITag::MapRandom);
    PassTo(UITag::GameChampion);
}

}  // namespace
}  // namespace Quen
