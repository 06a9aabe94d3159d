#pragma once

#include <cstring>
#include <stdexcept>

#include "platform/lockstep/memory/FrameHeap.h"

namespace Lockstep {

// A list that lies in a frame, found by FrameHeap::Resolve and good until it is freed. Elements move when the
// list grows. An index outside it raises std::out_of_range and changes nothing.
template <class T>
class FrameList {
public:
    explicit operator bool() const noexcept { return list_ != nullptr; }

    int Count() const noexcept { return static_cast<int>(list_->Count); }
    T& operator[](int index) const {
        Check(index, Count());
        return begin()[index];
    }
    T* begin() const noexcept { return heap_->template At<T>(list_->Data); }
    T* end() const noexcept { return begin() + list_->Count; }
    // -1 when there is no such element.
    int IndexOf(const T& value) const noexcept {
        for (int i = 0; i < Count(); ++i)
            if (std::memcmp(begin() + i, &value, sizeof(T)) == 0) return i;
        return -1;
    }

    // Makes room for `capacity` elements in all.
    void Reserve(int capacity) const {
        if (capacity > static_cast<int>(list_->Capacity)) heap_->Reserve(*list_, capacity);
    }
    void Add(std::remove_const_t<T> value) const { Insert(Count(), value); }
    void Insert(int index, std::remove_const_t<T> value) const {
        Check(index, Count() + 1);
        if (list_->Count == list_->Capacity) heap_->Reserve(*list_, list_->Count + 1);
        T* const place = begin() + index;
        std::memmove(place + 1, place, (Count() - index) * sizeof(T));
        std::memcpy(place, &value, sizeof(T));
        ++list_->Count;
    }
    // The elements behind the removed one move up.
    void RemoveAt(int index) const {
        Check(index, Count());
        T* const place = begin() + index;
        std::memmove(place, place + 1, (Count() - index - 1) * sizeof(T));
        Cut(list_->Count - 1);
    }
    // The last element takes the place of the removed one.
    void RemoveBySwap(int index) const {
        Check(index, Count());
        std::memmove(begin() + index, end() - 1, sizeof(T));
        Cut(list_->Count - 1);
    }
    void Clear() const noexcept { Cut(0); }
    // Replaces all elements. Allocates only when the capacity is too small.
    void CopyFrom(FrameList<const T> other) const {
        const std::uint32_t count = other.list_->Count;
        if (count > list_->Capacity) heap_->Reserve(*list_, count);
        std::memmove(begin(), other.begin(), count * sizeof(T));
        if (count < list_->Count) Cut(count);
        list_->Count = count;
    }

    operator FrameList<const T>() const noexcept requires(!std::is_const_v<T>) {
        return FrameList<const T>(heap_, list_);
    }

private:
    friend class FrameHeap;
    template <class>
    friend class FrameList;
    using Heap = std::conditional_t<std::is_const_v<T>, const FrameHeap, FrameHeap>;

    FrameList(Heap* heap, FrameHeap::Collection* list) noexcept : heap_(heap), list_(list) {}

    static void Check(int index, int end) {
        if (index < 0 || index >= end) throw std::out_of_range("index");
    }
    // What is cut off becomes zeros, so that equal lists are equal in every byte.
    void Cut(std::uint32_t count) const noexcept {
        std::memset(static_cast<void*>(begin() + count), 0, (list_->Count - count) * sizeof(T));
        list_->Count = count;
    }

    Heap* heap_;
    FrameHeap::Collection* list_;
};

template <FrameRecord T>
FrameList<T> FrameHeap::TryResolve(ListHandle<T> list) noexcept {
    return {this, Find(list.Value, 0, sizeof(T))};
}
template <FrameRecord T>
FrameList<const T> FrameHeap::TryResolve(ListHandle<T> list) const noexcept {
    return {this, Find(list.Value, 0, sizeof(T))};
}

}  // namespace Lockstep
