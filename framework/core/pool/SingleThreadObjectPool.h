#pragma once

#include <utility>
#include <vector>

#include "framework/core/pool/ObjectPool.h"

namespace Varnis {

// A pool for the one thread of its owner. It always keeps what is released, whatever the settings of
// ObjectPools say, and hands out the object released last.
template <class T = void>
class SingleThreadObjectPool : public ObjectPool<T> {
public:
    explicit SingleThreadObjectPool(ObjectPoolOnCreate<T> onCreate = nullptr,
                                    ObjectPoolOnGet<T> onGet = nullptr,
                                    ObjectPoolOnRelease<T> onRelease = nullptr)
        : SingleThreadObjectPool(PooledTypeOf<T>(), std::move(onCreate), std::move(onGet),
                                 std::move(onRelease)) {}
    explicit SingleThreadObjectPool(const TypeInfo& type, ObjectPoolOnCreate<T> onCreate = nullptr,
                                    ObjectPoolOnGet<T> onGet = nullptr,
                                    ObjectPoolOnRelease<T> onRelease = nullptr)
        : ObjectPool<T>(type, std::move(onCreate), std::move(onGet), std::move(onRelease)) {}

    std::int32_t StackCount() const override { return static_cast<std::int32_t>(idle_.size()); }

    PooledObject<T> Get() override {
        PooledObject<T> object;
        if (idle_.empty()) {
            object = this->CreateNew();
        } else {
            object = std::move(idle_.back());
            idle_.pop_back();
        }
        this->CallOnGet(object);
        return object;
    }

    void Release(PooledObject<T> object) override {
        this->CallOnRelease(object);
        idle_.push_back(std::move(object));
    }

    // Destroys each idle object but disposes none.
    void Clear() override {
        while (!idle_.empty()) {
            const PooledObject<T> object = std::move(idle_.back());
            idle_.pop_back();
            if (auto* const pooling = this->template As<IPoolingObject>(object)) pooling->Destory();
        }
    }
    void Dispose() { Clear(); }

private:
    std::vector<PooledObject<T>> idle_;
};

}  // namespace Varnis
