#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Varnis::Geometry {

// How the part of a curve that begins at a key is drawn.
enum class CurveContinuity : std::int32_t { Smooth, Step };
// What a curve is before its first key and after its last one: the value there, the whole curve again and
// again (where it left off with Offset, there and back with Oscillate), or straight on.
enum class CurveLoopType : std::int32_t { Constant, Cycle, CycleOffset, Oscillate, Linear };
enum class CurveTangent : std::int32_t { Flat, Linear, Smooth };

struct CurveKey {
    CurveKey() = default;
    CurveKey(float position, float value, float tangentIn = 0, float tangentOut = 0,
             CurveContinuity continuity = CurveContinuity::Smooth)
        : Continuity(continuity),
          Position(position),
          TangentIn(tangentIn),
          TangentOut(tangentOut),
          Value(value) {}

    CurveContinuity Continuity = CurveContinuity::Smooth;
    const float Position = 0;
    // Slopes on the way into the key and out of it.
    float TangentIn = 0;
    float TangentOut = 0;
    float Value = 0;

    std::shared_ptr<CurveKey> Clone() const { return std::make_shared<CurveKey>(*this); }
    // Negative when this key stands before the other.
    int CompareTo(const CurveKey& other) const noexcept;
    std::int32_t GetHashCode() const noexcept;

    friend bool operator==(const CurveKey&, const CurveKey&) = default;
};

// Keys sorted by position; keys at one position stay in the order in which they were added. The keys are
// shared with others who hold them. IndexOf, Contains and Remove compare their fields.
class CurveKeyCollection {
public:
    using Key = std::shared_ptr<CurveKey>;

    std::int32_t Count() const noexcept { return static_cast<std::int32_t>(keys_.size()); }
    // Raises std::out_of_range when there is no such index.
    const Key& operator[](std::int32_t index) const;
    // Replaces a key. When the new key has another position, it goes to the index where it belongs.
    void Set(std::int32_t index, Key item);

    // A null key raises std::invalid_argument.
    void Add(const Key& item);
    void Clear() noexcept { keys_.clear(); }
    // -1 when there is none.
    std::int32_t IndexOf(const CurveKey& item) const noexcept;
    bool Contains(const CurveKey& item) const noexcept { return IndexOf(item) >= 0; }
    // False when there is none.
    bool Remove(const CurveKey& item) noexcept;
    void RemoveAt(std::int32_t index);
    void CopyTo(std::span<Key> array, std::int32_t arrayIndex) const;

    auto begin() const noexcept { return keys_.begin(); }
    auto end() const noexcept { return keys_.end(); }

private:
    std::vector<Key> keys_;
};

// A value that changes smoothly from key to key. A copy shares the keys.
class Curve {
public:
    CurveKeyCollection Keys;
    CurveLoopType PreLoop = CurveLoopType::Constant;
    CurveLoopType PostLoop = CurveLoopType::Constant;

    bool IsConstant() const noexcept { return Keys.Count() < 2; }

    // Raises std::out_of_range when there are no keys.
    float Evaluate(float position) const;

    // Sets the slopes at a key by those of its neighbours.
    void ComputeTangent(std::int32_t keyIndex, CurveTangent tangentInType, CurveTangent tangentOutType);
    void ComputeTangent(std::int32_t keyIndex, CurveTangent tangentType) {
        ComputeTangent(keyIndex, tangentType, tangentType);
    }
    void ComputeTangents(CurveTangent tangentInType, CurveTangent tangentOutType);
    void ComputeTangents(CurveTangent tangentType) { ComputeTangents(tangentType, tangentType); }

private:
    std::int32_t GetNumberOfCycle(float position) const noexcept;
    float GetCurvePosition(float position) const noexcept;
};

}  // namespace Varnis::Geometry
