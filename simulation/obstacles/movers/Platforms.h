#pragma once

#include "simulation/model/Movers.schema.h"
#include "simulation/model/frame/Frame.h"

// The engines in the legs and steps of movers. Each moves the transform of one entity, and others may move
// that one, too. An engine without time or way never arrives.
namespace Simulation::ItemRules {

// A way, evenly or by a curve over `time` seconds, after a wait of `cd`. With a radius the entity rolls along
// as a ball.
void Initialize(Frame& frame, PlatformMove& platform, Lockstep::EntityRef entity,
                AssetRefPlatformConfig curveConfig, Lockstep::Fixed time,
                const Lockstep::FixedVector3& position, Lockstep::Fixed cd, Lockstep::Fixed Rotate_Radius);
void SetEnable(Frame& frame, PlatformMove& platform, bool enable);
void Update(Frame& frame, PlatformMove& platform);

// A cube that tips over its lower edge, once for each metre of `direct`, with a wait of `cd` before each
// time.
void Initialize(PlatformCubeRoll& platform, Lockstep::EntityRef entity, const Lockstep::FixedVector3& direct,
                Lockstep::Fixed cubeSize, Lockstep::Fixed cubeSpeed, Lockstep::Fixed cd);
void SetEnable(Frame& frame, PlatformCubeRoll& platform, bool enable);
void Update(Frame& frame, PlatformCubeRoll& platform);

// A turn by `angle`, `time`, `curveConfig`, `isFixed` and `startRotation`, which its owner sets before.
void Initialize(Frame& frame, PlatformRotate& platform, Lockstep::EntityRef entity);
void SetEnable(Frame& frame, PlatformRotate& platform, bool enable);
void Rotate(Frame& frame, PlatformRotate& platform);

}  // namespace Simulation::ItemRules
