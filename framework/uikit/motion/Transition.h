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
// Played before its component is on the stage, it begins on arrival. When the component leaves the stage or
// is disposed of, it stops without its completion.
class Transition : public std::enable_shared_from_this<Transition> {
public:
    static constexpr int Endless = -1;

    struct Run {
        int Times = 1;
        double Delay = 0;  // until then, everything stays as it is
        // Seconds of the transition. From 0 to 0 shows the start at once.
        double From = 0;
        double To = std::numeric_limits<double>::infinity();
    };

    Transition(Component& owner, std::shared_ptr<const TransitionPlan> plan);

    const std::string& Name() const noexcept { return plan_->Name; }
    // In seconds.
    double Length() const noexcept;

    // Anew from its start, in the place of a run that is not over.
    void Play() { Play(Run{}); }
    template <std::invocable F>
    void Play(F onEnd) {
        Play(Run{}, std::move(onEnd));
    }
    void Play(const Run& run, std::function<void()> onEnd = nullptr);
    // Everything stays where it is. With its completion, it shows its end first.
    void Stop(bool completes = false);
    // Also while it waits.
    bool IsPlaying() const noexcept { return isPlaying_; }

    // Changes a value that has a name in the source. An unknown one leaves a record (MissingNames.h).
    void SetValue(std::string_view name, const PropertyValue& value);
    void SetValue(std::string_view name, const Vector2& value) {
        SetValue(name, PropertyValue{.Numbers = value});
    }
    void SetValue(std::string_view name, float value) { SetValue(name, Vector2(value, 0)); }
    // Whenever its component comes on the stage: so many times, Endless, or 0 for not at all.
    void PlayByItself(int times, double delay = 0);

    // ---- For the toolkit

    void HearStageEntered();
    // False when it is over.
    bool Step(double seconds);
    void Forget() noexcept;

private:
    void Begin();
    bool GoOn(double seconds);
    void Show(double time);
    void Finish();

    Component* owner_;  // null when that is disposed of
    std::shared_ptr<const TransitionPlan> plan_;
    std::vector<std::weak_ptr<Node>> nodes_;  // for each track
    int timesByItself_;
    double delayByItself_;

    Run run_;
    std::function<void()> onEnd_;
    double passed_ = 0;  // since From; less than 0 while it waits
    int timesLeft_ = 0;
    bool isPlaying_ = false;
    bool isInFrames_ = false;  // the root steps it
};

}  // namespace Kui
