#pragma once

#include <cstdint>
#include <deque>
#include <utility>
#include <vector>

#include "framework/core/threading/Task.h"
#include "framework/engine/resource/pool/ObjectPool.h"
#include "framework/engine/resource/tasks/Task.h"
#include "framework/engine/resource/world/SingleSystem.h"
#include "platform/engine/StepRoutine.h"

namespace Code::System::Resource {

// The queue behind ResourceSystem, which explains these functions.
class ResourceSystemImpl final : public World::SingleSystem<ResourceSystemImpl> {
public:
    using TaskUse = Pool::Pooled<Resource::Task>;

    std::int64_t Task(bool top, std::int16_t discardMS);
    // A task that waits or runs; null when there is none.
    TaskUse GetTask(std::int64_t serial);
    Varnis::Task<bool> TaskAsync(std::int64_t serial);
    Engine::StepRoutine TaskRoutine(std::int64_t serial);
    void TaskCancel(std::int64_t serial);
    // The number of tasks that wait or run.
    std::size_t Count() const noexcept { return tasks_.size() + activeTasks_.size(); }

    // Takes a step from its pool, initialises it with `given`, and adds it to the task. When there is no such
    // task, the receiver of the step is told so within the call.
    template <class Step, class... Given>
    void AddStep(std::int64_t serial, Given&&... given) {
        const Pool::Pooled<Step> step = Pool::ObjectPool<Step>::Get();
        step->Init(std::forward<Given>(given)...);
        if (const TaskUse task = GetTask(serial)) {
            task->AddStep(step);
        } else {
            step.Dispose();
        }
    }

private:
    static constexpr std::size_t kMaxActiveTask = 10;

    void Disposing() override;
    void OnUpdate(float deltaTime) override;
    void Discard(int elapsedMS);
    void Complete();
    void Start();

    TaskUse lastTask_;  // the one that was made or found last
    std::deque<TaskUse> tasks_;
    std::vector<TaskUse> activeTasks_;  // in the order in which they started
};

}  // namespace Code::System::Resource
