#pragma once

#include <concepts>
#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/uikit/packages/Plans.h"

namespace Kui {

class Component;
class Node;

// Moves, fades and colours children of a component, as its source says:
//
//     card->Transition("enter")->Play([] { std::cout << "there"; });
//     card->Transition("glow")->Play({.Times = Transition::Endless});
//
// If it is played before its component is on the stage, it begins when the component comes there. When the
// component leaves the stage or is disposed, it stops, and onEnd is not called.
class Transition : public std::enable_shared_from_this<Transition> {
public:
    static constexpr int Endless = -1;

    struct Run {
        int Times = 1;
        double Delay = 0;  // in seconds; until then, everything stays as it is
        // The part of the transition to play, in seconds. From 0 to 0 shows the start at once.
        double From = 0;
        double To = std::numeric_limits<double>::infinity();
    };

    Transition(Component& owner, std::shared_ptr<const TransitionPlan> plan);

    const std::string& Name() const noexcept { return plan_->Name; }
    // In seconds.
    double Length() const noexcept;

    // Plays from the start, and replaces a run that is not over.
    void Play() { Play(Run{}); }
    template <std::invocable F>
    void Play(F onEnd) {
        Play(Run{}, std::move(onEnd));
    }
    void Play(const Run& run, std::function<void()> onEnd = nullptr);
    // Everything stays where it is. With `completes`, the end is shown first, and onEnd is called.
    void Stop(bool completes = false);
    // Also true during the delay.
    bool IsPlaying() const noexcept { return isPlaying_; }

    // Changes a value that has a name in the source. An unknown name is recorded, see MissingNames.h.
    void SetValue(std::string_view name, const PropertyValue& value);
    void SetValue(std::string_view name, const Vector2& value) {
        SetValue(name, PropertyValue{.Numbers = value});
    }
    void SetValue(std::string_view name, float value) { SetValue(name, Vector2(value, 0)); }
    // Plays whenever the component comes on the stage: this many times, Endless, or 0 for not at all.
    void PlayByItself(int times, double delay = 0);

    // ---- For the toolkit

    void HearStageEntered();
    // False when the run is over.
    bool Step(double seconds);
    void Forget() noexcept;

private:
    void Begin();
    bool GoOn(double seconds);
    void Show(double time);
    void Finish();

    Component* owner_;  // null when the component is disposed
    std::shared_ptr<const TransitionPlan> plan_;
    std::vector<std::weak_ptr<Node>> nodes_;  // one for each track
    int timesByItself_;
    double delayByItself_;

    Run run_;
    std::function<void()> onEnd_;
    double passed_ = 0;  // since From, in seconds; negative during the delay
    int timesLeft_ = 0;
    bool isPlaying_ = false;
    bool isInFrames_ = false;  // whether the root calls Step
};

}  // namespace Kui
