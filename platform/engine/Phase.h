#pragma once

namespace Engine {

// The parts of a frame in their order. Posted work runs before them all (see MainThread).
enum class Phase {
    PhysicsStep,  // none, one or several times, as game time passes
    Update,
    LateUpdate,
    Draw,
    EndOfFrame,
};

}  // namespace Engine
