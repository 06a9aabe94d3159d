/*
 * Puts characters on a small test course and checks what skills, blows, death, areas, ground and
 * obstacles do to them. Tests add characters, set positions or components directly, steer by
 * player number and let the course run for a time in seconds or for one tick. Then they read the
 * flags, the position and the state of the Role. What Steer sets stays in force over later runs,
 * so a test that wants a character to stop has to steer it again. Where Course.Lines is compared
 * with an empty list, nothing may have been logged.
 */
#include <gtest/gtest.h>

#include "tests/simulation/rules/characters/TestCourse.h"

namespace Simulation::Testing {
namespace {

// Use presses the skill button of player 0, whoever is passed as the user, so the user has to be
// added as player 0. It sets the skill, waits 0.2 seconds, notes where the target is, and then
// measures over 0.6 seconds. Notices is overwritten by each call and belongs to the last one.
struct CharacterTest : testing::Test {
    TestCourse Course;
    int Notices = 0;  // notices for the tasks of the players who took part

    // Lets a player use a skill on another character. Returns how far that character was moved.
    FixedVector3 Use(SkillType type, EntityRef user, EntityRef target) {
        Course.RoleOf(user).playerSkill = {.type = type, .maxCD = 2};
        Course.Run(0.2);
        const FixedVector3 before = Course.PositionOf(target);
        Course.Steer(0, 0, 0, false, false, true);
        Notices = Course.RunAndCount<EventMatchDataNotice>(0.6);
        return Course.PositionOf(target) - before;
    }
};

TEST_F(CharacterTest, SkillsMoveWhoStandsInFront) {
    const EntityRef hero = Course.Add({}, 0);
    const EntityRef near = Course.Add(At(0, 0, 1.2f));
    const EntityRef behind = Course.Add(At(0, 0, -1.2f));
    EXPECT_GT(Use(SkillType::Push, hero, near).Z, 1);
    EXPECT_EQ(Notices, 1) << "one shove";
    EXPECT_NEAR(Course.Z(behind), -1.2, 0.01);
    Course.PositionOf(near) = At(0, 0, 1.2f);
    // This press comes 0.8 seconds after the first, within the 2 seconds of maxCD. Setting
    // playerSkill anew in Use does not shorten the wait.
    EXPECT_LT(Use(SkillType::Push, hero, near).Z, Fixed::FromFloat(0.1f)) << "too soon";
    EXPECT_EQ(Notices, 0);

    // With the rest of the last call and the pause in the next one, 2.8 seconds pass between the
    // presses, which is more than maxCD.
    Course.Run(2);
    Course.PositionOf(near) = At(0.5f, 0, 2.5f);
    const FixedVector3 pulled = Use(SkillType::Pull, hero, near);
    EXPECT_EQ(Notices, 1);
    EXPECT_LT(pulled.Z, -1);
    // The target stands at x = 0.5 and its x has to grow, so the pull brings it nearer along Z but
    // past the side of the hero, not into him.
    EXPECT_GT(pulled.X, 0) << "to the side on which it is";
}

TEST_F(CharacterTest, TheHitSkillKnocksDownAndOneGetsUpAgain) {
    const EntityRef hero = Course.Add({}, 0);
    const EntityRef other = Course.Add(At(0, 0, 2), 1);
    Use(SkillType::Hit, hero, other);
    EXPECT_EQ(Notices, 2) << "of who hits, and of who was hit";
    EXPECT_TRUE(Course.Is(other, RoleRules::IsHited));
    EXPECT_GT(Course.Z(other), 2.5);
    // The direction is given while the character is down. Direct has to stay zero although the
    // input is there.
    Course.Steer(1, 1, 0);
    Course.Run(0.1);
    EXPECT_EQ(Course.RoleOf(other).Direct, FixedVector3::Zero) << "who is down cannot walk";
    Course.Run(2.5);
    EXPECT_FALSE(Course.Is(other, RoleRules::IsHited));
    EXPECT_EQ(Course.RoleOf(hero).roleAnimatState, RoleAnimatState::None);

    // A character that was knocked down can get up early by a jump, but not at once.
    RoleRules::Hit(*Course, Course.RoleOf(other), {0, 0, 1}, {});
    Course.Steer(1, 0, 0, true);
    Course.Run(0.2);
    EXPECT_TRUE(Course.Is(other, RoleRules::IsHited));
    Course.Run(0.3);
    Course.Steer(1, 0, 0, true);
    Course.Tick();
    EXPECT_FALSE(Course.Is(other, RoleRules::IsHited));
    // The sum covers both kinds of event, so getting up by a jump has to be reported in both ways
    // or the count falls short of 2.
    EXPECT_EQ(Course.Raised<EventPlayerHitJump>() + Course.Raised<EventPlayerJump>(), 2);
}

TEST_F(CharacterTest, SkillsReachWhoRunsAhead) {
    const EntityRef hero = Course.Add({}, 0);
    const EntityRef runner = Course.Add(At(0, 0, 1.2f), 1);
    for (const int player : {0, 1}) Course.Steer(player, 0, 1);
    Course.Run(0.3);
    Course.RoleOf(hero).playerSkill = {.type = SkillType::Push, .maxCD = 2};
    Course.Steer(0, 0, 1, false, false, true);
    const float before = Course.Z(runner);
    Course.Run(1);
    // Walking alone covers about 6 in this second, as the full speed is 6. More than that means
    // that the shove was added to the run.
    EXPECT_GT(Course.Z(runner) - before, 6) << "a shove does not slow him down";

    Course.PositionOf(hero) = {};
    Course.PositionOf(runner) = At(0, 0, 1.2f);
    Course.Run(0.3);
    // The new skill has a maxCD of 0, and both characters are set back to the distance that they
    // had at the start, so this part does not depend on where the shove left them.
    Course.RoleOf(hero).playerSkill = {.type = SkillType::Hit, .maxCD = 0};
    Course.Steer(0, 0, 1, false, false, true);
    Course.Run(0.7);
    EXPECT_TRUE(Course.Is(runner, RoleRules::IsHited));
}

TEST_F(CharacterTest, ABlowWithoutATargetEndsInNothing) {
    const EntityRef hero = Course.Add({}, 0);
    const EntityRef other = Course.Add(At(0, 0, 1));
    Course.RoleOf(hero).playerSkill = {.type = SkillType::Hit, .maxCD = 2};
    Course.Run(0.1);
    Course.Steer(0, 0, 0, false, false, true);
    while (Course.RoleOf(hero).skill.hit.state != 2) Course.Tick();
    // State 2 is reached while the blow is still under way, so the target vanishes between the
    // start of the blow and its end. The skill then holds a reference to an entity that no longer
    // exists, and still has to return to state 0 without logging a line.
    Course->Destroy(other);
    Course.Run(1);
    EXPECT_EQ(Course.RoleOf(hero).skill.hit.state, 0);
    EXPECT_EQ(Course.Lines, std::vector<std::string>());
}

TEST_F(CharacterTest, ABlowEndsWithWhoStrikes) {
    const EntityRef hero = Course.Add({}, 0);
    Course.RoleOf(hero).playerSkill = {.type = SkillType::Hit, .maxCD = 2};
    Course.Run(0.1);
    Course.Steer(0, 0, 0, false, false, true);
    Course.Run(0.1);
    EXPECT_EQ(Course.RoleOf(hero).roleAnimatState, RoleAnimatState::ReleaseSkillHit);
    // No tick follows before the check, so Die itself has to end the animation of the blow and
    // cannot leave that to a later update.
    RoleRules::Die(*Course, Course.RoleOf(hero));
    EXPECT_EQ(Course.RoleOf(hero).roleAnimatState, RoleAnimatState::None);
}

TEST_F(CharacterTest, DiesAndComesBackAtItsCheckpoint) {
    // Walking for 0.6 seconds from z = 6 takes it over the first checkpoint, index 0. That is why
    // it is expected back near z = 8 and not where it was added.
    const EntityRef hero = Course.Add(At(0, 0, 6), 0);
    Course.Steer(0, 0, 1);
    Course.Run(0.6);
    Course.Steer(0, 0, 0);
    EXPECT_EQ(Course.RoleOf(hero).nowCheckPointIndex, 0);
    // Moved far off the course and below it, which counts as a fall to death within 0.1 seconds.
    Course.PositionOf(hero) = At(60, -11, 0);
    Course.Run(0.1);
    EXPECT_TRUE(Course.Is(hero, RoleRules::IsDied));
    EXPECT_FALSE(Course.Is(hero, RoleRules::IsEnable));
    Course.Run(1);
    EXPECT_TRUE(Course.Is(hero, RoleRules::IsEnable)) << "it is back";
    EXPECT_TRUE(Course.Is(hero, RoleRules::IsDied)) << "but cannot move yet";
    EXPECT_NEAR(Course.X(hero), 0, 4);
    EXPECT_NEAR(Course.Z(hero), 8, 1);
    Course.Run(0.5);
    EXPECT_FALSE(Course.Is(hero, RoleRules::IsDied));

    // A later checkpoint replaces an earlier one, but not the other way round.
    Role& role = Course.RoleOf(hero);
    // Called in the order Second, First: the index goes to 1 and has to stay there, as going back
    // to 0 would lose progress.
    RoleRules::TriggerCheckPoint(*Course, role, "Second");
    RoleRules::TriggerCheckPoint(*Course, role, "First");
    EXPECT_EQ(role.nowCheckPointIndex, 1);
}

TEST_F(CharacterTest, AreasChangeHowItMoves) {
    const EntityRef hero = Course.Add({}, 0);
    Role& role = Course.RoleOf(hero);
    Course.Steer(0, 0, 1);
    // The speed of the character in the middle of such an area, and after it has left.
    const auto run = [&](const auto& component) {
        const EntityRef area = Course.AddArea({}, component);
        Course.PositionOf(hero) = {0, 0, -4};
        while (Course.Z(hero) < 0) Course.Tick();
        const float inside = Course->Get<MKcc>(hero).Velocity.Z.ToFloat();
        Course.Run(1.5);
        Course->Destroy(area);
        return std::pair(inside, Course->Get<MKcc>(hero).Velocity.Z.ToFloat());
    };
    const auto mud = run(ItemMud{.jumpImpulseReduce = 4, .moveSpeedReduce = 4});
    // The full speed of 6 less the moveSpeedReduce of 4 gives 2.
    EXPECT_NEAR(mud.first, 2, 0.01);
    EXPECT_NEAR(mud.second, 6, 0.01);
    const auto band = run(ItemAccelerationBands{.accelerated = 20, .brake = 2, .maxSpeed = 5});
    // The full speed of 6 plus the maxSpeed of 5 gives 11.
    EXPECT_NEAR(band.first, 11, 1);
    EXPECT_LT(band.second, band.first) << "it fades";
    EXPECT_GT(band.second, 6);
    // Lets the rest of the extra speed fade before the sand is tried.
    Course.Run(5);

    // A wall of sand holds a character that stays in it, and releases it when it falls apart.
    ItemSandWall sand;
    sand.time = 1;
    sand.speed = 1;
    sand.brake = 1;
    const EntityRef wall = Course.AddArea({}, sand);
    Course.PositionOf(hero) = At(0, 1, 0);
    // A little longer than the time of 1 set in the sand, so that the wall has taken full hold.
    Course.Run(1.1);
    EXPECT_EQ(role.moveSpeed, 0);
    EXPECT_GT(Course.Y(hero), 0.1) << "one sinks, and does not fall";
    Course->Destroy(wall);
    Course.Run(0.5);
    // The usual speed has to come back by itself once the wall is gone, with nobody resetting the
    // role.
    EXPECT_EQ(role.moveSpeed, 6);
    EXPECT_EQ(Course.Lines, std::vector<std::string>());
}

TEST_F(CharacterTest, ForcesThrowIt) {
    const EntityRef hero = Course.Add({}, 0);
    ItemTrampoline trampoline;
    trampoline.normalPower = 800;
    Course.AddArea({}, trampoline);
    float highest = 0;
    // The peak is tracked on each tick because the character may be falling again when the loop
    // ends. A plain jump reaches about 1.95, so 2.2 needs the trampoline.
    for (int i = 0; i < 30; ++i) {
        Course.Tick();
        highest = std::max(highest, Course.Y(hero));
    }
    EXPECT_GT(highest, 2.2);

    // Each force gets a place of its own, so the earlier areas do not act on the later
    // measurements.
    Course.PositionOf(hero) = {20, 0, 0};
    TriggerExtraVelocity wind;
    wind.speed = 3;
    wind.axis.isLocal = LocalWorldEnum::World;
    wind.axis.axis = {1, 0, 0};
    Course.AddArea({20, 0, 0}, wind);
    Course.Run(0.5);
    // A wind of 3 for half a second gives at most 1.5, and a little is lost at the start.
    EXPECT_NEAR(Course.X(hero), 21.3, 0.2);

    Course.PositionOf(hero) = {-5, 0, -20};
    Course.AddArea({-5, 0, -20}, TriggerForce{.pow = 20, .axis = wind.axis});
    Course.Run(0.5);
    EXPECT_GT(Course.X(hero), -4.5);
}

TEST_F(CharacterTest, ARushGoesOnAsASlide) {
    const EntityRef hero = Course.Add(At(-20, 9.5f, -27), 0);
    Course.Steer(0, 0, 1);
    Course.Run(0.1);
    Course.Steer(0, 0, 1, false, true);
    Course.Tick();
    EXPECT_TRUE(Course.Is(hero, RoleRules::IsRushed));
    Fixed fastest;
    // Ends at z = -12 or after 60 ticks, whichever is first. Speeds count only while IsSlideed is
    // set, so the rush alone cannot satisfy the check.
    for (int i = 0; i < 60 && Course.Z(hero) < -12; ++i) {
        Course.Tick();
        if (Course.Is(hero, RoleRules::IsSlideed)) fastest = std::max(fastest, Course.RoleOf(hero).moveSpeed);
    }
    EXPECT_GT(fastest, 9) << "faster than the rush that it began with";
    Course.Run(2);
    EXPECT_FALSE(Course.Is(hero, RoleRules::IsSlideed)) << "the ground ends it";
}

TEST_F(CharacterTest, TheGroundTellsHowOneWalksOnIt) {
    const EntityRef hero = Course.Add(At(30, 0.05f, -20));
    const MKcc& controller = Course->Get<MKcc>(hero);
    Course.Run(0.5);
    EXPECT_EQ(controller.Acceleration, 8) << "ice";
    Course.PositionOf(hero) = {};
    Course.Run(0.5);
    EXPECT_EQ(controller.Acceleration, 8) << "ground that says nothing";
    Course.PositionOf(hero) = At(10, 0.5f, -10);
    Course.Run(0.5);
    // The first two values are equal, so it is this one that shows the acceleration following the
    // ground.
    EXPECT_EQ(controller.Acceleration, 30) << "the ferry";
}

TEST_F(CharacterTest, WallsAndBouncePadsKnockDown) {
    const EntityRef fast = Course.Add(At(0, 0, 17), 0);
    // Running alone is not meant to be the cause here: the extra speed is set directly, as if it
    // came from an acceleration band.
    Course.RoleOf(fast).accelerationBandsData.speed = 8;
    Course.Steer(0, 0, 1);
    Course.Run(0.5);
    EXPECT_TRUE(Course.Is(fast, RoleRules::IsHited));
    // Frees player 0 for the next character.
    Course->Destroy(fast);

    const EntityRef hero = Course.Add({}, 0);
    const EntityRef pad = Course.AddArea(At(0, 2, 4), bounce{.canHit = true, .powBase = 500});
    // The pad has to be solid to be run into. Its lastTransform starts as its present one, so that
    // the two do not differ on the first tick.
    Course->Get<Lockstep::Collider3D>(pad).IsTrigger = false;
    Course->Get<bounce>(pad).lastTransform = Course.TransformOf(pad);
    Course.Steer(0, 0, 1);
    EXPECT_GE(Course.RunAndCount<EventBounceEvent>(1), 1);
    EXPECT_TRUE(Course.Is(hero, RoleRules::IsHited));
    EXPECT_LT(Course.Z(hero), 1) << "thrown back";
}

TEST_F(CharacterTest, LeavingAPipeAlwaysFreesTheBody) {
    const EntityRef hero = Course.Add({}, 0);
    Role& role = Course.RoleOf(hero);
    const auto& body = Course->Get<Lockstep::Body3D>(hero);
    RoleRules::SetPipeline(*Course, role, {0, 0, 1}, true);
    EXPECT_TRUE(body.IsKinematic);
    // The blow changes the state while the character is inside the pipe. Leaving has to release
    // the body all the same, and must not overwrite HitDown.
    RoleRules::Hit(*Course, role, {0, 0, 1}, {});
    RoleRules::SetPipeline(*Course, role, {0, 0, 1}, false);
    EXPECT_FALSE(body.IsKinematic);
    EXPECT_EQ(role.roleAnimatState, RoleAnimatState::HitDown) << "it is still down";
}

TEST_F(CharacterTest, AMistakeInOneCostsNobodyElse) {
    const EntityRef broken = Course.Add({}, 0);
    const EntityRef hero = Course.Add({5, 0, 0}, 1);
    // Without this component the movement of the first character cannot work. The second one has
    // to walk on, and the trouble has to appear in the log.
    Course->Remove<MKcc>(broken);
    Course.Steer(1, 0, 1);
    Course.Run(0.5);
    EXPECT_GT(Course.Z(hero), 1);
    EXPECT_FALSE(Course.Lines.empty());
}

TEST_F(CharacterTest, TheDeepestContactComesFirst) {
    std::vector<Lockstep::Hit3D> hits(5);
    const int depths[] = {2, 5, 2, 9, 2};
    for (int i = 0; i < 5; ++i) {
        hits[i].Penetration = depths[i];
        hits[i].StaticCollider = i;
    }
    // Both bounds are inclusive, so 4 is the last index and not the size.
    KccRules::QuickSortOverlapPenetration(hits, 0, 4);
    std::vector<int> order;
    for (const auto& hit : hits) order.push_back(hit.StaticCollider);
    // The depths 9 and 5 bring 3 and 1 to the front. The three of depth 2 follow as 4, 2, 0, not
    // in the order in which they came in, so a stable sort would not give the same result.
    EXPECT_EQ(order, (std::vector<int>{3, 1, 4, 2, 0})) << "equal ones, too, in one order";
}

}  // namespace
}  // namespace Simulation::Testing
