/*
 * Runs each character that is not culled through its update, its triggers and its movement, and
 * turns contacts into effects. The system hands itself to the trigger check and to Move as
 * receiver of their callbacks, so a character's contacts are dealt with within its own turn.
 * Contacts with entities go through Route and the table of routes built in the constructor; static
 * colliders, which Route passes over, are told apart by their tag on entering. The signals for
 * other systems come last.
 */
#include "simulation/rules/characters/RoleSystem.h"

#include "simulation/model/Obstacles.schema.h"
#include "simulation/rules/characters/CharacterParts.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::Hit3D;

}  // namespace

void FirstSystem::Update(Lockstep::FrameBase& frame) {
    for (const auto [entity, role] : frame.Walk<Role>())
        if (!frame.IsCulled(entity)) RoleRules::UpdateFirst(static_cast<Frame&>(frame), *role);
}

RoleSystem::RoleSystem(const ContactRoutes& obstacles) {
    routes_.push_back(
        {.Has = &ContactRoute::On<DeadArea>, .Enter = [](Frame& frame, EntityRef character, const Hit3D&) {
             RoleRules::Die(frame, frame.Get<Role>(character));
         }});
    // Route goes through the table in this order, so an area that is also an obstacle kills first
    // and speaks last.
    routes_.insert(routes_.end(), obstacles.begin(), obstacles.end());
    routes_.push_back({.Has = &ContactRoute::On<TriggerSpeech>,
                       .Enter = [](Frame& frame, EntityRef character, const Hit3D& hit) {
                           RoleRules::TriggerSpeech(frame, frame.Get<Role>(character),
                                                    frame.Get<TriggerSpeech>(hit.Entity));
                       }});
}

void RoleSystem::Update(Lockstep::FrameBase& base) {
    Frame& frame = static_cast<Frame&>(base);
    for (const auto [entity, role] : frame.Walk<Role>()) {
        if (frame.IsCulled(entity)) continue;
        // Set anew for each character and cleared after the loop, so that no entity of an earlier
        // turn lingers.
        frame.RoleContext.Set(frame, entity);
        // An error in the data of one character is logged, and all others still get their turn.
        frame.Guard([&, role = role] {
            // An error in one step skips the steps after it for this character, in this tick.
            RoleRules::Update(frame, *role);
            RoleRules::CharacterTrigger3D(frame, *role, this);
            RoleRules::Move(frame, *role, this);
        });
    }
    frame.RoleContext.Clear();
}

void RoleSystem::OnAdded(Lockstep::FrameBase& frame, EntityRef entity, Role* role) {
    RoleRules::Initialize(static_cast<Frame&>(frame), entity, *role);
}

void RoleSystem::Route(Frame& frame, EntityRef character, const Hit3D& hit,
                       ContactRoute::Handler ContactRoute::*contact) const {
    if (hit.IsStatic()) return;
    // A disabled character can only leave triggers.
    if (contact != &ContactRoute::Exit && !RoleRules::Is(frame.Get<Role>(character), RoleRules::IsEnable))
        return;
    // The role was tested once, before the loop: when one route disables it, later matching routes
    // are still called. A route without a handler for this kind of contact is passed over.
    for (const ContactRoute& route : routes_)
        if (route.*contact && route.Has(frame, hit.Entity)) (route.*contact)(frame, character, hit);
}

bool RoleSystem::OnCharacterCollision3D(Frame& frame, EntityRef character, const Hit3D& hit) {
    Role* const role = frame.TryGet<Role>(character);
    if (!role) return true;
    RoleRules::OnCharacterCollision3D(frame, *role, hit);
    Route(frame, character, hit, &ContactRoute::Collide);
    return true;
}

void RoleSystem::OnCharacterCollision3DRole(Frame& frame, EntityRef character, const Hit3D& hit) {
    if (Role* const role = frame.TryGet<Role>(character)) RoleRules::ColliderOtherRole(frame, *role, hit);
}

void RoleSystem::OnCharacterTriggerEnter3D(Frame& frame, EntityRef character, const Hit3D& hit) {
    Route(frame, character, hit, &ContactRoute::Enter);
    // Only a static collider gives an area here, so a contact acts either through Route or through
    // its tag, not both.
    const Lockstep::StaticCollider3D* const area =
        hit.IsStatic() ? frame.Physics().FindStatic(hit.StaticCollider) : nullptr;
    if (area) {
        Role& role = frame.Get<Role>(character);
        if (area->Tag == deadTag)
            RoleRules::Die(frame, role);
        else if (area->Tag == checkTag)
            RoleRules::TriggerCheckPoint(frame, role, area->Name);
        else if (area->Tag == finishTag)
            RoleRules::TriggerFinishArea(frame, role, area->Name);
        else if (area->Tag == cameraTag)
            RoleRules::TriggerCameraPoint(frame, role, area->Name);
    }
    frame.Signals.CharacterTriggerEnterCallback(character, hit);
}

void RoleSystem::OnCharacterTrigger3D(Frame& frame, EntityRef character, const Hit3D& hit) {
    Route(frame, character, hit, &ContactRoute::Stay);
    frame.Signals.CharacterTriggerCallback(character, hit);
}

void RoleSystem::OnCharacterTriggerExit3D(Frame& frame, EntityRef character, const Hit3D& hit) {
    Route(frame, character, hit, &ContactRoute::Exit);
    // Sent for static colliders too, though Route does nothing for them.
    frame.Signals.CharacterTriggerExitCallback(character, hit);
}

}  // namespace Simulation
