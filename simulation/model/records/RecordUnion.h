#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <type_traits>

namespace Simulation {

// One of several records in the memory of the largest. All zeros selects none.
template <class... TMembers>
class RecordUnion {
public:
    // The number of the selected member, from 1.
    std::int32_t Field() const noexcept { return _field_used_; }
    // Selects a member, which begins with zeros if it was not selected before. False when there is none of
    // that number.
    bool Select(std::int32_t field) noexcept {
        if (static_cast<std::uint32_t>(field) > sizeof...(TMembers)) return false;
        if (field != _field_used_) std::memset(memory_, 0, sizeof memory_);
        _field_used_ = field;
        return true;
    }

    // The memory as that member, which has to be the selected one.
    template <class T>
    T& As() noexcept {
        return *reinterpret_cast<T*>(memory_);
    }
    template <class T>
    const T& As() const noexcept {
        return *reinterpret_cast<const T*>(memory_);
    }
    // Null unless this member is selected.
    template <class T>
    T* TryGet() noexcept {
        return _field_used_ == NumberOf<T>() ? &As<T>() : nullptr;
    }
    template <class T>
    const T* TryGet() const noexcept {
        return _field_used_ == NumberOf<T>() ? &As<T>() : nullptr;
    }

protected:
    template <class T>
    T& Select() noexcept {
        Select(NumberOf<T>());
        return As<T>();
    }

private:
    template <class T>
    static constexpr std::int32_t NumberOf() noexcept {
        std::int32_t number = 0, found = 0;
        ((++number, found = std::is_same_v<T, TMembers> ? number : found), ...);
        return found;
    }

    std::int32_t _field_used_ = 0;
    std::int32_t unused_ = 0;
    alignas(8) unsigned char memory_[(std::max({sizeof(TMembers)...}) + 7) / 8 * 8]{};
};

}  // namespace Simulation
