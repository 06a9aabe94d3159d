#pragma once

#include <utility>

#include "framework/core/pool/ObjectPool.h"

namespace Varnis {

// A borrowed object that goes back to its pool at the end of the scope, on every path.
//
//     const auto names = pool.AllocList<Text>();
//     names->Add("...");
//
// The destructor ignores errors while the object is given back, as when a writer closes its file. To learn of
// them, call Dispose.
template <class T>
class [[nodiscard]] AllocWrap {
public:
    AllocWrap(Ref<T> value, Ref<ObjectPool<T>> pool) : value_(std::move(value)), pool_(std::move(pool)) {}
    AllocWrap(AllocWrap&& other) noexcept = default;
    AllocWrap& operator=(AllocWrap&& other) noexcept {
        std::swap(value_, other.value_);
        std::swap(pool_, other.pool_);
        return *this;
    }
    ~AllocWrap() {
        try {
            Dispose();
        } catch (...) {
            // The pool makes a new object when it needs one.
        }
    }

    // Gives the object back now. A second call does nothing.
    void Dispose() {
        if (const Ref<ObjectPool<T>> pool = std::exchange(pool_, nullptr)) pool->Release(std::move(value_));
    }

    T* operator->() const { return &*value_; }
    T& operator*() const { return *value_; }
    operator T&() const { return *value_; }
    const Ref<T>& Value() const noexcept { return value_; }

private:
    Ref<T> value_;
    Ref<ObjectPool<T>> pool_;
};

}  // namespace Varnis
