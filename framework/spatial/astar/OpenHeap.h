#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "framework/spatial/astar/IOpenList.h"

namespace Varnis::Astar {

// The base of both kinds of open lists: a binary heap in which every record knows its position. Records whose
// F is not finite, or the largest float, stand behind all others and are never taken.
class OpenHeap : public IOpenList {
public:
    void Reserve(int count) override { entries_.reserve(static_cast<std::size_t>(count)); }

    // Raises an Exception if the record is in a list already.
    void Push(ITempMapNode& node) override;
    ITempMapNode* Pop() override;
    void ReSort(ITempMapNode& changed) override;
    bool IsEmpty() const override { return entries_.empty(); }
    void Clear() override;

protected:
    // With `isFair`, the first one leaves first among records with the same F. Otherwise their order is that
    // of a plain heap.
    explicit OpenHeap(bool isFair) : isFair_(isFair) {}

private:
    struct Entry {
        Entry(ITempMapNode& node, std::uint32_t turn);
        bool operator<(const Entry& other) const noexcept {
            return f < other.f || (f == other.f && turn < other.turn);
        }

        float f;
        std::uint32_t turn;
        ITempMapNode* node;
    };

    void Put(std::size_t place, const Entry& entry) noexcept {
        entries_[place] = entry;
        entry.node->place_ = static_cast<std::uint32_t>(place);
    }
    // Move `entry` from the free position `place` to the one where it belongs.
    void Rise(std::size_t place, const Entry& entry) noexcept;
    void Sink(std::size_t place, const Entry& entry) noexcept;

    std::vector<Entry> entries_;
    const bool isFair_;
    std::uint32_t nextTurn_ = 0;
};

}  // namespace Varnis::Astar
