/*
 * Checks balls that are pushed into goals for team score. The fixture loads the IceBalls map as a
 * match between teams, and its tests go from one character pushing a ball, over the force of a
 * single contact, to bots playing for a minute and a half. Balls that leave play are replaced at
 * once, so the number of balls is checked after single ticks. The last test does the same for the
 * one large ball of another map.
 */
#include <gtest/gtest.h>

#include "simulation/model/Bots.schema.h"
#include "simulation/obstacles/goods/IceBalls.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

class IceBalls : public testing::Test {
protected:
    IceBalls() : Course("IceBalls") { Course->RuntimeConfig().LevelType = LevelType::Oppose; }
    // Teams are numbered from 1, but their scores are listed from 0.
    int ScoreOf(int team) const { return Course->Heap().Resolve(Course->fight().teamScores)[team - 1].score; }
    int CountGold() const {
        int count = 0;
        for (const auto [entity, ball] : Course->Walk<ItemIceBall>())
            count += ball->type == IceBallEnum::Gold;
        return count;
    }

    ObstacleCourse Course;
};

TEST_F(IceBalls, ScoreForTheTeamOfTheGoal) {
    const EntityRef ball = (*Course->Walk<ItemIceBall>().begin()).Entity;
    const EntityRef character = Course.Add({0, 0, -4}, 0);
    Course.RoleOf(character)._teamIndex = 1;
    Course.Run(1);
    EXPECT_EQ(Course.PositionOf(ball), FixedVector3());
    Course.Steer(0, 0, 1);
    // The time limit keeps the test from hanging if the ball misses the goal. The ball is replaced
    // in the same tick in which it is destroyed, so there are three after each one.
    while (Course->Exists(ball) && Course->Global().gameTime < 10) {
        Course.Tick();
        EXPECT_EQ(Course->Count<ItemIceBall>(), 3);
        if (Course->Exists(ball)) EXPECT_EQ(Course.Y(ball), 0);
    }
    EXPECT_FALSE(Course->Exists(ball));
    EXPECT_EQ(ScoreOf(1), 1);
    // Raised tells of the last tick, and the loop ends with the tick in which the ball went. All
    // four events must therefore come together with the goal.
    EXPECT_EQ(Course.Raised<EventShowEffect>(), 1);
    EXPECT_EQ(Course.Raised<EventItemDestroyEvent>(), 1);
    EXPECT_EQ(Course.Raised<EventShowIceBall>(), 1);
    EXPECT_EQ(Course.Raised<EventMatchDataNotice>(), 1) << "for who pushed it";
}

TEST_F(IceBalls, FlyFartherFromAFasterRunner) {
    const auto [ball, item] = *Course->Walk<ItemIceBall>().begin();
    const EntityRef character = Course.Add({0, 0, -9}, 0);
    // The contact is made by hand, so that the force depends on nothing but the speed and the time
    // set in push.
    Lockstep::Collision3D touch{};
    touch.Entity = ball;
    touch.Other = character;
    touch.Normal = {0, 0, 1};
    const Lockstep::Body3D& body = Course->Get<Lockstep::Body3D>(ball);
    const auto push = [&](int speed) {
        // Moves the clock on, since a ball does not take another push too soon after the last. The
        // sideways speed of 4 is there to show that just the part along the contact normal counts:
        // push(0) adds nothing.
        Course->Global().gameTime += 1;
        Course.RoleOf(character).moveDirect = {4, 0, speed};
        const Fixed before = body.Force.Z;
        ItemRules::OnCollision3D(*Course, *item, touch);
        return body.Force.Z - before;
    };
    EXPECT_EQ(push(0), 0);
    EXPECT_EQ(item->playerEntityRef, character);
    // The force grows with the square of the speed: 2 gives 4 times the power, and 6 gives 36
    // times.
    EXPECT_EQ(push(2), item->power * 4);
    EXPECT_EQ(push(6), item->power * 36);
    const Fixed before = body.Force.Z;
    ItemRules::OnCollision3D(*Course, *item, touch);
    EXPECT_EQ(body.Force.Z - before, item->power * 36) << "two may push it in the same tick";
    // push adds 1 itself, so the clock moves on by just the raw 6552 in sum, which is still within
    // the wait.
    Course->Global().gameTime += Fixed::FromRaw(6552) - 1;
    EXPECT_EQ(push(6), 0) << "too soon";

    item->upPower = 10;
    push(6);
    // The lift follows the square too: 10 * 36 = 360. With upPowerMax at 100 the next push adds
    // 100 instead, which makes 460.
    EXPECT_EQ(body.Force.Y, 360);
    item->upPowerMax = 100;
    push(6);
    EXPECT_EQ(body.Force.Y, 460);
}

TEST_F(IceBalls, AreDrivenHomeByBots) {
    for (int i = 0; i < 4; ++i) {
        const EntityRef bot = Course.Add({3 * i - 4, 0, i % 2 ? 8 : -8});
        // Even bots start at Z -8 for team 1, odd ones at Z 8 for team 2.
        Course.RoleOf(bot)._teamIndex = i % 2 + 1;
        Course->Add<Bot>(bot);
    }
    Course.Run(30);
    // Measured after 30 seconds of play, when the lists have grown to their usual size. Goals and
    // new balls in the next minute must not add to it.
    const std::size_t size = Course->Heap().Bytes().size();
    for (int i = 0; i < 60 * Course.Ticks; ++i) {
        Course.Tick();
        EXPECT_EQ(Course->Count<ItemIceBall>(), 3);
        EXPECT_LE(CountGold(), 1);
    }
    EXPECT_GT(ScoreOf(1), 0);
    EXPECT_GT(ScoreOf(2), 0);
    EXPECT_EQ(Course->Heap().Bytes().size(), size);
    EXPECT_EQ(Course.Lines, std::vector<std::string>());
}

TEST(LargeIceBall, StaysBetweenTheBoards) {
    ObstacleCourse course("BigBallBrawl", 30, "BigBallBrawl");
    const EntityRef ball = (*course->Walk<ItemIceBall>().begin()).Entity;
    course.PositionOf(ball) = {-12, 0, -19};
    // As if several people had jumped into it from below.
    course->Get<Lockstep::Body3D>(ball).Velocity = {-44, 62, 16};
    course.Run(2);
    EXPECT_GT(course.X(ball), -16);

    // X -20 lies beyond the -16 that the ball had to stay within above, so it counts as out and is
    // replaced within one tick.
    course.PositionOf(ball) = {-20, 0, 9};
    course.Tick();
    EXPECT_FALSE(course->Exists(ball));
    EXPECT_EQ(course->Count<ItemIceBall>(), 1) << "another one has come in";
}

}  // namespace
}  // namespace Simulation::Testing
