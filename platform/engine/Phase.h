#pragma once

namespace Engine {

// The parts of a frame in their order.
enum class Phase {
    Input,        // followed by posted work (see MainThread)
    PhysicsStep,  // none, one or several times a frame, by the game time that has passed
    Update,
    LateUpdate,
    Draw,
    EndOfFrame,
    Present,  // the frame appears on the screen
};

}  // namespace Engine
