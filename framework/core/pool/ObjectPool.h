#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <utility>

#include "framework/core/base/Disposable.h"
#include "framework/core/base/Ref.h"
#include "framework/core/pool/ObjectPools.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// Objects that want to know when a pool throws them away.
class IPoolingObject {
public:
    virtual ~IPoolingObject() = default;
    virtual void Dispose() = 0;
    // Called by the Clear of a pool on each idle object that it discards.
    virtual void Destory() = 0;
};

// What all pools have in common, whatever they hold.
class AbstractObjectPool {
public:
    virtual ~AbstractObjectPool() = default;
    AbstractObjectPool(const AbstractObjectPool&) = delete;
    AbstractObjectPool& operator=(const AbstractObjectPool&) = delete;

    const TypeInfo& PoolType() const noexcept { return type_; }
    // How many idle objects the pool holds.
    virtual std::int32_t StackCount() const = 0;
    // Discards the idle objects.
    virtual void Clear() = 0;

protected:
    explicit AbstractObjectPool(const TypeInfo& type) : type_(type) {}

private:
    const TypeInfo& type_;
};

template <class T>
class ObjectPool;

// What a pool hands out: references to T, or boxed values when the type is known at run time only.
template <class T>
using PooledObject = std::conditional_t<std::is_void_v<T>, Value, Ref<T>>;

// Callbacks of a pool; each may be empty. Without the first, objects are made by their default constructor.
template <class T = void>
using ObjectPoolOnCreate = std::function<PooledObject<T>(ObjectPool<T>& pool)>;
template <class T = void>
using ObjectPoolOnGet = std::function<void(ObjectPool<T>& pool, const PooledObject<T>& object)>;
template <class T = void>
using ObjectPoolOnRelease = std::function<void(ObjectPool<T>& pool, const PooledObject<T>& object)>;

// Hands out objects and takes them back, so that hot paths need not make new ones. Release an object at most
// once, to the pool that it came from, and do not use it afterwards. AllocWrap does this by itself.
template <class T = void>
class ObjectPool : public AbstractObjectPool {
public:
    virtual PooledObject<T> Get() = 0;
    virtual void Release(PooledObject<T> object) = 0;

protected:
    ObjectPool(const TypeInfo& type, ObjectPoolOnCreate<T> onCreate, ObjectPoolOnGet<T> onGet,
               ObjectPoolOnRelease<T> onRelease)
        : AbstractObjectPool(type),
          onCreate_(std::move(onCreate)),
          onGet_(std::move(onGet)),
          onRelease_(std::move(onRelease)) {}

    PooledObject<T> CreateNew() {
        if (onCreate_) return onCreate_(*this);
        if constexpr (std::is_void_v<T>) {
            return PoolType().Create();
        } else if constexpr (std::default_initializable<T>) {
            return MakeRef<T>();
        } else {
            throw NotSupportedException("Cannot create an instance of " + PoolType().FullName() + ".");
        }
    }

    void CallOnGet(const PooledObject<T>& object) {
        if (onGet_) onGet_(*this, object);
    }
    void CallOnRelease(const PooledObject<T>& object) {
        if (onRelease_) onRelease_(*this, object);
    }

    // The type under which an object is counted: its own type if it is an Object, otherwise that of T.
    static const TypeInfo& TypeOfObject(const PooledObject<T>& object) {
        if constexpr (std::is_void_v<T>) {
            return object.Type();
        } else if constexpr (std::derived_from<T, Object>) {
            return object->GetType();
        } else {
            return PooledTypeOf<T>();
        }
    }

    // The object seen as one of its bases; null when it has no such base.
    template <class Base>
    static Base* As(const PooledObject<T>& object) {
        if constexpr (std::is_void_v<T>) {
            return dynamic_cast<Base*>(object.AsObject());
        } else if constexpr (std::is_polymorphic_v<T>) {
            return dynamic_cast<Base*>(object.Get());
        } else {
            return nullptr;
        }
    }

private:
    const ObjectPoolOnCreate<T> onCreate_;
    const ObjectPoolOnGet<T> onGet_;
    const ObjectPoolOnRelease<T> onRelease_;
};

}  // namespace Varnis
