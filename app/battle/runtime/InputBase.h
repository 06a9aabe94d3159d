#pragma once

#include "base/events/Event.h"
#include "platform/engine/scene/Space.h"
#include "platform/lockstep/run/Callbacks.h"

namespace Fight {

// A button that is read once a tick. A press that ends before the next tick still counts for that tick. Of
// two quick taps, ticks see both: the second one comes a tick later when the button was up between two ticks
// only.
class TickButton {
public:
    TickButton& operator=(bool isHeld) noexcept {
        wasPressed_ |= isHeld && !isHeld_;
        isHeld_ = isHeld;
        return *this;
    }
    operator bool() const noexcept { return isHeld_; }

    // Whether the button is held, or was pressed since the last call. Call it once a tick.
    bool Take() noexcept {
        wasDown_ = !(wasDown_ && wasPressed_) && (std::exchange(wasPressed_, false) || isHeld_);
        return wasDown_;
    }
    // What the last Take returned.
    bool WasDown() const noexcept { return wasDown_; }

private:
    bool isHeld_ = false;
    bool wasPressed_ = false;
    bool wasDown_ = false;  // in the last tick
};

// What the player wants the runner to do. Keys, game pads and touch controls write it, and each tick reads
// it.
class InputBase : public Varnis::ListenerOwner {
public:
    // Listens to FightBase::Inst(), which must not be null.
    InputBase();

    TickButton Jump;
    TickButton Skill;
    // Direction of the stick as the camera sees it: X is right, Z is ahead. Its length is at most 1.
    Engine::Vector3 Joystickt;
    float CameraAngleAxisY = 0;  // yaw of the camera, in degrees
    // True while keys or a game pad steer, false while the controls on the screen do.
    bool usePCInput = true;
    // Whether the right stick of a game pad is away from its centre.
    bool isCameraStickAway = false;

    // How many steps of a tutorial lock each control. 0 is unlocked.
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
    void HearClick();

    bool isClickOnButton_ = false;  // the mouse came down on a button, which has the click for itself
};

}  // namespace Fight
