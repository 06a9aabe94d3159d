#pragma once

#include "platform/lockstep/numbers/Transform3D.h"
#include "simulation/model/BattleAssets.schema.h"
#include "simulation/model/Characters.schema.h"
#include "simulation/model/frame/FrameAssets.h"

namespace Simulation {

// The character that the rules are dealing with. It is no part of the frame's state.
class RoleContext {
public:
    void Set(Lockstep::FrameBase& frame, Lockstep::EntityRef entity) noexcept {
        Clear();
        frame_ = &frame;
        entity_ = entity;
    }
    void Clear() noexcept { *this = {}; }
    // Whether its bot has made up its mind in this tick.
    bool HasBotInput = false;

    // All of these are null when there is no such thing.
    Lockstep::EntityRef Entity() const noexcept { return entity_; }
    Lockstep::Transform3D* Transform3D() const { return Component<Lockstep::Transform3D>(); }
    Role* Player() const { return Component<Role>(); }
    MKcc* Kcc() const { return Component<MKcc>(); }
    const CharacterController3DConfig* characterConfig() const {
        return Kcc() ? frame_->FindAsset(Kcc()->_config) : nullptr;
    }
    const RoleConfig* roleConfig() const { return Player() ? frame_->FindAsset(Player()->Config) : nullptr; }

private:
    template <class T>
    T* Component() const {
        return frame_ ? frame_->TryGet<T>(entity_) : nullptr;
    }

    Lockstep::FrameBase* frame_ = nullptr;
    Lockstep::EntityRef entity_;
};

}  // namespace Simulation
