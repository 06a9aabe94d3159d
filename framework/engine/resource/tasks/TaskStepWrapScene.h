#pragma once

#include <string>

#include "framework/engine/resource/objects/WrapScene.h"
#include "framework/engine/resource/tasks/TaskStepFor.h"

namespace Code::System::Resource {

using SceneCompletedHandler = TaskStepFor<WrapScene>::CompletedHandler;

// Loads a bundle and the scene in it, which joins the other scenes or replaces them.
class TaskStepWrapScene final : public TaskStepFor<WrapScene> {
public:
    void Init(SceneCompletedHandler callback, std::string url, bool additive);

    bool IsCompleted() const override;
    void Start(bool bAsync) override;
    void Dispose() override;

private:
    void OnBundleCompleted(const Pool::Pooled<AB::WrapBundle>& bundle);

    bool additive_ = false;
};

}  // namespace Code::System::Resource
