#include "platform/engine/animation/Animator.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

enum class Played { Match, TimeTrial, Story, Tutorial };
enum class Phase { Begins, Loads, Waits, Races, Finished, Over };
enum class Out { Left, RoomLost, ServerLost, LoggedOut, NextOne, Ended };

struct Way {
    Played Game;
    Phase When;
    Out How;

    friend void PrintTo(const Way& way, std::ostream* out) {
        constexpr std::array games = {"a match", "a time trial", "a story level", "the tutorial"};
        constexpr std::array phases = {"as it begins", "while it loads", "before the race",
                                       "in the race",  "at the finish",  "between rounds"};
        constexpr std::array ways = {"left",       "room lost", "server lost",
                                     "logged out", "next one",  "played to the end"};
        *out << games[static_cast<std::size_t>(way.Game)] << ", "
             << phases[static_cast<std::size_t>(way.When)] << ": " << ways[static_cast<std::size_t>(way.How)];
    }
};

class EveryWayOutTest : public BattleEvening {
protected:
    void Begin(Played game) {
        exits = 0;
        played_ = game;
        switch (game) {
            case Played::Match:
                return LookForMatch();
            case Played::TimeTrial:
                Data().GameMode = GameMode::TIMING;
                return match.StartSingleGame(kShort, nullptr, MatchState::TimeSingle);
            case Played::Story:
                Data().GameMode = GameMode::STORY;
                match.StoryPointId = 102;
                return match.StartSingleGame(kShort, nullptr, MatchState::StorySingle);
            case Played::Tutorial:
                Data().GameMode = GameMode::GUIDE;
                return match.StartSingleGame(1031, nullptr, MatchState::TimeSingle);
        }
    }

    bool Is(Phase phase) {
        const bool hasCourse = Fight::FightBase::FightCtrl() != nullptr;
        switch (phase) {
            case Phase::Begins:
                return played_ != Played::Match || match.Client;
            case Phase::Loads:
                return HasRun() && !hasCourse;
            case Phase::Waits:
                return State() == EGameplayState::Waiting && hasCourse;
            case Phase::Races:
                return State() == EGameplayState::InProgress;
            case Phase::Finished:
                return State() == EGameplayState::Finished;
            case Phase::Over:
                return Fight::FightBase::Game() != nullptr &&
                       Fight::FightBase::Game()->VerifiedFrame()->IsRoundOver();
        }
        return false;
    }

    void Go(Out how) {
        switch (how) {
            case Out::Left:
                return GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
            case Out::RoomLost:
                return match.Client->Disconnect();
            case Out::ServerLost:
                home.Server().Cut();
                Tap("onlyConfBtn");
                return PassUntil([] { return GameGlobal::Client()->GameSession().IsHandshake(); });
            case Out::LoggedOut:
                GameGlobal::Instance().LogOut();
                Until([] { return IsOnTop(UITag::Login); });
                return LogIn("ann");
            case Out::NextOne:
            case Out::Ended:
                return;
        }
    }

    static bool HasRun() { return Fight::BattleRuns::Instance().Runners().Default() != nullptr; }
    // That can be seen.
    std::int64_t Figures() {
        return std::ranges::count_if(
            application.Scenes().FindComponents<Engine::Animator>(),
            [](const auto* animator) { return animator->Object().IsActiveInScene(); });
    }

    void ExpectNothingLeft() {
        EXPECT_FALSE(HasRun());
        EXPECT_FALSE(Fight::FightBase::Game());
        EXPECT_FALSE(Fight::FightBase::FightCtrl());
        EXPECT_EQ(match.Client, nullptr);
        EXPECT_EQ(match.ClientState, Client_State::None);
        EXPECT_FALSE(match.IsReconnect());
        EXPECT_EQ(application.Scenes().Active()->Name(), "");
        EXPECT_EQ(rooms.Server().RoomCount(), 0u);
    }

    static constexpr int kShort = 1004;
    Played played_{};
};

TEST_F(EveryWayOutTest, LeavesNothingAndTheNextOneBegins) {
    constexpr Way ways[] = {
        {Played::TimeTrial, Phase::Begins, Out::Left},     {Played::TimeTrial, Phase::Loads, Out::Left},
        {Played::TimeTrial, Phase::Waits, Out::Left},      {Played::TimeTrial, Phase::Races, Out::Left},
        {Played::TimeTrial, Phase::Races, Out::Ended},     {Played::Story, Phase::Loads, Out::Left},
        {Played::Story, Phase::Races, Out::Left},          {Played::Story, Phase::Races, Out::Ended},
        {Played::Tutorial, Phase::Loads, Out::Left},       {Played::Tutorial, Phase::Races, Out::Left},
        {Played::Match, Phase::Begins, Out::Left},         {Played::Match, Phase::Loads, Out::Left},
        {Played::Match, Phase::Waits, Out::Left},          {Played::Match, Phase::Races, Out::Left},
        {Played::Match, Phase::Races, Out::RoomLost},      {Played::Match, Phase::Over, Out::Left},
        {Played::TimeTrial, Phase::Races, Out::LoggedOut}, {Played::Match, Phase::Races, Out::LoggedOut},
    };
    PassUntil([&] { return Figures() > 0; });
    for (int i = 0; i < 40; ++i) Pass();
    const std::int64_t atHome = Figures();
    for (const Way& way : ways) {
        SCOPED_TRACE(testing::PrintToString(way));
        Begin(way.Game);
        PassUntil([&] { return Is(way.When); });
        Go(way.How);
        if (way.How == Out::Ended) PassUntil([&] { return exits == 1; });
        if (way.How == Out::RoomLost) PassUntil([&] { return !match.Client; });
        for (int i = 0; i < 40; ++i) Pass();
        ExpectNothingLeft();
        PassUntil([&] { return Figures() == atHome; });
        if (HasFailure()) return;
    }
}

}  // namespace
}  // namespace Quen
