#pragma once

#include "base/events/Event.h"
#include "platform/engine/scene/Space.h"
#include "platform/lockstep/run/Callbacks.h"

namespace Fight {

// A button for the ticks of a battle. A press that ends before the next tick counts for that tick all the
// same.
class TickButton {
public:
    TickButton& operator=(bool isHeld) noexcept {
        isHeld_ = isHeld;
        wasPressed_ |= isHeld;
        return *this;
    }
    operator bool() const noexcept { return isHeld_; }

    // For a tick.
    bool Take() noexcept { return std::exchange(wasPressed_, false) || isHeld_; }

private:
    bool isHeld_ = false;
    bool wasPressed_ = false;
};

// What the player wants his runner to do. Keys, game pads and touch controls write it, and each tick takes
// it.
class InputBase : public Varnis::ListenerOwner {
public:
    // Listens to the FightBase that there is.
    InputBase();

    TickButton Jump;
    TickButton Skill;
    // X goes sideways and Z ahead, as the camera sees it; not longer than 1.
    Engine::Vector3 Joystickt;
    float CameraAngleAxisY = 0;  // in degrees
    // Keys and game pads steer, not the controls on the screen.
    bool usePCInput = true;
    // The right stick of a game pad is not at rest.
    bool isCameraStickAway = false;

    // A tutorial has locked what is not 0.
    int lockCameraX = 0;
    int lockCameraY = 0;
    int lockJoystickt = 0;
    int LockJump = 0;
    int LockSkill = 0;  // no effect: a tutorial never takes the skill away
    int lockUI = 0;

    void PollInput(Lockstep::InputPoll& poll);
    void ResetLock();

private:
    void OnStartGame();
    void Update();
    void HearCameraStick();
};

}  // namespace Fight
