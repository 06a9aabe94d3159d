/*
 * Checks the events that a frame raises for the view: which calls yield one, how an event is
 * hashed and how its number becomes a name. A call returns the event, or null where the local
 * players or a predicted frame rule it out. Raised events collect in the list that FrameBase hands
 * out.
 */
#include "simulation/model/ViewEvents.schema.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation::Testing {
namespace {

TEST(FrameEvents, AreRaisedForWhomTheyConcern) {
    const BattleFrame frame;
    frame->SetLocalPlayers(1u << 4);
    const EventTaskEvent* const task = frame->Events.TaskEvent(4, GTaskType::Score, 12);
    ASSERT_TRUE(task);
    EXPECT_EQ(task->Id, 28);
    EXPECT_EQ(task->Flags, 7u);
    EXPECT_EQ(task->taskType, GTaskType::Score);
    EXPECT_EQ(task->param, 12);
    EXPECT_FALSE(frame->Events.TaskEvent(3, GTaskType::Score, 12)) << "a player of another client";
    EXPECT_TRUE(frame->Events.RaceStarted());

    frame->SetPredicted(true);
    EXPECT_FALSE(frame->Events.TaskEvent(4, GTaskType::Score, 12));
    EXPECT_FALSE(frame->Events.RaceStarted());
    const EventPlayerJump* const jump = frame->Events.PlayerJump(3);
    ASSERT_TRUE(jump);
    EXPECT_EQ(jump->Flags, 6u);
    // These are the task event of player 4, the first RaceStarted and the jump; the calls that
    // returned null left nothing in the list.
    EXPECT_EQ(static_cast<Lockstep::FrameBase&>(*frame).Events().size(), 3u);
}

TEST(FrameEvents, HashTheirFields) {
    const BattleFrame frame;
    EXPECT_EQ(frame->Events.RaceStarted()->GetHashCode(), 61);
    const int hash = frame->Events.MatchDataNotice(1, MatchDataNoticeType::Rush, 5)->GetHashCode();
    // Starts from 101 and folds in the player, the type and the number, with Rush counting as 1.
    EXPECT_EQ(hash, ((101 * 31 + 1) * 31 + 1) * 31 + 5);
    Role role;
    const int first = frame->Events.DieEvent(role)->GetHashCode();
    role.skill.hit.state = 1;
    EXPECT_NE(frame->Events.DieEvent(role)->GetHashCode(), first);
}

TEST(FrameEvents, HaveNames) {
    EXPECT_EQ(FrameEvents::GetEventType(0), "EventPlayerSuccess");
    EXPECT_EQ(FrameEvents::GetEventType(31), "EventTeachChangeEvent");
    for (const int nothing : {32, -1}) EXPECT_THROW(FrameEvents::GetEventType(nothing), std::out_of_range);
}

}  // namespace
}  // namespace Simulation::Testing
