#pragma once

#include <string>

#include "framework/engine/resource/objects/WrapGO.h"
#include "framework/engine/resource/objects/WrapGOCache.h"
#include "framework/engine/resource/tasks/TaskStepFor.h"

namespace Code::System::Resource {

using SceneObjectCompletedHandler = TaskStepFor<WrapGO>::CompletedHandler;

// Makes an object from a template in a bundle, or takes it from a cache. Until the receiver gets it, an
// object without a parent lies below "[TempRoot]", which is switched off and stays across scenes.
class TaskStepWrapGO final : public TaskStepFor<WrapGO> {
public:
    void Init(SceneObjectCompletedHandler callback, std::string url, std::string name,
              Pool::Pooled<WrapGOCache> cache, Engine::Handle<Engine::GameObject> parent);

    void Start(bool bAsync) override;
    void Invoke(std::int64_t serial) override;
    void Clear() override;
    void Dispose() override;

private:
    Engine::GameObject& Place() const;
    void OnCompleted(const WrapGO::TemplateAsset& asset);

    std::string name_;
    Pool::Pooled<WrapGOCache> cache_;
    Engine::Handle<Engine::GameObject> parent_;
};

}  // namespace Code::System::Resource
