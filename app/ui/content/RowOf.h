#pragma once

#include <algorithm>
#include <vector>

namespace Quen {

// The index of the first element for which `isIt` is true, or -1, as Rows::Fill takes it:
//
//     letters_.Fill(letters, RowOf(letters, [&](const Letter& one) { return one->uuid == open_; }));
template <class T, class Predicate>
int RowOf(const std::vector<T>& data, Predicate isIt) {
    const auto found = std::ranges::find_if(data, isIt);
    return found != data.end() ? static_cast<int>(found - data.begin()) : -1;
}

}  // namespace Quen
