#pragma once

#include <any>
#include <cstdint>

#include "base/events/Event.h"
#include "zone/replica/Names.h"
#include "zone/replica/terrain/ILayerZoneTerrain.h"

namespace Varnis::Game3D::Slave::Agent {

// Does something for the own player over many frames, as walking somewhere. LayerPlayer::AddAgent starts it
// with the next frame; it leaves when it IsEnd, or is removed.
class AbstractAgent {
public:
    AbstractAgent() = default;
    AbstractAgent(const AbstractAgent&) = delete;
    AbstractAgent& operator=(const AbstractAgent&) = delete;
    virtual ~AbstractAgent() = default;

    Event<AbstractAgent&> OnStart;
    Event<AbstractAgent&> OnEnd;
    // Free for the user.
    std::any Tag;

    // Null before it is added, and once it is disposed.
    Layer::LayerPlayer* Owner() const noexcept { return owner_; }
    // That of the owner, whom it needs.
    Layer::LayerZone& Zone() const;

    virtual bool IsEnd() const = 0;
    // Whether the player may have several of exactly this class. Otherwise a new one takes the place of the
    // old.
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
    // The owner is still known.
    virtual void OnDispose() {}
    // Before and after the messages of a frame.
    virtual void BeginUpdate(std::int32_t /*intervalMS*/) {}
    virtual void EndUpdate(std::int32_t /*intervalMS*/) {}

private:
    Layer::LayerPlayer* owner_ = nullptr;
    bool isDisposed_ = false;
};

// One that follows a way.
class AbstractMoveAgent : public AbstractAgent {
public:
    // What is left of it.
    virtual Ref<ILayerWayPoint> WayPoints() const = 0;
    virtual bool IsFinish() const = 0;
};

}  // namespace Varnis::Game3D::Slave::Agent
