#pragma once

#include <optional>
#include <vector>

#include "framework/uikit/nodes/Node.h"

namespace Kui {

// The fingers on the screen, and the nodes that hear them. The node on which a finger comes down and all its
// parents hear its moves and its end, wherever it goes. A finger that ends where it came down clicks. If the
// node is hidden or leaves the stage, its fingers end at once, without a click.
//
// A press counts for what one saw: it does all but click if it comes less than 0.3 s after another one whose
// button has gone since. So the second half of a double click does nothing in a window that the first half
// has opened.
class Touches {
public:
    explicit Touches(Root& root) : root_(root) {}

    void Begin(const Touch& touch);
    void Move(const Touch& touch);
    void End(const Touch& touch);
    void Cancel(std::int64_t finger);
    void CancelAll();

    // The finger will not click any more, since something else uses it, such as a list that scrolls.
    void PreventClick(std::int64_t finger);
    // Whether the finger can still click.
    bool Clicks(std::int64_t finger) const;
    // The node on which the finger came down. Null if the finger touches none.
    Ref<Node> TargetOf(std::int64_t finger) const;
    // The node on which the first finger, or the mouse, came down. Null if none is down.
    Ref<Node> Target() const { return down_.empty() ? nullptr : down_.front().Nodes.front(); }

    void EndOn(const Node& node);
    void EndHidden();

    // Call this in each frame, since a button may be gone for a short time only.
    void WatchButtons();
    // Whether the next press clicks only if the buttons of former ones stay.
    bool IsAfterPress() const noexcept { return !presses_.empty(); }
    // Call this for a key that finds no button: who hammers on it has to pause, too.
    void HearMiss() { HearPress(nullptr, {}); }
    // Call this when a list has lost rows, since others have moved to where one presses, or for a single row
    // that shows something else.
    void HearRowsMove(const Component& list);

private:
    struct Down {
        Kui::Touch Touch;
        // From the touched node to its outermost parent below the root. The root holds this object.
        std::vector<Ref<Node>> Nodes;
        bool Clicks = true;
        // It came too soon to click. Unlike a finger that something else uses, it can still scroll.
        bool IsHasty = false;
    };

    struct Press {
        double At = 0;  // in the root's time
        std::weak_ptr<Node> Button;
        Vector2 Place;         // in pixels
        bool HasGone = false;  // the button has, or the press has done nothing
    };

    std::vector<Down>::iterator Find(std::int64_t finger);
    void Tell(const Down& down, TouchPhase phase, std::string_view event);
    void Click(const Down& down);
    // Returns whether the press is hasty. `button` may be null.
    bool HearPress(Node* button, const Vector2& place);
    bool IsThere(const Press& press) const;
    template <class Condition>
    void CancelIf(Condition condition);

    Root& root_;
    std::vector<Down> down_;
    std::vector<Press> presses_;  // that still matter
};

}  // namespace Kui
