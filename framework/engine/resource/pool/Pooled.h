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

// The way to keep an object from an ObjectPool. A Pooled stands for one use of the object. When somebody
// disposes of the object, every Pooled for this use becomes empty, even if the pool has given the object to
// somebody else by then. The owner has to call Dispose; destroying the Pooled does not end the use. Main
// thread only.
template <class T>
class Pooled {
public:
    Pooled() = default;
    Pooled(std::nullptr_t) {}
    // Stands for the present use of the object.
    explicit Pooled(T& object)
        : object_(std::static_pointer_cast<T>(object.shared_from_this())), use_(object.use_) {}
    template <class U>
    requires std::convertible_to<U*, T*> Pooled(Pooled<U> other)
        : object_(std::move(other.object_)), use_(other.use_) {}

    // Null when the use is over.
    T* Get() const noexcept { return object_ && object_->use_ == use_ ? object_.get() : nullptr; }
    explicit operator bool() const noexcept { return Get() != nullptr; }

    // Raise NullReferenceException when the use is over.
    T& operator*() const {
        T* const object = Get();
        if (!object) Varnis::Throw<Varnis::NullReferenceException>();
        return *object;
    }
    T* operator->() const { return &**this; }

    // Ends the use. Does nothing when it is over already.
    void Dispose() const {
        T* const object = Get();
        if (!object) return;
        // The use ends first, so that code which is called while the object resets itself finds it gone.
        const std::shared_ptr<T> keep = object_;
        ++object->use_;
        object->Dispose();
    }

    // Ends the use for everybody who has the object, and begins another one for the caller.
    Pooled Take() const {
        ++(**this).use_;
        return Pooled(*object_);
    }

    friend bool operator==(const Pooled& a, std::nullptr_t) noexcept { return !a; }
    // Whether both stand for the same use, even if that is over.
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
