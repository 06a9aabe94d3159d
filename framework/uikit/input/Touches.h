#pragma once

#include <optional>
#include <vector>

#include "framework/uikit/nodes/Node.h"

namespace Kui {

// The fingers on the screen, and the nodes that hear them. The node on which a finger comes down and all its
// parents hear its moves and its end, wherever it goes. A finger that ends where it came down clicks. If the
// node is hidden or leaves the stage, its fingers end at once, without a click.
class Touches {
public:
    explicit Touches(Node& root) : root_(root) {}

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

private:
    struct Down {
        Kui::Touch Touch;
        // From the touched node to its outermost parent below the root. The root holds this object.
        std::vector<Ref<Node>> Nodes;
        bool Clicks = true;
    };

    std::vector<Down>::iterator Find(std::int64_t finger);
    void Tell(const Down& down, TouchPhase phase, std::string_view event);
    void Click(const Down& down);
    template <class Condition>
    void CancelIf(Condition condition);

    Node& root_;
    std::vector<Down> down_;
};

}  // namespace Kui
