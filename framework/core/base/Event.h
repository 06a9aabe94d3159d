#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <memory>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

namespace Varnis {

// Base of objects that listen with their own methods. When the object is gone, its listeners are silent.
class ListenerOwner {
public:
    std::weak_ptr<const void> Alive() const noexcept { return alive_; }

protected:
    ListenerOwner() : alive_(std::make_shared<char>()) {}
    // A copy is another owner.
    ListenerOwner(const ListenerOwner&) : ListenerOwner() {}
    ListenerOwner& operator=(const ListenerOwner&) { return *this; }
    ~ListenerOwner() = default;

private:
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
        static_assert(std::is_base_of_v<ListenerOwner, Owner>,
                      "a listening object derives from ListenerOwner");
        Listener listener([owner](Args... args) { (owner->*Method)(std::forward<Args>(args)...); });
        // The same address, whether the object is seen as its own class or as a base.
        listener.target_->object = static_cast<const ListenerOwner*>(owner);
        listener.target_->method = &methodTag<Method>;
        listener.target_->declaringType = &typeid(Owner);
        listener.target_->owned = true;
        listener.target_->alive = owner->Alive();
        return listener;
    }

    // The same callback, silent as soon as `owner` is gone.
    Listener OwnedBy(const ListenerOwner& owner) && {
        target_->owned = true;
        target_->alive = owner.Alive();
        return std::move(*this);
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

    std::shared_ptr<Target> target_;
};

// Calls its listeners in the order in which they were added. A call runs over the listeners of its beginning:
// one added meanwhile waits for the next call, one removed meanwhile is still called. Takes no lock, so
// owners attach their listeners before other threads can raise the event.
template <class... Args>
class Event {
public:
    // The same listener may be added twice and is then called twice.
    void Add(Listener<Args...> listener) {
        if (!listener) return;
        auto changed = std::make_shared<std::vector<Listener<Args...>>>();
        if (listeners_) {
            changed->reserve(listeners_->size() + 1);
            std::copy_if(listeners_->begin(), listeners_->end(), std::back_inserter(*changed),
                         [](const auto& present) { return present.IsAlive(); });
        }
        changed->push_back(std::move(listener));
        listeners_ = std::move(changed);
    }

    template <auto Method, class Owner>
    void Add(Owner* owner) {
        Add(Listener<Args...>::template Of<Method>(owner));
    }

    // Removes the listener added last among equal ones; nothing when there is none.
    void Remove(const Listener<Args...>& listener) {
        if (!listeners_) return;
        const auto found = std::find(listeners_->rbegin(), listeners_->rend(), listener);
        if (found == listeners_->rend()) return;
        auto changed = std::make_shared<std::vector<Listener<Args...>>>(*listeners_);
        changed->erase(changed->begin() + (listeners_->rend() - found - 1));
        listeners_ = std::move(changed);
    }

    template <auto Method, class Owner>
    void Remove(Owner* owner) {
        Remove(Listener<Args...>::template Of<Method>(owner));
    }

    void Clear() noexcept { listeners_ = nullptr; }

    bool IsEmpty() const noexcept {
        return !listeners_ || std::none_of(listeners_->begin(), listeners_->end(),
                                           [](const auto& listener) { return listener.IsAlive(); });
    }

    // A listener that throws ends the call; its error reaches the caller.
    template <class... Given>
    void operator()(Given&&... args) const {
        const auto snapshot = listeners_;
        if (!snapshot) return;
        for (const auto& listener : *snapshot) listener(args...);
    }

private:
    std::shared_ptr<const std::vector<Listener<Args...>>> listeners_;
};

}  // namespace Varnis

template <class... Args>
struct std::hash<Varnis::Listener<Args...>> {
    std::size_t operator()(const Varnis::Listener<Args...>& listener) const noexcept {
        return listener.Hash();
    }
};
