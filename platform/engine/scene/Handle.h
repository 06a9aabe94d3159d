#pragma once

#include <cstddef>
#include <memory>
#include <stdexcept>
#include <type_traits>

namespace Engine {

// Base of objects and components, which can be destroyed while handles still refer to them. Main thread only.
class HandleTarget {
public:
    HandleTarget(const HandleTarget&) = delete;
    HandleTarget& operator=(const HandleTarget&) = delete;

    bool Exists() const noexcept { return *exists_; }

protected:
    HandleTarget() = default;
    ~HandleTarget() { *exists_ = false; }

    void EndExistence() noexcept { *exists_ = false; }

private:
    template <class T>
    friend class Handle;

    const std::shared_ptr<bool> exists_ = std::make_shared<bool>(true);
};

// A reference to an object or a component that may be destroyed at any time. It is null from then on.
template <class T>
class Handle {
public:
    Handle() noexcept = default;
    Handle(std::nullptr_t) noexcept {}
    Handle(T& target) : exists_(static_cast<const HandleTarget&>(target).exists_), target_(&target) {}
    template <class Derived>
    requires std::is_convertible_v<Derived*, T*> Handle(const Handle<Derived>& other)
        : exists_(other.exists_), target_(other.target_) {}

    // Null when the target was destroyed. The returned address is valid until the end of the frame.
    T* Get() const noexcept { return exists_ != nullptr && *exists_ ? target_ : nullptr; }
    explicit operator bool() const noexcept { return Get() != nullptr; }

    // Throw std::logic_error when the handle is null.
    T& operator*() const {
        T* const target = Get();
        if (target == nullptr) throw std::logic_error("The object is null or has been destroyed");
        return *target;
    }
    T* operator->() const { return &**this; }

    friend bool operator==(const Handle& a, const Handle& b) noexcept { return a.Get() == b.Get(); }

private:
    template <class Other>
    friend class Handle;

    std::shared_ptr<const bool> exists_;
    T* target_ = nullptr;
};

}  // namespace Engine
