#include "app/battle/view/ObstacleView.h"

#include "app/battle/view/FightEffectCtrl.h"
#include "platform/engine/view/Renderers.h"

namespace Fight {

void ObstacleView::PlayEffect(const SkillEffectSet& effect, const Engine::Vector3& position,
                              std::function<void(FightEffect&)> callback) const {
    FightEffectCtrl* const effects = FightEffectCtrl::Inst();
    if (effects && !effect.Name.empty()) effects->PlayCopyEffectOnce(effect, position, std::move(callback));
}

void ObstacleView::MakeSound(bool loop) {
    sound_ = show_.Sound;
    sound_.loop = loop;
    sound_.Initialize(Object());
}

void SetShown(const Engine::GameObject& object, bool isShown) {
    object.Visit(Engine::Search::Everything, [&](const Engine::GameObject& part) {
        for (const auto& component : part.Components())
            if (auto* const renderer = dynamic_cast<Engine::Renderer*>(component.get()))
                renderer->SetEnabled(isShown);
    });
}

}  // namespace Fight
