#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace Lockstep {

class Game;

enum class EventFlags : std::uint32_t { Synced = 1, Server = 2, Client = 4 };

// Tells the view what happened in a tick. Events belong to a pool: after their delivery nobody may keep one.
class EventBase {
public:
    EventBase(int id, std::uint32_t flags) noexcept : Id(id), Flags(flags) {}
    virtual ~EventBase() = default;

    const int Id;
    const std::uint32_t Flags;
    int Tick = 0;
    Lockstep::Game* Runner = nullptr;
};

// Events that wait for their next use. A class of events has an `ID` of its own and needs no arguments.
class EventPool {
public:
    // As it was returned: the caller fills every field.
    template <class T>
    T* Acquire() {
        auto& free = free_[T::ID];
        if (free.empty()) return new T();
        T* const event = static_cast<T*>(free.back().release());
        free.pop_back();
        return event;
    }
    void Return(EventBase* event) { free_[event->Id].emplace_back(event); }

private:
    std::map<int, std::vector<std::unique_ptr<EventBase>>> free_;
};

}  // namespace Lockstep
