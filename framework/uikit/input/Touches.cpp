#include "framework/uikit/input/Touches.h"

#include <algorithm>
#include <utility>

#include "framework/uikit/nodes/Component.h"

namespace Kui {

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
    if (!hit) return;
    Down down{touch, {hit->shared_from_this()}};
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
    if (down.Clicks) Click(down);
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
    CancelIf([&](const Down& down) { return down.Nodes.front().Get() == &node; });
}

void Touches::EndHidden() {
    CancelIf([](const Down& down) { return !down.Nodes.front()->IsOnScreen(); });
}

}  // namespace Kui
