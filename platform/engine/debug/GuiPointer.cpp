/*
 * Sorts input into events that belong to the debug windows and events for what lies below, and
 * gathers presses, clicks, drags and wheel turns. Hear gives each event to the Take for its type,
 * and removes it if that returns true. Mouse and fingers share one hold: Begin sets it, Move may
 * turn it into a drag, and End makes a click of it otherwise. Windows then ask TakeClick and
 * TakeMove, before Clear drops the rest.
 */
#include "platform/engine/debug/GuiPointer.h"

#include <algorithm>
#include <utility>
#include <variant>

namespace Engine {

using Window::FingerPhase;
using Window::Key;

namespace {

// Presses count as quick within this many seconds, and as at the same place within this many pixels, since a
// thumb does not hit it exactly.
constexpr double QuickSeconds = 0.4;
constexpr float SamePlace = 60;
// A press that moves farther than this many pixels is a drag.
constexpr float StillDistance = 12;
constexpr float PixelsPerNotch = 60;

// Relies on the mouse buttons lying side by side in Key.
bool IsOfMouse(Key key) {
    return key >= Key::MouseLeft && key <= Key::MouseForward;
}

}  // namespace

void GuiPointer::Hear(std::vector<Window::Event>& arrived, std::span<const Rectangle> windows,
                      float screenHeight, double now) {
    windows_ = windows;
    screenHeight_ = screenHeight;
    now_ = now;
    std::erase_if(arrived, [this](const Window::Event& event) {
        return std::visit([this](const auto& change) { return Take(change); }, event);
    });
    // The span only borrows the caller's list, so it must not outlive the call.
    windows_ = {};
}

// Keeps the hold and the last press, so that a drag or a row of quick presses can go on over
// several frames.
void GuiPointer::Clear() {
    presses_.clear();
    clicks_.clear();
    move_ = {};
    wheel_ = 0;
}

// Looks from the last window on, which was drawn over all others.
GuiPointer::Spot GuiPointer::SpotAt(const Vector2& place) const {
    for (std::size_t i = windows_.size(); i-- > 0;)
        if (windows_[i].Contains(place)) return {place, windows_[i]};
    return {place, {}};
}

// ---- The mouse

bool GuiPointer::Take(const Window::KeyChange& change) {
    if (!IsOfMouse(change.key)) return false;
    if (!change.isDown) {
        if (change.key == Key::MouseLeft) End({});
        // A release belongs to whoever got the press, wherever the mouse is now.
        if (std::erase(buttons_, change.key) > 0) return true;
        // After a loss of focus the count is already 0, and a late release must not take it below.
        buttonsOfOthers_ = std::max(buttonsOfOthers_ - 1, 0);
        return false;
    }
    if (change.key == Key::MouseLeft) AddPress(mouse_);
    if (!IsOnWindow(mouse_)) {
        ++buttonsOfOthers_;
        return false;
    }
    buttons_.push_back(change.key);
    if (change.key == Key::MouseLeft) Begin({}, mouse_);
    return true;
}

bool GuiPointer::Take(const Window::PointerMove& move) {
    mouse_ = FromTop(move.position);
    Move({}, mouse_);
    // A drag that began outside of windows goes on where a window lies.
    return !buttons_.empty() || (buttonsOfOthers_ == 0 && IsOnWindow(mouse_));
}

bool GuiPointer::Take(const Window::WheelTurn& turn) {
    if (!IsOnWindow(mouse_)) return false;
    wheelPlace_ = SpotAt(mouse_);
    wheel_ += turn.notches.Y * PixelsPerNotch;
    return true;
}

// ---- Fingers

bool GuiPointer::Take(const Window::FingerChange& change) {
    const Vector2 place = FromTop(change.position);
    if (change.phase == FingerPhase::Began) {
        AddPress(place);
        if (!IsOnWindow(place)) return false;
        fingers_.push_back(change.finger);
        Begin(change.finger, place);
        return true;
    }
    // Comes before End, so that a finger lifted far from its begin counts as a drag, not as a
    // click.
    Move(change.finger, place);
    // Without a hold, End makes no click.
    if (change.phase == FingerPhase::Cancelled && hold_ && hold_->Finger == change.finger) hold_.reset();
    if (change.phase != FingerPhase::Ended && change.phase != FingerPhase::Cancelled)
        return std::ranges::find(fingers_, change.finger) != fingers_.end();
    End(change.finger);
    return std::erase(fingers_, change.finger) > 0;
}

// Without the focus, releases do not arrive.
bool GuiPointer::Take(const Window::FocusChange& change) {
    if (change.hasFocus) return false;
    hold_.reset();
    buttons_.clear();
    fingers_.clear();
    buttonsOfOthers_ = 0;
    return false;
}

// ---- Both

void GuiPointer::AddPress(const Vector2& place) {
    // Compares with the press just before, not the first: presses at 0, 0.3 and 0.6 seconds in one
    // place count 1, 2 and 3.
    const bool isAgain = lastPress_ && now_ - lastPressTime_ <= QuickSeconds &&
                         Vector2::Distance(lastPress_->Place, place) <= SamePlace;
    lastPress_ = {place, isAgain ? lastPress_->Count + 1 : 1};
    lastPressTime_ = now_;
    presses_.push_back(*lastPress_);
}

void GuiPointer::Begin(std::optional<std::int64_t> finger, const Vector2& place) {
    // While one finger or button holds, another that comes makes neither click nor drag.
    if (!hold_) hold_ = {.Finger = finger, .Begin = SpotAt(place), .Place = place};
}

void GuiPointer::Move(std::optional<std::int64_t> finger, const Vector2& place) {
    if (!hold_ || hold_->Finger != finger) return;
    hold_->IsDrag = hold_->IsDrag || Vector2::Distance(hold_->Begin.Place, place) > StillDistance;
    if (!hold_->IsDrag) return;
    moveBegin_ = hold_->Begin;
    // Until the drag starts, hold_->Place is the place of the press, so no way is lost: at 8
    // pixels nothing is added, at 15 all 15.
    move_ = move_ + (place - hold_->Place);
    hold_->Place = place;
}

void GuiPointer::End(std::optional<std::int64_t> finger) {
    if (!hold_ || hold_->Finger != finger) return;
    if (!hold_->IsDrag) clicks_.push_back(hold_->Begin);
    hold_.reset();
}

// ---- For the windows

bool GuiPointer::TakeClick(const Rectangle& window, const Rectangle& area) {
    const auto click =
        std::ranges::find_if(clicks_, [&](const Spot& spot) { return spot.IsIn(window, area); });
    if (click == clicks_.end()) return false;
    clicks_.erase(click);
    return true;
}

GuiPointer::Vector2 GuiPointer::TakeMove(const Rectangle& window, const Rectangle& area) {
    Vector2 move;
    // The area where the drag began gets the way, even if the pointer has left it. The exchange
    // keeps a second caller from getting it too.
    if (moveBegin_.IsIn(window, area)) move = std::exchange(move_, {});
    if (wheelPlace_.IsIn(window, area)) move.Y += std::exchange(wheel_, 0.0f);
    return move;
}

}  // namespace Engine
