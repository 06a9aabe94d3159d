#pragma once

#include <functional>
#include <list>
#include <memory>
#include <utility>

#include "framework/engine/resource/pool/LinkedListNodePool.h"
#include "framework/engine/resource/pool/PoolSystem.h"
#include "framework/engine/resource/pool/Pooled.h"

namespace Code::System::Pool {

// A queue of idle objects. Other code uses ObjectPool.
template <class T>
class ObjectPoolImpl final : public ICleanable {
public:
    // Makes a new object when none is idle.
    std::function<std::shared_ptr<T>()> CreateFunc;

    Pooled<T> Get() {
        if (queue_.empty()) return Pooled<T>(*CreateFunc());
        const std::shared_ptr<T> oldest = std::move(queue_.front());
        Nodes::Release(queue_, queue_.begin());
        oldest->isIdle_ = false;
        return Pooled<T>(*oldest);
    }

    // The object must not be idle already.
    void Release(T& object) {
        std::list<std::shared_ptr<T>> node = Nodes::Get();
        node.front() = std::static_pointer_cast<T>(object.shared_from_this());
        queue_.splice(queue_.end(), node);
        object.isIdle_ = true;
        ++object.use_;
    }

    bool Contains(const T& object) const noexcept { return object.isIdle_; }

    void Clear() override {
        const std::list<std::shared_ptr<T>> idle = std::exchange(queue_, {});
        for (const std::shared_ptr<T>& object : idle) object->isIdle_ = false;
    }
    void Dispose() override { Clear(); }

private:
    using Nodes = LinkedListNodePool<std::shared_ptr<T>>;

    std::list<std::shared_ptr<T>> queue_;  // the oldest first
};

// The pool of all T, which are IPoolable and have a constructor without arguments:
//
//     const Pooled<Effect> effect = ObjectPool<Effect>::Get();
//     effect->Start();
//     effect.Dispose();
//
// An object comes in the state in which it was released. The object that has been idle for the longest time
// comes first, so that code which still uses a released object by mistake does harm as late as possible. Main
// thread only.
template <class T>
class ObjectPool {
public:
    static Pooled<T> Get() { return Pool().Get(); }

    // To be called by the Dispose of a T. An object that is idle already is an error in the log.
    static void Release(T& object) {
        if (Contains(object)) {
            PoolSystem::ReportSecondRelease();
        } else {
            Pool().Release(object);
        }
    }

    static bool Contains(const T& object) { return Pool().Contains(object); }

private:
    static ObjectPoolImpl<T>& Pool() {
        static auto& pool = [&]() -> ObjectPoolImpl<T>& {
            auto& made = PoolSystem::GetOrCreate<ObjectPoolImpl<T>>();
            made.CreateFunc = [] { return std::make_shared<T>(); };
            return made;
        }();
        return pool;
    }
};

}  // namespace Code::System::Pool
