#pragma once

#include <algorithm>
#include <span>

#include "platform/lockstep/physics/Contacts3D.h"
#include "simulation/model/frame/Frame.h"

namespace Simulation {

// A kind of ground, or of what one walks through, and how it moves characters: mud, a band, a trampoline.
// Characters know none of them. They tell and ask every kind, and a kind on which somebody does not stand
// leaves them alone.
//
// Each kind is one file above the rules, and overrides what it needs. What it remembers of a character lies
// in the frame: in a field of Role, or in a component that it adds to the character.
class Ground {
public:
    virtual ~Ground() = default;

    // --- Contact with the trigger of such an entity ---
    virtual void Enter(Frame&, Role&, const Lockstep::Hit3D&) const {}
    virtual void Stay(Frame&, Role&, const Lockstep::Hit3D&) const {}  // in every tick, the first included
    virtual void Leave(Role&, Lockstep::EntityRef) const {}
    // The character died, or was put somewhere else.
    virtual void Forget(Role&) const {}

    // --- In every tick ---
    // How fast it walks. A rush adds to that.
    virtual void Walk(Frame&, Role&) const {}
    // After the rush: the last word.
    virtual void Hold(Frame&, Role&) const {}

    // --- When it leaves the ground, and comes back ---
    virtual bool AllowsJump(const Frame&, const Role&) const { return true; }
    virtual bool AllowsRush(const Role&) const { return true; }
    // What a jump from the ground lacks, in metres a second.
    virtual Lockstep::Fixed JumpLoss(const Role&) const { return 0; }
    virtual void Jump(Role&) const {}
    virtual void Land(Role&) const {}

    // Whether an entity takes those along who stand on it, wherever it moves and turns.
    virtual bool Carries(const Frame&, Lockstep::EntityRef) const { return true; }

    // --- For characters ---
    // All kinds, in their order. Set where the list of systems is put together; until then there are none.
    static inline std::span<const Ground* const> All;
    // Tell(&Ground::Walk, frame, role)
    template <class... TParameters, class... TArguments>
    static void Tell(void (Ground::*what)(TParameters...) const, TArguments&&... arguments) {
        for (const Ground* const kind : All) (kind->*what)(arguments...);
    }
    // Whether all of them say yes.
    template <class... TParameters, class... TArguments>
    static bool Ask(bool (Ground::*what)(TParameters...) const, TArguments&&... arguments) {
        return std::ranges::all_of(All, [&](const Ground* kind) { return (kind->*what)(arguments...); });
    }
};

}  // namespace Simulation
