#pragma once

#include "platform/engine/scene/Component.h"

namespace Engine {

// Makes SceneQueries include the mesh that its object shows. Bodies pass through it, and triggers do not
// notice it.
class MeshCollider final : public Component {
public:
    using Component::Component;

    // Removes the component at once. Its memory is freed with the object.
    void Remove();
};

}  // namespace Engine
