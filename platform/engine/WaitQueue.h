#pragma once

#include <cstdint>
#include <memory>

#include "platform/engine/Waiter.h"

namespace Engine {

class MainThread;

// Waiters in the order in which their waits began. Any code that it calls may begin, cancel and move waits.
class WaitQueue {
public:
    WaitQueue() = default;
    ~WaitQueue() { Abandon(); }
    WaitQueue(const WaitQueue&) = delete;
    WaitQueue& operator=(const WaitQueue&) = delete;

    bool IsEmpty() const noexcept { return first_ == nullptr; }

    // Begins a wait with the next number, at the given times. Without an instruction it ends at the next
    // Resume.
    void Add(Waiter& waiter, std::shared_ptr<WaitInstruction> instruction, std::uint64_t number,
             const WaitInstruction::Elapsed& now);

    // Asks the instructions of all waits with a number below `end` and calls those waiters whose wait is
    // over.
    void Resume(MainThread& thread, std::uint64_t end, const WaitInstruction::Elapsed& now);

    // Moves all waits to `other`, where each takes the place that its number gives it.
    void MoveTo(WaitQueue& other) noexcept;

    void Abandon() noexcept;

private:
    friend class Waiter;

    void Insert(Waiter& waiter) noexcept;
    // Gives back the instruction, which may own the waiter.
    std::shared_ptr<WaitInstruction> Remove(Waiter& waiter) noexcept;

    Waiter* first_ = nullptr;
    Waiter* last_ = nullptr;

    // While Resume runs: the waiter whose instruction is being asked, until it leaves, and the one after it.
    Waiter* asked_ = nullptr;
    Waiter* next_ = nullptr;
};

}  // namespace Engine
