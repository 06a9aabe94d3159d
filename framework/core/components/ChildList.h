#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "framework/core/base/Ref.h"

namespace Varnis::Components {

// The children of a node in a tree, in their order. `Node` derives from it and says what joining and leaving
// mean; a child knows its Parent().
//
//     class Node : public ChildList<Node> {
//         friend ChildList;
//         // Refuses the child with false, or calls Insert.
//         bool Join(const Ref<Node>& child, int index);
//         // Calls Take.
//         void Leave(const Ref<Node>& child, bool dispose);
//     };
template <class Node, class Child = Node>
class ChildList {
public:
    int NumChildren() const noexcept { return children_ ? static_cast<int>(children_->size()) : 0; }

    // The children at this moment. A snapshot does not change when a child joins or leaves. It may be null
    // when there are none.
    using Snapshot = std::shared_ptr<const std::vector<Ref<Child>>>;
    Snapshot Children() const noexcept { return children_; }

    // Adds the child at the end, or in front of the one at `index`. A child that is here already only changes
    // its place. False, and no change, for null, a negative index or a child that Join refuses.
    bool AddChild(const Ref<Child>& child) { return AddChildAt(child, NumChildren()); }
    bool AddChildAt(const Ref<Child>& child, int index) {
        if (!child || index < 0) return false;
        if (!IsHere(*child)) return Self().Join(child, index);
        SetChildIndex(*child, index);
        return true;
    }

    // Does nothing when `child` is no child of this node, or when `index` is negative.
    void SetChildIndex(const Child& child, int index) {
        const int old = GetChildIndex(child);
        if (old < 0 || index < 0) return;
        const auto begin = Changed().begin();
        const auto last = std::min(index, NumChildren() - 1);
        if (last < old) {
            std::rotate(begin + last, begin + old, begin + old + 1);
        } else {
            std::rotate(begin + old, begin + old + 1, begin + last + 1);
        }
    }
    // -1 when `child` is no child of this node.
    int GetChildIndex(const Child& child) const {
        if (!IsHere(child)) return -1;
        const auto found = std::find_if(children_->begin(), children_->end(),
                                        [&](const Ref<Child>& one) { return one.Get() == &child; });
        // While a child leaves, it still has this parent but is no longer in the list.
        return found == children_->end() ? -1 : static_cast<int>(found - children_->begin());
    }
    Ref<Child> GetChildAt(int index) const {
        if (!HasIndex(index)) throw Exception("Invalid child index");
        return (*children_)[static_cast<std::size_t>(index)];
    }
    void SwapChildren(const Child& child1, const Child& child2) {
        const int index1 = GetChildIndex(child1), index2 = GetChildIndex(child2);
        if (index1 < 0 || index2 < 0) throw Exception("Not a child of this container");
        SwapChildrenAt(index1, index2);
    }
    void SwapChildrenAt(int index1, int index2) {
        if (!HasIndex(index1) || !HasIndex(index2)) throw Exception("Invalid child index");
        const auto begin = Changed().begin();
        std::iter_swap(begin + index1, begin + index2);
    }

    // False when it is no child of this node.
    bool RemoveChild(const Child& child, bool dispose) {
        const int index = GetChildIndex(child);
        if (index < 0) return false;
        RemoveChildAt(index, dispose);
        return true;
    }
    void RemoveChildAt(int index, bool dispose) {
        if (!HasIndex(index)) throw Exception("RemoveChild Error :: mChildren Out of Bounds");
        Self().Leave(GetChildAt(index), dispose);
    }
    // Removes the children from beginIndex to endIndex, both included. An endIndex that does not exist means
    // the last child.
    void RemoveChildren(int beginIndex, int endIndex, bool dispose) {
        if (!HasIndex(endIndex)) endIndex = NumChildren() - 1;
        for (int i = beginIndex; i <= endIndex; ++i) RemoveChildAt(beginIndex, dispose);
    }

protected:
    ChildList() = default;

    // Puts the child into the list, in front of the one at `index` or at the end. Join sets the child's
    // parent before that or right after it.
    void Insert(const Ref<Child>& child, int index) {
        auto& children = Changed();
        children.insert(children.begin() + std::min(index, NumChildren()), child);
    }
    // Takes the child out of the list. Call this while the child still has this parent.
    void Take(const Child& child) {
        const int index = GetChildIndex(child);
        if (index >= 0) Changed().erase(children_->begin() + index);
    }
    void TakeAll() noexcept { children_ = nullptr; }

private:
    Node& Self() noexcept { return static_cast<Node&>(*this); }
    bool HasIndex(int index) const noexcept { return index >= 0 && index < NumChildren(); }
    bool IsHere(const Child& child) const { return child.Parent() == static_cast<const Node*>(this); }

    // The list for changes. If there is a snapshot, that keeps the old list, and this is a copy.
    std::vector<Ref<Child>>& Changed() {
        if (!children_) {
            children_ = std::make_shared<std::vector<Ref<Child>>>();
        } else if (children_.use_count() > 1) {
            children_ = std::make_shared<std::vector<Ref<Child>>>(*children_);
        }
        return *children_;
    }

    std::shared_ptr<std::vector<Ref<Child>>> children_;
};

}  // namespace Varnis::Components
