#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/base/Throw.h"
#include "framework/engine/resource/pool/IPoolable.h"

namespace Code::System::Pool {

// The way to keep hold of an object from an ObjectPool. It stands for one use of it: once somebody has
// disposed of the object, all who held it find nothing, also when the pool has given it to somebody else.
// Whoever owns it calls Dispose; to let go of it is not enough. Main thread only.
template <class T>
class Pooled {
public:
    Pooled() = default;
    Pooled(std::nullptr_t) {}
    // The present use of the object.
    explicit Pooled(T& object)
        : object_(std::static_pointer_cast<T>(object.shared_from_this())), use_(object.use_) {}
    template <class U>
    requires std::convertible_to<U*, T*> Pooled(Pooled<U> other)
        : object_(std::move(other.object_)), use_(other.use_) {}

    // Null when that use is over.
    T* Get() const noexcept { return object_ && object_->use_ == use_ ? object_.get() : nullptr; }
    explicit operator bool() const noexcept { return Get() != nullptr; }

    // Raise NullReferenceException when that use is over.
    T& operator*() const {
        T* const object = Get();
        if (!object) Varnis::Throw<Varnis::NullReferenceException>();
        return *object;
    }
    T* operator->() const { return &**this; }

    // Ends the use. Does nothing when it is over.
    void Dispose() const {
        T* const object = Get();
        if (!object) return;
        // Whoever hears of it while the object resets itself finds it gone already.
        const std::shared_ptr<T> keep = object_;
        ++object->use_;
        object->Dispose();
    }

    // Ends the use for all who hold the object, and begins another one for the caller.
    Pooled Take() const {
        ++(**this).use_;
        return Pooled(*object_);
    }

    friend bool operator==(const Pooled& a, std::nullptr_t) noexcept { return !a; }
    // Whether both stand for the same use, over or not.
    friend bool operator==(const Pooled& a, const Pooled& b) noexcept {
        return a.object_ == b.object_ && a.use_ == b.use_;
    }

private:
    template <class U>
    friend class Pooled;
    friend struct std::hash<Pooled>;

    std::shared_ptr<T> object_;
    std::uint64_t use_ = 0;
};

}  // namespace Code::System::Pool

template <class T>
struct std::hash<Code::System::Pool::Pooled<T>> {
    std::size_t operator()(const Code::System::Pool::Pooled<T>& pooled) const noexcept {
        return std::hash<std::shared_ptr<T>>()(pooled.object_) ^ pooled.use_;
    }
};
