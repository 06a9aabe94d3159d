#pragma once

#include <iterator>
#include <memory>
#include <utility>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/types/Value.h"

namespace Varnis::Astar {

template <class N = void, class W = void>
class IWayPoint;

// A way of any kind.
template <>
class IWayPoint<> {
public:
    virtual ~IWayPoint() = default;
    // Null at the end of the way.
    virtual Ref<IWayPoint<>> NextWayPoint() const = 0;
};

// Goes through the steps of a way, which must outlive it. After the end it begins again.
template <class W>
class WayPointIterator {
public:
    using value_type = W;
    using difference_type = std::ptrdiff_t;

    explicit WayPointIterator(W& root) noexcept : root_(&root) {}

    // Null before the first step and after the last one.
    W* Current() const noexcept { return current_; }
    bool MoveNext() noexcept {
        current_ = current_ == nullptr ? root_ : current_->Next().Get();
        return current_ != nullptr;
    }
    void Reset() noexcept { current_ = nullptr; }

    // For range-for.
    W& operator*() const noexcept { return *current_; }
    WayPointIterator& operator++() noexcept {
        MoveNext();
        return *this;
    }
    bool operator==(std::default_sentinel_t) const noexcept { return current_ == nullptr; }

private:
    W* root_;
    W* current_ = nullptr;
};

// One step of a way; W is the class itself. Each step holds the next one, so holding the first one holds the
// whole way. Made by MakeRef.
template <class N, class W>
class IWayPoint : public virtual IWayPoint<>, public std::enable_shared_from_this<W> {
public:
    explicit IWayPoint(N& node) noexcept : Node(&node) {}
    IWayPoint(const IWayPoint&) = delete;
    IWayPoint& operator=(const IWayPoint&) = delete;
    ~IWayPoint() override {
        // One step at a time: if each step released the next one, a long way would need too much stack.
        for (Ref<W> next = std::move(next_); next.Shared().use_count() == 1;) next = std::move(next->next_);
    }

    // For the owner to use.
    Value Tag;
    // The place in the graph. It must live as long as it is used through this step.
    N* Node;

    // Null at the end of the way.
    const Ref<W>& Next() const noexcept { return next_; }
    // Null for the first step, and if the previous one no longer exists.
    Ref<W> Prev() const noexcept { return prev_.lock(); }
    W& Tail() noexcept {
        W* tail = static_cast<W*>(this);
        while (tail->Next()) tail = tail->Next().Get();
        return *tail;
    }
    Ref<IWayPoint<>> NextWayPoint() const override { return next_; }

    // Replaces all steps after this one by `n` and those after it. Null ends the way here.
    void LinkNext(Ref<W> n) {
        if (n) n->prev_ = this->weak_from_this();
        next_ = std::move(n);
    }
    // Puts `n` and the steps after it between this step and the next one.
    void InsertNext(const Ref<W>& n) {
        W& tail = n->Tail();
        const Ref<W> old = next_;
        LinkNext(n);
        if (old) tail.LinkNext(old);
    }

    // Returns this step and all after it.
    ArrayList<Ref<W>> ToArray() {
        ArrayList<Ref<W>> list;
        for (W& point : *this) list.Add(point.shared_from_this());
        return list;
    }
    WayPointIterator<W> GetEnumerator() noexcept { return WayPointIterator<W>(static_cast<W&>(*this)); }
    WayPointIterator<W> begin() noexcept { return ++GetEnumerator(); }
    std::default_sentinel_t end() const noexcept { return {}; }

    // Whether `w` stands at the same position as this step.
    virtual bool PosEquals(const W& w) const = 0;
    // Leaves out steps that are not needed, for kinds of ways that have some.
    virtual void Optimize() {}
    // Forgets the node and all steps after this one.
    virtual void Dispose() {
        Node = nullptr;
        next_ = nullptr;
    }

private:
    Ref<W> next_;
    std::weak_ptr<W> prev_;
};

}  // namespace Varnis::Astar
