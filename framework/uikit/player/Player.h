#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/uikit/nodes/Root.h"

namespace Kui {

// Plays as a person with a finger would, for tests: everything goes through Root::Hear, as real fingers do. A
// node that is hidden, covered, off the screen or not touchable cannot be tapped. This raises
// InvalidOperationException, which tells what is in the way.
//
//     player.Tap("LoginWnd/btn_login");
//     player.Drag("ShopWnd/goods", {0, -400});
//     player.Type("栗子糖");
//
// A path may begin at any node. The topmost one that shows counts. A number in the path is an index.
class Player {
public:
    explicit Player(Ref<Root> root) : root_(std::move(root)) {}

    // Taps the middle of the node.
    void Tap(std::string_view path) { Tap(Find(path)); }
    void Tap(const Ref<Node>& node);
    // In pixels of the screen, from its top left.
    void TapAt(const Vector2& pixel);
    // Strikes a key, such as Escape.
    void Strike(::Window::Key key);
    // Waits until a press counts, whatever the last one has opened. Each tap and each key does so first.
    void Pause();

    // Drags from the middle of a node by `way`, in units, over several frames. The finger rests for a moment
    // before it is lifted.
    void Drag(std::string_view path, const Vector2& way, double seconds = 0.2);
    void DragAt(const Vector2& from, const Vector2& to, double seconds = 0.2);
    // A finger comes, moves or goes, with no time passing. For tests in which something happens meanwhile.
    void Touch(::Window::FingerPhase phase, const Vector2& pixel);

    // Turns the wheel with the mouse above the middle of a node. Positive `notches` turn it away from the
    // player.
    void Turn(std::string_view path, float notches);

    // Types into the node that has the focus, as a keyboard or an input method does.
    void Type(const std::string& text);

    // Raises InvalidOperationException if there is no such node.
    Ref<Node> Find(std::string_view path) const;
    // Empty if a finger can tap the node.
    std::string WhatIsInTheWay(const Ref<Node>& node) const;
    // The names of all buttons and other nodes that hear clicks, if a tap reaches them, and the first row of
    // each list that hears taps on its rows. Nodes with the same name count once.
    std::vector<std::string> WhatCanBeTapped() const;

    // Lets time pass, in frames of 1/60 s.
    void Wait(double seconds);

private:
    Vector2 MiddleOf(const Node& node) const;
    Vector2 Reach(const Ref<Node>& node) const;

    const Ref<Root> root_;
};

}  // namespace Kui
