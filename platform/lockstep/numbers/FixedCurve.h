#pragma once

#include <vector>

#include "platform/lockstep/numbers/Fixed.h"

namespace Lockstep {

// A value over time that a designer drew: smooth between its keys, and exact on them. Before the first key
// and after the last it stays what it is there.
class FixedCurve {
public:
    struct Key {
        Fixed Time;
        Fixed Value;
        // Slopes on the way into the key and out of it.
        Fixed InTangent;
        Fixed OutTangent;

        friend constexpr bool operator==(const Key&, const Key&) noexcept = default;
    };

    FixedCurve() = default;
    // Takes keys in any order. If several have the same time, the last one holds from there on.
    explicit FixedCurve(std::vector<Key> keys);

    const std::vector<Key>& Keys() const noexcept { return keys_; }
    // 0 without keys.
    Fixed StartTime() const noexcept;
    Fixed EndTime() const noexcept;
    Fixed Evaluate(Fixed time) const noexcept;

private:
    std::vector<Key> keys_;
};

}  // namespace Lockstep
