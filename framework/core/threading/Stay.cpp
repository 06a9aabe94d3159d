#include "framework/core/threading/Stay.h"

namespace Varnis {

// The entry of a wait in waits_. It belongs to the coroutine that waits for the task, and removes the entry
// when that coroutine ends or is destroyed.
class Stay::Place {
public:
    Place(Stay& stay, const std::shared_ptr<Source>& wait) : stay_(&stay), wait_(wait) {}
    Place(Place&& other) noexcept : stay_(other.stay_), wait_(std::move(other.wait_)) {}
    ~Place() { Take(); }

    // Null when the Stay has ended.
    std::shared_ptr<Source> Take() noexcept {
        auto wait = std::exchange(wait_, {}).lock();
        if (wait) std::erase(stay_->waits_, wait);
        return wait;
    }

private:
    Stay* stay_;  // valid as long as wait_ is
    std::weak_ptr<Source> wait_;
};

void Stay::End() noexcept {
    // Emptied first: destroying the waiting coroutines may start new waits.
    const auto ended = std::exchange(waits_, {});
}

Task<> Stay::EndOf(State task) {
    if (task->IsCompleted()) return Task<>::FromResult();
    const auto end = std::make_shared<Source>();
    waits_.push_back(end);
    static_cast<void>(Bring(std::move(task), Place(*this, end)));
    return end->GetTask();
}

Task<> Stay::Bring(State task, Place place) {
    co_await Detail::EndAwaiter(task.get());
    if (const auto end = place.Take()) end->SetResult();
}

}  // namespace Varnis
