/*
 * Keeps waiters in a doubly linked list whose links lie in the waiters themselves, sorted by
 * number. Resume walks it and calls those whose wait is over. The code it calls may change the
 * list, so Remove corrects the two cursors asked_ and next_ that Resume relies on.
 */
#include "platform/engine/WaitQueue.h"

#include <utility>

#include "platform/engine/MainThread.h"

namespace Engine {

void Waiter::Cancel() noexcept {
    if (queue_ != nullptr) queue_->Remove(*this);
}

void WaitQueue::Add(Waiter& waiter, std::shared_ptr<WaitInstruction> instruction, std::uint64_t number,
                    const WaitInstruction::Elapsed& now) {
    // A waiter has one set of links, so it must leave its old queue first.
    waiter.Cancel();
    waiter.instruction_ = std::move(instruction);
    waiter.number_ = number;
    waiter.began_ = now;
    Insert(waiter);
}

void WaitQueue::Resume(MainThread& thread, std::uint64_t end, const WaitInstruction::Elapsed& now) {
    // The list is sorted, so the first number at or above `end` finishes the walk. With `end` at
    // 8, a wait numbered 8 that begins meanwhile is left for later.
    for (Waiter* waiter = first_; waiter != nullptr && waiter->number_ < end; waiter = next_) {
        asked_ = waiter;
        next_ = waiter->next_;
        // A copy, since KeepWaiting may end this wait and release its instruction.
        const std::shared_ptr<WaitInstruction> instruction = waiter->instruction_;
        std::exception_ptr error;
        try {
            const WaitInstruction::Elapsed& began = waiter->began_;
            if (instruction != nullptr &&
                instruction->KeepWaiting({now.gameTime - began.gameTime, now.realTime - began.realTime})) {
                continue;
            }
        } catch (...) {
            error = std::current_exception();
        }
        // The wait was cancelled or moved while its instruction was asked. The waiter may no
        // longer exist and must not be touched.
        if (asked_ != waiter) continue;
        // Removed before the call, so that the waiter can begin its next wait there.
        Remove(*waiter);
        thread.Call([&] { waiter->OnWaitEnded(error); });
    }
    asked_ = nullptr;
    next_ = nullptr;
}

void WaitQueue::MoveTo(WaitQueue& other) noexcept {
    while (first_ != nullptr) {
        Waiter& waiter = *first_;
        // Remove takes the instruction out of the waiter, so it is put back. The number and start
        // time stay.
        waiter.instruction_ = Remove(waiter);
        other.Insert(waiter);
    }
}

void WaitQueue::Abandon() noexcept {
    while (first_ != nullptr) {
        Waiter& waiter = *first_;
        // Held until the call returns, since it may own the waiter.
        const std::shared_ptr<WaitInstruction> instruction = Remove(waiter);
        waiter.OnWaitAbandoned();
    }
}

void WaitQueue::Insert(Waiter& waiter) noexcept {
    // Searches from the back, where new waits belong. Inserting 7 into 3, 5, 9 passes 9 and stops
    // after 5.
    Waiter* before = last_;
    while (before != nullptr && before->number_ > waiter.number_) before = before->previous_;
    waiter.queue_ = this;
    waiter.previous_ = before;
    waiter.next_ = before != nullptr ? before->next_ : first_;
    (waiter.previous_ != nullptr ? waiter.previous_->next_ : first_) = &waiter;
    (waiter.next_ != nullptr ? waiter.next_->previous_ : last_) = &waiter;
}

std::shared_ptr<WaitInstruction> WaitQueue::Remove(Waiter& waiter) noexcept {
    if (asked_ == &waiter) asked_ = nullptr;
    // Moves the cursor on, so that Resume does not step to a waiter that has left.
    if (next_ == &waiter) next_ = waiter.next_;
    (waiter.previous_ != nullptr ? waiter.previous_->next_ : first_) = waiter.next_;
    (waiter.next_ != nullptr ? waiter.next_->previous_ : last_) = waiter.previous_;
    waiter.queue_ = nullptr;
    return std::move(waiter.instruction_);
}

}  // namespace Engine
