#pragma once

#include <functional>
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

// Every walk calls its visitors through this function, so it takes both kinds: one that answers with a bool
// stops the walk with true, one that answers nothing sees every element.
template <class Visitor, class... Args>
bool StopsAt(Visitor& visitor, Args&&... args) {
    if constexpr (std::is_same_v<std::invoke_result_t<Visitor&, Args...>, bool>) {
        return std::invoke(visitor, std::forward<Args>(args)...);
    } else {
        std::invoke(visitor, std::forward<Args>(args)...);
        return false;
    }
}

}  // namespace Varnis
