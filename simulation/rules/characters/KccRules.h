#pragma once

#include <optional>
#include <span>

#include "simulation/model/frame/Frame.h"

namespace Simulation {

// Is told what a character's controller touches. `character` is the one that moves.
class IMKCCCallbacks3D {
public:
    virtual ~IMKCCCallbacks3D() = default;
    // Something solid. When this returns false, the controller goes on as if it were not there.
    virtual bool OnCharacterCollision3D(Frame& frame, Lockstep::EntityRef character,
                                        const Lockstep::Hit3D& hit) = 0;
    // Another character, which does not stand in the way.
    virtual void OnCharacterCollision3DRole(Frame& frame, Lockstep::EntityRef character,
                                            const Lockstep::Hit3D& hit) = 0;
    // RoleRules::CharacterTrigger3D calls these.
    virtual void OnCharacterTrigger3D(Frame& frame, Lockstep::EntityRef character,
                                      const Lockstep::Hit3D& hit) = 0;
    virtual void OnCharacterTriggerEnter3D(Frame& frame, Lockstep::EntityRef character,
                                           const Lockstep::Hit3D& hit) = 0;
    virtual void OnCharacterTriggerExit3D(Frame& frame, Lockstep::EntityRef character,
                                          const Lockstep::Hit3D& hit) = 0;
};

// The character controller. It turns the way that a character wants to go into a step that leads out of walls
// and along the ground. Its foot is a sphere that stands on the character's position.
namespace KccRules {

using Lockstep::Fixed;
using Lockstep::FixedVector3;

enum class MovementType { None, FreeFall, SlopeFall, Horizontal };

// What the surroundings allow.
struct Movement {
    MovementType Type = MovementType::FreeFall;
    bool Grounded = false;
    int ContactCount = 0;
    Fixed Penetration;  // of the deepest contact that counts
    FixedVector3 NearestNormal;
    FixedVector3 AverageNormal;
    FixedVector3 GroundNormal;
    FixedVector3 Tangent;  // along the ground
    FixedVector3 SlopeTangent;
    FixedVector3 Correction;  // the way out of everything that the character overlaps
};

// Without a configuration, the default one counts.
void Init(Frame& frame, MKcc& controller, Lockstep::AssetRef<CharacterController3DConfig> config);
void SetConfig(Frame& frame, MKcc& controller, Lockstep::AssetRef<CharacterController3DConfig> config);
// Adds `impulse` to the upward speed, or the controller's own impulse. Without `ignoreGrounded` only from the
// ground.
void Jump(MKcc& controller, bool ignoreGrounded, std::optional<Fixed> impulse = {});

struct MoveOptions {
    // These replace what the configuration and the frame say.
    std::optional<std::int32_t> LayerMask;
    std::optional<bool> UseManifoldNormal;
    std::optional<Fixed> DeltaTime;
};
// Moves the character by one step. `direction` is where it wants to go, of any length.
void Move(Frame& frame, Lockstep::EntityRef entity, const Lockstep::Shape3D& shape,
          const FixedVector3& direction, IMKCCCallbacks3D* callbacks, const MoveOptions& options = {});
Movement ComputeRawMovement(Frame& frame, Lockstep::EntityRef entity, const Lockstep::Shape3D& shape,
                            const FixedVector3& direction, IMKCCCallbacks3D* callbacks,
                            const MoveOptions& options = {});
void ComputeRawSteer(Frame& frame, Lockstep::EntityRef entity, const Movement& movement, Fixed deltaTime);

// The place where a character ends that has moved between two positions. A way that is longer than the radius
// of its foot ends at the first thing that stands in it. The foot then overlaps that thing a little, so that
// the next step deals with it.
FixedVector3 StopAtWalls(Frame& frame, Lockstep::EntityRef entity, const FixedVector3& from,
                         const FixedVector3& to);

bool HasSameTrigger(const Lockstep::Hit3D& hit, std::span<const Lockstep::Hit3D> hits) noexcept;
// Sorts the hits from `lo` to `hi`, the deepest first. The order of equal ones is part of the rules, and must
// not change.
void QuickSortOverlapPenetration(std::span<Lockstep::Hit3D> hits, int lo, int hi) noexcept;

}  // namespace KccRules
}  // namespace Simulation
