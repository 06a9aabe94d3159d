#pragma once

#include <vector>

#include "platform/lockstep/physics/Manifold.h"

namespace Lockstep {

// Finds the speeds with which bodies do not run into each other, and moves apart those that overlap.
//
// A body has six numbers for all that it does: along the three axes, and turning about them as the speed of
// its mass, at the distance Gyration. Then mass is all that counts, and no shape has a tensor of its own.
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
        Fixed Tolerance;  // how much it may overlap

        // Of its centre.
        constexpr FixedVector3 LinearWay() const noexcept { return FromParts({Way[0], Way[1], Way[2]}); }
    };

    // For this many pairs to each body, memory is taken once and for all.
    static constexpr std::size_t UsualContacts = 6;

    void Begin(Fixed tickLength, std::size_t bodyCount);
    // By the numbers that Add gave, from 0.
    std::vector<Body> Bodies;

    // What the bodies would touch, if they went their ways. The second one is -1 for what no body can move;
    // that one came by `secondWay` since the last tick. `pressure` is what PressureOf gave for this pair
    // then: whatever stands on each other comes to rest by it. Gives their number for PressureOf.
    int AddContacts(const Manifold& manifold, int first, int second, const FixedVector3& secondWay,
                    std::int64_t pressure);
    std::int64_t PressureOf(int contacts) const noexcept;

    // In this order. After the second call the ways are those of the new speeds.
    void SolveSpeeds() noexcept;
    void SetWay(Body& body) const noexcept;
    void SolveWays() noexcept;
    void Bounce() noexcept;

private:
    // One direction in which two bodies must not move as they like.
    struct Row {
        Motion First;
        Motion Second;
        std::int64_t Share;  // of the speed between both that one unit of impulse changes, inverted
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
        bool Turn;                 // false when neither ever does, as with characters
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
    // The speed, or the way, between both along the row.
    std::int64_t Between(const Contacts& contacts, const Row& row, Motion Body::*motion) const noexcept;
    void Push(const Contacts& contacts, const Row& row, std::int64_t impulse, Motion Body::*motion) noexcept;
    void PushEvenly(Contacts& contacts, std::int64_t impulse) noexcept;
    // Gives whether it changed anything.
    bool Solve(Contacts& contacts) noexcept;

    std::vector<Contacts> contacts_;
    std::int64_t tick_ = 1;
};

}  // namespace Lockstep
