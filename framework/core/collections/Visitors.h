#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace Varnis {

// Visits an element, with what else the visitor needs to know of it, such as coordinates. True stops the
// visit.
template <class T, class... Args>
using BreakPredicate = std::function<bool(T, Args...)>;

// Visits an element. True stops the visit, and `result` is then the visit's result.
template <class T, class R>
using TryGetPredicate = std::function<bool(T, R& result)>;

// Calls a visitor; true stops the walk. All walks use this function, so each of them takes both kinds of
// visitors: one that returns bool stops the walk with true, one that returns nothing sees every element.
template <class Visitor, class... Args>
bool StopsAt(Visitor& visitor, Args&&... args) {
    if constexpr (std::is_same_v<std::invoke_result_t<Visitor&, Args...>, bool>) {
        return std::invoke(visitor, std::forward<Args>(args)...);
    } else {
        std::invoke(visitor, std::forward<Args>(args)...);
        return false;
    }
}

// A visitor of either kind for virtual walks, which cannot be templates. It only refers to the visitor, so it
// allocates nothing and is valid only during the call that takes it.
template <class... Args>
class VisitorRef {
public:
    template <class Visitor>
    requires(!std::is_same_v<std::remove_cvref_t<Visitor>, VisitorRef>) VisitorRef(Visitor&& visitor)
    noexcept
        : visitor_(const_cast<void*>(static_cast<const void*>(std::addressof(visitor)))),
          call_([](void* known, Args... args) {
              return StopsAt(*static_cast<std::remove_reference_t<Visitor>*>(known),
                             std::forward<Args>(args)...);
          }) {}

    bool operator()(Args... args) const { return call_(visitor_, std::forward<Args>(args)...); }

private:
    void* visitor_;
    bool (*call_)(void* visitor, Args... args);
};

}  // namespace Varnis
