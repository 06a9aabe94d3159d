#include "framework/uikit/lists/Scroller.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "framework/uikit/nodes/Root.h"

namespace Kui {

namespace {

constexpr float NotchLength = 120;  // in units
constexpr double MoveSeconds = 0.3;
// Beyond the ends, the content follows the finger by this share.
constexpr float Give = 0.35f;
// If a finger rests this long before it is lifted, the content stays exactly there.
constexpr double HoldSeconds = 0.06;
constexpr float LeastSpeed = 150;

float Length(const Vector2& way) {
    return std::hypot(way.X, way.Y);
}

}  // namespace

Scroller::~Scroller() {
    StopMoving();
}

void Scroller::Close() {
    StopMoving();
    component_ = nullptr;
}

Vector2 Scroller::Range() const {
    if (!component_) return {};
    const Vector2 more = component_->ContentSize() - component_->Size();
    return {IsAcross() ? std::max(more.X, 0.0f) : 0, IsDown() ? std::max(more.Y, 0.0f) : 0};
}

Vector2 Scroller::Inside(const Vector2& place) const {
    const Vector2 range = Range();
    return {std::clamp(place.X, 0.0f, range.X), std::clamp(place.Y, 0.0f, range.Y)};
}

Vector2 Scroller::Share() const {
    const Vector2 range = Range();
    return {range.X > 0 ? place_.X / range.X : 0, range.Y > 0 ? place_.Y / range.Y : 0};
}

void Scroller::ScrollTo(const Vector2& place, bool moves) {
    if (std::isfinite(place.X) && std::isfinite(place.Y)) Follow([place] { return place; }, moves);
}

void Scroller::ScrollToShare(const Vector2& share, bool moves) {
    if (std::isfinite(share.X) && std::isfinite(share.Y))
        Follow([this, share] { return Range() * share; }, moves);
}

void Scroller::Show(const Rectangle& area) {
    if (!component_) return;
    const auto show = [](float place, float room, float first, float last) {
        return std::min(std::max(place, last - room), first);
    };
    const Vector2 room = component_->Size();
    ScrollTo({show(place_.X, room.X, area.Left(), area.Right()),
              show(place_.Y, room.Y, area.Top(), area.Bottom())});
}

void Scroller::Place(const Vector2& place) {
    if (place == place_ || !component_) return;
    place_ = place;
    component_->MarkChanged();
    component_->HearScroll();
}

void Scroller::Shift(const Vector2& more) noexcept {
    place_ = place_ + more;
    // A goal at the beginning stays at the beginning.
    if (goal_.X > 0) goal_.X += more.X;
    if (goal_.Y > 0) goal_.Y += more.Y;
}

void Scroller::KeepInside() {
    if (!isDragged_ && !IsMoving()) Place(Inside(place_));
}

// ---- Motion

void Scroller::Follow(Target target, bool moves) {
    if (!component_) return;
    if (moves && component_->Stage()) return Move(std::move(target), MoveSeconds, Ease::Soft);
    StopMoving();
    Settle(target);
}

// Takes several tries, since rows that come into view there may have another size than was expected.
void Scroller::Settle(const Target& target) {
    constexpr int MostTries = 16;
    for (int i = 0; i < MostTries && component_; ++i) {
        const Vector2 goal = Inside(target());
        if (goal == place_) break;
        Place(goal);
    }
}

void Scroller::Move(Target target, double seconds, Ease ease) {
    StopMoving();
    target_ = std::move(target);
    Tweens& tweens = component_->Stage()->Tweens();
    Tween& tween = tweens.Start(0.0f, 1.0f, seconds).SetEase(ease).SetRealTime();
    motion_ = tweens.Hold(tween);
    tween.OnStep([weak = weak_from_this(), last = 0.0f](float share) mutable {
        const auto self = weak.lock();
        if (!self || !self->component_) return;
        // Held here, since a listener that hears of the new place may set another target.
        const Target target = self->target_;
        if (share >= 1) return self->Settle(target);
        // A part of the way that is left, so that the end is right even if the place or the target has moved.
        const float part = (share - std::exchange(last, share)) / (1 - last);
        self->Place(self->place_ + (self->Inside(target()) - self->place_) * part);
    });
}

void Scroller::MoveToGoal(const Vector2& goal, double seconds, Ease ease) {
    goal_ = goal;
    Move([this] { return goal_; }, seconds, ease);
}

void Scroller::StopMoving() {
    if (const Ref<Tween> motion = std::exchange(motion_, nullptr)) motion->Stop();
    isByWheel_ = false;
}

bool Scroller::HearWheel(const Vector2& notches) {
    const Vector2 from = isByWheel_ && IsMoving() ? goal_ : place_;
    // A mouse has only one wheel, so it also scrolls lists that only go sideways.
    const float across = notches.X != 0 || IsDown() ? notches.X : -notches.Y;
    const Vector2 goal = Inside(from + Vector2(across, -notches.Y) * NotchLength);
    if (goal == from) return isByWheel_ && IsMoving();
    MoveToGoal(goal, MoveSeconds, Ease::Soft);
    isByWheel_ = true;
    return true;
}

// ---- Fingers

void Scroller::HearTouch(TouchPhase phase, const Touch& touch) {
    if (!component_ || !component_->Stage()) return;
    if (phase == TouchPhase::Began) {
        if (!isDragged_ && Range() != Vector2()) Begin(touch);
    } else if (fingers_.contains(touch.Finger)) {
        if (phase == TouchPhase::Moved) return Drag(touch);
        fingers_.erase(touch.Finger);
        Release();
    }
}

void Scroller::Begin(const Touch& touch) {
    fingers_[touch.Finger] = component_->FromScreen(touch.Place);
    speed_ = moved_ = {};
    measured_ = component_->Stage()->RealSeconds();
    // A finger that stops a moving list does not tap the row that happens to be there.
    if (IsMoving()) Take(touch);
    StopMoving();
}

// Of several fingers, the one that moves drags. Others may rest there, as a thumb does on a tablet that one
// holds.
void Scroller::Take(const Touch& touch) {
    component_->Stage()->Touches().PreventClick(touch.Finger);
    std::erase_if(fingers_, [&](const auto& finger) { return finger.first != touch.Finger; });
    isDragged_ = true;
}

bool Scroller::IsMeant(const Vector2& way) const {
    if (ways_ == Scrolls::Both) return Length(way) > Touch::Slack;
    const float along = std::abs(IsDown() ? way.Y : way.X), aside = std::abs(IsDown() ? way.X : way.Y);
    return along > Touch::Slack && along >= aside;
}

void Scroller::Drag(const Touch& touch) {
    Kui::Root& root = *component_->Stage();
    const Vector2 place = component_->FromScreen(touch.Place);
    Vector2& former = fingers_.at(touch.Finger);
    if (!isDragged_) {
        if (!root.Touches().Clicks(touch.Finger)) {
            // Another scroller, inside or around this one, uses the finger.
            fingers_.erase(touch.Finger);
            return;
        }
        if (!IsMeant(place - former)) return;
        Take(touch);
    }
    StopMoving();  // what code has begun meanwhile
    Vector2 way = std::exchange(former, place) - place;
    if (!IsAcross()) way.X = 0;
    if (!IsDown()) way.Y = 0;

    moved_ = moved_ + way;
    if (const double now = root.RealSeconds(); now > measured_) {
        speed_ = std::exchange(moved_, {}) / static_cast<float>(now - measured_);
        measured_ = now;
    }
    const Vector2 goal = place_ + way, inside = Inside(goal);
    Place({goal.X == inside.X ? goal.X : place_.X + way.X * Give,
           goal.Y == inside.Y ? goal.Y : place_.Y + way.Y * Give});
}

void Scroller::Release() {
    if (!std::exchange(isDragged_, false)) return;
    if (Inside(place_) != place_) return MoveToGoal(Inside(place_), MoveSeconds, Ease::Soft);
    const double held = component_->Stage()->RealSeconds() - measured_;
    const float speed = Length(speed_);
    if (held > HoldSeconds || speed < LeastSpeed) return;
    // The motion begins as fast as the finger was: CubicOut starts three times as steep as it is on the
    // whole. At an end of the content, it comes to rest sooner.
    const float seconds = std::min(0.5f + speed / 5000, 1.4f);
    const Vector2 way = speed_ * (seconds / 3), goal = Inside(place_ + way);
    const float share = Length(goal - place_) / Length(way);
    MoveToGoal(goal, seconds * std::max(share, 0.1f), Ease::CubicOut);
}

}  // namespace Kui
