/*
 * Turns what a person would do into input that comes late or with pauses. Play runs once per tick:
 * it counts the tick, redraws each half second whether the person stands still, asks Wish for the
 * ideal input and sends it through a queue. Wish picks the behaviour by person_; those who know
 * the way get theirs from CoursePlayer. The tick is counted before Wish reads it, so Wish sees 1
 * in the first call.
 */
#include "tools/course/SlowHands.h"

#include <algorithm>
#include <array>

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/headless/BotRound.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/rules/bots/BotRules.h"

namespace Tools::Course {

using Lockstep::Fixed;
using Lockstep::FixedVector3;
using Lockstep::Transform3D;
using Simulation::Input;

namespace {

struct Habits {
    int Late = 0;   // ticks until the person reacts
    int Stops = 0;  // one of so many half seconds he stands still; 0 for none
};
constexpr std::array<Habits, People> HabitsOf = {{{0, 0}, {8, 10}, {12, 5}, {0, 1}}};

Input RunBlindly(int tick) {
    constexpr int press = Simulation::BotRound::TicksPerSecond / 10;
    Input input;
    input.Direction = {0, 1};
    input.Jump = tick / press % 2 == 0;
    return input;
}

// The middle of the floor is such a place.
Input GoWhereCellsMeet(const Simulation::Frame& frame, const FixedVector3& place) {
    constexpr Fixed sameFloor = 3, near = Fixed::FromRaw(6554);  // metres
    FixedVector3 sum;
    int count = 0;
    for (const auto [entity, cell] : frame.Walk<Simulation::ItemMatchGrid>()) {
        const FixedVector3& middle = frame.Get<Transform3D>(entity).Position;
        if (Lockstep::FixedMath::Abs(middle.Y - place.Y) > sameFloor) continue;
        sum += middle;
        ++count;
    }
    // With no cell on this floor, the divisor 1 keeps the division defined.
    const auto way = Simulation::BotRules::OnMap(sum / std::max(count, 1) - place);
    Input input;
    if (way.Length() > near) input.Direction = way.Normalized();
    return input;
}

// Whether the cells open after so many ticks.
bool DoCellsOpenIn(const Simulation::Frame& frame, int ticks) {
    // The window is one tick wide, so a jump is wished once per opening: with ticks = 3, when
    // gameTime is from three to just over two ticks before dropTime.
    const Fixed time = frame.Global().gameTime + frame.DeltaTime() * ticks;
    for (const auto [entity, cell] : frame.Walk<Simulation::ItemMatchGrid>())
        if (cell->dropTime != 0) return cell->dropTime <= time && time < cell->dropTime + frame.DeltaTime();
    return false;
}

}  // namespace

Input SlowHands::Wish(const Simulation::Frame& frame, int person) {
    if (person_ == Blind) return RunBlindly(tick_);
    if (person_ == Hopper) {
        Input input;
        input.Jump = DoCellsOpenIn(frame, early_);
        return input;
    }
    if (person_ != Straddler) {
        Input input = player_.Play(frame, person);
        // Pressed in the air, the button makes him dive.
        if (person_ == Jumper && tick_ % pace_ < pace_ / 2) input.Jump = true;
        return input;
    }
    for (const auto [entity, role] : frame.Walk<Simulation::Role>())
        if (role->PlayerRef == person && !frame.Has<Simulation::Bot>(entity))
            return GoWhereCellsMeet(frame, frame.Get<Transform3D>(entity).Position);
    return {};
}

Input SlowHands::Play(const Simulation::Frame& frame, int person) {
    const Habits& habits = HabitsOf[person_];
    constexpr int moment = Simulation::BotRound::TicksPerSecond / 2;
    if (tick_++ % moment == 0) stops_ = habits.Stops > 0 && chance_.Next(0, habits.Stops) == 0;
    const Input wish = Wish(frame, person);  // goes on looking even while standing
    late_.push_back(stops_ ? Input() : wish);
    // With Late = 8, the first eight calls return nothing and the ninth returns the first wish.
    // Pauses pass through the same queue, so they begin and end late too.
    if (static_cast<int>(late_.size()) <= habits.Late) return {};
    const Input input = late_.front();
    late_.pop_front();
    return input;
}

}  // namespace Tools::Course
