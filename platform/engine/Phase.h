#pragma once

namespace Engine {

// The parts of a frame in their order.
enum class Phase {
    Input,        // posted work follows it (see MainThread)
    PhysicsStep,  // none, one or several times, as game time passes
    Update,
    LateUpdate,
    Draw,
    EndOfFrame,
    Present,  // the player sees the frame
};

}  // namespace Engine
