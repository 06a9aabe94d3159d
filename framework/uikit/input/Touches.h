#pragma once

#include <optional>
#include <vector>

#include "framework/uikit/nodes/Node.h"

namespace Kui {

// The fingers on the glass, and the nodes that hear them. Whoever hears one come down hears its moves and its
// end, wherever it goes: the node below it and all parents of that. One that ends where it came down clicks.
// When the node is hidden or leaves the stage, its fingers end at once, without a click.
class Touches {
public:
    explicit Touches(Node& root) : root_(root) {}

    void Begin(const Touch& touch);
    void Move(const Touch& touch);
    void End(const Touch& touch);
    void Cancel(std::int64_t finger);
    void CancelAll();

    // It will not click any more: somebody else has taken it, such as a list that scrolls.
    void PreventClick(std::int64_t finger);
    // Nobody has taken it yet.
    bool Clicks(std::int64_t finger) const;
    // The node on which it came down; null when it touches none.
    Ref<Node> TargetOf(std::int64_t finger) const;
    // The node below the finger that came first, or the mouse.
    Ref<Node> Target() const { return down_.empty() ? nullptr : down_.front().Nodes.front(); }

    void EndOn(const Node& node);
    void EndHidden();

private:
    struct Down {
        Kui::Touch Touch;
        // From the one that was touched to its outermost parent below the root, which holds this.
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
