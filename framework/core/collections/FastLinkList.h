#pragma once

#include <concepts>
#include <cstddef>
#include <iterator>
#include <span>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/Elements.h"

namespace Varnis {

class FastLinkChain;

// Base of classes whose objects can be linked into a FastLinkList, each into one list at a time. The
// destructor takes the node out of its list.
class FastLinkNode {
public:
    FastLinkNode* Prev() const noexcept { return prev_; }
    FastLinkNode* Next() const noexcept { return next_; }

    FastLinkNode(const FastLinkNode&) = delete;
    FastLinkNode& operator=(const FastLinkNode&) = delete;

protected:
    FastLinkNode() = default;
    inline ~FastLinkNode();

private:
    friend class FastLinkChain;

    FastLinkChain* curList_ = nullptr;
    FastLinkNode* prev_ = nullptr;
    FastLinkNode* next_ = nullptr;
};

// The links of a FastLinkList, whatever the class of its nodes.
class FastLinkChain {
public:
    FastLinkChain() = default;
    FastLinkChain(const FastLinkChain&) = delete;
    FastLinkChain& operator=(const FastLinkChain&) = delete;
    ~FastLinkChain() { Clear(); }

    bool IsEmpty() const noexcept { return count_ == 0; }
    bool IsReadOnly() const noexcept { return false; }
    int Count() const noexcept { return count_; }

    // Takes constant time.
    bool Contains(const FastLinkNode& item) const noexcept { return item.curList_ == this; }

    // Unlinks every node. Each can be added to a list again.
    void Clear() noexcept {
        while (head_ != nullptr) Unlink(*head_);
    }

protected:
    void Link(FastLinkNode& node) {
        if (node.curList_ != nullptr) throw Exception("Node is already in a List !");
        node.curList_ = this;
        node.prev_ = last_;
        (last_ != nullptr ? last_->next_ : head_) = &node;
        last_ = &node;
        ++count_;
    }
    void Unlink(FastLinkNode& node) noexcept {
        (node.prev_ != nullptr ? node.prev_->next_ : head_) = node.next_;
        (node.next_ != nullptr ? node.next_->prev_ : last_) = node.prev_;
        node.curList_ = nullptr;
        node.prev_ = nullptr;
        node.next_ = nullptr;
        --count_;
    }

    FastLinkNode* head_ = nullptr;
    FastLinkNode* last_ = nullptr;

private:
    friend class FastLinkNode;

    int count_ = 0;
};

inline FastLinkNode::~FastLinkNode() {
    if (curList_ != nullptr) curList_->Unlink(*this);
}

// A linked list whose elements are themselves the nodes: adding, removing and asking for membership take
// constant time and no memory. The list never owns its nodes.
//
// Nodes may be added and removed during a walk. Added ones are visited; removing the current node ends the
// walk.
template <std::derived_from<FastLinkNode> T>
class FastLinkList : public FastLinkChain {
public:
    class Enumerator {
    public:
        using value_type = T*;
        using difference_type = std::ptrdiff_t;

        explicit Enumerator(const FastLinkList& list) : list_(&list) {}

        // Null before the first step and after the last one.
        T* Current() const noexcept { return current_; }
        // To the next node. False at the end; the step after that begins again at the head.
        bool MoveNext() noexcept {
            current_ = current_ == nullptr ? list_->Head() : static_cast<T*>(current_->Next());
            return current_ != nullptr;
        }
        void Reset() noexcept { current_ = nullptr; }

        // For range-for.
        T* operator*() const noexcept { return current_; }
        Enumerator& operator++() noexcept {
            MoveNext();
            return *this;
        }
        bool operator==(std::default_sentinel_t) const noexcept { return current_ == nullptr; }

    private:
        const FastLinkList* list_;
        T* current_ = nullptr;
    };

    // Null when the list is empty.
    T* Head() const noexcept { return static_cast<T*>(head_); }
    T* Last() const noexcept { return static_cast<T*>(last_); }

    // Appends. A node that is already in this list or another one raises an Exception.
    void Add(T& node) { Link(node); }
    // Always true when it returns. A node that is not in this list raises an Exception.
    bool Remove(T& node) {
        if (!Contains(node)) throw Exception("Node is not contains in this list !");
        Unlink(node);
        return true;
    }

    void CopyTo(std::span<T*> array, int arrayIndex) const { CopyElements(*this, array, arrayIndex); }

    Enumerator GetEnumerator() const noexcept { return Enumerator(*this); }
    Enumerator begin() const noexcept { return ++GetEnumerator(); }
    std::default_sentinel_t end() const noexcept { return {}; }
};

}  // namespace Varnis
