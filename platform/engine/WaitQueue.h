#pragma once

#include <cstdint>
#include <memory>

#include "platform/engine/Waiter.h"

namespace Engine {

class MainThread;

// Waiters in the order in which their waits began. Code that it calls may begin, cancel and move waits.
class WaitQueue {
public:
    WaitQueue() = default;
    ~WaitQueue() { Abandon(); }
    WaitQueue(const WaitQueue&) = delete;
    WaitQueue& operator=(const WaitQueue&) = delete;

    bool IsEmpty() const noexcept { return first_ == nullptr; }

    // Begins a wait. `number` has to be larger than all before. `now` is the time at which it begins. Without
    // an instruction, the wait ends at the next Resume.
    void Add(Waiter& waiter, std::shared_ptr<WaitInstruction> instruction, std::uint64_t number,
             const WaitInstruction::Elapsed& now);

    // Asks the instructions of all waits with a number below `end`, and calls the waiters whose wait is over.
    void Resume(MainThread& thread, std::uint64_t end, const WaitInstruction::Elapsed& now);

    // Moves all waits to `other`, sorted in by their numbers.
    void MoveTo(WaitQueue& other) noexcept;

    void Abandon() noexcept;

private:
    friend class Waiter;

    void Insert(Waiter& waiter) noexcept;
    // Returns the instruction, which may own the waiter, so that the caller decides when it is destroyed.
    std::shared_ptr<WaitInstruction> Remove(Waiter& waiter) noexcept;

    Waiter* first_ = nullptr;
    Waiter* last_ = nullptr;

    // Used while Resume runs: the waiter whose instruction is being asked (null once it has left the queue),
    // and the next one.
    Waiter* asked_ = nullptr;
    Waiter* next_ = nullptr;
};

}  // namespace Engine
