#include "framework/uikit/input/Touches.h"

#include <algorithm>
#include <utility>

#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Root.h"

namespace Kui {

namespace {

// Whether the node acts as soon as a finger comes down, as what steers a runner does.
bool ActsAtOnce(const Node& node) {
    return node.IsHeard(Events::TouchBegin);
}

// The innermost node around this one that one can press, and not the picture in it. Null if there is none.
Node* ButtonAround(Node* node) {
    while (node && !dynamic_cast<Button*>(node) && !node->IsHeard(Events::Click) && !ActsAtOnce(*node))
        node = node->Parent().Get();
    const bool isRoot = node && node == node->Stage();
    return isRoot ? nullptr : node;
}

}  // namespace

std::vector<Touches::Down>::iterator Touches::Find(std::int64_t finger) {
    return std::ranges::find(down_, finger, [](const Down& down) { return down.Touch.Finger; });
}

Ref<Node> Touches::TargetOf(std::int64_t finger) const {
    const auto found = std::ranges::find(down_, finger, [](const Down& down) { return down.Touch.Finger; });
    return found != down_.end() ? found->Nodes.front() : nullptr;
}

void Touches::Begin(const Touch& touch) {
    Cancel(touch.Finger);
    Node* const hit = root_.Hit(root_.FromScreen(touch.Place));
    const bool isHasty = HearPress(ButtonAround(hit), touch.Place);
    if (!hit) return;
    Down down{.Touch = touch, .Nodes = {hit->shared_from_this()}, .IsHasty = isHasty};
    for (Ref<Node> parent = hit->Parent(); parent && parent.Get() != &root_; parent = parent->Parent())
        down.Nodes.push_back(parent);
    down_.push_back(down);
    Tell(down, TouchPhase::Began, Events::TouchBegin);
}

void Touches::Move(const Touch& touch) {
    const auto found = Find(touch.Finger);
    if (found == down_.end()) return;
    found->Touch = touch;
    Tell(Down(*found), TouchPhase::Moved, Events::TouchMove);
}

void Touches::End(const Touch& touch) {
    const auto found = Find(touch.Finger);
    if (found == down_.end()) return;
    found->Touch = touch;
    const Down down = std::move(*found);
    down_.erase(found);
    Tell(down, TouchPhase::Ended, Events::TouchEnd);
    if (down.Clicks && !down.IsHasty) Click(down);
}

// Clicks the innermost node on which the finger came down and went up again.
void Touches::Click(const Down& down) {
    Node* const hit = root_.Hit(root_.FromScreen(down.Touch.Place));
    for (Ref<Node> node = hit ? hit->shared_from_this() : nullptr; node; node = node->Parent()) {
        const auto found = std::ranges::find(down.Nodes, node);
        if (found == down.Nodes.end()) continue;
        for (auto heard = found; heard != down.Nodes.end(); ++heard) (*heard)->HearClick();
        node->TellParentsOfClick();
        return node->Raise(Events::Click, {}, down.Touch);
    }
}

void Touches::Tell(const Down& down, TouchPhase phase, std::string_view event) {
    for (const Ref<Node>& node : down.Nodes) node->HearTouch(phase, down.Touch);
    std::vector<Ref<Node>> all = down.Nodes;
    all.push_back(root_.shared_from_this());
    Node::RaiseAlong(all, event, {}, down.Touch);
}

void Touches::PreventClick(std::int64_t finger) {
    if (const auto found = Find(finger); found != down_.end()) found->Clicks = false;
}

bool Touches::Clicks(std::int64_t finger) const {
    const auto found = std::ranges::find(down_, finger, [](const Down& down) { return down.Touch.Finger; });
    return found != down_.end() && found->Clicks;
}

template <class Condition>
void Touches::CancelIf(Condition condition) {
    while (true) {
        const auto found = std::ranges::find_if(down_, condition);
        if (found == down_.end()) return;
        const Down down = std::move(*found);
        down_.erase(found);
        Tell(down, TouchPhase::Ended, Events::TouchEnd);
    }
}

void Touches::Cancel(std::int64_t finger) {
    CancelIf([&](const Down& down) { return down.Touch.Finger == finger; });
}

void Touches::CancelAll() {
    CancelIf([](const Down&) { return true; });
}

void Touches::EndOn(const Node& node) {
    for (Press& press : presses_) press.HasGone |= press.Button.lock().get() == &node;
    CancelIf([&](const Down& down) { return down.Nodes.front().Get() == &node; });
}

void Touches::EndHidden() {
    CancelIf([](const Down& down) { return !down.Nodes.front()->IsOnScreen(); });
}

// ---- Hasty presses

// A press that does nothing counts as one whose button has gone, so that hammering does nothing until one
// pauses.
bool Touches::HearPress(Node* button, const Vector2& place) {
    WatchButtons();
    const bool isHasty = std::ranges::any_of(presses_, &Press::HasGone);
    if (isHasty && !(button && ActsAtOnce(*button)))
        presses_.push_back({.At = root_.RealSeconds(), .HasGone = true});
    else if (button)
        presses_.push_back({.At = root_.RealSeconds(), .Button = button->weak_from_this(), .Place = place});
    return isHasty;
}

void Touches::WatchButtons() {
    constexpr double LongestDoubleClick = 0.3;
    std::erase_if(presses_,
                  [&](const Press& press) { return root_.RealSeconds() - press.At >= LongestDoubleClick; });
    for (Press& press : presses_) press.HasGone = press.HasGone || !IsThere(press);
}

// Whether the button shows where one pressed it, with nothing above it.
bool Touches::IsThere(const Press& press) const {
    const auto button = press.Button.lock();
    if (!button || !button->IsOnScreen()) return false;
    // A button that is switched off lets fingers through, but one still sees it.
    const bool wasTouchable = button->IsTouchable();
    button->SetTouchable(true);
    Node* const hit = root_.Hit(root_.FromScreen(press.Place));
    button->SetTouchable(wasTouchable);
    return ButtonAround(hit) == button.get();
}

void Touches::HearRowsMove(const Component& list) {
    const auto isInList = [&](Ref<Node> node) {
        while (node && node.Get() != &list) node = node->Parent();
        return static_cast<bool>(node);
    };
    for (Down& down : down_) down.IsHasty |= isInList(down.Nodes.front());
    for (Press& press : presses_) press.HasGone |= isInList(press.Button.lock());
}

}  // namespace Kui
