#pragma once

#include <vector>

#include "zone/replica/AbstractAgent.h"
#include "zone/replica/Names.h"

namespace Varnis::Game3D::Slave::Layer {

// What the own player does by himself, as following a way. What an agent has begun or ended, its listeners
// hear with the next frame of the zone.
class PlayerAgents {
public:
    explicit PlayerAgents(LayerPlayer& owner) : owner_(owner) {}

    // Takes the place of those of its class, unless it is a duplicate; they are disposed without an end. Null
    // when it is there already.
    Ref<Agent::AbstractAgent> Add(const Ref<Agent::AbstractAgent>& agent);
    // False for one that is not there.
    bool Remove(const Ref<Agent::AbstractAgent>& agent);
    // Ends all of them at once.
    void Clear();

    int Count() const { return static_cast<int>(agents_.size()); }
    // The first of a class; null when there is none.
    template <class T>
    Ref<T> Get() const {
        for (const auto& agent : agents_)
            if (auto found = agent.template As<T>()) return found;
        return nullptr;
    }
    // Those that are there now. The action may add and remove some.
    template <class Action>
    void ForEach(Action&& action) const {
        if (agents_.empty()) return;
        for (const auto& agent : std::vector(agents_)) action(agent);
    }

    // Each frame, before the messages and after them. Those that have finished are removed.
    void BeginUpdate(std::int32_t intervalMS);
    void EndUpdate(std::int32_t intervalMS);

private:
    template <class Step>
    void Update(Step step);

    LayerPlayer& owner_;
    std::vector<Ref<Agent::AbstractAgent>> agents_;
};

}  // namespace Varnis::Game3D::Slave::Layer
