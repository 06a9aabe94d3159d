#include "app/ui/LoadingDisplay.h"

#include "app/core/AudioMixerManager.h"
#include "app/core/Log.h"
#include "app/core/figures/ModelManager.h"

namespace Quen {

Varnis::Task<> LoadingDisplay::Show(Kui::Ref<Kui::Component> parent) {
    AudioMixerManager::Instance().SwitchBGM("Loading");
    graph_->SetVisible(true);
    graph_->SetTouchable(false);
    graph_->MakeFullScreen();
    parent->AddChild(graph_);
    if (effect_.Shown()) effect_.Shown()->SetActive(true);
    // Load again if the last attempt failed.
    if (!loading_ || (loading_.IsCompleted() && !effect_.Shown())) loading_ = Load();
    return loading_;
}

Varnis::Task<> LoadingDisplay::Load() {
    try {
        const auto object =
            co_await effect_.Show(graph_, ModelManager::Instance().LoadEffect("vfx/ui/加载/", "commonload"));
        if (object) object->SetActive(graph_->IsVisible());
    } catch (const std::exception& error) {
        Log().Error("The loading display is left out", error);
    }
}

void LoadingDisplay::Hide() {
    if (!graph_->Parent() || !graph_->IsVisible()) return;
    AudioMixerManager::Instance().LeaveBGM("Loading");
    graph_->SetVisible(false);
    if (effect_.Shown()) effect_.Shown()->SetActive(false);
}

}  // namespace Quen
