#pragma once

#include <concepts>
#include <cstdint>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/pool/CollectionPool.h"

namespace Varnis::Threading {

class IOnceInvoke {
public:
    virtual ~IOnceInvoke() = default;
    virtual bool IsDone() const = 0;
};

// Offers its items to a callback, again and again, until each of them is done. For one thread.
template <std::derived_from<IOnceInvoke> T>
class OnceInvokeList {
public:
    // The pool must outlive the list.
    explicit OnceInvokeList(SingleThreadCollectionPool& pool) : pool_(pool) {}

    std::int32_t Count() const noexcept { return static_cast<std::int32_t>(items_.size()); }
    void Add(Ref<T> item) { items_.push_back(std::move(item)); }
    void Clear() { items_.clear(); }

    // Calls onInvoke(item) for every item in the list, in order, and then drops those that are done, also
    // those that were added meanwhile. An error of `onInvoke` reaches the caller, and no item is dropped.
    template <class OnInvoke>
    void Invoke(OnInvoke&& onInvoke) {
        if (items_.empty()) return;
        {
            const auto offered = pool_.AllocList<Ref<T>>(items_);
            for (const Ref<T>& item : *offered) onInvoke(item);
        }
        std::erase_if(items_, [](const Ref<T>& item) { return item->IsDone(); });
    }

private:
    SingleThreadCollectionPool& pool_;
    std::vector<Ref<T>> items_;
};

}  // namespace Varnis::Threading
