/*
 * Turns paths into nodes, nodes into screen pixels, and pixels into input that the root hears. A
 * path goes through Find and then Reach, which raises if WhatIsInTheWay gives a reason and
 * otherwise returns the node's middle. Player moves time only through Wait, which the input
 * methods call between their events. It keeps nothing but the root, so a press begun with Touch
 * has to be ended by the caller.
 */
#include "framework/uikit/player/Player.h"

#include <algorithm>
#include <cmath>

#include "framework/uikit/lists/Scroller.h"
#include "framework/uikit/nodes/Button.h"

namespace Kui {

namespace {

constexpr double Frame = 1.0 / 60;
constexpr std::int64_t Finger = 1;

// Returns the topmost node with this path. With `shows`, only nodes on the screen count.
Ref<Node> FindBelow(const Component& component, std::string_view path, bool shows) {
    const auto isGood = [&](const Ref<Node>& node) { return node && (!shows || node->IsOnScreen()); };
    if (Ref<Node> found = component.TryChild(path); isGood(found)) return found;
    // The whole path is tried here before any child is searched, so a match further out wins over
    // a deeper one. Later children come first.
    for (int i = component.ChildCount() - 1; i >= 0; --i)
        if (const auto child = component.ChildAt(i).As<Component>())
            if (Ref<Node> found = FindBelow(*child, path, shows)) return found;
    return nullptr;
}

void AddTappable(Root& root, const Component& component, std::vector<std::string>& names) {
    const auto add = [&](const Node& node, const std::string& name) {
        if (!name.empty() && std::ranges::count(names, name) == 0 && root.CanTouch(node))
            names.push_back(name);
    };
    for (const Ref<Node>& child : component.Children()) {
        // A hidden node ends the walk here, so nothing inside it is listed.
        if (!child->Shows()) continue;
        if (child.As<Button>() || child->IsHeard(Events::Click)) add(*child, child->Name());
        const auto inner = child.As<Component>();
        if (!inner) continue;
        // The list hears taps for its rows, so its first row stands for it: a list "goods" gives
        // "goods/0".
        if (inner->IsHeard(Events::RowClick) && inner->ChildCount() > 0)
            add(*inner->ChildAt(0), inner->Name() + "/0");
        AddTappable(root, *inner, names);
    }
}

[[noreturn]] void Fail(const std::string& reason) {
    throw Varnis::InvalidOperationException(reason);
}

}  // namespace

Ref<Node> Player::Find(std::string_view path) const {
    // Nodes that show come first, so a hidden one cannot take the place of a visible one with the
    // same path. The second search accepts hidden nodes, so that Reach can tell what is in the
    // way.
    Ref<Node> found = FindBelow(*root_, path, true);
    if (!found) found = FindBelow(*root_, path, false);
    if (!found) Fail("There is no \"" + std::string(path) + "\" on the screen.");
    return found;
}

Vector2 Player::MiddleOf(const Node& node) const {
    return node.ToScreen(node.Size() * 0.5f);
}

std::string Player::WhatIsInTheWay(const Ref<Node>& node) const {
    if (!node->Stage()) return "it is on no stage";
    for (Ref<Node> outer = node; outer; outer = outer->Parent()) {
        const std::string which = outer == node ? "it" : "\"" + outer->Path() + "\"";
        if (!outer->Shows()) return which + " is hidden";
        if (!outer->IsTouchable()) return which + " is not touchable";
    }
    const Vector2 pixel = MiddleOf(*node), size = root_->Size() * root_->ContentScale();
    // Tests the node's middle against the area of each scrolling parent. Naming Node calls its own
    // Hit, even where a derived class overrides it.
    for (Ref<Component> outer = node->Parent(); outer; outer = outer->Parent())
        if (outer->Scrolling() && !outer->Node::Hit(outer->FromScreen(pixel)))
            return "\"" + outer->Path() + "\" has to be scrolled first";
    // Written as a negation so that a pixel that is not a number counts as off the screen, too.
    if (!(pixel.X >= 0 && pixel.Y >= 0 && pixel.X < size.X && pixel.Y < size.Y))
        return "it is off the screen";
    if (root_->CanTouch(*node)) return {};
    const Ref<Node> hit = root_->NodeAt(pixel);
    return hit ? "it is covered by \"" + hit->Path() + "\"" : "fingers go through it";
}

std::vector<std::string> Player::WhatCanBeTapped() const {
    std::vector<std::string> names;
    AddTappable(*root_, *root_, names);
    return names;
}

Vector2 Player::Reach(const Ref<Node>& node) const {
    if (const std::string reason = WhatIsInTheWay(node); !reason.empty())
        Fail("\"" + node->Path() + "\" cannot be touched: " + reason + ".");
    return MiddleOf(*node);
}

void Player::Touch(::Window::FingerPhase phase, const Vector2& pixel) {
    // Windows count pixels from the bottom.
    const float height = root_->Size().Y * root_->ContentScale();
    // With a height of 1080, a pixel 100 from the top is sent as 980.
    root_->Hear(::Window::FingerChange{Finger, phase, {pixel.X, height - pixel.Y}});
}

void Player::Tap(const Ref<Node>& node) {
    Pause();  // since the node may move meanwhile
    TapAt(Reach(node));
}

void Player::Pause() {
    while (root_->Touches().IsAfterPress()) Wait(Frame);
}

void Player::TapAt(const Vector2& pixel) {
    Pause();
    Touch(::Window::FingerPhase::Began, pixel);
    Wait(Frame);
    Touch(::Window::FingerPhase::Ended, pixel);
    Wait(Frame);
}

void Player::Strike(::Window::Key key) {
    Pause();
    // No frame passes after the key is let go; a caller that needs one has to call Wait.
    for (const bool isDown : {true, false}) root_->Hear(::Window::KeyChange{.key = key, .isDown = isDown});
}

void Player::Drag(std::string_view path, const Vector2& way, double seconds) {
    const Vector2 from = Reach(Find(path));
    // The way is in units: at a content scale of 2, {0, -400} moves the finger 800 pixels up. Only
    // the start has to be reachable.
    DragAt(from, from + way * root_->ContentScale(), seconds);
}

void Player::DragAt(const Vector2& from, const Vector2& to, double seconds) {
    Touch(::Window::FingerPhase::Began, from);
    // 0.2 seconds give 12 moves, each a twelfth of the way. Even 0 seconds give one, which goes
    // straight to the end.
    const int frames = std::max(static_cast<int>(std::lround(seconds / Frame)), 1);
    for (int frame = 1; frame <= frames; ++frame) {
        Wait(Frame);
        Touch(::Window::FingerPhase::Moved,
              from + (to - from) * (static_cast<float>(frame) / static_cast<float>(frames)));
    }
    Wait(0.1);
    Touch(::Window::FingerPhase::Ended, to);
    Wait(Frame);
}

void Player::Turn(std::string_view path, float notches) {
    const Vector2 pixel = Reach(Find(path));
    // The pointer has to come first, since the wheel event carries no position.
    root_->Hear(::Window::PointerMove{{pixel.X, root_->Size().Y * root_->ContentScale() - pixel.Y}, {}});
    root_->Hear(::Window::WheelTurn{{0, notches}});
    Wait(Frame);
}

void Player::Type(const std::string& text) {
    if (const Ref<Node> focus = root_->Focus(); !focus || !focus->IsOnScreen())
        Fail("Nothing that shows has the focus, so nobody takes \"" + text + "\".");
    root_->Hear(::Window::TextTyped{text});
    Wait(Frame);
}

void Player::Wait(double seconds) {
    // Rounds to whole frames: 0.1 seconds are 6, and 0.02 are 1. Even 0 steps once.
    const int frames = std::max(static_cast<int>(std::lround(seconds / Frame)), 1);
    for (int frame = 0; frame < frames; ++frame) root_->Step(Frame, Frame);
}

}  // namespace Kui
