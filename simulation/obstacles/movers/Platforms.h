#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/frame/Frame.h"

// The engines in the legs and steps of movers. Each one moves or turns one entity, and other code may move
// the same entity as well. An engine without time or way never arrives.
namespace Simulation::ItemRules {

// Moves the entity by `position` within `time` seconds, evenly or by a curve, after a wait of `cd` seconds.
// With a radius, the entity rolls along as a ball.
void Initialize(Frame& frame, PlatformMove& platform, Lockstep::EntityRef entity,
                AssetRefPlatformConfig curveConfig, Lockstep::Fixed time,
                const Lockstep::FixedVector3& position, Lockstep::Fixed cd, Lockstep::Fixed Rotate_Radius);
void SetEnable(Frame& frame, PlatformMove& platform, bool enable);
void Update(Frame& frame, PlatformMove& platform);

// Tips a cube over its lower edge, once for each metre of `direct`. `cd` is the wait before each time in
// seconds, and `cubeSpeed` the speed in degrees a second.
void Initialize(PlatformCubeRoll& platform, Lockstep::EntityRef entity, const Lockstep::FixedVector3& direct,
                Lockstep::Fixed cubeSize, Lockstep::Fixed cubeSpeed, Lockstep::Fixed cd);
void SetEnable(Frame& frame, PlatformCubeRoll& platform, bool enable);
void Update(Frame& frame, PlatformCubeRoll& platform);

// Turns the entity by the fields `angle`, `time`, `curveConfig`, `isFixed` and `startRotation`, which the
// owner of the engine has to set before.
void Initialize(Frame& frame, PlatformRotate& platform, Lockstep::EntityRef entity);
void SetEnable(Frame& frame, PlatformRotate& platform, bool enable);
void Rotate(Frame& frame, PlatformRotate& platform);

}  // namespace Simulation::ItemRules
