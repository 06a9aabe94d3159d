#pragma once

#include "platform/lockstep/frame/FrameBase.h"
#include "platform/lockstep/physics/Contacts3D.h"
#include "platform/lockstep/systems/Signals.h"

namespace Simulation {

class Frame;

// Signals, by which systems tell each other something within a tick. A system listens by deriving from the
// interface.
class ISignalActionCallback_Refresh {
public:
    virtual ~ISignalActionCallback_Refresh() = default;
    virtual void ActionCallback_Refresh(Frame& frame, Lockstep::EntityRef entity) = 0;
};
class ISignalRoleSpawnCallback {
public:
    virtual ~ISignalRoleSpawnCallback() = default;
    virtual void RoleSpawnCallback(Frame& frame, Lockstep::EntityRef roleEntity) = 0;
};
class ISignalGameStart2Inprogress {
public:
    virtual ~ISignalGameStart2Inprogress() = default;
    virtual void GameStart2Inprogress(Frame& frame) = 0;
};
// A character has come into a trigger, is in it, or has left it. Static colliders can be triggers as well.
class ISignalCharacterTriggerEnterCallback {
public:
    virtual ~ISignalCharacterTriggerEnterCallback() = default;
    virtual void CharacterTriggerEnterCallback(Frame& frame, Lockstep::EntityRef character,
                                               Lockstep::Hit3D hit) = 0;
};
class ISignalCharacterTriggerCallback {
public:
    virtual ~ISignalCharacterTriggerCallback() = default;
    virtual void CharacterTriggerCallback(Frame& frame, Lockstep::EntityRef character,
                                          Lockstep::Hit3D hit) = 0;
};
class ISignalCharacterTriggerExitCallback {
public:
    virtual ~ISignalCharacterTriggerExitCallback() = default;
    virtual void CharacterTriggerExitCallback(Frame& frame, Lockstep::EntityRef character,
                                              Lockstep::Hit3D hit) = 0;
};

// Raises the signals. An exception in a listener ends the signal and reaches the caller.
class FrameSignals {
public:
    explicit FrameSignals(Frame& frame);

    void ActionCallback_Refresh(Lockstep::EntityRef entity);
    void RoleSpawnCallback(Lockstep::EntityRef roleEntity);
    void GameStart2Inprogress();
    void CharacterTriggerEnterCallback(Lockstep::EntityRef character, const Lockstep::Hit3D& hit);
    void CharacterTriggerCallback(Lockstep::EntityRef character, const Lockstep::Hit3D& hit);
    void CharacterTriggerExitCallback(Lockstep::EntityRef character, const Lockstep::Hit3D& hit);

private:
    Frame& frame_;
    Lockstep::SignalListeners<ISignalActionCallback_Refresh> actionCallback_;
    Lockstep::SignalListeners<ISignalRoleSpawnCallback> roleSpawn_;
    Lockstep::SignalListeners<ISignalGameStart2Inprogress> gameStart_;
    Lockstep::SignalListeners<ISignalCharacterTriggerEnterCallback> triggerEnter_;
    Lockstep::SignalListeners<ISignalCharacterTriggerCallback> trigger_;
    Lockstep::SignalListeners<ISignalCharacterTriggerExitCallback> triggerExit_;
};

}  // namespace Simulation
