#include "app/battle/view/ObstacleView.h"

#include "app/battle/view/FightEffectCtrl.h"
#include "platform/engine/view/Renderers.h"

namespace Fight {

void ObstacleView::PlayEffect(const SkillEffectSet& effect, const Engine::Vector3& position,
                              std::function<void(FightEffect&)> callback) {
    if (FightEffectCtrl* const effects = FightEffectCtrl::Inst())
        effects->PlayCopyEffectOnce(effect, position, std::move(callback));
}

void ObstacleView::Hum(bool isAtWork) {
    if (show_.Hum.audioName.empty()) return;
    if (!hum_) hum_ = FightAudio::AddLoop(Object(), show_.Hum);
    isAtWork ? hum_->Play() : hum_->Stop();
}

void SetShown(const Engine::GameObject& object, bool isShown) {
    object.Visit(Engine::Search::Everything, [&](const Engine::GameObject& part) {
        for (const auto& component : part.Components())
            if (auto* const renderer = dynamic_cast<Engine::Renderer*>(component.get()))
                renderer->SetEnabled(isShown);
    });
}

}  // namespace Fight
