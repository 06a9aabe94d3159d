#pragma once

#include "platform/lockstep/numbers/Bool32.h"

namespace Lockstep {

// How a node of a behaviour tree ended, or that it goes on in the next tick.
enum class TreeStatus : std::int32_t { Success = 1, Failure = 2, Running = 3 };

// Where an entity is in its tree: all that lasts from tick to tick.
struct TreeProgress {
    // The path from the top to the running leaf. Each level is a digit: the index of the node among its
    // siblings, to the base of their count. 64 bits do for 16 levels of 16 nodes.
    std::uint64_t Way;
    Bool32 IsRunning;
    Bool32 IsInitialized;
};

// Runs a behaviour tree. A node is a leaf, or it runs its Children in their order: a sequence until one
// fails, a selector until one succeeds. A game says what its nodes do, in `TGame`:
//
//     bool Passes(node)         its decorators, in every tick. False ends whatever runs there, as a failure.
//     void Serve(node)          its services, in every tick in which it runs
//     void Init(leaf)           once for each entity, before anything else
//     void Enter(leaf)          before the first update, each time that the tree comes there
//     TreeStatus Update(leaf)   once a tick
template <class TNode, class TGame>
class TreeRunner {
public:
    TreeRunner(const TNode& root, TGame& game) : root_(root), game_(game) {}

    // Runs the tree for one tick: goes on with the leaf that was running, or begins at the top.
    TreeStatus Update(TreeProgress& progress) const {
        if (!progress.IsInitialized) Init(root_);
        progress.IsInitialized = true;
        std::uint64_t way = progress.Way;
        const TreeStatus status = Run(root_, progress.IsRunning, way);
        progress.IsRunning = status == TreeStatus::Running;
        progress.Way = progress.IsRunning ? way : 0;
        return status;
    }

private:
    void Init(const TNode& node) const {
        if (node.Children.empty()) game_.Init(node);
        for (const TNode& child : node.Children) Init(child);
    }

    TreeStatus Run(const TNode& node, bool goesOn, std::uint64_t& way) const {
        if (!game_.Passes(node)) return TreeStatus::Failure;
        game_.Serve(node);
        if (node.Children.empty()) {
            if (!goesOn) game_.Enter(node);
            way = 0;
            return game_.Update(node);
        }
        const std::uint64_t count = node.Children.size();
        std::uint64_t wayBelow = way / count;
        for (std::uint64_t i = goesOn ? way % count : 0; i < count; ++i, goesOn = false) {
            const TreeStatus status = Run(node.Children[i], goesOn, wayBelow);
            way = wayBelow * count + i;
            if (status == TreeStatus::Running || (status == TreeStatus::Success) == node.IsSelector)
                return status;
        }
        return node.IsSelector ? TreeStatus::Failure : TreeStatus::Success;
    }

    const TNode& root_;
    TGame& game_;
};

}  // namespace Lockstep
