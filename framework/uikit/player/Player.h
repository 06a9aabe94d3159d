#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/uikit/nodes/Root.h"

namespace Kui {

// Plays as somebody with a finger would, for tests: what it does goes the way of all fingers, through
// Root::Hear. It cannot tap what is hidden, covered, off the screen or not touchable. Then it raises
// InvalidOperationException, which tells what is in the way.
//
//     player.Tap("LoginWnd/btn_login");
//     player.Drag("ShopWnd/goods", {0, -400});
//     player.Type("栗子糖");
//
// A path begins at any node that shows; the topmost one counts. A number in it is an index.
class Player {
public:
    explicit Player(Ref<Root> root) : root_(std::move(root)) {}

    // In its middle.
    void Tap(std::string_view path) { Tap(Find(path)); }
    void Tap(const Ref<Node>& node);
    // Pixels of the screen, from its top left.
    void TapAt(const Vector2& pixel);

    // From the middle of a node, so many units, in several frames. The finger stays a moment before it
    // leaves.
    void Drag(std::string_view path, const Vector2& way, double seconds = 0.2);
    void DragAt(const Vector2& from, const Vector2& to, double seconds = 0.2);

    // The wheel, with the mouse above the middle of a node: so many notches away from the player.
    void Turn(std::string_view path, float notches);

    // Into whatever has the focus, as a keyboard or an input method gives it.
    void Type(const std::string& text);

    // InvalidOperationException when there is none.
    Ref<Node> Find(std::string_view path) const;
    // Empty when a finger can tap it.
    std::string WhatIsInTheWay(const Ref<Node>& node) const;
    // All buttons, and whatever else hears clicks, that a tap reaches; as paths for it. Of a list only the
    // first row.
    std::vector<std::string> WhatCanBeTapped() const;

    // Lets time pass, in frames of 1/60 s.
    void Wait(double seconds);

private:
    void Touch(::Window::FingerPhase phase, const Vector2& pixel);
    Vector2 MiddleOf(const Node& node) const;
    Vector2 Reach(const Ref<Node>& node) const;

    const Ref<Root> root_;
};

}  // namespace Kui
