#pragma once

#include <any>
#include <cstdint>

#include "base/events/Event.h"
#include "zone/replica/Names.h"
#include "zone/replica/terrain/ILayerZoneTerrain.h"

namespace Varnis::Game3D::Slave::Agent {

// Does something for the own player over many frames, such as following a way. LayerPlayer::AddAgent starts
// it with the next frame. It ends when IsEnd is true, or when it is removed.
class AbstractAgent {
public:
    AbstractAgent() = default;
    AbstractAgent(const AbstractAgent&) = delete;
    AbstractAgent& operator=(const AbstractAgent&) = delete;
    virtual ~AbstractAgent() = default;

    Event<AbstractAgent&> OnStart;
    Event<AbstractAgent&> OnEnd;
    // For the user of the agent.
    std::any Tag;

    // Null before the agent is added, and after it is disposed of.
    Layer::LayerPlayer* Owner() const noexcept { return owner_; }
    // The zone of the owner. The agent must have been added.
    Layer::LayerZone& Zone() const;

    virtual bool IsEnd() const = 0;
    // Whether the player may have several agents of exactly this class. If not, a new one replaces the old
    // one.
    virtual bool IsDuplicate() const = 0;

    // ---- What the player calls

    void InternalInit(Layer::LayerPlayer& owner) {
        owner_ = &owner;
        OnInit(owner);
    }
    void InternalStart() { OnStart(*this); }
    void InternalEnd() { OnEnd(*this); }
    void InternalBeginUpdate(std::int32_t intervalMS) { BeginUpdate(intervalMS); }
    void InternalEndUpdate(std::int32_t intervalMS) { EndUpdate(intervalMS); }
    bool IsDisposed() const noexcept { return isDisposed_; }
    void Dispose();

protected:
    virtual void OnInit(Layer::LayerPlayer& /*actor*/) {}
    // Owner() is still valid.
    virtual void OnDispose() {}
    // Called before and after the messages of each frame.
    virtual void BeginUpdate(std::int32_t /*intervalMS*/) {}
    virtual void EndUpdate(std::int32_t /*intervalMS*/) {}

private:
    Layer::LayerPlayer* owner_ = nullptr;
    bool isDisposed_ = false;
};

// An agent that moves the player along a way.
class AbstractMoveAgent : public AbstractAgent {
public:
    // The part of the way that is left.
    virtual Ref<ILayerWayPoint> WayPoints() const = 0;
    virtual bool IsFinish() const = 0;
};

}  // namespace Varnis::Game3D::Slave::Agent
