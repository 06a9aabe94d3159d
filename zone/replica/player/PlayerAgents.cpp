/*
 * Takes agents through their life: Add initialises one at once and queues its start on the zone,
 * the two update passes step it, and Remove queues its end and disposal. Clear doesn't queue but
 * ends agents on the spot. An agent that reports its end is removed by the next pass that reaches
 * it.
 */
#include "zone/replica/player/PlayerAgents.h"

#include <algorithm>
#include <typeinfo>
#include <utility>

#include "zone/replica/LayerZone.h"
#include "zone/replica/player/LayerPlayer.h"

namespace Varnis::Game3D::Slave::Layer {

using Agent::AbstractAgent;

namespace {

const std::type_info& TypeOfAgent(const AbstractAgent& agent) {
    return typeid(agent);
}

}  // namespace

Ref<AbstractAgent> PlayerAgents::Add(const Ref<AbstractAgent>& agent) {
    if (std::ranges::find(agents_, agent) != agents_.end()) return nullptr;
    if (!agent->IsDuplicate()) {
        const std::type_info& type = TypeOfAgent(*agent);
        const auto isReplaced = [&](const Ref<AbstractAgent>& other) { return TypeOfAgent(*other) == type; };
        // Moves the agents of this class to the tail and keeps the order of the rest, on which Get
        // depends. With B1, A, B2 in the list, adding B3 leaves A, B3.
        const auto replaced = std::ranges::stable_partition(agents_, std::not_fn(isReplaced));
        const std::vector gone(replaced.begin(), replaced.end());
        agents_.erase(replaced.begin(), replaced.end());
        // The list no longer holds these agents, so code run by Dispose can change it without
        // harm.
        for (const Ref<AbstractAgent>& other : gone) other->Dispose();
    }
    agents_.push_back(agent);
    agent->InternalInit(owner_);
    owner_.Parent().QueueTask([agent](LayerZone&) { agent->InternalStart(); });
    return agent;
}

bool PlayerAgents::Remove(const Ref<AbstractAgent>& agent) {
    const auto found = std::ranges::find(agents_, agent);
    if (found == agents_.end()) return false;
    // `agent` may refer to this element of agents_, so the removed agent is kept here.
    const Ref<AbstractAgent> removed = *found;
    agents_.erase(found);
    owner_.Parent().QueueTask([removed](LayerZone&) {
        removed->InternalEnd();
        removed->Dispose();
    });
    return true;
}

void PlayerAgents::Clear() {
    // Emptying the list first keeps this loop valid if an ending agent adds or removes others.
    for (const Ref<AbstractAgent>& agent : std::exchange(agents_, {})) {
        agent->InternalEnd();
        agent->Dispose();
    }
}

template <class Step>
void PlayerAgents::Update(Step step) {
    ForEach([&](const Ref<AbstractAgent>& agent) {
        // ForEach walks a copy, so an agent disposed of earlier in this pass can still turn up
        // here.
        if (agent->IsDisposed()) return;
        if (agent->IsEnd()) {
            Remove(agent);
        } else {
            step(*agent);
        }
    });
}

void PlayerAgents::BeginUpdate(std::int32_t intervalMS) {
    Update([=](AbstractAgent& agent) { agent.InternalBeginUpdate(intervalMS); });
}

void PlayerAgents::EndUpdate(std::int32_t intervalMS) {
    Update([=](AbstractAgent& agent) { agent.InternalEndUpdate(intervalMS); });
}

}  // namespace Varnis::Game3D::Slave::Layer
