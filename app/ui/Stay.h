#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "framework/core/threading/Task.h"

namespace Quen {

// Waits that cannot outlive something: the opening of a window, what a row shows. Whoever still waits when it
// ends never goes on, and what he held is given back.
//
//     const auto snap = co_await stay.Wait(module.GetSnap(id));
class Stay {
public:
    Stay() = default;
    ~Stay() { End(); }
    Stay(const Stay&) = delete;
    Stay& operator=(const Stay&) = delete;

    // All waits so far. Others can begin.
    void End() noexcept {
        // Those who are given back may begin something else.
        const auto ended = std::exchange(waits_, {});
    }

    // The same result, or the same failure, as long as this is there.
    // A wait whose answer nobody can give any more ends like those whose Stay has ended.
    template <class T>
    Varnis::Task<T> Wait(Varnis::Task<T> task) {
        if (task.IsCompleted()) return task;
        const auto end = std::make_shared<Varnis::TaskCompletionSource<T>>();
        waits_.push_back(end);
        static_cast<void>(Bring(std::move(task), Place(*this, end)));
        return end->GetTask();
    }

private:
    // Of a wait in the list. Goes with the coroutine that brings its result, also when that is given back.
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
        Stay* stay_;  // there as long as the wait is
        std::weak_ptr<T> wait_;
    };

    template <class T>
    static Varnis::Task<> Bring(Varnis::Task<T> task, Place<Varnis::TaskCompletionSource<T>> place) {
        try {
            static_cast<void>(co_await task);
        } catch (...) {
            // With nobody left to tell, it is one of the process's failures.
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
