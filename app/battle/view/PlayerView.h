#pragma once

#include "app/battle/view/EntityView.h"

namespace Fight {

// Shows a character of the battle: its figure, its effects and what one hears of it.
class PlayerView final : public Engine::Component {
public:
    using Component::Component;

    // Once its EntityView knows the entity.
    void Initialize();

private:
    void ShowModel(const Engine::Handle<Engine::GameObject>& model);

    Engine::Handle<EntityView> entityView_;
    Engine::Handle<Engine::GameObject> model_;
};

}  // namespace Fight
