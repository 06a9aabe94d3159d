#pragma once

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"

namespace Kavra::Client {

// Gives the smallest item first; equal ones in any order.
template <class T>
class PriorityQueue {
public:
    int Count() const noexcept { return static_cast<int>(heap_.size()); }

    void Enqueue(T item) {
        heap_.push_back(std::move(item));
        std::ranges::push_heap(heap_, LastFirst);
    }

    // Both raise InvalidOperationException for an empty queue.
    T Dequeue() {
        Peek();
        std::ranges::pop_heap(heap_, LastFirst);
        T item = std::move(heap_.back());
        heap_.pop_back();
        return item;
    }
    const T& Peek() const {
        if (heap_.empty()) throw Varnis::InvalidOperationException("Queue is empty");
        return heap_.front();
    }

private:
    // The heaps of the standard library have their largest item in front, so the comparison is reversed.
    static constexpr auto LastFirst = [](const T& a, const T& b) { return b < a; };

    std::vector<T> heap_;
};

}  // namespace Kavra::Client
