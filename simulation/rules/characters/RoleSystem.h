#pragma once

#include "platform/lockstep/entities/ComponentSignals.h"
#include "simulation/rules/ObstacleHooks.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Simulation {

// Begins the movement of each character, before obstacles and the character itself add to it.
class FirstSystem : public Lockstep::SystemBase {
public:
    void Update(Lockstep::FrameBase& frame) override;
};

// Runs all characters, one after the other, and tells each what it touches.
class RoleSystem : public Lockstep::SystemBase,
                   public Lockstep::ISignalOnComponentAdded<Role>,
                   public IMKCCCallbacks3D {
public:
    // Static colliders with these tags are areas of the course.
    static constexpr std::string_view checkTag = "CheckArea";
    static constexpr std::string_view deadTag = "DeadArea";
    static constexpr std::string_view finishTag = "FinishArea";
    static constexpr std::string_view cameraTag = "CameraArea";

    // `obstacles` tells what obstacles do to characters that touch them.
    explicit RoleSystem(const ContactRoutes& obstacles = {});

    void Update(Lockstep::FrameBase& frame) override;
    void OnAdded(Lockstep::FrameBase& frame, Lockstep::EntityRef entity, Role* role) override;

    bool OnCharacterCollision3D(Frame& frame, Lockstep::EntityRef character,
                                const Lockstep::Hit3D& hit) override;
    void OnCharacterCollision3DRole(Frame& frame, Lockstep::EntityRef character,
                                    const Lockstep::Hit3D& hit) override;
    void OnCharacterTrigger3D(Frame& frame, Lockstep::EntityRef character,
                              const Lockstep::Hit3D& hit) override;
    void OnCharacterTriggerEnter3D(Frame& frame, Lockstep::EntityRef character,
                                   const Lockstep::Hit3D& hit) override;
    void OnCharacterTriggerExit3D(Frame& frame, Lockstep::EntityRef character,
                                  const Lockstep::Hit3D& hit) override;

private:
    void Route(Frame& frame, Lockstep::EntityRef character, const Lockstep::Hit3D& hit,
               ContactRoute::Handler ContactRoute::*contact) const;

    ContactRoutes routes_;
};

}  // namespace Simulation
