#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "framework/engine/resource/pool/Pooled.h"
#include "framework/engine/resource/tasks/ITaskStep.h"

namespace Code::System::Resource {

// Steps that begin together and are delivered together, in their order, when the last one is done. Part of a
// ResourceSystemImpl.
class Task final : public Pool::IPoolable {
public:
    using Step = Pool::Pooled<ITaskStep>;

    std::int64_t Serial = 0;
    // How many milliseconds the task may still wait for its start. 0 or less means for ever.
    std::int16_t DiscardMS = 0;
    // Called at the end, with true when the task has run to its end.
    std::vector<std::function<void(bool)>> Completed;

    // In a task that is running already, the step starts at once.
    void AddStep(Step step);
    bool IsCompleted() const;

    void Start();
    void Invoke();

    void Clear() override;
    void Dispose() override;

private:
    static void Start(const Step& step);
    void End(bool isCompleted);

    bool isStarted_ = false;
    std::vector<Step> steps_;
};

}  // namespace Code::System::Resource
