#pragma once

#include "simulation/rules/characters/KccRules.h"
#include "simulation/rules/characters/RoleFlags.h"

// A character: how it moves, what it meets on the course, and what it does to others. RoleSystem calls most
// of this in the order of a tick. `role` must be the one in the frame, never a copy. Its other components are
// found by its EntityRef, so all of this also works for a character whose turn it is not.
namespace Simulation::RoleRules {

// The tag of static colliders that one slides on.
inline constexpr std::string_view slideTag = "Slide";

// --- What it is (Role.cpp) ---

void Initialize(Frame& frame, Lockstep::EntityRef entity, Role& role);
void SetBodyShape(Frame& frame, Role& role, bool isNormal);
// Called at the start of a round, when the character stands at its start point.
void Spawn(Frame& frame, Role& role);
// A disabled character cannot be touched, and does nothing.
void SetEnable(Frame& frame, Role& role, bool state);
// Called for all characters first, before obstacles add to their movement.
void UpdateFirst(Frame& frame, Role& role);
// Everything that a character does and suffers in a tick, except for its triggers and its step.
void Update(Frame& frame, Role& role);
// The participant's start data. Null when there are none, as for bots in a test.
const RuntimePlayer* GetRuntimeConfig(const Frame& frame, const Role& role);
bool IsConnected(const Frame& frame, const Role& role);
// True when its own controller does not move the character: in a pipe, or while the tutorial holds it.
bool UnKccCollider(const Role& role);
void SetRotation(Frame& frame, Role& role, const Lockstep::FixedQuaternion& rotation);

// --- Its own movement (RoleMovement.cpp) ---

// What the character's player or bot wants in this tick, as far as the character is free to do it.
Input GetInput(Frame& frame, Role& role);
void SetDefaultInput(const Frame& frame, const Role& role, Input& input);
void ResetMove(Frame& frame, Role& role);
void ClearMove(Frame& frame, Role& role);
void UpdateRotate(Frame& frame, Role& role);
void UpdateAnimat(Frame& frame, Role& role);
void UpdateRush(Frame& frame, Role& role);
void UpdateRotation(Frame& frame, Role& role);
// What a press on the button does. A jump in the air becomes a rush. A character that was knocked down gets
// up by a jump, as soon as that is allowed.
void Jump(Frame& frame, Role& role, MKcc& controller);
void Rush(Frame& frame, Role& role, MKcc& controller);
const RushConfig& GetRushConfig(Frame& frame, const Role& role);
void AddRushVelocity(Role& role, const RushConfig& config, const Lockstep::FixedVector3& velocity);
// Ends a rush at once, or after the time that the configuration gives.
void RushCancelPre(Frame& frame, Role& role, bool forceNoCancelTime);
void RushCancel(Role& role);
// The speed of the character's controller, together with that of its body if `containPhy` is set.
Lockstep::FixedVector3 GetMoveVelocity(const Frame& frame, const Role& role, bool containPhy);
Lockstep::FixedVector3 GetProjectVelocity(const Frame& frame, const Role& role,
                                          const Lockstep::FixedVector3& direct, bool containPhy);
// Moves the character by the step of this tick.
void Move(Frame& frame, Role& role, IMKCCCallbacks3D* callbacks);

// --- What it touches (RoleContacts.cpp) ---

// -1 finds out whether the character stands on the ground; 0 and 1 set it.
void SetIsGround(Frame& frame, Role& role, int forceIsGround);
// Always true: the contact counts.
bool OnCharacterCollision3D(Frame& frame, Role& role, const Lockstep::Hit3D& hit);
void ColliderOtherRole(Frame& frame, Role& role, const Lockstep::Hit3D& hit);
// Reports the triggers that the character has entered, is in, or has left since the last call.
void CharacterTrigger3D(Frame& frame, Role& role, IMKCCCallbacks3D* callbacks);
// Tells the view that the character could say something now.
void SendSpeechEvent(Frame& frame, Role& role, SpeechType type);
void SendSpeechToAll(Frame& frame, SpeechType type);
void TriggerSpeech(Frame& frame, Role& role, Simulation::TriggerSpeech& trigger);

// --- Knocked down, and up again (RoleHit.cpp) ---

void Hit(Frame& frame, Role& role, const Lockstep::FixedVector3& force, const Lockstep::FixedVector3& point);
void SetHitState(Frame& frame, Role& role, bool state);
void SetHitDirect(Frame& frame, Role& role, Lockstep::FixedVector3 velocity);
void UpdateHitRotate(Frame& frame, Role& role);
void UpdateHit(Frame& frame, Role& role);
// The character begins to get up, if it has come to rest.
void CancelHit(Frame& frame, Role& role);
// The character stands again at once.
void HitCancel(Frame& frame, Role& role);
// The same for a character that wants to get up. False when that is not allowed yet.
bool HitBreak(Frame& frame, Role& role);
// The character has touched something while it is knocked down.
void MutilHit(Frame& frame, Role& role, const Lockstep::FixedVector3& normal);

// --- Skills (RoleSkills.cpp) ---

void UpdateSkill(Frame& frame, Role& role);
void ExecutePushSkill(Frame& frame, Role& role);
void ExecutePullSkill(Frame& frame, Role& role);
void ExecuteHitSkill(Frame& frame, Role& role);
void UpdateSkillHit(Frame& frame, Role& role);
void SkillHitColliderOther(Frame& frame, Role& role, Lockstep::EntityRef other);
void CancelSkillHit(Frame& frame, Role& role, bool force);
// True for a character that stands freely on the ground. Only then can it use a skill, or be pushed or pulled
// by one. The skill Hit also reaches others.
bool CanUseSkill(const Frame& frame, const Role& role);
// Ignores the character's input until this time of the match clock.
void UnInputTimePoint(Role& role, Lockstep::Fixed time);

// --- Its way along the course (RoleRace.cpp) ---

// Puts the character at its place at the start.
void Teleport(Frame& frame, Role& role, Lockstep::EntityRef entity, int tStartPositionIndex,
              const Lockstep::FixedVector3& position, const Lockstep::FixedQuaternion& rotation);
void StartRace(Role& role);
void Die(Frame& frame, Role& role);
void UpdateDie(Frame& frame, Role& role);
void Rebirth(Frame& frame, Role& role);
void InitCheckPoint(Frame& frame, Role& role);
// These get the name of the static collider that the character has entered.
void TriggerCheckPoint(Frame& frame, Role& role, std::string_view checkName);
void TriggerCameraPoint(Frame& frame, Role& role, std::string_view checkName);
void TriggerFinishArea(Frame& frame, Role& role, std::string_view endName);
void SetNowCheckPointIndex(Frame& frame, Role& role, int index);
void FinishRace(Frame& frame, Role& role, bool isWin);
void MoveToCheer(Frame& frame, Role& role, std::string_view endName);
void MoveToCheerFinish(Frame& frame, Role& role);
// The squared distance to the nearest end of the course.
Lockstep::Fixed GetDisSqrFromFinish(const Frame& frame, const Role& role);

// --- Forces, and what carries it (RoleForces.cpp). Kinds of ground tell more: see Ground. ---

// Pushes the character's body, and returns the force that acts. The view is only told when there is a point.
Lockstep::FixedVector3 AddForce(Frame& frame, Role& role, const Lockstep::FixedVector3& force,
                                const Lockstep::FixedVector3& point);
Lockstep::FixedVector3 AddForceHead(Frame& frame, Role& role, const Lockstep::FixedVector3& force);
void UpdateGroundVelocity(Frame& frame, Role& role);
void SetMoveToTarget(Frame& frame, Role& role, const Lockstep::FixedVector3& targetPosition);
void UpdateMoveToTarget(Frame& frame, Role& role);
void MoveToTargetFinish(Frame& frame, Role& role);
// With `state`, a pipe moves the character from now on. Without it, the character is free again.
void SetPipeline(Frame& frame, Role& role, const Lockstep::FixedVector3& tDirect, bool state);

}  // namespace Simulation::RoleRules
