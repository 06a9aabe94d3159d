#pragma once

#include "platform/engine/scene/Component.h"

namespace Engine {

// The ears of the player, where its object is. Of several that are on, the youngest hears.
class AudioListener final : public Component {
public:
    using Component::Component;

private:
    void OnCreated() override;
};

}  // namespace Engine
