/*
 * Pairs each signal of this layer with an interface that systems implement and a method that
 * raises it. When BuiltInSignals is made, it searches the frame's systems once for each interface
 * and keeps what it finds. Raising a signal then goes through the private Raise into the frame's
 * Guard, and from there to the enabled listeners in the order of the system list. The listener
 * lists hold plain pointers, so the systems have to outlive this object.
 */
#pragma once

#include "platform/lockstep/frame/FrameBase.h"
#include "platform/lockstep/physics/Contacts3D.h"
#include "platform/lockstep/systems/Signals.h"

namespace Lockstep {

// PlayerConnectedSystem raises this after it has marked the player as connected in the frame.
class ISignalOnPlayerConnected {
public:
    virtual ~ISignalOnPlayerConnected() = default;
    virtual void OnPlayerConnected(FrameBase& frame, int player) = 0;
};
// PlayerConnectedSystem raises this after it has marked the player as not connected. If a player
// leaves and comes in the same tick, this signal is the first of the two.
class ISignalOnPlayerDisconnected {
public:
    virtual ~ISignalOnPlayerDisconnected() = default;
    virtual void OnPlayerDisconnected(FrameBase& frame, int player) = 0;
};
// A player's data came, for the first time or for the next round.
class ISignalOnPlayerDataSet {
public:
    virtual ~ISignalOnPlayerDataSet() = default;
    virtual void OnPlayerDataSet(FrameBase& frame, int player) = 0;
};
// EntityPrototypeSystem listens too and makes the entities of the new map. Systems before it in
// the list hear the signal before that, systems after it once the entities are made.
class ISignalOnMapChanged {
public:
    virtual ~ISignalOnMapChanged() = default;
    virtual void OnMapChanged(FrameBase& frame, AssetRef<MapAsset> previousMap) = 0;
};
class ISignalOnEntityPrototypeMaterialized {
public:
    virtual ~ISignalOnEntityPrototypeMaterialized() = default;
    virtual void OnEntityPrototypeMaterialized(FrameBase& frame, EntityRef entity,
                                               AssetRef<EntityPrototype> prototype) = 0;
};
// The collision comes by value, so a listener that changes its copy does not affect what the next
// listener gets.
class ISignalOnCollisionEnter3D {
public:
    virtual ~ISignalOnCollisionEnter3D() = default;
    virtual void OnCollisionEnter3D(FrameBase& frame, Collision3D collision) = 0;
};
class ISignalOnCollision3D {
public:
    virtual ~ISignalOnCollision3D() = default;
    virtual void OnCollision3D(FrameBase& frame, Collision3D collision) = 0;
};
class ISignalOnTriggerEnter3D {
public:
    virtual ~ISignalOnTriggerEnter3D() = default;
    virtual void OnTriggerEnter3D(FrameBase& frame, Trigger3D trigger) = 0;
};
class ISignalOnTrigger3D {
public:
    virtual ~ISignalOnTrigger3D() = default;
    virtual void OnTrigger3D(FrameBase& frame, Trigger3D trigger) = 0;
};
class ISignalOnTriggerExit3D {
public:
    virtual ~ISignalOnTriggerExit3D() = default;
    virtual void OnTriggerExit3D(FrameBase& frame, Trigger3D trigger) = 0;
};

// Raises the signals of this layer. What a listener throws is logged and ends that signal only.
class BuiltInSignals {
public:
    // Systems() has to return the complete list by now, as systems added later would not be heard.
    explicit BuiltInSignals(FrameBase& frame) : frame_(frame) {}

    void OnPlayerConnected(int player) const {
        Raise(playerConnected_, &ISignalOnPlayerConnected::OnPlayerConnected, player);
    }
    void OnPlayerDisconnected(int player) const {
        Raise(playerDisconnected_, &ISignalOnPlayerDisconnected::OnPlayerDisconnected, player);
    }
    void OnPlayerDataSet(int player) const {
        Raise(playerDataSet_, &ISignalOnPlayerDataSet::OnPlayerDataSet, player);
    }
    void OnMapChanged(AssetRef<MapAsset> previousMap) const {
        Raise(mapChanged_, &ISignalOnMapChanged::OnMapChanged, previousMap);
    }
    void OnEntityPrototypeMaterialized(EntityRef entity, AssetRef<EntityPrototype> prototype) const {
        Raise(prototypeMaterialized_, &ISignalOnEntityPrototypeMaterialized::OnEntityPrototypeMaterialized,
              entity, prototype);
    }
    void OnCollisionEnter3D(const Collision3D& collision) const {
        Raise(collisionEnter_, &ISignalOnCollisionEnter3D::OnCollisionEnter3D, collision);
    }
    void OnCollision3D(const Collision3D& collision) const {
        Raise(collision_, &ISignalOnCollision3D::OnCollision3D, collision);
    }
    void OnTriggerEnter3D(const Trigger3D& trigger) const {
        Raise(triggerEnter_, &ISignalOnTriggerEnter3D::OnTriggerEnter3D, trigger);
    }
    void OnTrigger3D(const Trigger3D& trigger) const {
        Raise(trigger_, &ISignalOnTrigger3D::OnTrigger3D, trigger);
    }
    void OnTriggerExit3D(const Trigger3D& trigger) const {
        Raise(triggerExit_, &ISignalOnTriggerExit3D::OnTriggerExit3D, trigger);
    }

private:
    // The handler's own parameter types decide what a listener gets: a collision passed here by
    // reference is copied for the call. The lambda may capture by reference only as long as Guard
    // runs it before it returns.
    template <class TSignal, class THandler, class... TArguments>
    void Raise(const SignalListeners<TSignal>& listeners, THandler handler,
               const TArguments&... arguments) const {
        frame_.Guard([&] { listeners.Raise(frame_, handler, arguments...); });
    }

    // Has to stay above the lists: members are initialized in the order of their declaration, and
    // each list below reads frame_.
    FrameBase& frame_;
    const SignalListeners<ISignalOnPlayerConnected> playerConnected_{frame_.Systems()};
    const SignalListeners<ISignalOnPlayerDisconnected> playerDisconnected_{frame_.Systems()};
    const SignalListeners<ISignalOnPlayerDataSet> playerDataSet_{frame_.Systems()};
    const SignalListeners<ISignalOnMapChanged> mapChanged_{frame_.Systems()};
    const SignalListeners<ISignalOnEntityPrototypeMaterialized> prototypeMaterialized_{frame_.Systems()};
    const SignalListeners<ISignalOnCollisionEnter3D> collisionEnter_{frame_.Systems()};
    const SignalListeners<ISignalOnCollision3D> collision_{frame_.Systems()};
    const SignalListeners<ISignalOnTriggerEnter3D> triggerEnter_{frame_.Systems()};
    const SignalListeners<ISignalOnTrigger3D> trigger_{frame_.Systems()};
    const SignalListeners<ISignalOnTriggerExit3D> triggerExit_{frame_.Systems()};
};

}  // namespace Lockstep
