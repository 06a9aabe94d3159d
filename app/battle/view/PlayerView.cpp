#include "app/battle/view/PlayerView.h"

#include "app/battle/runtime/FightBase.h"
#include "platform/engine/scene/Scenes.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

void PlayerView::Initialize() {
    entityView_ = Object().GetComponent<EntityView>();
    model_ = Object().Home().Create("Model", Object());
    const auto* const game = FightBase::Game();
    if (!game) return;
    const auto& frame = static_cast<const Simulation::Frame&>(*game->VerifiedFrame());
    const auto& role = frame.Get<Simulation::Role>(entityView_->Entity);
    FightBase::Inst()->Model().Load(
        role.skinId, role.PlayerRef,
        [self = Engine::Handle<PlayerView>(*this)](const ObjectHandle& model) {
            if (self && model) self->ShowModel(model);
        });
}

void PlayerView::ShowModel(const ObjectHandle& model) {
    model->Transform().SetParent(&*model_, Engine::Stays::PlaceBelowParent);
}

}  // namespace Fight
