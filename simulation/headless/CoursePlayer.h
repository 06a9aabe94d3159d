#pragma once

#include "simulation/model/frame/Frame.h"

namespace Simulation {

// Plays like a person who knows the course: it looks at the frame before each tick and answers with a stick
// and buttons. It goes from waypoint to waypoint as bots do; but where there are goods it runs after them, it
// pushes balls towards the goal of its team, and it runs to where the ground will hold once that is told.
class CoursePlayer {
public:
    Input Play(const Frame& frame, int player);

private:
    // Where to go next.
    Lockstep::FixedVector3 FindTarget(const Frame& frame, const Role& role,
                                      const Lockstep::FixedVector3& position);
    void FollowWaypoints(const Frame& frame, const Lockstep::FixedVector3& position);

    // The next board of the path that holds, for somebody who is on it or before its first one. Null
    // elsewhere.
    const Lockstep::Transform3D* FindNextBoard(const Frame& frame, const Lockstep::FixedVector3& position);

    Lockstep::EntityRef waypoint_;  // that it reached last
    Lockstep::EntityRef next_;
    int board_ = 0;                        // of the path that holds, that it reached last
    int ways_ = 0;                         // that it took so far
    Lockstep::Fixed jumpTime_, rushTime_;  // of the match clock; 0 for none
    Lockstep::FixedVector3 target_;
    Lockstep::Fixed nearest_;  // that it came to it
    int stuckTicks_ = 0;
    bool wasJump_ = false;
};

}  // namespace Simulation
