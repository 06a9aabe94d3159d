#include <gtest/gtest.h>

#include "simulation/model/ActionScripts.schema.h"
#include "simulation/model/Bots.schema.h"
#include "simulation/obstacles/ObstacleKinds.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

// Tests the course that has all obstacles.
namespace Simulation::Testing {
namespace {

// The fairground with bots that run about on it.
class Fairground : public ObstacleCourse {
public:
    explicit Fairground(int ticksPerSecond = 30) : ObstacleCourse("Fairground", ticksPerSecond) {
        for (int x = -6; x <= 6; x += 4) {
            const EntityRef bot = Add({x, 0, 0});
            Made->Add<Bot>(bot);
            Starts[bot] = PositionOf(bot);
        }
    }
    // Sends bots that have come far enough back to the start, and returns how many they were.
    int SendBack() {
        int arrivals = 0;
        for (const auto& [bot, start] : Starts) {
            if (Z(bot) < 140) continue;
            ++arrivals;
            RoleRules::Teleport(*Made, RoleOf(bot), bot, 0, start, Lockstep::FixedQuaternion::Identity);
        }
        return arrivals;
    }
    std::map<EntityRef, FixedVector3> Starts;
};

TEST(Fairground, HasEveryKindOfObstacle) {
    Fairground course;
    course.Run(2);  // until all obstacles have made their objects
    ObstacleKinds::Visit([&]<class TKind>(TKind) {
        using Item = typename TKind::Component;
        if (!TKind::Does(ObstacleDuty::Unused))
            EXPECT_GT(course->Count<Item>(), 0) << Lockstep::NameOf(typeid(Item)) << " is not on the map";
    });
    EXPECT_GT(course->Count<ActionCtrlComponent>(), 0);
    EXPECT_EQ(course.Lines, std::vector<std::string>());
}

TEST(Fairground, NothingPilesUpInTenMinutes) {
    Fairground course(15);
    std::size_t size = 0;
    int arrivals = 0;
    for (int second = 0; second < 600; ++second) {
        course.Run(1);
        arrivals += course.SendBack();
        // Two cannonballs, and boulders, which a bot may hold up for a while.
        ASSERT_LE(course->Count<ItemPhysicsBody>(), 2 + 4) << "after " << second << " seconds";
        // A crowd may make the list of contacts longer.
        if (second == 60) size = course->Heap().Bytes().size();
        if (second > 60)
            ASSERT_LE(course->Heap().Bytes().size(), size + 500) << "after " << second << " seconds";
    }
    EXPECT_GT(arrivals, 40);
    EXPECT_EQ(course.Lines, std::vector<std::string>());
}

}  // namespace
}  // namespace Simulation::Testing
