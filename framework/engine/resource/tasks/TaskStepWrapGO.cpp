#include "framework/engine/resource/tasks/TaskStepWrapGO.h"

#include "framework/engine/resource/objects/WrapGOWatchSystem.h"

namespace Code::System::Resource {

using WrapGOWatch::WrapGOWatchSystem;

namespace {

Engine::GameObject& TempRoot() {
    static auto& root = *new Engine::Handle<Engine::GameObject>();
    if (!root) {
        root = Engine::Application::Current().Scenes().Create("[TempRoot]");
        root->SetActive(false);
        root->KeepAcrossScenes();
    }
    return *root;
}

}  // namespace

void TaskStepWrapGO::Init(SceneObjectCompletedHandler callback, std::string url, std::string name,
                          Pool::Pooled<WrapGOCache> cache, Engine::Handle<Engine::GameObject> parent) {
    TaskStepFor::Init(std::move(callback), std::move(url));
    name_ = std::move(name);
    cache_ = std::move(cache);
    parent_ = std::move(parent);
}

Engine::GameObject& TaskStepWrapGO::Place() const {
    return parent_ ? *parent_ : TempRoot();
}

void TaskStepWrapGO::Start(bool bAsync) {
    const Result cached = cache_ ? cache_->Get(AB::LoaderAsset::ToKey(Url(), name_)) : nullptr;
    if (cached) {
        cached->Transform()->SetParent(&Place(), Engine::Stays::PlaceBelowParent);
        Complete(cached);
        WrapGOWatchSystem::Add(cached);
    } else if (!bAsync) {
        OnCompleted(AB::ABSystem::GetAsset<Engine::Template>(Url(), name_));
    } else {
        const auto arrive = [step = Pool::Pooled(*this)](const WrapGO::TemplateAsset& asset) {
            if (!step) return asset.Dispose();
            step->OnCompleted(asset);
            if (step) WrapGOWatchSystem::Add(step->Made());
        };
        AB::ABSystem::GetAssetAsync<Engine::Template>(Url(), name_, arrive);
    }
}

void TaskStepWrapGO::OnCompleted(const WrapGO::TemplateAsset& asset) {
    Complete(Pool::ObjectPool<WrapGO>::Get());
    Made()->Init(asset, Place(), cache_, name_);
}

void TaskStepWrapGO::Invoke(std::int64_t serial) {
    if (SceneObjectOf(Made()) && !parent_)
        Made()->Transform()->SetParent(nullptr, Engine::Stays::PlaceBelowParent);
    TaskStepFor::Invoke(serial);
}

void TaskStepWrapGO::Clear() {
    TaskStepFor::Clear();
    cache_ = nullptr;
    parent_ = nullptr;
}

void TaskStepWrapGO::Dispose() {
    Clear();
    Pool::ObjectPool<TaskStepWrapGO>::Release(*this);
}

}  // namespace Code::System::Resource
