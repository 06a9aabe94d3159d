#include "simulation/model/frame/FrameSignals.h"

#include "simulation/model/frame/Frame.h"

namespace Simulation {

FrameSignals::FrameSignals(Frame& frame)
    : frame_(frame),
      actionCallback_(frame.Systems()),
      roleSpawn_(frame.Systems()),
      gameStart_(frame.Systems()),
      triggerEnter_(frame.Systems()),
      trigger_(frame.Systems()),
      triggerExit_(frame.Systems()) {}

void FrameSignals::ActionCallback_Refresh(Lockstep::EntityRef entity) {
    actionCallback_.Raise(frame_, &ISignalActionCallback_Refresh::ActionCallback_Refresh, entity);
}

void FrameSignals::RoleSpawnCallback(Lockstep::EntityRef roleEntity) {
    roleSpawn_.Raise(frame_, &ISignalRoleSpawnCallback::RoleSpawnCallback, roleEntity);
}

void FrameSignals::GameStart2Inprogress() {
    gameStart_.Raise(frame_, &ISignalGameStart2Inprogress::GameStart2Inprogress);
}

void FrameSignals::CharacterTriggerEnterCallback(Lockstep::EntityRef character, const Lockstep::Hit3D& hit) {
    triggerEnter_.Raise(frame_, &ISignalCharacterTriggerEnterCallback::CharacterTriggerEnterCallback,
                        character, hit);
}

void FrameSignals::CharacterTriggerCallback(Lockstep::EntityRef character, const Lockstep::Hit3D& hit) {
    trigger_.Raise(frame_, &ISignalCharacterTriggerCallback::CharacterTriggerCallback, character, hit);
}

void FrameSignals::CharacterTriggerExitCallback(Lockstep::EntityRef character, const Lockstep::Hit3D& hit) {
    triggerExit_.Raise(frame_, &ISignalCharacterTriggerExitCallback::CharacterTriggerExitCallback, character,
                       hit);
}

}  // namespace Simulation
