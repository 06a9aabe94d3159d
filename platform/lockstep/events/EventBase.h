#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <memory_resource>
#include <utility>

namespace Lockstep {

class Game;

enum class EventFlags : std::uint32_t { Synced = 1, Server = 2, Client = 4 };

// Names an event. When a tick is computed again, the same event has an equal key.
struct EventKey {
    int Tick = 0;
    int Id = 0;
    std::int32_t Hash = 0;

    bool operator==(const EventKey&) const = default;
};

// Tells the view what happened in a tick. Events belong to a pool: after their delivery nobody may keep one.
class EventBase {
public:
    EventBase(int id, std::uint32_t flags) noexcept : Id(id), Flags(flags) {}
    virtual ~EventBase() = default;

    const int Id;
    const std::uint32_t Flags;
    int Tick = 0;
    Lockstep::Game* Runner = nullptr;

    // A hash of the fields that the event's class adds.
    virtual std::int32_t GetHashCode() const = 0;
    EventKey Key() const { return {Tick, Id, GetHashCode()}; }
    bool IsSynced() const noexcept { return Flags & static_cast<std::uint32_t>(EventFlags::Synced); }

private:
    friend class EventPool;
    EventBase* next_ = nullptr;
};

// Keeps events for their next use. A class of events has an `ID` of its own and a constructor without
// arguments.
class EventPool {
public:
    EventPool() = default;
    ~EventPool() {
        for (auto& [id, first] : free_)
            while (first) std::exchange(first, first->next_)->~EventBase();
    }
    EventPool(const EventPool&) = delete;
    EventPool& operator=(const EventPool&) = delete;

    // The fields may hold values from an earlier use: the caller fills in every one.
    template <class T>
    T* Acquire() {
        EventBase*& first = free_[T::ID];
        if (!first) return new (memory_.allocate(sizeof(T), alignof(T))) T();
        return static_cast<T*>(std::exchange(first, first->next_));
    }
    void Return(EventBase* event) { event->next_ = std::exchange(free_[event->Id], event); }

private:
    // In bytes. Enough for most matches, so that their ticks allocate no memory.
    static constexpr std::size_t UsualSize = 1 << 16;

    std::unique_ptr<std::byte[]> first_ = std::make_unique_for_overwrite<std::byte[]>(UsualSize);
    std::pmr::monotonic_buffer_resource memory_{first_.get(), UsualSize};
    std::pmr::map<int, EventBase*> free_{&memory_};
};

}  // namespace Lockstep
