/*
 * Sorts the keys by time once, on construction, so that each evaluation can find the two keys
 * around a time by binary search and join them with a cubic.
 */
#include "platform/lockstep/numbers/FixedCurve.h"

#include <algorithm>

namespace Lockstep {

FixedCurve::FixedCurve(std::vector<Key> keys) : keys_(std::move(keys)) {
    std::ranges::stable_sort(keys_, {}, &Key::Time);
}

Fixed FixedCurve::StartTime() const noexcept {
    return keys_.empty() ? Fixed::Zero : keys_.front().Time;
}

Fixed FixedCurve::EndTime() const noexcept {
    return keys_.empty() ? Fixed::Zero : keys_.back().Time;
}

Fixed FixedCurve::Evaluate(Fixed time) const noexcept {
    if (keys_.empty()) return Fixed::Zero;
    // Finds the first key later than `time`. An exact hit, or the last of several equal times,
    // thus becomes `from`, and `length` is not 0.
    const auto next = std::ranges::upper_bound(keys_, time, {}, &Key::Time);
    if (next == keys_.begin()) return next->Value;
    const Key& from = *std::prev(next);
    if (next == keys_.end()) return from.Value;

    const Fixed length = next->Time - from.Time;
    const Fixed t = (time - from.Time) / length;
    const Fixed rise = next->Value - from.Value;
    const Fixed out = from.OutTangent * length;
    const Fixed in = next->InTangent * length;
    // At t = 1 the bracket adds up to `rise`, which lands on the next key.
    return from.Value + t * (out + t * (3 * rise - 2 * out - in + t * (out + in - 2 * rise)));
}

}  // namespace Lockstep
