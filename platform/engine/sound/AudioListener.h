#pragma once

#include "platform/engine/scene/Component.h"

namespace Engine {

// The ears of the player, at the place of its object. If several are on, the newest counts.
class AudioListener final : public Component {
public:
    using Component::Component;

private:
    void OnCreated() override;
};

}  // namespace Engine
