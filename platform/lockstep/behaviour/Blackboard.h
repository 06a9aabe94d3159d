#pragma once

#include <string>
#include <string_view>

#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/memory/FrameHeap.h"
#include "platform/lockstep/numbers/FixedVector2.h"
#include "platform/lockstep/numbers/FixedVector3.h"

namespace Lockstep {

// The name of a value on a blackboard, as it lies in a frame.
struct BlackboardKey {
    static constexpr std::size_t MaxLength = 24;

    // Eight letters each; the first one lies in the lowest byte.
    std::uint64_t Begin = 0;
    std::uint64_t Middle = 0;
    std::uint64_t End = 0;

    constexpr BlackboardKey() noexcept = default;
    // Raises std::length_error for a longer name.
    constexpr BlackboardKey(std::string_view name) {
        if (name.size() > MaxLength) throw std::length_error("a name has at most 24 letters");
        std::uint64_t* const parts[] = {&Begin, &Middle, &End};
        for (std::size_t i = 0; i < name.size(); ++i)
            *parts[i / 8] |= std::uint64_t{static_cast<unsigned char>(name[i])} << i % 8 * 8;
    }
    constexpr BlackboardKey(const char* name) : BlackboardKey(std::string_view(name)) {}

    std::string ToString() const {
        std::string name;
        for (std::uint64_t part : {Begin, Middle, End})
            for (; part != 0; part >>= 8) name += static_cast<char>(part);
        return name;
    }
    friend constexpr bool operator==(const BlackboardKey&, const BlackboardKey&) noexcept = default;
};

enum class BlackboardKind : std::int32_t { Number, Boolean, Vector2, Vector3, Entity };

// A value of any kind. Reading it as another kind gives the numbers that both kinds have in common, such as
// the X of a vector. Whole numbers are kept as fixed-point ones.
struct BlackboardValue {
    BlackboardKind Kind{};
    std::int32_t Unused = 0;
    Fixed X;
    Fixed Y;
    Fixed Z;

    constexpr BlackboardValue() noexcept = default;
    constexpr BlackboardValue(bool value) noexcept : Kind(BlackboardKind::Boolean), X(value) {}
    constexpr BlackboardValue(int value) noexcept : X(value) {}
    constexpr BlackboardValue(Fixed value) noexcept : X(value) {}
    constexpr BlackboardValue(const FixedVector2& value) noexcept
        : Kind(BlackboardKind::Vector2), X(value.X), Y(value.Y) {}
    constexpr BlackboardValue(const FixedVector3& value) noexcept
        : Kind(BlackboardKind::Vector3), X(value.X), Y(value.Y), Z(value.Z) {}
    constexpr BlackboardValue(EntityRef value) noexcept
        : Kind(BlackboardKind::Entity), X(value.Index), Y(value.Version) {}

    constexpr bool ToBoolean() const noexcept { return X.Raw != 0; }
    constexpr int ToInteger() const noexcept { return X.ToInt(); }
    constexpr Fixed ToNumber() const noexcept { return X; }
    constexpr FixedVector2 ToVector2() const noexcept { return {X, Y}; }
    constexpr FixedVector3 ToVector3() const noexcept { return {X, Y, Z}; }
    // No entity when the value is of another kind.
    constexpr EntityRef ToEntity() const noexcept {
        return Kind == BlackboardKind::Entity ? EntityRef{X.ToInt(), Y.ToInt()} : EntityRef{};
    }
    friend constexpr bool operator==(const BlackboardValue&, const BlackboardValue&) noexcept = default;
};

struct BlackboardEntry {
    BlackboardKey Key;
    BlackboardValue Value;
};

// What an entity and its behaviour tree keep in the frame, by name.
class BlackboardValues {
public:
    // Makes the list when there is none yet.
    BlackboardValues(FrameHeap& heap, ListHandle<BlackboardEntry>& entries)
        : entries_(heap.Resolve(entries ? entries : entries = heap.AllocateList<BlackboardEntry>())) {}

    // 0 for a name that nobody has written to.
    BlackboardValue Get(const BlackboardKey& key) const noexcept {
        const BlackboardEntry* const entry = Find(key);
        return entry ? entry->Value : BlackboardValue();
    }
    void Set(const BlackboardKey& key, const BlackboardValue& value) const {
        if (BlackboardEntry* const entry = Find(key))
            entry->Value = value;
        else
            entries_.Add({key, value});
    }

private:
    BlackboardEntry* Find(const BlackboardKey& key) const noexcept {
        for (BlackboardEntry& entry : entries_)
            if (entry.Key == key) return &entry;
        return nullptr;
    }

    FrameList<BlackboardEntry> entries_;
};

}  // namespace Lockstep
