#pragma once

#include <vector>

#include "zone/replica/AbstractAgent.h"
#include "zone/replica/Names.h"

namespace Varnis::Game3D::Slave::Layer {

// The agents of the own player, which do something for him, such as following a way. Their events OnStart and
// OnEnd are raised in the next frame of the zone.
class PlayerAgents {
public:
    explicit PlayerAgents(LayerPlayer& owner) : owner_(owner) {}

    // Replaces agents of the same class, unless IsDuplicate allows several; the replaced ones are disposed of
    // without OnEnd. Null if the agent is already there.
    Ref<Agent::AbstractAgent> Add(const Ref<Agent::AbstractAgent>& agent);
    // False if the agent is not there.
    bool Remove(const Ref<Agent::AbstractAgent>& agent);
    // Ends all agents at once.
    void Clear();

    int Count() const { return static_cast<int>(agents_.size()); }
    // The first agent of the class T. Null if there is none.
    template <class T>
    Ref<T> Get() const {
        for (const auto& agent : agents_)
            if (auto found = agent.template As<T>()) return found;
        return nullptr;
    }
    // Calls `action` for the agents that are there now. It may add and remove agents.
    template <class Action>
    void ForEach(Action&& action) const {
        if (agents_.empty()) return;
        for (const auto& agent : std::vector(agents_)) action(agent);
    }

    // Called in each frame, before and after its messages. Agents that have finished are removed.
    void BeginUpdate(std::int32_t intervalMS);
    void EndUpdate(std::int32_t intervalMS);

private:
    template <class Step>
    void Update(Step step);

    LayerPlayer& owner_;
    std::vector<Ref<Agent::AbstractAgent>> agents_;
};

}  // namespace Varnis::Game3D::Slave::Layer
