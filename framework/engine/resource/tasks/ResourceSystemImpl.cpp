#include "framework/engine/resource/tasks/ResourceSystemImpl.h"

#include <algorithm>

namespace Code::System::Resource {

namespace {

template <class Tasks>
auto PlaceOf(Tasks& tasks, std::int64_t serial) {
    return std::ranges::find_if(tasks, [&](const auto& task) { return task->Serial == serial; });
}

template <class Tasks>
ResourceSystemImpl::TaskUse TakeOut(Tasks& tasks, typename Tasks::iterator place) {
    ResourceSystemImpl::TaskUse task = std::move(*place);
    tasks.erase(place);
    return task;
}

}  // namespace

std::int64_t ResourceSystemImpl::Task(bool top, std::int16_t discardMS) {
    lastTask_ = Pool::ObjectPool<Resource::Task>::Get();
    lastTask_->Serial = World::WorldSystem::GenerateSerial();
    lastTask_->DiscardMS = discardMS;
    tasks_.insert(top ? tasks_.begin() : tasks_.end(), lastTask_);
    return lastTask_->Serial;
}

ResourceSystemImpl::TaskUse ResourceSystemImpl::GetTask(std::int64_t serial) {
    if (IsDisposed()) {
        Engine::Application::Current().Log().Error("ResourceSystem Has Disposed!");
        return nullptr;
    }
    if (lastTask_ && lastTask_->Serial == serial) return lastTask_;
    const auto waiting = PlaceOf(tasks_, serial);
    const auto active = PlaceOf(activeTasks_, serial);
    lastTask_ = waiting != tasks_.end() ? *waiting : active != activeTasks_.end() ? *active : nullptr;
    return lastTask_;
}

Varnis::Task<bool> ResourceSystemImpl::TaskAsync(std::int64_t serial) {
    const TaskUse task = GetTask(serial);
    if (!task) {
        Engine::Application::Current().Log().Error("TASK NOT EXIST!");
        return Varnis::Task<bool>::FromResult(false);
    }
    const Varnis::TaskCompletionSource<bool> source;
    task->Completed.push_back([source](bool isCompleted) { source.TrySetResult(isCompleted); });
    return source.GetTask();
}

Engine::StepRoutine ResourceSystemImpl::TaskRoutine(std::int64_t serial) {
    while (GetTask(serial)) co_yield nullptr;
}

void ResourceSystemImpl::TaskCancel(std::int64_t serial) {
    if (const auto waiting = PlaceOf(tasks_, serial); waiting != tasks_.end()) {
        TakeOut(tasks_, waiting).Dispose();
    } else if (const auto active = PlaceOf(activeTasks_, serial); active != activeTasks_.end()) {
        TakeOut(activeTasks_, active).Dispose();
    }
}

void ResourceSystemImpl::OnUpdate(float deltaTime) {
    Discard(static_cast<int>(deltaTime * 1000));
    Complete();
    Start();
}

void ResourceSystemImpl::Discard(int elapsedMS) {
    std::vector<TaskUse> discarded;
    std::erase_if(tasks_, [&](const TaskUse& task) {
        if (task->DiscardMS <= 0) return false;
        const int left = std::max(task->DiscardMS - elapsedMS, 0);
        task->DiscardMS = static_cast<std::int16_t>(left);
        if (left == 0) discarded.push_back(task);
        return left == 0;
    });
    for (const TaskUse& task : discarded) task.Dispose();
}

// Receivers may cancel any other task, so the search begins anew after each one.
void ResourceSystemImpl::Complete() {
    const auto isCompleted = [](const TaskUse& task) { return task->IsCompleted(); };
    for (auto done = activeTasks_.begin();
         (done = std::ranges::find_if(activeTasks_, isCompleted)) != activeTasks_.end();) {
        const TaskUse task = TakeOut(activeTasks_, done);
        // Steps that a receiver adds now must not join the task that is ending.
        lastTask_ = nullptr;
        task->Invoke();
        task.Dispose();
    }
}

void ResourceSystemImpl::Start() {
    for (std::size_t count = tasks_.size(); count > 0 && !tasks_.empty(); --count) {
        if (activeTasks_.size() >= kMaxActiveTask) return;
        const TaskUse task = TakeOut(tasks_, tasks_.begin());
        activeTasks_.push_back(task);
        task->Start();
    }
}

void ResourceSystemImpl::Disposing() {
    lastTask_ = nullptr;
    const auto waiting = std::exchange(tasks_, {});
    const auto active = std::exchange(activeTasks_, {});
    for (const TaskUse& task : waiting) task.Dispose();
    for (const TaskUse& task : active) task.Dispose();
}

}  // namespace Code::System::Resource
