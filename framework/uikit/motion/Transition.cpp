#include "framework/uikit/motion/Transition.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "framework/uikit/nodes/Root.h"

namespace Kui {

namespace {

Colour Between(const Colour& from, const Colour& to, float share) {
    const auto part = [&](std::uint8_t first, std::uint8_t last) {
        const float mixed =
            static_cast<float>(first) + (static_cast<float>(last) - static_cast<float>(first)) * share;
        return static_cast<std::uint8_t>(std::lround(std::clamp(mixed, 0.0f, 255.0f)));
    };
    return {part(from.R, to.R), part(from.G, to.G), part(from.B, to.B), part(from.A, to.A)};
}

// Before its first key, a track has the first value. Grey and Touchable change when the time of a key has
// come, all other values on the way there.
PropertyValue ValueAt(const TrackPlan& track, float time) {
    const auto next = std::ranges::upper_bound(track.Keys, time, {}, &TrackPlan::Key::Time);
    if (next == track.Keys.begin()) return next->Value;
    const TrackPlan::Key& last = *std::prev(next);
    if (next == track.Keys.end()) return last.Value;
    PropertyValue value = last.Value;
    if (track.What == Property::Grey || track.What == Property::Touchable) return value;
    const float share = Shape(next->Way, (time - last.Time) / (next->Time - last.Time));
    value.Numbers = last.Value.Numbers + (next->Value.Numbers - last.Value.Numbers) * share;
    value.Colour = Between(last.Value.Colour, next->Value.Colour, share);
    return value;
}

}  // namespace

Transition::Transition(Component& owner, std::shared_ptr<const TransitionPlan> plan)
    : owner_(&owner),
      plan_(std::move(plan)),
      timesByItself_(plan_->TimesByItself),
      delayByItself_(plan_->Delay) {
    for (const TrackPlan& track : plan_->Tracks)
        nodes_.push_back(track.Child < 0 ? owner.weak_from_this()
                                         : std::weak_ptr<Node>(owner.Children()[track.Child].Shared()));
}

double Transition::Length() const noexcept {
    float length = 0;
    for (const TrackPlan& track : plan_->Tracks) length = std::max(length, track.Keys.back().Time);
    return length;
}

void Transition::Play(const Run& run, std::function<void()> onEnd) {
    if (!owner_) return;
    run_ = run;
    run_.To = std::min(run.To, Length());
    run_.From = std::clamp(run.From, 0.0, run_.To);
    onEnd_ = std::move(onEnd);
    passed_ = run.Delay > 0 ? -run.Delay : 0;
    timesLeft_ = run.Times == 0 ? 1 : run.Times;
    isPlaying_ = true;
    if (passed_ == 0) {
        if (run_.From == run_.To) return Finish();
        Show(run_.From);
    }
    if (isPlaying_) Begin();
}

void Transition::Begin() {
    if (!owner_->Stage() || std::exchange(isInFrames_, true)) return;
    owner_->Stage()->StepInFrames(weak_from_this());
}

void Transition::HearStageEntered() {
    if (isPlaying_) return Begin();
    if (timesByItself_ != 0) Play({.Times = timesByItself_, .Delay = delayByItself_});
}

void Transition::Stop(bool completes) {
    if (!isPlaying_) return;
    if (completes) return Finish();
    isPlaying_ = false;
    onEnd_ = nullptr;
}

void Transition::Finish() {
    isPlaying_ = false;
    const auto onEnd = std::exchange(onEnd_, nullptr);
    Show(run_.To);
    if (onEnd) onEnd();
}

bool Transition::Step(double seconds) {
    isInFrames_ = isPlaying_ && owner_->Stage() && GoOn(seconds);
    return isInFrames_;
}

bool Transition::GoOn(double seconds) {
    passed_ += seconds;
    if (passed_ < 0) return true;
    const double length = run_.To - run_.From;
    if (passed_ >= length) {
        const double runs = length > 0 ? std::floor(passed_ / length) : 1;
        if (length == 0 || (timesLeft_ > 0 && runs >= timesLeft_)) {
            Finish();
            // The completion may have started the transition again.
            return isPlaying_;
        }
        if (timesLeft_ > 0) timesLeft_ -= static_cast<int>(runs);
        passed_ = std::fmod(passed_, length);
    }
    // While the component is not on the screen, nothing has to be drawn again.
    if (owner_->IsOnScreen()) Show(run_.From + passed_);
    return isPlaying_;
}

void Transition::Show(double time) {
    // Held here, since listeners that hear of a new place may change values, or dispose the component.
    const std::shared_ptr<const TransitionPlan> plan = plan_;
    for (std::size_t i = 0; i < plan->Tracks.size(); ++i)
        if (const auto node = nodes_[i].lock())
            Set(*node, plan->Tracks[i].What, ValueAt(plan->Tracks[i], static_cast<float>(time)));
}

void Transition::SetValue(std::string_view name, const PropertyValue& value) {
    if (!owner_) return;
    auto changed = std::make_shared<TransitionPlan>(*plan_);
    bool isThere = false;
    for (TrackPlan& track : changed->Tracks)
        for (TrackPlan::Key& key : track.Keys)
            if (key.Name == name) key.Value = value, isThere = true;
    if (!isThere)
        return MissingNames::Add(*owner_, Name() + "/" + std::string(name), "value of a transition");
    plan_ = std::move(changed);
}

void Transition::PlayByItself(int times, double delay) {
    timesByItself_ = times;
    delayByItself_ = delay;
}

void Transition::Forget() noexcept {
    owner_ = nullptr;
    isPlaying_ = false;
    onEnd_ = nullptr;
}

}  // namespace Kui
