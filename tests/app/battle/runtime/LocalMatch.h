#pragma once

#include <chrono>
#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightModel.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/view/FightController.h"
#include "framework/engine/PathIndexer.h"
#include "platform/window/ScriptedWindow.h"
#include "simulation/headless/CoursePlayer.h"
#include "simulation/headless/MatchSetup.h"

namespace Fight {

// Notes which figures are wanted. They arrive when a test calls the answers.
struct Wardrobe final : ModelBase {
    void Load(int userId, int, std::function<void(ObjectHandle)> callback) override {
        asked.push_back(userId);
        answers.push_back(std::move(callback));
    }
    ModelSexType GetModelSex(int) override { return ModelSexType::None; }
    std::vector<int> asked;
    std::vector<std::function<void(ObjectHandle)>> answers;
};

// The game around a battle, which only notes what the battle tells it.
class Listening final : public FightBase {
public:
    ResourceBase& Resource() override { throw std::logic_error("nothing is shown here"); }
    ModelBase& Model() override { return wardrobe; }
    AudioBase& Audio() override { return voice; }
    void EventDispatch(EventDispatchType type) override { dispatched.push_back(type); }

    struct Voice final : AudioBase {
        void PlaySpeech(Simulation::SpeechType type) override { spoken.push_back(type); }
        std::vector<Simulation::SpeechType> spoken;
    } voice;
    Wardrobe wardrobe;
    std::vector<EventDispatchType> dispatched;
};

// A match of one player among bots, on the courses of the game's data, without anything to see.
class LocalMatch : public testing::Test {
protected:
    static constexpr int Self = 7;
    static constexpr int FirstBot = 101;

    LocalMatch() {
        FightStatus::Instance().IsShown = false;
        FightModel::Instance();
    }

    // Fills the start of a round in, as the session does.
    void Prepare(std::string_view map, int round, int bots, Simulation::LevelType type) {
        FightInfo& info = fight.FightInfo;
        info.RuntimeConfig = std::make_shared<Simulation::RuntimeConfig>();
        Simulation::RuntimeConfig& config = *info.RuntimeConfig;
        config.Seed = 5;
        Simulation::SetMap(config, runs.Assets(), *runs.GetDetsimAsset(map));
        config.LevelType = type;
        config.GameMode = Simulation::GameMode::CommonMatch;
        config.isNormal = true;
        config.WaitingTime = 1;
        config.StartTime = 1;
        config.MaxTime = 60;
        config.PlayerCount = static_cast<std::uint8_t>(bots + 1);
        config.RoundCount = round;
        for (int i = 0; i < bots; ++i)
            config.AIPlayers.push_back(Simulation::MakePlayer(runs.Assets(), Simulation::EPlayerType::AI,
                                                              FirstBot + i, "Bot " + std::to_string(i)));
        info.RuntimePlayer =
            Simulation::MakePlayer(runs.Assets(), Simulation::EPlayerType::Player, Self, "Me");
        info.StartParams.RuntimeConfig = info.RuntimeConfig;
        info.StartParams.PlayerCount = 8;
        info.ClientID = "me";
    }
    // Adds the controller, as the session does when the course has loaded.
    FightController& AddCourse() {
        return *application.Scenes().Create("FightController")->AddComponent<FightController>();
    }

    // From now on, a CoursePlayer plays for the player.
    void LetPlay() {
        runs.Runners().Callbacks().PollInput.Add(
            [this](Lockstep::InputPoll& poll) { poll.Set(player_.Play(Now(), poll.Player)); });
    }

    void Frame(std::chrono::nanoseconds time = std::chrono::milliseconds(20)) {
        application.Loop().Step(time);
    }
    // Runs frames until the condition holds, for at most a minute of the match.
    template <class Condition>
    void Until(Condition condition) {
        for (int i = 0; i < 3000 && !condition(); ++i) Frame();
        ASSERT_TRUE(condition());
    }
    void Until(Simulation::EGameplayState state) {
        Until([&] { return FightBase::FightState() == state; });
    }
    static const Simulation::Frame& Now() { return *FightBase::VerifiedFrame(); }

    const std::shared_ptr<Window::ScriptedWindow> window = std::make_shared<Window::ScriptedWindow>();
    std::vector<std::string> errors;
    Engine::Application application{
        {.window = window, .log = [this](Engine::LogLevel level, const std::string& text) {
             if (level != Engine::LogLevel::Information) errors.push_back(text);
         }}};
    struct Paths {
        Paths() { Kavra::Client::Engine::PathIndexer::DataRootDir = "data"; }
    } const paths;
    BattleRuns& runs = BattleRuns::Instance();
    Listening& fight = FightBase::Creat<Listening>();

private:
    Simulation::CoursePlayer player_;
};

}  // namespace Fight
