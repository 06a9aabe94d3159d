#pragma once

#include "platform/lockstep/entities/ComponentSignals.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Simulation {

// What an entity does to a character that touches it, because of one of its components.
struct ContactRoute {
    using Handler = void (*)(Frame& frame, Lockstep::EntityRef character, const Lockstep::Hit3D& hit);

    bool (*Has)(const Frame& frame, Lockstep::EntityRef entity);  // whether the entity has the component
    // For triggers. Stay is called in every tick, also in that of Enter.
    Handler Enter = nullptr;
    Handler Stay = nullptr;
    Handler Exit = nullptr;
    // For solid things, after the character has responded to the contact itself.
    Handler Collide = nullptr;

    template <class TComponent>
    static bool On(const Frame& frame, Lockstep::EntityRef entity) {
        return frame.Has<TComponent>(entity);
    }
};
// For an entity with several of the components, the handlers of all of them are called, in this order.
using ContactRoutes = std::vector<ContactRoute>;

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
