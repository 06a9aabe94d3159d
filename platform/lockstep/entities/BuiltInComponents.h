#pragma once

#include "platform/lockstep/assets/AssetGuid.h"
#include "platform/lockstep/numbers/Transform3D.h"

namespace Lockstep {

class EntityView;

// The entity of the map from which this one was made: its index there, from 0.
struct MapEntityLink {
    std::int32_t MapEntity;
};

// What shows this entity on the screen.
struct ViewLink {
    AssetRef<EntityView> View;
};

}  // namespace Lockstep
