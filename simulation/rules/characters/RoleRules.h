#pragma once

#include "simulation/rules/characters/KccRules.h"
#include "simulation/rules/characters/RoleFlags.h"

// A character: how it moves, what it meets on the course, and what it does to others. RoleSystem calls most
// of this in the order of a tick. `role` is always that of the frame; its other components are found by its
// EntityRef, so all of this also works for a character whose turn it is not.
namespace Simulation::RoleRules {

// The tag of static colliders that one slides on.
inline constexpr std::string_view slideTag = "Slide";

// --- What it is (Role.cpp) ---

void Initialize(Frame& frame, Lockstep::EntityRef entity, Role& role);
void SetBodyShape(Frame& frame, Role& role, bool isNormal);
// At the start of a round, once it stands where it begins.
void Spawn(Frame& frame, Role& role);
// Whoever is disabled cannot be touched, and does nothing.
void SetEnable(Frame& frame, Role& role, bool state);
// First for all characters, before obstacles add to their movement.
void UpdateFirst(Frame& frame, Role& role);
// All that it wants and suffers in a tick, but for its triggers and its step.
void Update(Frame& frame, Role& role);
// What the participant came with. Null for a bot that fills a free place.
const RuntimePlayer* GetRuntimeConfig(const Frame& frame, const Role& role);
bool IsConnected(const Frame& frame, const Role& role);
// Something else moves it: a pipe, or nobody while the tutorial holds it.
bool UnKccCollider(const Role& role);
void SetRotation(Frame& frame, Role& role, const Lockstep::FixedQuaternion& rotation);

// --- Its own movement (RoleMovement.cpp) ---

// What its player or bot wants in this tick, as far as it is free to do so.
Input GetInput(Frame& frame, Role& role);
void SetDefaultInput(const Frame& frame, const Role& role, Input& input);
void ResetMove(Frame& frame, Role& role);
void ClearMove(Frame& frame, Role& role);
void UpdateRotate(Frame& frame, Role& role);
void UpdateAnimat(Frame& frame, Role& role);
void UpdateRush(Frame& frame, Role& role);
void UpdateRotation(Frame& frame, Role& role);
// What a press on the button does. In the air, a jump becomes a rush; on its way down, it breaks a
// knock-down.
void Jump(Frame& frame, Role& role, MKcc& controller);
void Rush(Frame& frame, Role& role, MKcc& controller);
const RushConfig& GetRushConfig(Frame& frame, const Role& role);
void AddRushVelocity(Role& role, const RushConfig& config, const Lockstep::FixedVector3& velocity);
// At once, or after the time that the configuration gives.
void RushCancelPre(Frame& frame, Role& role, bool forceNoCancelTime);
void RushCancel(Role& role);
// The controller's, with that of its body on demand.
Lockstep::FixedVector3 GetMoveVelocity(const Frame& frame, const Role& role, bool containPhy);
Lockstep::FixedVector3 GetProjectVelocity(const Frame& frame, const Role& role,
                                          const Lockstep::FixedVector3& direct, bool containPhy);
// The step of this tick.
void Move(Frame& frame, Role& role, IMKCCCallbacks3D* callbacks);

// --- What it touches (RoleContacts.cpp) ---

// -1 finds out, 0 and 1 decide.
void SetIsGround(Frame& frame, Role& role, int forceIsGround);
// Always true: the contact counts.
bool OnCharacterCollision3D(Frame& frame, Role& role, const Lockstep::Hit3D& hit);
void ColliderOtherRole(Frame& frame, Role& role, const Lockstep::Hit3D& hit);
// Tells which triggers it came into, is in and left since the last time.
void CharacterTrigger3D(Frame& frame, Role& role, IMKCCCallbacks3D* callbacks);
// Something that the character could say now.
void SendSpeechEvent(Frame& frame, Role& role, SpeechType type);
void SendSpeechToAll(Frame& frame, SpeechType type);
void TriggerSpeech(Frame& frame, Role& role, Simulation::TriggerSpeech& trigger);

// --- Knocked down, and up again (RoleHit.cpp) ---

void Hit(Frame& frame, Role& role, const Lockstep::FixedVector3& force, const Lockstep::FixedVector3& point);
void SetHitState(Frame& frame, Role& role, bool state);
void SetHitDirect(Frame& frame, Role& role, Lockstep::FixedVector3 velocity);
void UpdateHitRotate(Frame& frame, Role& role);
void UpdateHit(Frame& frame, Role& role);
// Begins to get up, when it has come to rest.
void CancelHit(Frame& frame, Role& role);
// Gets up at once, as soon as that is allowed.
bool HitBreak(Frame& frame, Role& role);
// Touches an entity while it is down.
void MutilHit(Frame& frame, Role& role, const Lockstep::FixedVector3& normal);

// --- Skills (RoleSkills.cpp) ---

void UpdateSkill(Frame& frame, Role& role);
void ExecutePushSkill(Frame& frame, Role& role);
void ExecutePullSkill(Frame& frame, Role& role);
void ExecuteHitSkill(Frame& frame, Role& role);
void UpdateSkillHit(Frame& frame, Role& role);
void SkillHitColliderOther(Frame& frame, Role& role, Lockstep::EntityRef other);
void CancelSkillHit(Frame& frame, Role& role, bool force);
// On its feet and with its hands free, to use a skill as well as to suffer one.
bool CanUseSkill(const Frame& frame, const Role& role);
// Blanks its input until then.
void UnInputTimePoint(Role& role, Lockstep::Fixed time);

// --- Its way along the course (RoleRace.cpp) ---

// To its place at the start.
void Teleport(Frame& frame, Role& role, Lockstep::EntityRef entity, int tStartPositionIndex,
              const Lockstep::FixedVector3& position, const Lockstep::FixedQuaternion& rotation);
void StartRace(Role& role);
void Die(Frame& frame, Role& role);
void UpdateDie(Frame& frame, Role& role);
void Rebirth(Frame& frame, Role& role);
void InitCheckPoint(Frame& frame, Role& role);
// Each of these is told the name of the static collider.
void TriggerCheckPoint(Frame& frame, Role& role, std::string_view checkName);
void TriggerCameraPoint(Frame& frame, Role& role, std::string_view checkName);
void TriggerFinishArea(Frame& frame, Role& role, std::string_view endName);
void SetNowCheckPointIndex(Frame& frame, Role& role, int index);
void FinishRace(Frame& frame, Role& role, bool isWin);
void MoveToCheer(Frame& frame, Role& role, std::string_view endName);
void MoveToCheerFinish(Frame& frame, Role& role);
// Squared, to the nearest end of the course.
Lockstep::Fixed GetDisSqrFromFinish(const Frame& frame, const Role& role);

// --- Forces, and what carries it (RoleForces.cpp). Kinds of ground tell more: see Ground. ---

// Pushes its body; gives the force that acts. The view hears of it when there is a point.
Lockstep::FixedVector3 AddForce(Frame& frame, Role& role, const Lockstep::FixedVector3& force,
                                const Lockstep::FixedVector3& point);
Lockstep::FixedVector3 AddForceHead(Frame& frame, Role& role, const Lockstep::FixedVector3& force);
void UpdateGroundVelocity(Frame& frame, Role& role);
void SetMoveToTarget(Frame& frame, Role& role, const Lockstep::FixedVector3& targetPosition);
void UpdateMoveToTarget(Frame& frame, Role& role);
void MoveToTargetFinish(Frame& frame, Role& role);
// Takes it into a pipe, which moves it from then on, or lets it out.
void SetPipeline(Frame& frame, Role& role, const Lockstep::FixedVector3& tDirect, bool state);

}  // namespace Simulation::RoleRules
