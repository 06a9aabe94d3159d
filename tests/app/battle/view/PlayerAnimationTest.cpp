/*
 * Checks what PlayerAnimation makes of a runner's role: the parameters it hands to the animator
 * and the states the animator then reaches. A test writes flags and speeds straight into the
 * frame, lets time pass with Pass, and reads the result with Get and Is. The round itself is never
 * ticked, so whatever a test writes stays until the test changes it. Forces and blows do not come
 * from the frame but as direct calls on the animation, between two passes.
 */
#include <gtest/gtest.h>

#include "app/battle/view/PlayerAnimation.h"
#include "simulation/headless/BotRound.h"
#include "simulation/rules/characters/RoleFlags.h"
#include "tests/app/battle/view/CourseScene.h"

namespace Fight {
namespace {

using namespace Simulation;
using Lockstep::Fixed;
using Lockstep::FixedVector3;
using enum AnimatParameter;

// A runner with the animator of the game. A test writes into the frame what the runner does.
class PlayerAnimationTest : public testing::Test {
protected:
    // The role is brought to rest on the ground, so that each test starts from the same state.
    // With the identity rotation, the runner's own forward is the Z axis, and a velocity such as
    // {0, 0, 2} drives him ahead.
    PlayerAnimationTest() {
        for (const auto [found, component] : round.Frame().Walk<Role>()) entity = found;
        round.Frame().Get<Lockstep::Transform3D>(entity).Rotation = Lockstep::FixedQuaternion::Identity;
        Role& role = TheRole();
        role.finalVelocity = role.extraVelocity = role.moveDirect = {};
        RoleRules::Set(role, RoleRules::IsGrounded, true);
    }
    Role& TheRole() { return round.Frame().Get<Role>(entity); }
    // The animation writes its parameters before the animator advances, so both work on the same
    // step of 10 ms. Pass(0.01f) is exactly one such step, which the tests use when something must
    // show at once.
    void Pass(float seconds) {
        for (float passed = 0; passed < seconds; passed += 0.01f) {
            animation.Update(round.Frame(), entity, true, 0.01f);
            animator->Advance(0.01f);
        }
    }
    float Get(AnimatParameter parameter) { return animator->Get(static_cast<std::int32_t>(parameter)); }
    // A state counts both while it is current and while the animator still blends towards it, so a
    // test need not wait for the end of a transition.
    bool Is(AnimatState state, int layer = 0) {
        const auto hash = static_cast<std::int32_t>(state);
        return animator->Current(layer).Hash == hash || animator->Next(layer).Hash == hash;
    }

    // The order of these members matters: the round needs the assets of the scene, the figure
    // needs the fight, and the animation needs the animator found on the figure.
    CourseScene scene;
    BotRound round{scene.runs.Assets(), {"Map/Obstacles/Ferry", LevelType::Speed, 60}, 1};
    Lockstep::EntityRef entity;
    FightBaseDebug& fight = FightBase::Creat<FightBaseDebug>();
    // The handle is returned right after Load, so this relies on the callback having run by then.
    ObjectHandle figure = [&] {
        ObjectHandle made;
        fight.Model().Load(0, 0, [&](const ObjectHandle& model) { made = model; });
        return made;
    }();
    Engine::Handle<Engine::Animator> animator = figure->FindComponent<Engine::Animator>();
    PlayerAnimation animation{animator, ModelSexType::Female, 6, 18000};
};

TEST_F(PlayerAnimationTest, LegsGoAsFastAsTheirRunner) {
    // A speed of 0.19 counts as standing. Without a band, 9 is shown as 6; a band of 3 lifts this
    // to 9 at 1.3 times the pace, and GetMoveSpeed then tells 9 * 1.3 = 11.7.
    struct {
        float Speed, Band;  // of an acceleration band
        float Shown, Times;
    } const cases[] = {{0.19f, 0, 0, 1}, {3, 0, 3, 1}, {9, 0, 6, 1}, {9, 3, 9, 1.3f}, {4, 1, 5, 1}};
    for (const auto& [speed, band, shown, times] : cases) {
        Role& role = TheRole();
        role.moveDirect = FixedVector3::Forward;
        role.moveSpeed = Fixed::FromFloat(speed);
        role.accelerationBandsData.speed = Fixed::FromFloat(band);
        // The cases share one animation, so this second must also be enough to leave the speed of
        // the previous case behind.
        Pass(1);
        EXPECT_NEAR(Get(MoveSpeed), shown, 0.01f) << speed;
        EXPECT_NEAR(Get(MoveMultiSpeed), times, 0.01f) << speed;
        EXPECT_NEAR(animation.GetMoveSpeed(), shown * times, 0.02f) << speed;
    }
}

// A conveyor pushes somebody who stands: he makes steps, one with each foot.
TEST_F(PlayerAnimationTest, WhoIsPushedMakesSteps) {
    int steps = 0;
    animation.PlayAudio_Move = [&] { ++steps; };
    Pass(2);
    EXPECT_EQ(steps, 0);
    TheRole().finalVelocity = {0, 0, 2};
    Pass(1);
    EXPECT_EQ(Get(MoveType), 1);
    EXPECT_NEAR(Get(ForceMoveForward), 0.8f, 0.01f);
    steps = 0;
    const float before = animator->Current().Time;
    Pass(3);
    // Time counts loops of the motion, and a loop has two steps: from 1.5 to 4.5, six are due. One
    // more or less is allowed for a loop cut off at either end.
    EXPECT_NEAR(static_cast<float>(steps), 2 * (animator->Current().Time - before), 1);
}

TEST_F(PlayerAnimationTest, BlowsTurnHimOverTheirWay) {
    // The longer of the two components chooses the roll: {20, 10} goes sideways although it also
    // drives him ahead. There is no case of its own for the opposite way, which is the same roll
    // with a negative sign.
    struct {
        int X, Z;  // where the blow drives the runner, in metres a second
        HitDirectEnum Direct;
        float Sign;
    } const cases[] = {{0, 20, HitDirectEnum::Forward, 1},
                       {20, 10, HitDirectEnum::Left, 1},
                       {-20, 10, HitDirectEnum::Left, -1},
                       {0, -20, HitDirectEnum::Forward, -1}};
    RoleRules::Set(TheRole(), RoleRules::IsHited, true);
    for (const auto& [x, z, direct, sign] : cases) {
        TheRole().hitData.velocity = {x, 0, z};
        Pass(0.01f);
        EXPECT_EQ(Get(IsHitRoll), 1);
        EXPECT_EQ(Get(HitRollDirect), static_cast<float>(direct)) << x << ' ' << z;
        EXPECT_EQ(Get(HiMultiSpeed), sign) << x << ' ' << z;
    }
}

TEST_F(PlayerAnimationTest, HeStaggersOnceInHalfASecond) {
    const Lockstep::Transform3D& place = round.Frame().Get<Lockstep::Transform3D>(entity);
    const Engine::Vector3 body(0, place.Position.Y.ToFloat() + 1, 0);
    Pass(0.01f);
    animation.OnAddForce({0, 0, 5000}, body);
    EXPECT_TRUE(Is(AnimatState::Force, 1));
    EXPECT_EQ(Get(ForceDirForward), 1);
    Pass(0.3f);
    animation.OnAddForce({0, 0, -5000}, body);
    EXPECT_EQ(Get(ForceDirForward), 1) << "too early";
    // This is 0.6 s after the push that was taken, but only 0.3 s after the refused one. A refused
    // push must therefore not start the wait anew.
    Pass(0.3f);
    animation.OnAddForce({0, 0, -5000}, body);
    EXPECT_LT(Get(ForceDirForward), 0);
}

TEST_F(PlayerAnimationTest, AStrongBlowLetsHimFlyUntilHeLands) {
    RoleRules::Set(TheRole(), RoleRules::IsHited, true);
    RoleRules::Set(TheRole(), RoleRules::IsGrounded, false);
    // One step passes first, so that Update has seen him hit and off the ground before the blow is
    // reported.
    Pass(0.01f);
    animation.OnHitDown({0, 20000, 8000}, {});
    Pass(0.05f);
    EXPECT_TRUE(Is(AnimatState::HitFlyStart));
    Pass(0.6f);
    EXPECT_TRUE(Is(AnimatState::HitFlyRoll));
    RoleRules::Set(TheRole(), RoleRules::IsGrounded, true);
    Pass(0.05f);
    EXPECT_TRUE(Is(AnimatState::HitMove));
    // Until here he stays hit, which is why landing brings him to HitMove and not yet to Walk.
    RoleRules::Set(TheRole(), RoleRules::IsHited, false);
    animation.OnHitUp();
    Pass(1.5f);
    EXPECT_TRUE(Is(AnimatState::Walk));
}

TEST_F(PlayerAnimationTest, WhoIsKnockedOverAnEdgeTurnsOver) {
    RoleRules::Set(TheRole(), RoleRules::IsHited, true);
    Pass(0.01f);
    animation.OnHitDown({0, 0, 300}, {});
    Pass(0.5f);
    RoleRules::Set(TheRole(), RoleRules::IsGrounded, false);
    // A weak blow alone does not make him fly; the time off the ground decides. After 0.15 s he
    // must not roll yet, after 0.25 s he must.
    Pass(0.15f);
    EXPECT_FALSE(Is(AnimatState::HitFlyRoll)) << "a bump in the ground";
    Pass(0.1f);
    EXPECT_TRUE(Is(AnimatState::HitFlyRoll));
    RoleRules::Set(TheRole(), RoleRules::IsGrounded, true);
    Pass(0.05f);
    EXPECT_TRUE(Is(AnimatState::HitMove));
}

TEST_F(PlayerAnimationTest, WhoStopsFromARunRocksAhead) {
    const auto stop = [&] {
        TheRole().moveDirect = FixedVector3::Forward;
        TheRole().moveSpeed = 6;
        TheRole().finalVelocity = {0, 0, 6};
        // This second does two things: it brings him to a full run, and it lets the rocking of the
        // previous call end, which would otherwise still be found on layer 1.
        Pass(1);
        TheRole().moveDirect = {};
        Pass(0.01f);
        return Is(AnimatState::Force, 1);
    };
    EXPECT_TRUE(stop());
    for (const RoleRules::RoleFlag flag : {RoleRules::IsRushed, RoleRules::IsFinished}) {
        RoleRules::Set(TheRole(), flag, true);
        EXPECT_FALSE(stop());
        RoleRules::Set(TheRole(), flag, false);
    }
}

TEST_F(PlayerAnimationTest, WinnersCheerOnceTheyStand) {
    animation.PlayerShowAnimat(ShowType_Animat::Show);
    EXPECT_EQ(Get(ShowType), 9);
    animation.PlayerShowAnimat(ShowType_Animat::None);
    for (const RoleRules::RoleFlag flag : {RoleRules::IsFinished, RoleRules::IsWin, RoleRules::IsCheerMoving})
        RoleRules::Set(TheRole(), flag, true);
    Pass(0.01f);
    EXPECT_EQ(Get(ShowType), 0) << "still on his way";
    RoleRules::Set(TheRole(), RoleRules::IsCheerMoving, false);
    Pass(0.01f);
    EXPECT_EQ(Get(ShowType), 12);
}

}  // namespace
}  // namespace Fight
