#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace Varnis {

// Base of objects that listen with their own methods. When the object is gone, its listeners are silent.
class ListenerOwner {
public:
    std::weak_ptr<const void> Alive() const noexcept { return alive_; }

protected:
    ListenerOwner() : alive_(std::make_shared<char>()) {}
    // A copy is an owner of its own, and has no listeners yet.
    ListenerOwner(const ListenerOwner&) : ListenerOwner() {}
    ListenerOwner& operator=(const ListenerOwner&) { return *this; }
    ~ListenerOwner() = default;

private:
    std::shared_ptr<const void> alive_;
};

// Owns a single callback. When the subscription is reset or destroyed, the callback is silent at once, also
// during a call, and what it has captured is freed. An object that keeps its subscription as a member hears
// nothing after its own end. A subscription may outlive the event.
class Subscription {
public:
    Subscription() = default;
    Subscription(std::nullptr_t) {}
    Subscription(Subscription&&) = default;
    Subscription& operator=(Subscription&&) = default;

private:
    template <class... Args>
    friend class Listener;

    std::shared_ptr<const void> callback_;
    // Apart from callback_, since a running callback stays in memory until it returns.
    std::shared_ptr<const void> alive_;
};

// A callback with an identity. One made of an object and its method equals every other one made of the same
// two; one made of a function object equals its own copies.
template <class... Args>
class Listener {
public:
    Listener() = default;
    Listener(std::nullptr_t) {}

    template <class F>
    requires(!std::is_same_v<std::remove_cvref_t<F>, Listener> && std::is_invocable_v<F&, Args...>)
        Listener(F call)
        : target_(std::make_shared<Target>(std::move(call))) {
        target_->object = target_.get();
        target_->declaringType = &typeid(F);
    }

    // Listener<int>::Of<&Screen::OnScore>(this)
    template <auto Method, class Owner>
    static Listener Of(Owner* owner) {
        // What the method returns, such as a task, is dropped.
        return Of<Method>(owner, [owner](Args... args) {
            static_cast<void>((owner->*Method)(std::forward<Args>(args)...));
        });
    }

    // For classes that wrap listeners: runs `call`, but equals a listener made of this object and method.
    template <auto Method, class Owner, class Call>
    static Listener Of(Owner* owner, Call call) {
        static_assert(std::is_base_of_v<ListenerOwner, Owner>,
                      "a listening object derives from ListenerOwner");
        Listener listener(std::move(call));
        // The same address, whether the object is seen as its own class or as a base.
        listener.target_->object = static_cast<const ListenerOwner*>(owner);
        listener.target_->method = &methodTag<Method>;
        listener.target_->declaringType = &typeid(Owner);
        return std::move(listener).OwnedBy(*owner);
    }

    // The same callback, silent as soon as `owner` is gone.
    Listener OwnedBy(const ListenerOwner& owner) && { return std::move(*this).SilentAfter(owner.Alive()); }

    // The same callback, owned by `subscription` alone from now on. Event::Subscribe does this.
    Listener OwnedBy(Subscription& subscription) && {
        const std::shared_ptr<const Target> target = std::move(target_);
        const auto alive = std::make_shared<char>();
        subscription.callback_ = target;
        subscription.alive_ = alive;
        return Listener([callback = std::weak_ptr(target)](Args... args) {
                   if (const auto held = callback.lock()) held->call(std::forward<Args>(args)...);
               })
            .SilentAfter(alive);
    }

    // The class of the method or function object; void for null.
    const std::type_info& DeclaringType() const noexcept {
        return target_ != nullptr ? *target_->declaringType : typeid(void);
    }

    explicit operator bool() const noexcept { return target_ != nullptr; }
    bool IsAlive() const noexcept {
        return target_ != nullptr && !(target_->owned && target_->alive.expired());
    }

    // Does nothing when the listener is null or its owner is gone.
    template <class... Given>
    void operator()(Given&&... args) const {
        if (IsAlive()) target_->call(std::forward<Given>(args)...);
    }

    friend bool operator==(const Listener& a, const Listener& b) noexcept {
        if (a.target_ == b.target_) return true;
        return a.target_ && b.target_ && a.target_->object == b.target_->object &&
               a.target_->method == b.target_->method;
    }
    friend bool operator==(const Listener& a, std::nullptr_t) noexcept { return a.target_ == nullptr; }

    std::size_t Hash() const noexcept {
        if (!target_) return 0;
        return std::hash<const void*>()(target_->object) * 31 + std::hash<const void*>()(target_->method);
    }

private:
    struct Target {
        explicit Target(std::function<void(Args...)> function) : call(std::move(function)) {}
        std::function<void(Args...)> call;
        const void* object = nullptr;
        const void* method = nullptr;
        const std::type_info* declaringType = nullptr;
        std::weak_ptr<const void> alive;
        bool owned = false;
    };

    template <auto Method>
    static constexpr char methodTag = 0;

    Listener SilentAfter(std::weak_ptr<const void> alive) && {
        target_->owned = true;
        target_->alive = std::move(alive);
        return std::move(*this);
    }

    std::shared_ptr<Target> target_;
};

}  // namespace Varnis

template <class... Args>
struct std::hash<Varnis::Listener<Args...>> {
    std::size_t operator()(const Varnis::Listener<Args...>& listener) const noexcept {
        return listener.Hash();
    }
};
