/*
 * Keeps records in a binary heap ordered by a copy of their F, so a changed F has no effect until
 * ReSort reads it. Push, Pop and ReSort pass an entry to Rise or Sink, which shift others into the
 * gap and update their places. ReSort needs those places to find an entry without searching.
 */
#include "framework/spatial/astar/OpenHeap.h"

#include <limits>

#include "framework/core/base/Throw.h"

namespace Varnis::Astar {

// A NaN fails this comparison and becomes infinity too; left as it is, it would break the heap
// order.
OpenHeap::Entry::Entry(ITempMapNode& node, std::uint32_t turn)
    : f(node.F < std::numeric_limits<float>::max() ? node.F : std::numeric_limits<float>::infinity()),
      turn(turn),
      node(&node) {}

void OpenHeap::Push(ITempMapNode& node) {
    if (node.list_ != nullptr) Throw<Exception>("Node is already in a List !");
    const Entry entry(node, isFair_ ? nextTurn_++ : 0);
    entries_.push_back(entry);
    node.list_ = this;
    Rise(entries_.size() - 1, entry);
}

ITempMapNode* OpenHeap::Pop() {
    if (entries_.empty() || entries_.front().f == std::numeric_limits<float>::infinity()) return nullptr;
    ITempMapNode& first = *entries_.front().node;
    if (!Contains(first)) Throw<Exception>("Node is not contains in this list !");
    const Entry last = entries_.back();
    entries_.pop_back();
    if (!entries_.empty()) Sink(0, last);
    first.list_ = nullptr;
    return &first;
}

void OpenHeap::ReSort(ITempMapNode& changed) {
    if (!Contains(changed)) Throw<Exception>("Node is not contains in this list !");
    const std::size_t place = changed.place_;
    const Entry old = entries_[place];
    const Entry entry(changed, old.turn);
    entry < old ? Rise(place, entry) : Sink(place, entry);
}

void OpenHeap::Clear() {
    // Reads every record, so they must still exist. One that was disposed meanwhile may be in
    // another list, whose mark must stay.
    for (const Entry& entry : entries_)
        if (Contains(*entry.node)) entry.node->list_ = nullptr;
    entries_.clear();
    nextTurn_ = 0;
}

void OpenHeap::Rise(std::size_t place, const Entry& entry) noexcept {
    while (place > 0) {
        const std::size_t above = (place - 1) / 2;
        if (!(entry < entries_[above])) break;
        Put(place, entries_[above]);
        place = above;
    }
    Put(place, entry);
}

void OpenHeap::Sink(std::size_t place, const Entry& entry) noexcept {
    const std::size_t count = entries_.size();
    for (std::size_t below = 2 * place + 1; below < count; below = 2 * place + 1) {
        // The smaller child moves up, or it would end below its larger sibling. With 5 entries,
        // place 1 compares 3 and 4.
        if (below + 1 < count && entries_[below + 1] < entries_[below]) ++below;
        if (!(entries_[below] < entry)) break;
        Put(place, entries_[below]);
        place = below;
    }
    Put(place, entry);
}

}  // namespace Varnis::Astar
