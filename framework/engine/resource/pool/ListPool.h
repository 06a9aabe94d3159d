#pragma once

#include <vector>

#include "framework/engine/resource/pool/ObjectPool.h"

namespace Code::System::Pool {

// A list that goes back to its pool, where it keeps its memory. Main thread only.
template <class T>
class ListPool final : public std::vector<T>, public IPoolable {
public:
    static Pooled<ListPool> Get() { return ObjectPool<ListPool>::Get(); }

    void Clear() override { this->clear(); }
    void Dispose() override {
        Clear();
        ObjectPool<ListPool>::Release(*this);
    }
};

}  // namespace Code::System::Pool
