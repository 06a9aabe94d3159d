#pragma once

#include <type_traits>
#include <utility>

namespace Quen {

// Gives a field of a table's row another value, as long as this object lives.
template <class T>
class Changed {
public:
    Changed(T& field, std::type_identity_t<T> value)
        : field_(field), former_(std::exchange(field, std::move(value))) {}
    ~Changed() { field_ = std::move(former_); }
    Changed(const Changed&) = delete;
    Changed& operator=(const Changed&) = delete;

private:
    T& field_;
    T former_;
};

}  // namespace Quen
