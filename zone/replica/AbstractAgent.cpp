/*
 * Finds the zone of an agent through its owner, and disposes of agents.
 */
#include "zone/replica/AbstractAgent.h"

#include <utility>

#include "zone/replica/player/LayerPlayer.h"

namespace Varnis::Game3D::Slave::Agent {

Layer::LayerZone& AbstractAgent::Zone() const {
    return owner_->Parent();
}

void AbstractAgent::Dispose() {
    // Set first, so a second call, even one from within OnDispose, returns at once.
    if (std::exchange(isDisposed_, true)) return;
    OnStart.Clear();
    OnEnd.Clear();
    OnDispose();
    owner_ = nullptr;
}

}  // namespace Varnis::Game3D::Slave::Agent
