#include "framework/engine/resource/tasks/TaskStepWrapScene.h"

#include <utility>

#include "framework/engine/resource/bundles/ABSystem.h"

namespace Code::System::Resource {

void TaskStepWrapScene::Init(SceneCompletedHandler callback, std::string url, bool additive) {
    TaskStepFor::Init(std::move(callback), std::move(url));
    additive_ = additive;
}

bool TaskStepWrapScene::IsCompleted() const {
    return TaskStepFor::IsCompleted() && (!Made() || Made()->IsLoaded());
}

void TaskStepWrapScene::Start(bool) {
    AB::ABSystem::GetBundleAsync(Url(), [step = Pool::Pooled(*this)](const auto& bundle) {
        step ? step->OnBundleCompleted(bundle) : bundle.Dispose();
    });
}

void TaskStepWrapScene::OnBundleCompleted(const Pool::Pooled<AB::WrapBundle>& bundle) {
    Complete(nullptr);
    if (!bundle) return;
    const Result scene = Pool::ObjectPool<WrapScene>::Get();
    if (scene->Load(bundle, additive_)) {
        Complete(scene);
    } else {
        Engine::Application::Current().Log().Error("There is no scene in " + Url());
        scene.Dispose();
    }
}

void TaskStepWrapScene::Dispose() {
    Clear();
    Pool::ObjectPool<TaskStepWrapScene>::Release(*this);
}

}  // namespace Code::System::Resource
