/*
 * Keeps curve keys sorted by position and interpolates between them. Evaluate tests whether a
 * position lies between the end keys; if not, the loop type either extends the end or maps the
 * position back into the range. GetCurvePosition then blends the two keys around it from their
 * values and tangents. ComputeTangent derives those tangents from the neighbouring keys and stores
 * them, so they do not follow later changes to the keys.
 */
#include "base/geometry/curves/Curve.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "base/geometry/numbers/FloatHash.h"
#include "base/geometry/numbers/Numbers.h"

namespace Varnis::Geometry {

// ---- Keys

int CurveKey::CompareTo(const CurveKey& other) const noexcept {
    // Only NaN differs from itself. It sorts before numbers: NaN against 3 gives 0 - 1 = -1, and
    // two NaNs give 0.
    if (Position != Position || other.Position != other.Position)
        return (other.Position != other.Position) - (Position != Position);
    return (Position > other.Position) - (Position < other.Position);
}

std::int32_t CurveKey::GetHashCode() const noexcept {
    return FloatHash(Position) ^ FloatHash(Value) ^ FloatHash(TangentIn) ^ FloatHash(TangentOut) ^
           static_cast<std::int32_t>(Continuity);
}

const CurveKeyCollection::Key& CurveKeyCollection::operator[](std::int32_t index) const {
    if (index < 0 || index >= Count()) throw std::out_of_range("index");
    return keys_[static_cast<std::size_t>(index)];
}

// `item` is taken by value, so it stays intact even if the caller passed a reference to a slot
// that RemoveAt shifts or erases.
void CurveKeyCollection::Set(std::int32_t index, Key item) {
    if (item == nullptr) throw std::invalid_argument("value");
    // operator[] checks the index, so a bad one throws before anything changes. A key with a new
    // position is sorted in afresh and may end elsewhere: 7 set at index 0 of 0, 5, 10 lands at
    // index 1.
    if ((*this)[index]->Position == item->Position) {
        keys_[static_cast<std::size_t>(index)] = std::move(item);
    } else {
        RemoveAt(index);
        Add(item);
    }
}

void CurveKeyCollection::Add(const Key& item) {
    if (item == nullptr) throw std::invalid_argument("item");
    // Goes before the first greater position, so keys with equal positions stay in the order they
    // were added.
    const auto next =
        std::ranges::find_if(keys_, [&](const Key& key) { return key->Position > item->Position; });
    keys_.insert(next, item);
}

std::int32_t CurveKeyCollection::IndexOf(const CurveKey& item) const noexcept {
    const auto found = std::ranges::find_if(keys_, [&](const Key& key) { return *key == item; });
    return found != keys_.end() ? static_cast<std::int32_t>(found - keys_.begin()) : -1;
}

bool CurveKeyCollection::Remove(const CurveKey& item) noexcept {
    const std::int32_t index = IndexOf(item);
    if (index >= 0) keys_.erase(keys_.begin() + index);
    // Rests on the index alone, since `item` may be the very key that was just erased.
    return index >= 0;
}

void CurveKeyCollection::RemoveAt(std::int32_t index) {
    if (index < 0 || index >= Count()) throw std::out_of_range("index");
    keys_.erase(keys_.begin() + index);
}

void CurveKeyCollection::CopyTo(std::span<Key> array, std::int32_t arrayIndex) const {
    if (arrayIndex < 0) throw std::out_of_range("arrayIndex");
    // Counts the room left: 5 slots from index 3 leave 2, too few for 3 keys.
    if (std::ssize(array) - arrayIndex < Count()) throw std::invalid_argument("array");
    std::ranges::copy(keys_, array.begin() + arrayIndex);
}

// ---- The curve

std::int32_t Curve::GetNumberOfCycle(float position) const noexcept {
    const float first = Keys.begin()->get()->Position;
    const float last = std::prev(Keys.end())->get()->Position;
    float cycle = (position - first) / (last - first);
    // Shifts negative counts so that cutting the fraction gives the cycle below: with keys from 0
    // to 10, -5 gives -0.5, then -1.5, then -1.
    if (cycle < 0) --cycle;
    return TruncateTo<std::int32_t>(cycle);
}

float Curve::GetCurvePosition(float position) const noexcept {
    for (auto next = std::next(Keys.begin()); next != Keys.end(); ++next) {
        const CurveKey& to = **next;
        // Written with ! and >=, so a NaN position matches no key and ends at the 0 below.
        if (!(to.Position >= position)) continue;
        const CurveKey& from = **std::prev(next);
        if (from.Continuity == CurveContinuity::Step) return position >= to.Position ? to.Value : from.Value;
        const float t = (position - from.Position) / (to.Position - from.Position);
        const float squared = t * t;
        const float cubed = squared * t;
        // At t = 0.5 the weights are 0.5, 0.125, 0.5 and -0.125. The tangents count as the rise
        // over the whole stretch between the keys, as they are not multiplied by its length.
        return (2 * cubed - 3 * squared + 1) * from.Value + (cubed - 2 * squared + t) * from.TangentOut +
               (3 * squared - 2 * cubed) * to.Value + (cubed - squared) * to.TangentIn;
    }
    return 0;
}

float Curve::Evaluate(float position) const {
    // Throws std::out_of_range for a curve without keys.
    const CurveKey& first = *Keys[0];
    const CurveKey& last = *Keys[Keys.Count() - 1];
    const bool isBefore = position < first.Position;
    if (!isBefore && !(position > last.Position)) return GetCurvePosition(position);

    const auto cycle = static_cast<float>(GetNumberOfCycle(position));
    const float span = last.Position - first.Position;
    // Rounding may lead just past an end, where the curve would be 0.
    const auto wrapped = [&](float place) {
        return GetCurvePosition(std::clamp(place, first.Position, last.Position));
    };
    switch (isBefore ? PreLoop : PostLoop) {
        case CurveLoopType::Linear:
            // Here a tangent is the rise per unit of position: Value 5 and TangentOut 2 give 11 at
            // 3 past the end.
            return isBefore ? first.Value - first.TangentIn * (first.Position - position)
                            : last.Value + last.TangentOut * (position - last.Position);
        case CurveLoopType::Cycle:
            return wrapped(position - cycle * span);
        case CurveLoopType::CycleOffset:
            // With keys from 0 to 10, 25 is in cycle 2, so it reads the curve at 5 and adds the
            // curve's whole rise twice.
            return wrapped(position - cycle * span) + cycle * (last.Value - first.Value);
        case CurveLoopType::Oscillate:
            // Odd cycles run backwards: with the same keys, 13 is in cycle 1 and reads at 10 - 13
            // + 0 + 10 = 7.
            return GetNumberOfCycle(position) % 2 == 0
                       ? wrapped(position - cycle * span)
                       : wrapped(last.Position - position + first.Position + cycle * span);
        default:
            return isBefore ? first.Value : last.Value;
    }
}

void Curve::ComputeTangent(std::int32_t keyIndex, CurveTangent tangentInType, CurveTangent tangentOutType) {
    // Checks keyIndex first. The limited indices below make an end key its own neighbour, so the
    // rise on its outer side is 0.
    CurveKey& key = *Keys[keyIndex];
    const CurveKey& before = *Keys[std::max(keyIndex - 1, 0)];
    const CurveKey& after = *Keys[std::min(keyIndex + 1, Keys.Count() - 1)];
    const float length = after.Position - before.Position;
    // `linear` is the rise to the neighbour on that side, and `part` how far away it is.
    const auto tangent = [&](CurveTangent type, float linear, float part, float present) {
        switch (type) {
            case CurveTangent::Flat:
                return 0.0f;
            case CurveTangent::Linear:
                return linear;
            case CurveTangent::Smooth:
                // Shares the rise between the neighbours by distance: with neighbours of value 0
                // at 0 and value 10 at 10, a key at 4 gets 4 on the way in and 6 on the way out.
                return length == 0 ? 0 : (after.Value - before.Value) * part / length;
        }
        return present;
    };
    const float in =
        tangent(tangentInType, key.Value - before.Value, key.Position - before.Position, key.TangentIn);
    key.TangentOut =
        tangent(tangentOutType, after.Value - key.Value, after.Position - key.Position, key.TangentOut);
    key.TangentIn = in;
}

void Curve::ComputeTangents(CurveTangent tangentInType, CurveTangent tangentOutType) {
    // The order of the keys does not matter, as only Position and Value are read from the
    // neighbours.
    for (std::int32_t i = 0; i < Keys.Count(); ++i) ComputeTangent(i, tangentInType, tangentOutType);
}

}  // namespace Varnis::Geometry
