#pragma once

#include "simulation/model/frame/Frame.h"

namespace Simulation {

// Plays like a person who knows the course: it looks at the frame before each tick, and answers with a stick
// and buttons. It goes from waypoint to waypoint as bots do. But where there are goods, it runs after them;
// in ball games, it pushes balls towards the goal of its team; and when it is known which ground will hold,
// it runs there.
class CoursePlayer {
public:
    Input Play(const Frame& frame, int player);

private:
    // Where to go next.
    Lockstep::FixedVector3 FindTarget(const Frame& frame, const Role& role,
                                      const Lockstep::FixedVector3& position);
    void FollowWaypoints(const Frame& frame, const Lockstep::FixedVector3& position);

    // The next safe board, for a player who stands on one or before the first of them. Null elsewhere.
    const Lockstep::Transform3D* FindNextBoard(const Frame& frame, const Lockstep::FixedVector3& position);

    Lockstep::EntityRef waypoint_;  // the one that was reached last
    Lockstep::EntityRef next_;
    int board_ = 0;                        // number on the safe path of the board that was reached last
    int ways_ = 0;                         // how many ways were taken so far
    Lockstep::Fixed jumpTime_, rushTime_;  // on the match clock; 0 for none
    Lockstep::FixedVector3 target_;
    Lockstep::Fixed nearest_;  // the shortest distance to target_ so far
    int stuckTicks_ = 0;
    bool wasJump_ = false;
};

}  // namespace Simulation
