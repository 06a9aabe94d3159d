/*
 * Switches the component off before its existence ends.
 */
#include "platform/engine/physics/MeshCollider.h"

namespace Engine {

void MeshCollider::Remove() {
    SetEnabled(false);
    EndExistence();
}

}  // namespace Engine
