#pragma once

#include "platform/lockstep/physics/Physics3D.h"
#include "simulation/model/frame/Frame.h"

// The parts of a character. A function raises std::invalid_argument when the part is missing in the data. The
// character then loses its turn.
namespace Simulation {

template <class T>
const T& Existing(const T* asset) {
    return asset ? *asset : throw std::invalid_argument("a character without its configuration");
}

// For the character whose turn it is, these are looked up only once.
inline MKcc& ControllerOf(Frame& frame, Lockstep::EntityRef character) {
    MKcc* const own = frame.RoleContext.Entity() == character ? frame.RoleContext.Kcc() : nullptr;
    return own ? *own : frame.Get<MKcc>(character);
}
inline MKcc& ControllerOf(Frame& frame, const Role& role) {
    return ControllerOf(frame, role.EntityRef);
}
inline Lockstep::Transform3D& TransformOf(Frame& frame, Lockstep::EntityRef character) {
    Lockstep::Transform3D* const own =
        frame.RoleContext.Entity() == character ? frame.RoleContext.Transform3D() : nullptr;
    return own ? *own : frame.Get<Lockstep::Transform3D>(character);
}
inline Lockstep::Transform3D& TransformOf(Frame& frame, const Role& role) {
    return TransformOf(frame, role.EntityRef);
}
inline Lockstep::Body3D& BodyOf(Frame& frame, const Role& role) {
    return frame.Get<Lockstep::Body3D>(role.EntityRef);
}
inline const Lockstep::Transform3D& TransformOf(const Frame& frame, const Role& role) {
    return frame.Get<Lockstep::Transform3D>(role.EntityRef);
}

inline const RoleConfig& ConfigOf(Frame& frame, const Role& role) {
    const bool isItsTurn = frame.RoleContext.Entity() == role.EntityRef;
    return Existing(isItsTurn ? frame.RoleContext.roleConfig() : frame.Assets.RoleConfig(role.Config));
}
inline const CharacterController3DConfig& ControllerConfigOf(Frame& frame, Lockstep::EntityRef character) {
    const bool isItsTurn = frame.RoleContext.Entity() == character;
    return Existing(isItsTurn ? frame.RoleContext.characterConfig()
                              : frame.FindAsset(frame.Get<MKcc>(character)._config));
}
inline const SkillConfig& SkillsOf(const Frame& frame, const Role& role) {
    return Existing(frame.Assets.SkillConfig(role.skillConfig));
}

inline Lockstep::Fixed GameTime(const Frame& frame) {
    return frame.Global().gameTime;
}

// In seconds and metres: a little less than the number in the name.
inline constexpr Lockstep::Fixed Below0_01 = Lockstep::Fixed::FromRaw(655);
inline constexpr Lockstep::Fixed Below0_05 = Lockstep::Fixed::FromRaw(3275);
inline constexpr Lockstep::Fixed Below0_1 = Lockstep::Fixed::FromRaw(6553);

}  // namespace Simulation
