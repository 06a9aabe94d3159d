#pragma once

#include "framework/core/threading/Monitor.h"

namespace Varnis {

// A collection that carries the lock under which several threads use it:
//
//     std::scoped_lock lock(queue.Lock());
template <class Collection>
class Synchronized : public Collection {
public:
    using Collection::Collection;

    Monitor& Lock() const noexcept { return lock_; }

private:
    mutable Monitor lock_;
};

}  // namespace Varnis
