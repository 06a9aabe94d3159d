#include "framework/engine/resource/tasks/Task.h"

#include <algorithm>
#include <utility>

#include "framework/engine/resource/pool/ObjectPool.h"
#include "framework/engine/resource/world/WorldSystem.h"

namespace Code::System::Resource {

void Task::AddStep(Step step) {
    steps_.push_back(step);
    if (isStarted_) Start(step);
}

// A step that could not start counts as completed.
bool Task::IsCompleted() const {
    return std::ranges::all_of(steps_, [](const Step& step) { return !step || step->IsCompleted(); });
}

void Task::Start() {
    isStarted_ = true;
    // The receiver of a step that cannot start may cancel the task, or add steps to it. Those start by
    // themselves.
    for (std::size_t i = 0, count = steps_.size(); isStarted_ && i < count; ++i) Start(Step(steps_[i]));
}

void Task::Start(const Step& step) {
    bool isStarted = false;
    World::WorldSystem::Call([&] {
        step->Start(true);
        isStarted = true;
    });
    if (!isStarted) step.Dispose();
}

void Task::Invoke() {
    for (const Step& step : steps_) {
        if (step) step->Invoke(Serial);
        step.Dispose();
    }
    End(true);
}

void Task::Clear() {
    for (const Step& step : steps_) step.Dispose();
    End(false);
}

void Task::End(bool isCompleted) {
    isStarted_ = false;
    steps_.clear();
    for (const auto& completed : std::exchange(Completed, {}))
        World::WorldSystem::Call([&] { completed(isCompleted); });
}

void Task::Dispose() {
    Clear();
    Pool::ObjectPool<Task>::Release(*this);
}

}  // namespace Code::System::Resource
