#include "app/core/UITag.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "simulation/rules/match/FightRules.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

// A match whose battle has the state and the time that a test sets, without a simulation.
class GameManagerTest : public BattleEvening {
protected:
    struct Heard {
        int Event;
        EGameplayState State;
        float Clock;
        bool operator==(const Heard&) const = default;
        friend std::ostream& operator<<(std::ostream& out, const Heard& heard) {
            return out << heard.Event << " in state " << static_cast<int>(heard.State) << " at "
                       << heard.Clock;
        }
    };

    GameManagerTest() {
        Hear<EventConstants::OnEnterBattle, EventConstants::OnGameStartCount, EventConstants::OnGameWeedOut,
             EventConstants::OnGameRoundOver, EventConstants::OnLocalGameOver, EventConstants::OnDressUp,
             EventConstants::OnGameSuccess, EventConstants::OnCloseRandomMap, EventConstants::OnMultiGameOver,
             EventConstants::OnGameWeedOutTransition>();
    }

    void BeginMatch(bool isShown = true) {
        Fight::FightStatus::Instance().IsShown = isShown;
        Data().GameMode = GameMode::RANK;
        const auto maps = Varnis::MakeRef<Varnis::Array<std::int32_t>>(3);
        for (int i = 0; i < 3; ++i) (*maps)[i] = kMap;
        Data().CreateSingleGameMatchRoom(maps);
        match.StartMultiGame();
        application.Scenes().Create("course")->AddComponent<Fight::FightController>();
    }

    // Plays a state for so long, in frames of an eighth of a second, which all clocks can tell exactly.
    void Play(EGameplayState state, float seconds) {
        Fight::FightStatus& status = Fight::FightStatus::Instance();
        status.FightState = state;
        for (float clock = 0; clock <= seconds; clock += kFrame) {
            status.FightStateTime = Lockstep::Fixed::FromFloat(clock);
            application.Loop().Step(std::chrono::milliseconds(125));
        }
    }

    static constexpr int kMap = 1002;
    static constexpr float kFrame = 0.125f;
    std::vector<Heard> heard;

private:
    template <int... Events>
    void Hear() {
        (listener_.Register<&GameManagerTest::On<Events>>(Events, this), ...);
    }
    template <int Event>
    void On() {
        heard.push_back({Event, State(), Fight::FightBase::FightStateTime().ToFloat()});
    }

    ClientFollower listener_;
};

// The parameter tells whether anything is shown, such as the stands of players who are out.
class EventsTest : public GameManagerTest, public testing::WithParamInterface<bool> {};

TEST_P(EventsTest, OfThreeRoundsComeInTime) {
    using enum EGameplayState;
    BeginMatch(GetParam());
    GameManager& shows = GameManager::Instance();
    const auto dressed = match.Models.PreLoadModel();
    PassUntil([&] { return dressed.IsCompleted() && !shows.RolePlane().empty() == GetParam(); });
    for (int round = 0; round < 3; ++round) {
        SCOPED_TRACE(round);
        heard.clear();
        EXPECT_EQ(shows.CurGroundCount(), round);
        const float waiting = match.RuntimeConfig().WaitingTime.ToFloat();
        const auto flight = static_cast<float>(match.RandomWaiting);
        Play(Waiting, waiting);
        Play(InProgress, 3);
        Play(Finished, 4);
        Play(None, 9);

        std::vector<Heard> expected = {{EventConstants::OnCloseRandomMap, Waiting, flight - 2.75f + kFrame},
                                       {EventConstants::OnEnterBattle, Waiting, flight + kFrame}};
        if (round == 0) expected.push_back({EventConstants::OnDressUp, Waiting, waiting - 6 + kFrame});
        expected.push_back({EventConstants::OnGameStartCount, Waiting, waiting - 0.5f + kFrame});
        expected.push_back({EventConstants::OnGameRoundOver, Finished, 2.5f + kFrame});
        if (round < 2) expected.push_back({EventConstants::OnGameWeedOutTransition, None, 0});
        expected.push_back({EventConstants::OnMultiGameOver, None, round < 2 ? 8.0f : 0.0f});
        EXPECT_EQ(heard, expected);
        if (round == 1) EXPECT_TRUE(shows.RolePlane().empty());
    }
    EXPECT_TRUE(IsOnTop(UITag::GameChampion));
    EXPECT_EQ(shows.CurGroundCount(), 0);
}

INSTANTIATE_TEST_SUITE_P(All, EventsTest, testing::Bool(),
                         [](const auto& shown) { return shown.param ? "Shown" : "Hidden"; });

// A player who comes back late finds the battle after its finish, and no event has told of the finish.
TEST_F(GameManagerTest, WhoComesBackLateGoesOnWithTheOthers) {
    BeginMatch();
    const Simulation::RulesDefinition definition(".");
    const Lockstep::LogSink log = [](Lockstep::LogLevel, std::string_view) {};
    Lockstep::Game game(definition, match.RuntimeConfig(), nullptr, Fight::BattleRuns::Instance().Assets(),
                        30, 0, log);
    game.Initialize();
    auto& frame = static_cast<Simulation::Frame&>(game.Frame());
    Simulation::FightRules::OnPlayerConnected(frame, frame.fight());
    game.Simulate({});
    Simulation::FightRules::SetState(frame, frame.fight(), EGameplayState::None);
    ASSERT_TRUE(frame.IsRoundOver());
    frame.fight().StateTime = 5;
    Fight::FightStatus::Instance().Game = &game;
    Play(EGameplayState::None, 1);
    EXPECT_EQ(heard.size(), 2);
    EXPECT_EQ(heard.front().Event, EventConstants::OnGameRoundOver);
    EXPECT_EQ(heard.back().Event, EventConstants::OnGameWeedOutTransition);

    frame.fight().StateTime = 9;
    Play(EGameplayState::None, 9);
    EXPECT_EQ(heard.size(), 3);
    EXPECT_EQ(heard.back().Event, EventConstants::OnMultiGameOver);
    EXPECT_EQ(GameManager::Instance().CurGroundCount(), 1);
    Fight::FightStatus::Instance().Game = nullptr;
}

TEST_F(GameManagerTest, TheFirstResultOfARoundCounts) {
    GameManager& shows = GameManager::Instance();
    BeginMatch(false);
    const auto race = [&] {
        Play(EGameplayState::Waiting, match.RuntimeConfig().WaitingTime.ToFloat());
        heard.clear();
    };
    race();
    shows.ShowRoundResult(true);
    shows.ShowRoundResult(false);
    ASSERT_EQ(heard.size(), 1);
    EXPECT_EQ(heard[0].Event, EventConstants::OnGameSuccess);
    Play(EGameplayState::Finished, 4);
    Play(EGameplayState::None, 9);
    race();
    shows.ShowRoundResult(false);
    EXPECT_EQ(heard.back().Event, EventConstants::OnGameWeedOut);
}

}  // namespace
}  // namespace Quen
