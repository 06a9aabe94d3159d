/*
 * Solves how bodies and their contacts act on each other in one tick, in whole numbers only. Each
 * contact becomes rows, directions along which two bodies may push each other, and the solver goes
 * over all rows several times until nothing changes or the passes run out. After Begin, the caller
 * fills Bodies with Speed and Way set, as AddContacts reads both, and then adds the contacts.
 * SolveSpeeds changes Speed, SetWay turns it into Way, SolveWays corrects Way alone, and Bounce
 * changes Speed once more. The pressure of a contact carries over from tick to tick through the
 * caller.
 */
#include "platform/lockstep/physics/ContactSolver.h"

#include <algorithm>

namespace Lockstep {
namespace {

using Precise::Multiply;
using Precise::One;

constexpr int RowBits = 28;  // fraction bits of a row
constexpr int SpeedPasses = 8;
constexpr int WayPasses = 4;
constexpr std::int64_t FarthestPush = Fixed::One.Raw / 4;  // in a pass, two bodies move apart by at most this

// No point of a body is farther from its middle than three times Gyration. Points deep inside another body
// may be, and are cut to this.
constexpr std::int32_t ToRow(std::int64_t value) noexcept {
    // Three with 28 fraction bits still fits into 32 bits, and the products with speeds leave room
    // in 64 bits to be summed.
    constexpr std::int64_t Farthest = std::int64_t{3} << RowBits;
    return static_cast<std::int32_t>(std::clamp(value, -Farthest, Farthest));
}

}  // namespace

// Numbers that AddContacts gave before are void after this, so read PressureOf first. The tick is
// at least 1, because ways are divided by it to get speeds.
void ContactSolver::Begin(Fixed tickLength, std::size_t bodyCount) {
    tick_ = std::max<std::int64_t>(tickLength.Raw, 1);
    Bodies.clear();
    contacts_.clear();
    Bodies.reserve(bodyCount);
    contacts_.reserve(bodyCount * UsualContacts);
}

// The second body's row has the opposite sign, so the sum is the speed of the first body as seen
// from the second. Along a normal, it is positive when they part. For a `Second` of -1 only the
// first body counts; the motion of the other thing is in the row's Target instead.
std::int64_t ContactSolver::Between(const Contacts& contacts, const Row& row,
                                    Motion Body::*motion) const noexcept {
    std::int64_t sum = 0;
    const auto add = [&](const Motion& direction, const Motion& speeds) {
        for (int i = 0; i < 3; ++i) sum += std::int64_t{direction[i]} * speeds[i];
        // The turning parts of the rows are zero then, so leaving them out changes nothing.
        if (!contacts.Turn) return;
        for (int i = 3; i < 6; ++i) sum += std::int64_t{direction[i]} * speeds[i];
    };
    add(row.First, Bodies[contacts.First].*motion);
    if (contacts.Second >= 0) add(row.Second, Bodies[contacts.Second].*motion);
    return sum >> RowBits;
}

// An impulse is measured as the speed it gives to a body of weight 1. With weights 1 and 1/4, an
// impulse of 4 changes the speeds by 4 and, the other way, by 1.
void ContactSolver::Push(const Contacts& contacts, const Row& row, std::int64_t impulse,
                         Motion Body::*motion) noexcept {
    const auto push = [&](Motion& speeds, const Motion& direction, std::int64_t weight) {
        const std::int64_t felt = Multiply(impulse, weight);
        const auto add = [&](int i) {
            speeds[i] = static_cast<std::int32_t>(speeds[i] + ((direction[i] * felt) >> RowBits));
        };
        for (int i = 0; i < 3; ++i) add(i);
        if (!contacts.Turn) return;
        for (int i = 3; i < 6; ++i) add(i);
    };
    push(Bodies[contacts.First].*motion, row.First, contacts.FirstWeight);
    if (contacts.Second >= 0) push(Bodies[contacts.Second].*motion, row.Second, contacts.SecondWeight);
}

ContactSolver::Row ContactSolver::MakeRow(const Contacts& contacts, const Direction& direction,
                                          const FixedVector3& point,
                                          const FixedVector3& secondWay) const noexcept {
    Row row{};
    const auto fill = [&](Motion& motion, const Body& body, int sign) {
        for (int i = 0; i < 3; ++i) motion[i] = ToRow(sign * direction[i] >> (30 - RowBits));
        if (body.Turning == 0) return;
        // The point belongs to the place after the way, so the arm starts from where the centre
        // will be by then.
        const FixedVector3 arm = point - body.Centre - body.LinearWay();
        const Direction lever = Precise::Cross(ToParts(arm), direction);
        for (int i = 0; i < 3; ++i) motion[i + 3] = ToRow((sign * lever[i] * body.Turning) >> (40 - RowBits));
    };
    fill(row.First, Bodies[contacts.First], 1);
    if (contacts.Second >= 0)
        fill(row.Second, Bodies[contacts.Second], -1);
    else if (secondWay != FixedVector3::Zero)
        row.Target = (Along(secondWay, direction).Raw << SpeedBits) / tick_;
    Finish(contacts, row);
    return row;
}

void ContactSolver::Finish(const Contacts& contacts, Row& row) const noexcept {
    const auto square = [](const Motion& motion) {
        std::int64_t sum = 0;
        for (const std::int64_t part : motion) sum += (part * part) >> RowBits;
        return sum;
    };
    const std::int64_t felt = Multiply(square(row.First), contacts.FirstWeight) +
                              Multiply(square(row.Second), contacts.SecondWeight);
    // The share is the inverse of what both bodies feel. Two equal bodies that do not turn feel 1
    // + 1, so the share is 1/2; against something immovable it is 1. A row that moves neither body
    // gets 0 and stays without effect.
    row.Share = felt > 0 ? (One << RowBits) / felt : 0;
}

// Indexes, Turn and the weights have to be set before the first MakeRow, which reads them through
// Finish and Between.
int ContactSolver::AddContacts(const Manifold& manifold, int first, int second, const FixedVector3& secondWay,
                               std::int64_t pressure) {
    const int number = static_cast<int>(contacts_.size());
    const Body& body = Bodies[first];
    Contacts& contacts = contacts_.emplace_back();
    contacts.First = first;
    contacts.Pressure = std::clamp<std::int64_t>(pressure, 0, MaxSpeed);
    contacts.Second = second;
    contacts.Turn = body.Turning != 0 || (second >= 0 && Bodies[second].Turning != 0);
    contacts.FirstWeight = One;
    contacts.SecondWeight = 0;
    Fixed friction = body.Friction, restitution = body.Restitution, tolerance = body.Tolerance;
    if (second >= 0) {
        const Body& other = Bodies[second];
        // The larger inverse mass divides both, so at least one of them must be above zero.
        // Inverse masses of 2 and 0.5 give weights 1 and 1/4.
        const std::int64_t most = std::max(body.InverseMass.Raw, other.InverseMass.Raw);
        contacts.FirstWeight = (body.InverseMass.Raw << 30) / most;
        contacts.SecondWeight = (other.InverseMass.Raw << 30) / most;
        friction = Fixed::FromRaw((friction + other.Friction).Raw / 2);
        restitution = std::max(restitution, other.Restitution);
        tolerance = std::max(tolerance, other.Tolerance);
    }
    // Shifted to the 30 fraction bits that Multiply takes away again.
    contacts.Friction = friction.Raw << 14;
    contacts.Restitution = restitution.Raw << 14;
    contacts.Tolerance = tolerance.Raw;

    contacts.NormalCount = manifold.Count;
    for (int i = 0; i < manifold.Count; ++i) {
        Normal& normal = contacts.Normals[i];
        static_cast<Row&>(normal) = MakeRow(contacts, manifold.Normal, manifold.Contacts[i].Point, secondWay);
        // Kept from before any impulse, since Bounce needs the speed of the impact. Negative when
        // the bodies come closer.
        normal.Approach = Between(contacts, normal, &Body::Speed) - normal.Target;
        // The depth before the bodies go their ways.
        const auto wayOf = [&](const Body& one) {
            return Precise::Dot(manifold.Normal, ToParts(one.LinearWay()));
        };
        // A way along the normal makes the overlap smaller, so adding it back gives the depth at
        // the start. A body that falls 0.3 m and would end 0.2 m deep has 0.2 - 0.3 = -0.1, a gap
        // of 0.1 m.
        normal.Depth =
            manifold.Contacts[i].Depth.Raw + wayOf(body) - (second < 0 ? 0 : wayOf(Bodies[second]));
        // Bodies with a gap between them may close it. Something that moves into a body pushes it only out of
        // the overlap beyond the tolerance.
        const std::int64_t way =
            normal.Depth < 0 ? normal.Depth : std::max<std::int64_t>(normal.Depth - tolerance.Raw, 0);
        const std::int64_t speed = (way << SpeedBits) / tick_;
        // That gap in a tick of 0.05 s allows an approach of 2 m/s, a target of -2. In an overlap
        // the target can only become lower: a floor rising at 2 m/s, 0.04 m beyond the tolerance,
        // asks for 0.8 m/s.
        if (normal.Depth < 0 || speed < normal.Target) normal.Target = speed;
    }

    // Friction acts in the middle of all contacts, and against turning on the spot when there are several.
    const Direction side = Precise::Normalise(Precise::Cross(manifold.Normal, AxisBeside(manifold.Normal)));
    const FixedVector3 middle = manifold.Middle();
    // These rows get `secondWay` too, so friction carries a body along with a floor that moves
    // sideways.
    contacts.Slides[0] = MakeRow(contacts, side, middle, secondWay);
    contacts.Slides[1] = MakeRow(contacts, Precise::Cross(manifold.Normal, side), middle, secondWay);
    contacts.SlideCount = 2;
    if (manifold.Count < 2 || !contacts.Turn) return number;
    // This row has no linear parts: it only slows the turning of both bodies against each other
    // about the normal.
    Row& turn = contacts.Slides[contacts.SlideCount++];
    turn = {};
    for (int i = 0; i < 3; ++i) {
        const std::int32_t part = ToRow(manifold.Normal[i] >> (30 - RowBits));
        turn.First[i + 3] = body.Turning == 0 ? 0 : part;
        if (second >= 0) turn.Second[i + 3] = Bodies[second].Turning == 0 ? 0 : -part;
    }
    Finish(contacts, turn);
    return number;
}

// Friction goes first, limited by the pressure found so far, and the normals have the last word,
// so that friction does not leave bodies running into each other.
bool ContactSolver::Solve(Contacts& contacts) noexcept {
    bool hasChanged = false;
    const auto change = [&](Row& row, std::int64_t low, std::int64_t high) {
        const std::int64_t missing = row.Target - Between(contacts, row, &Body::Speed);
        // The limits hold for the whole impulse, not for this change, so a later pass can take
        // back an earlier push. With 3 so far and -5 wanted, a normal ends at 0 and pushes by -3.
        const std::int64_t impulse = std::clamp(row.Impulse + Multiply(missing, row.Share), low, high);
        if (impulse == row.Impulse) return;
        Push(contacts, row, impulse - row.Impulse, &Body::Speed);
        row.Impulse = impulse;
        hasChanged = true;
    };
    std::int64_t pressure = 0;
    for (int i = 0; i < contacts.NormalCount; ++i) pressure += contacts.Normals[i].Impulse;
    const std::int64_t grip = Multiply(pressure, contacts.Friction);
    for (int i = 0; i < contacts.SlideCount; ++i) change(contacts.Slides[i], -grip, grip);
    if (contacts.NormalCount > 1) {
        // First all contacts together, so that a body that stands evenly does not begin to turn.
        std::int64_t missing = 0;
        for (int i = 0; i < contacts.NormalCount; ++i)
            missing += contacts.Normals[i].Target - Between(contacts, contacts.Normals[i], &Body::Speed);
        missing /= contacts.NormalCount;
        // Four contacts on the ground that miss 2 m/s on average give an impulse of 2, of which
        // each gets 0.5.
        PushEvenly(contacts, (missing << 30) / (contacts.FirstWeight + contacts.SecondWeight));
    }
    // Normals push but never pull, hence the lower limit of 0.
    for (int i = 0; i < contacts.NormalCount; ++i) change(contacts.Normals[i], 0, INT64_MAX / 4);
    return hasChanged;
}

void ContactSolver::PushEvenly(Contacts& contacts, std::int64_t impulse) noexcept {
    for (int i = 0; i < contacts.NormalCount; ++i) {
        Normal& normal = contacts.Normals[i];
        // Takes back no more than a contact has given, so its impulse never falls below zero.
        const std::int64_t change = std::max(impulse / contacts.NormalCount, -normal.Impulse);
        normal.Impulse += change;
        Push(contacts, normal, change, &Body::Speed);
    }
}

// Meant to be read after SolveSpeeds. What Bounce adds is not part of it.
std::int64_t ContactSolver::PressureOf(int contacts) const noexcept {
    std::int64_t pressure = 0;
    for (int i = 0; i < contacts_[contacts].NormalCount; ++i)
        pressure += contacts_[contacts].Normals[i].Impulse;
    return pressure;
}

void ContactSolver::SolveSpeeds() noexcept {
    // Starts from the pressure of the last tick, so that a stack at rest needs few corrections.
    // Solve can still take back what is too much.
    for (Contacts& contacts : contacts_) PushEvenly(contacts, contacts.Pressure);
    for (int pass = 0; pass < SpeedPasses; ++pass) {
        bool hasChanged = false;
        for (Contacts& contacts : contacts_) hasChanged |= Solve(contacts);
        if (!hasChanged) break;
    }
}

// Belongs between SolveSpeeds and SolveWays: called later, it would overwrite the corrected ways.
void ContactSolver::SetWay(Body& body) const noexcept {
    for (int i = 0; i < 6; ++i) {
        body.Speed[i] = std::clamp(body.Speed[i], -MaxSpeed, MaxSpeed);
        body.Way[i] = static_cast<std::int32_t>((body.Speed[i] * tick_) >> SpeedBits);
    }
}

// Changes ways and leaves speeds alone, so that moving bodies out of an overlap does not make them
// fly apart.
void ContactSolver::SolveWays() noexcept {
    for (int pass = 0; pass < WayPasses; ++pass) {
        bool hasChanged = false;
        for (const Contacts& contacts : contacts_) {
            for (int i = 0; i < contacts.NormalCount; ++i) {
                const Normal& normal = contacts.Normals[i];
                // Depth is from before the ways, so this is the overlap that would be left after
                // them, turning included.
                const std::int64_t depth = normal.Depth - Between(contacts, normal, &Body::Way);
                if (depth <= contacts.Tolerance) continue;
                // Pushes a little too far, so that a row of bodies settles sooner. Contacts with what nobody
                // can move come last, and push all the way: a body under a press stays above the ground.
                std::int64_t push = depth - contacts.Tolerance * 15 / 16;
                // With a tolerance of 1600 and a depth of 2000, the push is 2000 - 1500 = 500. Two
                // bodies take half of it, 250, and leave the rest to later passes.
                if (contacts.Second >= 0) push = std::min(push, FarthestPush) / 2;
                Push(contacts, normal, Multiply(push, normal.Share), &Body::Way);
                hasChanged = true;
            }
        }
        if (!hasChanged) break;
    }
}

// Comes after the ways are settled, so the new speed first moves the body when a way is next made
// from it.
void ContactSolver::Bounce() noexcept {
    constexpr std::int64_t Slowest = 1 << SpeedBits;
    for (Contacts& contacts : contacts_) {
        if (contacts.Restitution == 0) continue;
        for (int i = 0; i < contacts.NormalCount; ++i) {
            Normal& normal = contacts.Normals[i];
            // Only contacts that had to push, and were hit with at least 1 m/s, bounce. Otherwise
            // bodies at rest would keep hopping.
            if (normal.Impulse == 0 || normal.Approach > -Slowest) continue;
            const std::int64_t wanted = -Multiply(normal.Approach, contacts.Restitution);
            // An approach of -4 m/s with a restitution of 0.5 wants 2 m/s. A body that already
            // parts faster than that is not slowed down.
            const std::int64_t missing = wanted - Between(contacts, normal, &Body::Speed);
            if (missing > 0) Push(contacts, normal, Multiply(missing, normal.Share), &Body::Speed);
        }
    }
}

}  // namespace Lockstep
