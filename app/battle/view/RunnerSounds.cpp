#include "app/battle/view/RunnerSounds.h"

#include <algorithm>

#include "app/battle/view/FightAudioCtrl.h"
#include "platform/lockstep/physics/Physics3D.h"
#include "simulation/model/systems/ObjectLayer.h"
#include "simulation/rules/characters/RoleFlags.h"

namespace Fight {

using namespace Simulation;

namespace {

// Whether there is nothing but water below the character.
bool IsAboveWater(const Frame& frame, const Role& role) {
    constexpr Lockstep::Fixed deep = 60;
    const Lockstep::FixedVector3& place = role.lastPosition;
    return !frame.Physics().CastLine(place, place - Lockstep::FixedVector3::Up * deep,
                                     ObjectLayerMask::KccCollider);
}

}  // namespace

void RunnerSounds::Play(const SoundSet& sound) {
    if (FightAudioCtrl* const sounds = FightAudioCtrl::Inst())
        sounds->PlayAudio_3D(sound.audioName, object_, false,
                             sound.volume * (isOwn_ ? 1 : config_->othersVolume));
}

void RunnerSounds::Update(const Frame& frame, const Role& role, bool isOwn) {
    isOwn_ = isOwn;
    const bool isInPipe = role.roleAnimatState == RoleAnimatState::Pipeline;
    if (std::exchange(isInPipe_, isInPipe) != isInPipe)
        Play(isInPipe ? config_->pipeInAudio : config_->pipeOutAudio);

    const int ticks = std::max(frame.Number() - std::exchange(lastTick_, frame.Number()), 0);
    const bool isFlying =
        RoleRules::Is(role, RoleRules::IsEnable) && !isInPipe && !RoleRules::Is(role, RoleRules::IsGrounded);
    constexpr int hop = 6;  // ticks in the air; fewer are a bump in the ground
    if (!isFlying) {
        if (isOwn && airTicks_ > hop && !isInPipe && RoleRules::Is(role, RoleRules::IsGrounded))
            Play(config_->landAudio);
        airTicks_ = 0;
        isFalling_ = false;
        return;
    }
    airTicks_ += ticks;
    constexpr Lockstep::Fixed fast = -10;  // metres a second; faster than after a jump
    if (!isOwn || isFalling_ || role.finalVelocity.Y > fast || !IsAboveWater(frame, role)) return;
    isFalling_ = true;
    Play(config_->fallAudio);
}

void RunnerSounds::Step(const Frame& frame, const Role& role) {
    // The legs also move in the air and in the water, where no steps are heard.
    if (!RoleRules::Is(role, RoleRules::IsEnable) || !RoleRules::Is(role, RoleRules::IsGrounded)) return;
    Play({StepOn(frame, role), config_->moveAudio.volume});
}

const std::string& RunnerSounds::StepOn(const Frame& frame, const Role& role) const {
    const RoleViewConfig::Steps& steps = config_->moveAudio;
    if (frame.Exists(role.mudData.entity)) return steps.mudAudio;
    const auto* const ground =
        role.ground.hit.IsStatic() ? frame.Physics().FindStatic(role.ground.hit.StaticCollider) : nullptr;
    if (!ground) return steps.normalAudio;  // the ground moves or gives way
    if (ground->Asset) return steps.iceAudio;
    // Ground with more than this many metres from its middle to its edge is grass.
    constexpr Lockstep::Fixed wide = 14;
    const Lockstep::FixedVector3& half = ground->Shape.HalfExtents;
    return std::min(half.X, half.Z) > wide ? steps.grassAudio : steps.normalAudio;
}

}  // namespace Fight
