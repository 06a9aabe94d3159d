/*
 * Brings a client to various moments of an evening and ends the test there, so that the fixture is
 * torn down in just that state. The real check comes last: Witness gathers the errors of the
 * client's thread from Listen on, and its destructor expects none.
 */
#include <optional>
#include <thread>

#include "app/core/UITag.h"
#include "platform/graphics/CountingDevice.h"
#include "platform/render/Painter.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

// A base class that outlives the client, and expects no errors up to its end.
class Witness {
protected:
    // Witness is the first base of ClosingTest, so this runs after the destructor of
    // BattleEvening. With the bases swapped, errors from the client's end would come too late.
    ~Witness() { EXPECT_EQ(errors_, std::vector<std::string>()); }

    void Listen(Engine::Log& log) {
        // The id is taken here, on the thread of the test. Errors of other threads are left out,
        // so errors_ is also filled by one thread only.
        log_ = log.Listen([this, client = std::this_thread::get_id()](Engine::LogLevel level,
                                                                      const std::string& text) {
            const bool isTrouble = level == Engine::LogLevel::Error || level == Engine::LogLevel::Exception;
            if (isTrouble && std::this_thread::get_id() == client) errors_.push_back(text);
        });
    }

private:
    std::vector<std::string> errors_;
    // Declared behind errors_, so it is destroyed before the list that its listener fills.
    Varnis::Subscription log_;
};

// A player closes the window of the game, at any moment. The end of each test does it.
class ClosingTest : protected Witness, public BattleEvening {
protected:
    // From now on, everything is shown, as in a real window.
    void Show() {
        Fight::FightStatus::Instance().IsShown = true;
        painter_.emplace(std::make_shared<Graphics::CountingDevice>());
    }
    void PlayToTheChampion() {
        Show();
        LookForMatch();
        MakeSmall({kShort});
        PassUntil([] { return IsOnTop(UITag::GameChampion); });
    }
    // Listening starts after these frames, so that only what the end of the test causes is
    // counted.
    void SeeFrames() {
        for (int i = 0; i < 8; ++i) Pass();
        Listen(application.Log());
    }

    static bool IsIn(EGameplayState state) { return State() == state && Fight::FightBase::FightCtrl(); }

private:
    std::optional<Render::Painter> painter_;
};

TEST_F(ClosingTest, WhileACourseLoads) {
    Show();
    LookForMatch();
    PassUntil([] { return BattleWay::Instance().Phase() == BattlePhase::Loading; });
    // Nothing is passed from here on, since further frames would let the loading go on.
    EXPECT_FALSE(Fight::FightBase::FightCtrl());
    Listen(application.Log());
}

TEST_F(ClosingTest, InARace) {
    Show();
    LookForMatch();
    PassUntil([] { return IsIn(EGameplayState::InProgress); });
    SeeFrames();
}

TEST_F(ClosingTest, WhileStandsFall) {
    Show();
    LookForMatch();
    // The race has to be seen running first, so that the None in the next line is the one after
    // it.
    PassUntil([] { return IsIn(EGameplayState::InProgress); });
    PassUntil([] { return IsIn(EGameplayState::None); });
    SeeFrames();
}

TEST_F(ClosingTest, BehindTheChampion) {
    PlayToTheChampion();
    SeeFrames();
}

TEST_F(ClosingTest, InFrontOfTheResults) {
    PlayToTheChampion();
    TapTo("fullscreen_bgBackBtn", UITag::GameAccounts);
    TapTo("accounts/closeBtn", UITag::GameMultiCommonSuccess);
    SeeFrames();
}

TEST_F(ClosingTest, BehindATimeTrial) {
    Show();
    Data().GameMode = GameMode::TIMING;
    match.StartSingleGame(kShort, nullptr, MatchState::TimeSingle);
    PassUntil([] { return IsOnTop(UITag::TimeingRaceAccounts); });
    SeeFrames();
}

}  // namespace
}  // namespace Quen
