#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>

#include "app/battle/view/CameraController.h"
#include "framework/uikit/nodes/Component.h"
#include "framework/uikit/nodes/Loader.h"

namespace Quen {

// Touch controls of a race: a stick, a jump, a skill that cools down, and the camera beside them. The device
// that was used last steers: these, or keys, mouse and game pad.
class RaceControls : public Varnis::ListenerOwner, public std::enable_shared_from_this<RaceControls> {
public:
    static constexpr float lsDistance = 180;  // how far the stick moves from its middle, in units

    explicit RaceControls(Kui::Ref<Kui::Component> view);

    // Whoever uses keys, a game pad or the mouse steers by them from now on. Call it in each frame, before
    // the camera moves.
    static void HearDevices();

    // Call it whenever the controls appear.
    void Refresh();
    // Call it in each frame, after the camera has moved.
    void Update();

    // Where the stick points, with length 1: X is right and Z ahead. Zero at rest.
    const Engine::Vector3& Direction() const noexcept { return direct_; }

private:
    using Touch = Kui::Ref<Kui::EventContext>;

    // Gives the stick a thumb that was there before it, since players wait for the race like this.
    void TakeWaitingThumb();
    // Tells the battle what the fingers do, as soon as the race runs.
    void Steer();

    void OnStickBegin(const Touch& touch);
    void OnStickMove(const Touch& touch);
    void OnStickEnd(const Touch& touch);
    void OnJumpBegin(const Touch& touch);
    void OnJumpEnd(const Touch& touch);
    void OnSkillClick(const Touch& touch);
    void OnSkillEnd(const Touch& touch);
    void OnCameraBegin(const Touch& touch);
    void OnCameraMove(const Touch& touch);
    void OnCameraEnd(const Touch& touch);

    Varnis::Task<> RefreshSkill();

    const Kui::Ref<Kui::Component> view_;
    const Kui::Ref<Kui::Node> stick_;
    const Kui::Vector2 stickRest_;  // in units of its base, so that it is valid on every screen
    const Kui::Ref<Kui::Node> skillButton_;
    const Kui::Ref<Kui::Loader> skillIconLoader_;
    const Kui::Ref<Kui::Loader> cdIcon_;
    const std::shared_ptr<Fight::CameraRotate> cameraRotate_ = std::make_shared<Fight::CameraRotate>();

    std::optional<std::int64_t> stickFinger_;
    Kui::Vector2 startPos_;
    Engine::Vector3 direct_;
    bool isJump_ = false;
    bool isSkill_ = false;
    std::map<std::int64_t, Kui::Vector2> cameraFingers_;  // where they are
    bool isTurning_ = false;                              // since one has moved, until any is lifted
};

}  // namespace Quen
