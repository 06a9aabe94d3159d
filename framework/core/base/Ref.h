#pragma once

#include <concepts>
#include <cstddef>
#include <functional>
#include <memory>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/base/Throw.h"

namespace Varnis {

// A shared object that may be missing. Using a null reference raises NullReferenceException, so a missing
// object ends one operation, never the process. Two references are equal when they name the same object.
template <class T>
class Ref {
public:
    using Element = T;

    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(std::shared_ptr<T> object) noexcept : object_(std::move(object)) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ref(const Ref<U>& other)
    noexcept : object_(other.Shared()) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ref(Ref<U>&& other)
    noexcept : object_(std::move(other).Shared()) {}

    T* operator->() const { return &**this; }
    T& operator*() const {
        if (object_ == nullptr) Throw<NullReferenceException>();
        return *object_;
    }
    explicit operator bool() const noexcept { return object_ != nullptr; }

    // Null when there is no object.
    T* Get() const noexcept { return object_.get(); }
    const std::shared_ptr<T>& Shared() const& noexcept { return object_; }
    std::shared_ptr<T> Shared() && noexcept { return std::move(object_); }

    // The same object as a U, or null when it is none.
    template <class U>
    Ref<U> As() const& noexcept {
        return Ref(*this).template As<U>();
    }
    template <class U>
    Ref<U> As() && noexcept {
        // Mostly the object is exactly a U, which takes no search through its bases.
        if constexpr (requires(T * object) { static_cast<U*>(object); })
            if (object_ != nullptr && typeid(*object_) == typeid(U))
                return std::static_pointer_cast<U>(std::move(object_));
        return std::dynamic_pointer_cast<U>(std::move(object_));
    }

    // The same object as a U. Null stays null; an object of another type raises InvalidCastException.
    template <class U>
    Ref<U> Cast() const& {
        return Ref(*this).template Cast<U>();
    }
    template <class U>
    Ref<U> Cast() && {
        const bool isNull = object_ == nullptr;
        Ref<U> result = std::move(*this).template As<U>();
        if (!isNull && !result) throw InvalidCastException();
        return result;
    }

    friend bool operator==(const Ref& a, std::nullptr_t) noexcept { return a.object_ == nullptr; }
    template <class U>
    friend bool operator==(const Ref& a, const Ref<U>& b) noexcept {
        return a.Get() == b.Get();
    }

private:
    std::shared_ptr<T> object_;
};

template <class T, class... Args>
Ref<T> MakeRef(Args&&... args) {
    return std::make_shared<T>(std::forward<Args>(args)...);
}

}  // namespace Varnis

template <class T>
struct std::hash<Varnis::Ref<T>> {
    std::size_t operator()(const Varnis::Ref<T>& ref) const noexcept { return std::hash<T*>()(ref.Get()); }
};
