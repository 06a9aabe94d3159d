#pragma once

#include <optional>

#include "platform/lockstep/numbers/Transform3D.h"
#include "simulation/model/BattleAssets.schema.h"
#include "simulation/model/Characters.schema.h"
#include "simulation/model/frame/FrameAssets.h"

namespace Simulation {

// The character that the rules are dealing with, and what they have looked up for it since its turn began.
// This is no part of the frame's state.
class RoleContext {
public:
    void Set(Lockstep::FrameBase& frame, Lockstep::EntityRef entity) noexcept {
        Clear();
        frame_ = &frame;
        entity_ = entity;
    }
    void Clear() noexcept { *this = {}; }
    // True when the character's bot has already decided what to do in this tick.
    bool HasBotInput = false;

    // Each of these is null when the character has no such part.
    Lockstep::EntityRef Entity() const noexcept { return entity_; }
    Lockstep::Transform3D* Transform3D() { return GetCachedComponent(transform3D_); }
    Role* Player() { return GetCachedComponent(player_); }
    MKcc* Kcc() { return GetCachedComponent(kcc_); }
    const CharacterController3DConfig* characterConfig() {
        return GetCachedAsset(characterConfig_, Kcc(), &MKcc::_config);
    }
    const RoleConfig* roleConfig() { return GetCachedAsset(roleConfig_, Player(), &Role::Config); }

private:
    template <class T>
    T* GetCachedComponent(std::optional<T*>& cached) {
        if (!cached) cached = frame_ ? frame_->TryGet<T>(entity_) : nullptr;
        return *cached;
    }
    template <class T, class TComponent>
    const T* GetCachedAsset(std::optional<const T*>& cached, const TComponent* component,
                            Lockstep::AssetRef<T> TComponent::*asset) {
        if (!cached) cached = component ? frame_->FindAsset(component->*asset) : nullptr;
        return *cached;
    }

    Lockstep::FrameBase* frame_ = nullptr;
    Lockstep::EntityRef entity_;
    std::optional<Lockstep::Transform3D*> transform3D_;
    std::optional<Role*> player_;
    std::optional<MKcc*> kcc_;
    std::optional<const CharacterController3DConfig*> characterConfig_;
    std::optional<const RoleConfig*> roleConfig_;
};

}  // namespace Simulation
