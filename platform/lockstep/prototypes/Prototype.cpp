/*
 * Finds the entities that prototypes name by map id, and logs their errors under the prototype's
 * name.
 */
#include "platform/lockstep/prototypes/Prototype.h"

#include "platform/lockstep/frame/FrameBase.h"

namespace Lockstep {

EntityRef PrototypeContext::Resolve(int mapEntityId) const {
    if (mapEntityId <= 0) return {};
    // Id 1 is at index 0. An entry without an entity counts as unknown too.
    if (static_cast<std::size_t>(mapEntityId) <= entities_.size() && entities_[mapEntityId - 1])
        return entities_[mapEntityId - 1];
    Error("there is no map entity " + std::to_string(mapEntityId));
    return {};
}

void PrototypeContext::Error(const std::string& what) const {
    frame_.Log(LogLevel::Error, name_ + ": " + what);
}

}  // namespace Lockstep
