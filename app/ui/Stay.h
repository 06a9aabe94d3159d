#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "framework/core/threading/Task.h"

namespace Quen {

// Waits that must not outlive something, such as the opening of a window or the datum that a row shows. When
// the Stay ends, coroutines that still wait by it never go on; they are destroyed.
//
//     const auto snap = co_await stay.Wait(module.GetSnap(id));
class Stay {
public:
    Stay() = default;
    ~Stay() { End(); }
    Stay(const Stay&) = delete;
    Stay& operator=(const Stay&) = delete;

    // Ends all waits that have begun. New ones can begin.
    void End() noexcept {
        // Emptied first: destroying the waiting coroutines may start new waits.
        const auto ended = std::exchange(waits_, {});
    }

    // Waits for the task, with the same result or failure, until the Stay ends. If nobody can complete the
    // task any more, the waiting coroutine is destroyed as well.
    template <class T>
    Varnis::Task<T> Wait(Varnis::Task<T> task) {
        if (task.IsCompleted()) return task;
        const auto end = std::make_shared<Varnis::TaskCompletionSource<T>>();
        waits_.push_back(end);
        static_cast<void>(Bring(std::move(task), Place(*this, end)));
        return end->GetTask();
    }

private:
    // The entry of a wait in waits_. It belongs to the coroutine that passes the result on, and removes the
    // entry when that coroutine ends or is destroyed.
    template <class T>
    class Place {
    public:
        Place(Stay& stay, const std::shared_ptr<T>& wait) : stay_(&stay), wait_(wait) {}
        Place(Place&& other) noexcept : stay_(other.stay_), wait_(std::move(other.wait_)) {}
        ~Place() { Take(); }

        bool IsGone() const noexcept { return wait_.expired(); }
        // Null when the Stay has ended.
        std::shared_ptr<T> Take() noexcept {
            auto wait = std::exchange(wait_, {}).lock();
            if (wait) std::erase(stay_->waits_, wait);
            return wait;
        }

    private:
        Stay* stay_;  // valid as long as wait_ is
        std::weak_ptr<T> wait_;
    };

    template <class T>
    static Varnis::Task<> Bring(Varnis::Task<T> task, Place<Varnis::TaskCompletionSource<T>> place) {
        try {
            static_cast<void>(co_await task);
        } catch (...) {
            // Nobody waits for the result any more, so the failure goes to the process-wide handler.
            if (place.IsGone()) throw;
        }
        const auto end = place.Take();
        if (!end) co_return;
        if (task.IsCanceled())
            end->SetCanceled();
        else if (const std::exception_ptr failure = task.Exception())
            end->SetException(failure);
        else if constexpr (std::is_void_v<T>)
            end->SetResult();
        else
            end->SetResult(task.GetResult());
    }

    std::vector<std::shared_ptr<void>> waits_;
};

}  // namespace Quen
