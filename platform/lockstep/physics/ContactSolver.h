#pragma once

#include <vector>

#include "platform/lockstep/physics/Manifold.h"

namespace Lockstep {

// Finds the speeds with which bodies do not run into each other, and moves apart those that overlap.
//
// The motion of a body is six numbers: the speed along the three axes, and the turning about them, as the
// speed of a point at the distance Solid::Gyration from the middle. Then only the mass counts, and no shape
// needs a tensor of inertia.
class ContactSolver {
public:
    using Motion = std::array<std::int32_t, 6>;

    static constexpr int SpeedBits = 20;  // fraction bits of a speed in metres a second
    static constexpr std::int32_t MaxSpeed = 250 << SpeedBits;

    struct Body {
        FixedVector3 Centre;
        Motion Speed;
        Motion Way;            // in this tick, in the unit of Fixed
        std::int64_t Turning;  // 1 / Gyration with 24 fraction bits; 0 for what never turns
        Fixed InverseMass;
        Fixed Friction;
        Fixed Restitution;
        Fixed Tolerance;  // how far it may overlap others

        // The way of the body's centre.
        constexpr FixedVector3 LinearWay() const noexcept { return FromParts({Way[0], Way[1], Way[2]}); }
    };

    // For how many pairs to each body memory is reserved.
    static constexpr std::size_t UsualContacts = 6;

    void Begin(Fixed tickLength, std::size_t bodyCount);
    // The caller adds bodies after Begin. Contacts name them by their index.
    std::vector<Body> Bodies;

    // Adds the contacts that two bodies would have if they went their ways. `second` is -1 for something that
    // no body can move, and that has itself moved by `secondWay` since the last tick. `pressure` is what
    // PressureOf gave for the same pair in the last tick: with it, stacks of bodies come to rest. Returns a
    // number for PressureOf.
    int AddContacts(const Manifold& manifold, int first, int second, const FixedVector3& secondWay,
                    std::int64_t pressure);
    std::int64_t PressureOf(int contacts) const noexcept;

    // Call these in this order, and SetWay for each body: it sets the body's way to its new speed.
    void SolveSpeeds() noexcept;
    void SetWay(Body& body) const noexcept;
    void SolveWays() noexcept;
    void Bounce() noexcept;

private:
    // One direction in which a contact limits how two bodies move against each other.
    struct Row {
        Motion First;
        Motion Second;
        std::int64_t Share;  // the impulse that changes the speed between both by one unit
        std::int64_t Target;
        std::int64_t Impulse;
    };
    struct Normal : Row {
        std::int64_t Depth;
        std::int64_t Approach;
    };
    struct Contacts {
        int First;
        int Second;
        bool Turn;                 // false when neither body ever turns, as with characters
        std::int64_t FirstWeight;  // how much of an impulse each feels; 1 for the lighter one
        std::int64_t SecondWeight;
        std::int64_t Friction;
        std::int64_t Restitution;
        std::int64_t Tolerance;
        std::int64_t Pressure;  // in the last tick
        int NormalCount;
        int SlideCount;
        std::array<Normal, 4> Normals;
        std::array<Row, 3> Slides;
    };

    Row MakeRow(const Contacts& contacts, const Direction& direction, const FixedVector3& point,
                const FixedVector3& secondWay) const noexcept;
    void Finish(const Contacts& contacts, Row& row) const noexcept;
    // The speed between both bodies along the row, or the way between them, as `motion` chooses.
    std::int64_t Between(const Contacts& contacts, const Row& row, Motion Body::*motion) const noexcept;
    void Push(const Contacts& contacts, const Row& row, std::int64_t impulse, Motion Body::*motion) noexcept;
    void PushEvenly(Contacts& contacts, std::int64_t impulse) noexcept;
    // Returns whether anything changed.
    bool Solve(Contacts& contacts) noexcept;

    std::vector<Contacts> contacts_;
    std::int64_t tick_ = 1;
};

}  // namespace Lockstep
