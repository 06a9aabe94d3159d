#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "app/play/MatchView.h"
#include "app/play/Terminal.h"
#include "framework/io/LanguageManager.h"
#include "platform/engine/Application.h"
#include "platform/lockstep/run/Runner.h"
#include "simulation/headless/CoursePlayer.h"
#include "simulation/headless/MatchDriver.h"

namespace Play {

struct MatchOptions {
    int Seed = 1;
    std::optional<int> Speed;  // times real time; 0 or empty for as fast as the machine can
    // A recorded match to show, from Simulation::LoadReplay; null for a new one.
    std::shared_ptr<const std::vector<std::uint8_t>> Replay;
    std::string Recording;  // the file that keeps a new match
    bool IsShown = false;   // in a window as well as in the terminal
};

// Plays a whole match on courses of the game's data with bots and one scripted player, and reports it in the
// terminal. At its end it calls `end`, with false when the match could not be played to its end.
class MatchScene final : public Engine::Component {
public:
    MatchScene(Engine::GameObject& object, Varnis::Ref<Varnis::LanguageManager> texts, Terminal& terminal,
               MatchOptions options, std::function<void(bool isComplete)> end);

private:
    void OnStart() override;
    void OnUpdate() override;

    // --- The match ---
    std::optional<Simulation::RuntimeConfig> ConfigOf(int round) const;
    Lockstep::StartParameters Parameters() const;
    void PlayFrame();
    // False when the match is over.
    bool PlayTick();
    void Stop(std::string_view reason);
    void ShowWinners();

    // --- What one sees of it ---
    void Listen();
    void OnStateChange(Simulation::EGameplayState state);
    void DrawBoard();
    void ShowRanking();
    // Tells what happened to a runner: on the board if there is one, otherwise in a line of its own.
    void Tell(std::vector<std::string>& list, std::string_view key, int user);
    std::string NameOf(int user) const;
    std::string MapName() const;
    std::string Title() const;
    std::string Leaders() const;
    std::string ListOf(const std::vector<std::string>& names) const;
    std::string Clock() const;
    template <class... Args>
    std::string TextOf(std::string_view key, const Args&... args) const {
        return texts_->GetFormatString(key, args...);
    }

    const Varnis::Ref<Varnis::LanguageManager> texts_;
    Terminal& terminal_;
    const MatchOptions options_;
    const int speed_ = options_.Speed.value_or(0);
    const std::function<void(bool)> end_;
    std::string lastWarning_;

    const Lockstep::AssetDatabase& assets_;
    Lockstep::Runners& runs_;
    const Lockstep::Runner* run_ = nullptr;
    Lockstep::Game* game_ = nullptr;
    const Simulation::Frame* frame_ = nullptr;  // the last verified one
    Simulation::MatchDriver driver_;
    Simulation::CoursePlayer player_;
    std::chrono::duration<double> due_{0};  // match time that is still to be computed
    bool isOver_ = false;
    double cheering_ = 0;              // seconds left
    std::unique_ptr<MatchView> view_;  // null without a window

    std::map<int, std::string> names_;  // by user id
    std::vector<std::string> fell_;
    std::vector<std::string> passed_;
    std::vector<Varnis::Subscription> subscriptions_;
};

}  // namespace Play
