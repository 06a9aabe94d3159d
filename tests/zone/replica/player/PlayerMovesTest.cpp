/*
 * Feeds stick input, jumps and server messages into a test zone and checks where the player ends
 * up, which state he shows and what he sends. Input or a message is given first and a frame of 50
 * ms run after it, since the frame turns them into movement. Blocking, steps to a place and
 * pushing out are tried by calling the Pre functions directly and reading their results. Sent
 * actions gather in a shared list, so a test that counts them or expects silence clears it first.
 */
#include <cmath>
#include <numbers>

#include "base/geometry/VectorHelper.h"
#include "tests/zone/replica/TestZone.h"
#include "zone/replica/LayerFlag.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

using enum Orbel::Data::Helper::MoveResult;
using enum UnitActionStatus;
using Geometry::VectorHelper::GetDegree;

constexpr float kTurn = 2 * std::numbers::pi_v<float>;

class PlayerMovesTest : public TestZone {
protected:
    // Pushes the stick for this number of frames of 50 ms.
    void Push(float angle, int frames = 1) {
        // The stick is set again before each frame, for the zone's actor, so a test has to add its
        // player first. The 1 between the angles is a full push; the tests put 0 there to release
        // the stick.
        for (; frames > 0; --frames) {
            zone->Actor()->SendUnitAxisAngle(angle, 1, angle);
            Frame(50);
        }
    }
};

}  // namespace

TEST_F(PlayerMovesTest, StepsTurnsAndJumpsInTheFrameOfTheInput) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    Frame(50);
    Push(1);
    const float step = player->MoveSpeedSEC() * 0.05f;
    // With a speed near zero the position checks below would pass for a player who does not move.
    ASSERT_GT(step, 0.1f);
    EXPECT_NEAR(player->X(), 10 + step * std::cos(1.0f), 1e-4f);
    EXPECT_NEAR(player->Y(), 10 + step * std::sin(1.0f), 1e-4f);
    EXPECT_EQ(player->Direction(), 1);
    EXPECT_EQ(player->CurrentState(), Move);
    const auto told = LastSent<UnitUpdatePosAction>();
    EXPECT_EQ(told->pos, player->Position());
    EXPECT_EQ(told->d, 1);
    EXPECT_EQ(told->st, Move);

    player->SendJump(1, 6);
    Push(1);
    EXPECT_GT(player->Z(), GroundZ);
    Push(1);
    EXPECT_EQ(player->CurrentState(), Jump);
    EXPECT_EQ(LastSent<UnitUpdatePosAction>()->st, Jump);
    float top = 0;
    // Rising at 6 against 9.8, the flight lasts about 2 * 6 / 9.8 = 1.22 s, or 25 frames. The
    // bound of 60 ends the loop if he does not come down.
    for (int frame = 0; frame < 60 && player->IsInAir(); ++frame) {
        top = std::max(top, player->Z());
        Push(1);
    }
    // The peak is 36 / 19.6 = 1.84 above the ground. It is sampled every 50 ms, so the highest
    // sample may lie a little below it.
    EXPECT_NEAR(top, GroundZ + 6 * 6 / (2 * 9.8f), 0.2f);
    EXPECT_EQ(player->Z(), GroundZ);

    // A player who stands still sends nothing.
    player->SendUnitAxisAngle(1, 0, 1);
    Frame(50);
    EXPECT_EQ(player->CurrentState(), Idle);
    EXPECT_EQ(LastSent<UnitUpdatePosAction>()->st, Idle);
    sent.clear();
    for (int frame = 0; frame < 5; ++frame) {
        player->SendUnitAxisAngle(1, 0, 1);
        Frame(50);
    }
    EXPECT_TRUE(sent.empty());
}

// The second jump is sent right after the landing, with no frame in between. Both jumps together
// must give one Jump and one Idle, so the landing between them is not reported as a stop.
TEST_F(PlayerMovesTest, StandsWhenHeHasLandedWithoutTheStick) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    Frame(50);
    std::vector<UnitActionStatus> states;
    const Subscription changes = player->OnActionChanged.Subscribe(
        [&](const auto&, UnitActionStatus state, const auto&) { states.push_back(state); });
    Push(1);
    player->SendJump(1, 6);
    Push(1, 2);
    player->SendUnitAxisAngle(1, 0, 1);
    // One frame runs before IsInAir is asked, because a jump that was just sent has not lifted him
    // yet and the loop would end at once.
    const auto land = [&] {
        Frame(50);
        for (int frame = 0; frame < 60 && player->IsInAir(); ++frame) Frame(50);
    };
    land();
    player->SendJump(1, 6);  // at once again
    land();
    Frame(50), Frame(50);
    EXPECT_EQ(states, (std::vector{Move, Jump, Idle}));
    EXPECT_EQ(LastSent<UnitUpdatePosAction>()->st, Idle);
}

// Tries 72 directions with five offsets each. Up to 8 degrees beside the way counts as straight
// ahead and he must stay put; at 30 degrees he must slide round.
TEST_F(PlayerMovesTest, StopsBeforeWhoIsStraightAheadAndGoesAroundAllOthers) {
    const auto player = AddPlayer(7, {20, 20, GroundZ});
    const auto other = AddUnit(8, 2, {20, 20, GroundZ});
    const float bodies = player->BodyBlockSize() + other->BodyBlockSize();
    for (int degrees = 0; degrees < 360; degrees += 5) {
        SCOPED_TRACE(degrees);
        const float angle = static_cast<float>(degrees) / 360 * kTurn;
        for (const float aside : {0.0f, 8.0f, -8.0f, 30.0f, -30.0f}) {
            SCOPED_TRACE(aside);
            // The other unit stands this number of degrees beside the way.
            Vector3 start = other->Position();
            // Goes back from the other unit against the way and leaves a gap of 0.1. The step of
            // 0.3 is longer than the gap, so the two must meet. With angle 0 and aside 0 he stands
            // at -X of the other and walks towards +X.
            Geometry::VectorHelper::MovePolar(start, angle + kTurn / 2 + aside / 360 * kTurn, bodies + 0.1f);
            player->ForceSyncPos(start);
            Frame(50);
            const Vector2 way(std::cos(angle) * 0.3f, std::sin(angle) * 0.3f);
            const auto result = player->PreBlockMove(way);
            EXPECT_EQ(result.touched, other.Get());
            if (std::abs(aside) < 10) {
                EXPECT_TRUE(result.HasFlag(MOVE_RESULT_BLOCK_OBJ));
                EXPECT_EQ(player->Position(), start);
            } else {
                EXPECT_FALSE(result.HasFlag(RESULTS_MOVE_END));
                EXPECT_NEAR(Vector2::Distance(player->Position(), other->Position()),
                            bodies + zone->MinStep(), 1e-3f);
                for (int step = 0; step < 10; ++step) player->PreBlockMove(way);
                // The dot product with the way turns positive once he is beyond the middle of the
                // other.
                EXPECT_GT(Vector2::Dot(Vector2(player->Position()) - Vector2(other->Position()), way), 0)
                    << "he is past it";
            }
        }
    }
}

TEST_F(PlayerMovesTest, SlidesAlongWallsAndDecorations) {
    const Voxel::Data::Rows rows = {"##########", "#........#", "#........#", "#...s....#",
                                    "#........#", "#........#", "#........#", "##########"};
    Enter(rows);
    const auto player = AddPlayer(7, {2.5f, 2.5f, GroundZ});
    // This angle leads to +X and -Y. The wall takes the Y part, and the X part carries him on to
    // the corner, whose inner edges are at x 9 and y 1.
    Push(-kTurn / 8, 60);
    EXPECT_NEAR(player->X(), 9, 0.5f) << "along the upper wall into the corner";
    EXPECT_NEAR(player->Y(), 1, 0.5f);
    player->ForceSyncPos({2.5f, 3.5f, GroundZ});
    Push(0, 7);
    EXPECT_NEAR(player->Z(), GroundZ + 0.8f, 1e-4f) << "up a step";

    // The fence is 5 long and 0.6 wide on the map, and much larger than a cell of the zone.
    for (const float spaceDivW : {0.0f, 2.0f}) {
        SCOPED_TRACE(spaceDivW);
        Enter(Voxel::Data::Rows(48, std::string_view(Plane)), spaceDivW);
        const auto runner = AddPlayer(7, {8, 24, GroundZ});
        const auto fence = zone->GetFlag<LayerEditorDecoration>("Fence");
        ASSERT_TRUE(fence->IsStaticBlock());
        for (const float x : {5.7f, 8.0f, 10.3f}) {
            runner->ForceSyncPos({x, 24, GroundZ});
            Push(kTurn / 4, 20);
            EXPECT_LT(runner->Y(), 26) << "stopped at " << x;
        }
        runner->ForceSyncPos({6, 25, GroundZ});
        // The fence takes the Y part of the diagonal, so he slides towards +X until its end lets
        // him go on to larger Y.
        Push(kTurn / 8, 40);
        EXPECT_GT(runner->X(), 10.5f) << "along it";
        EXPECT_GT(runner->Y(), 27) << "and past its end";
        const auto closed = MakeRef<DecorationChangedEvent>();
        closed->Name = "Fence";
        // With this event, in which nothing but the name is set, the fence no longer blocks. The
        // start and push that ended below y 26 must now pass 28.
        zone->PreQueueEvent(closed);
        runner->ForceSyncPos({8, 24, GroundZ});
        Push(kTurn / 4, 20);
        EXPECT_GT(runner->Y(), 28) << "an open one is none";
    }
}

// At a speed of 6, a call with 50 ms covers 0.3. A target within that reach is hit exactly: from
// 10.3, 10 to 10.4, 10.1 it is 0.14, so he lands on it and does not overshoot.
TEST_F(PlayerMovesTest, GoesToAPlaceAndNoFurther) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    Frame(50);
    EXPECT_EQ(player->PreMoveTo(Vector2(10, 10), 6, 50).result, MOVE_RESULT_ARRIVED);
    EXPECT_EQ(player->PreMoveTo(Vector2(11, 10), 6, 50).result, MOVE_SMOOTH);
    EXPECT_NEAR(player->X(), 10.3f, 1e-5f);
    EXPECT_EQ(player->PreMoveTo(Vector2(10.4f, 10.1f), 6, 50).result, MOVE_RESULT_ARRIVED);
    EXPECT_EQ(Vector2(player->Position()), Vector2(10.4f, 10.1f));
    // A push ends a little before its target.
    EXPECT_EQ(player->PreMoveImpactTo(Vector2(10.5f, 10.1f), 6, 50), MOVE_RESULT_MIN_STEP);
    EXPECT_EQ(player->X(), 10.4f);
    EXPECT_EQ(player->PreMoveImpactTo(Vector2(12, 10.1f), 6, 50), MOVE_SMOOTH);
    EXPECT_NEAR(player->X(), 10.7f, 1e-5f);
    const auto other = AddUnit(8, 2, {11.8f, 10.1f, GroundZ});
    // He is at 10.7 and the other at 11.8. Another 0.3 would bring their middles to 0.8 apart, so
    // the push reports both a touch and a block.
    EXPECT_EQ(player->PreMoveImpactTo(Vector2(14, 10.1f), 6, 50),
              MOVE_RESULT_TOUCH_OBJ | MOVE_RESULT_BLOCK_OBJ);
}

// Offsets of 0.4 and 0.3 make a distance of 0.5, less than both bodies need. He is moved back
// along the line between them, so the distance grows to their sum while the angle stays at about
// 0.64.
TEST_F(PlayerMovesTest, IsPushedOutOfWhomeverHeStandsIn) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    const auto other = AddUnit(8, 2, {10.4f, 10.3f, GroundZ});
    EXPECT_TRUE(player->PreElasticOtherObjects());
    const float bodies = player->BodyBlockSize() + other->BodyBlockSize();
    EXPECT_NEAR(Vector2::Distance(player->Position(), other->Position()), bodies, 1e-4f);
    EXPECT_NEAR(GetDegree(player->Position(), other->Position()), std::atan2(0.3f, 0.4f), 1e-3f);
    player->ForceSyncPos({5, 5, GroundZ});
    EXPECT_FALSE(player->PreElasticOtherObjects());
}

TEST_F(PlayerMovesTest, IsPutRightByTheServerAlone) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    Frame(50);
    const auto record = [&](const Vector3& pos, UnitActionStatus state, float direction) {
        const auto told = MakeRef<SyncPosEvent>();
        UnitSyncPos of;
        of.Begin(7);
        of.SetPosition(pos);
        of.SetDirection(direction);
        of.SetUnitMainState(static_cast<std::uint8_t>(state));
        told->readed_units_pos->Add(of);
        zone->ProcessMessage(told);
    };
    // The messages of the server are old: the player walks on, and looks where he wants.
    for (int frame = 0; frame < 40; ++frame) {
        const float x = player->X();
        // Place, direction and, in every other frame, the state differ from what he does here, so
        // taking over any of them would fail a check below.
        record({10, 10, GroundZ}, frame % 2 != 0 ? Idle : Move, 3);
        Push(0);
        EXPECT_GT(player->X(), x);
        EXPECT_EQ(player->Direction(), 0);
        EXPECT_EQ(player->CurrentState(), Move);
    }

    // A stunned player goes where the server moves him.
    record({12, 10, GroundZ}, Stun, 2);
    // The stick stays pushed during the stun, to show that it neither moves nor turns him now.
    Push(0);
    EXPECT_EQ(player->CurrentState(), Stun);
    Push(0);
    EXPECT_EQ(player->X(), 12);
    record({13, 10, GroundZ}, Stun, 2);
    Push(0);
    Push(0);
    EXPECT_NEAR(player->X(), 13, 1e-4f) << "pushed";
    EXPECT_EQ(player->Direction(), 2);
    record({13, 10, GroundZ}, Idle, 2);
    Frame(50);
    Push(0);
    EXPECT_GT(player->X(), 13);

    const auto force = MakeRef<UnitForceSyncPosEvent>();
    force->object_id = 7;
    force->Position = {20, 21, GroundZ};
    force->Direction = 1;
    force->UnitMainState = static_cast<std::uint8_t>(Idle);
    zone->ProcessMessage(force);
    sent.clear();
    Frame(50);
    EXPECT_EQ(player->Position(), Vector3(20, 21, GroundZ));
    EXPECT_EQ(player->Direction(), 1);
    ASSERT_NE(LastSent<UnitUpdatePosAction>(), nullptr);
    EXPECT_EQ(LastSent<UnitUpdatePosAction>()->pos, Vector3(20, 21, GroundZ)) << "he says that he has heard";
}

// The sync mode decides who moves the player. Under ForceByServer the stick goes out as a single
// axis action, he stays where he is and SendUpdatePos returns false.
TEST_F(PlayerMovesTest, LeavesAllToTheServerWhenThatIsItsMode) {
    const auto player = AddPlayer(7, {10, 10, GroundZ}, SyncMode::ForceByServer);
    Frame(50);
    sent.clear();
    Push(1);
    EXPECT_EQ(player->X(), 10);
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(LastSent<UnitAxisAction>()->angle, 1);
    EXPECT_FALSE(player->SendUpdatePos({1, 1, 1}, 0, Idle, nullptr));

    zone->SetActorSyncMode(SyncMode::MoveByClient_PreSkillByClient);
    player->SendUnitGuard(true);
    sent.clear();
    Push(1);
    EXPECT_TRUE(sent.empty()) << "in guard mode he says nothing";
    player->SendUnitGuard(false);
    // Cleared after guard has ended, so the one mode action counted below falls within the three
    // pushed frames and is not repeated in each.
    sent.clear();
    Push(1, 3);
    EXPECT_GT(player->X(), 10);
    EXPECT_EQ(
        std::ranges::count_if(
            sent, [](const auto& action) { return action.template As<UnitSetSyncModeAction>() != nullptr; }),
        1);
}

}  // namespace Varnis::Game3D::Slave::Layer
