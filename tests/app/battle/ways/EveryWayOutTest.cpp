#include "app/core/UITag.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "platform/engine/animation/Animator.h"
#include "tables/sheets/GameDataManager.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

enum class Played { Match, TimeTrial, Story, Tutorial };
enum class Phase { Begins, Loads, Waits, Races, Finished, Over };
enum class Out { Left, RoomLost, ServerLost, LoggedOut, NextOne, IntoMatch, Ended, EndedAlone };

struct Way {
    Played Game;
    Phase When;
    Out How;

    friend void PrintTo(const Way& way, std::ostream* out) {
        constexpr std::array games = {"a match", "a time trial", "a story level", "the tutorial"};
        constexpr std::array phases = {"as it begins", "while it loads", "before the race",
                                       "in the race",  "at the finish",  "between rounds"};
        constexpr std::array ways = {
            "left",     "room lost",    "server lost",       "logged out",
            "next one", "into a match", "played to the end", "played to the end without a server"};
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
                match.Solo.StoryPointId = 102;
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
                return played_ != Played::Match || match.Room.Client;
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

    void Go(const Way& way) {
        const auto isOut = [&] { return exits == 1; };
        switch (way.How) {
            case Out::Left:
                return GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
            case Out::RoomLost:
                match.Room.Client->Disconnect();
                WaitTooLong();
                // Before anything has begun, the player may be let in again.
                PassUntil(
                    [&] { return !match.Room.Client || (way.When == Phase::Begins && Is(Phase::Races)); });
                if (match.Room.Client) GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
                return;
            case Out::ServerLost:
                home.Server().Cut();
                PassUntil([&] { return !match.Room.Client->IsConnected(); });
                WaitTooLong();
                Tap("onlyConfBtn");
                return PassUntil([&] { return !match.Room.Client; });
            case Out::LoggedOut:
                GameGlobal::Instance().LogOut();
                Until([] { return IsOnTop(UITag::Login); });
                return LogIn("ann");
            case Out::NextOne:
                Begin(way.Game);
                PassUntil([&] { return Is(way.When); });
                return GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
            case Out::IntoMatch:
                Begin(Played::Match);
                PassUntil([&] { return IsInMatch() && Is(Phase::Races); });
                return GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
            case Out::EndedAlone:
                home.Server().Cut();
                PassUntil(isOut);
                return Tap("onlyConfBtn");
            case Out::Ended:
                return PassUntil(isOut);
        }
    }

    // Nobody else is in the room, so it has gone before the player can come back.
    void WaitTooLong() {
        for (int i = 0; i < 400; ++i) rooms.Advance(kStep);
    }

    // Whether the first round of the match runs, and not a game of the player's own.
    static bool IsInMatch() {
        const Simulation::Frame* const frame = Fight::FightBase::VerifiedFrame();
        return frame && GameManager::Instance().CurGroundCount() == 0 &&
               frame->RuntimeConfig().Seed == Data().GameMatchRoom->RandomSeed;
    }
    static bool HasRun() { return Fight::BattleRuns::Instance().Runners().Default() != nullptr; }
    // The figures besides those at home and in windows.
    std::vector<std::string> Figures() {
        std::vector<std::string> figures;
        for (const auto* const animator : application.Scenes().FindComponents<Engine::Animator>()) {
            const Engine::GameObject* root = &animator->Object();
            if (!root->IsActiveInScene()) continue;
            while (root->Transform().Parent()) root = root->Transform().Parent();
            // Each view of a window has a studio of its own.
            if (root->Studio() == 0 && root->Name() != SceneManager::kFullTypeName)
                figures.push_back(root->Name() + "/" + animator->Object().Name());
        }
        return figures;
    }

    void ExpectNothingLeft() {
        EXPECT_FALSE(HasRun());
        EXPECT_FALSE(Fight::FightBase::Game());
        EXPECT_FALSE(Fight::FightBase::FightCtrl());
        EXPECT_EQ(match.Room.Client, nullptr);
        EXPECT_EQ(match.Room.ClientState(), Client_State::None);
        EXPECT_FALSE(match.Room.IsReconnect());
        EXPECT_EQ(Figures(), std::vector<std::string>());
        for (const UITag tag : {UITag::Match, UITag::MapRandom, UITag::GameExit}) EXPECT_FALSE(IsOpen(tag));
        for (const auto& course : Kavra::Data::GameDataManager::Instance().MapTemplates.Values())
            EXPECT_FALSE(application.Scenes().FindScene(course->MapId.View())) << course->MapId.View();
        EXPECT_EQ(rooms.Server().RoomCount(), 0u);
    }

    Played played_{};
};

TEST_F(EveryWayOutTest, LeavesNothingAndTheNextOneBegins) {
    using enum Played;
    using enum Phase;
    using enum Out;
    constexpr Way ways[] = {
        {TimeTrial, Begins, Left},   {TimeTrial, Loads, Left},    {TimeTrial, Waits, Left},
        {TimeTrial, Races, Left},    {TimeTrial, Finished, Left}, {TimeTrial, Races, NextOne},
        {TimeTrial, Loads, NextOne}, {TimeTrial, Races, Ended},   {TimeTrial, Races, EndedAlone},
        {Story, Loads, Left},        {Story, Races, Left},        {Story, Races, Ended},
        {Tutorial, Loads, Left},     {Tutorial, Races, Left},     {Tutorial, Races, Ended},
        {Match, Begins, Left},       {Match, Loads, Left},        {Match, Waits, Left},
        {Match, Races, Left},        {Match, Finished, Left},     {Match, Over, Left},
        {Match, Begins, RoomLost},   {Match, Loads, RoomLost},    {Match, Races, RoomLost},
        {Match, Races, ServerLost},  {Match, Over, ServerLost},   {TimeTrial, Races, LoggedOut},
        {Match, Races, LoggedOut},   {TimeTrial, Races, Ended},   {TimeTrial, Races, IntoMatch},
        {Story, Loads, IntoMatch},
    };
    for (const Way& way : ways) {
        SCOPED_TRACE(testing::PrintToString(way));
        // Whole matches take less time when nobody sees them.
        Fight::FightStatus::Instance().IsShown = way.Game != Match || way.When < Finished;
        Begin(way.Game);
        PassUntil([&] { return Is(way.When); });
        // A player who plays alone may look at the menu meanwhile.
        if (way.Game != Match && way.When == Races) UIManager::Instance().OpenUI(UITag::GameExit);
        Go(way);
        for (int i = 0; i < 40; ++i) Pass();
        ExpectNothingLeft();
        if (HasFailure()) return;
    }
}

}  // namespace
}  // namespace Quen
