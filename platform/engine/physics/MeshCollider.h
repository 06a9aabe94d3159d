#pragma once

#include "platform/engine/scene/Component.h"

namespace Engine {

// Lets questions (SceneQueries.h) meet the mesh that its object shows, wherever the object goes. Bodies pass
// through it, and triggers do not notice it.
class MeshCollider final : public Component {
public:
    using Component::Component;

    // Takes it away at once. Its memory goes with its object.
    void Remove();
};

}  // namespace Engine
