#include "simulation/obstacles/ItemRules.h"
#include "simulation/obstacles/carriers/Carriers.h"

namespace Simulation {

using Lockstep::Transform3D;

void ItemRules::Init(Frame& frame, bounce& pad, Lockstep::EntityRef entity) {
    if (!HasPlace(frame, entity)) return;
    pad.lastTransform = frame.Get<Transform3D>(entity);
    pad.lastPosition = pad.lastTransform.Position;
}

void ItemRules::Update(Frame& frame, bounce& pad, Lockstep::EntityRef entity) {
    const Transform3D* const transform = frame.TryGet<Transform3D>(entity);
    if (!transform) return;
    pad.velocity = transform->Position - pad.lastPosition;
    pad.lastPosition = transform->Position;
}

void ItemRules::LaterUpdate(Frame& frame, bounce& pad, Lockstep::EntityRef entity) {
    if (const Transform3D* const transform = frame.TryGet<Transform3D>(entity))
        pad.lastTransform = *transform;
}

}  // namespace Simulation
