/*
 * Checks fields of cells that show fruits and open under whoever stands on a wrong one.
 * ItemMatchControl holds the state of the round: the wanted fruit in randomFruitId and the limits
 * startRoundTime and endRoundTime, by which the tests wait, while each ItemMatchGrid holds its own
 * fruit in showId. The Fruits map has one field of nine cells, and ClosingTime has floors below
 * each other, which also sink late in the race. Characters are placed by the positions of the
 * cells, and their height tells who has fallen.
 */
#include <gtest/gtest.h>
#include <set>

#include "simulation/model/Bots.schema.h"
#include "simulation/obstacles/fields/MatchGrid.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

// The map must have a control, since the first one found is dereferenced unchecked. The reference
// is kept while the course runs, so reading it gives the values of the current round.
ItemMatchControl& ControlOf(Frame& frame) {
    return *(*frame.Walk<ItemMatchControl>().begin()).Component;
}

// One character stands on each cell. Those on other fruits must fall, and no others.
TEST(MatchGrid, OpensUnderTheWrongFruits) {
    ObstacleCourse course("Fruits");
    std::map<EntityRef, EntityRef> heroes;
    for (const auto [cell, grid] : course->Walk<ItemMatchGrid>())
        heroes[cell] = course.Add({course.PositionOf(cell).X, 0, course.PositionOf(cell).Z});
    const ItemMatchControl& control = ControlOf(*course);
    const Fixed start = control.startRoundTime;
    EXPECT_GT(start, 0);
    // Standing characters are at height 0, so -0.1 allows for small movements of the physics.
    const auto fallen = [&] {
        return std::ranges::count_if(heroes, [&](const auto& pair) { return course.Y(pair.second) < -0.1f; });
    };
    // The nine cells flash in groups of three, and three of them twice. Then there is a pause of a second.
    while (course->Global().gameTime <=
           start + 4 + 1 + control.showBigScreenDelay + control.showBigScreenTime) {
        EXPECT_EQ(fallen(), 0);
        course.Tick();
    }
    // Half a second after the opening, characters have fallen visibly but the cells are still
    // open. An open cell is one whose collider is a trigger, which lets characters through.
    course.Run(0.5);
    int wrong = 0;
    for (const auto& [cell, hero] : heroes) {
        const ItemMatchGrid& grid = course->Get<ItemMatchGrid>(cell);
        EXPECT_EQ(course.Y(hero) < -0.1f, grid.showId != control.randomFruitId);
        EXPECT_EQ(course->Get<Lockstep::Collider3D>(cell).IsTrigger, grid.showId != control.randomFruitId);
        wrong += grid.showId != control.randomFruitId;
    }
    // The first round deals two fruits to nine cells, so one has four and the other five. Either
    // may be the wanted one.
    EXPECT_TRUE(wrong == 4 || wrong == 5);
    course.Run(0.3);
    for (const auto [cell, grid] : course->Walk<ItemMatchGrid>())
        EXPECT_FALSE(course->Get<Lockstep::Collider3D>(cell).IsTrigger);
    // The round lasts for more than 2 and at most 2.5 seconds after the cells have closed. Then
    // startRoundTime moves on, which marks the next round.
    course.Run(2);
    EXPECT_EQ(control.startRoundTime, start);
    course.Run(0.5);
    EXPECT_GT(control.startRoundTime, start);
    EXPECT_EQ(course.Lines, std::vector<std::string>());
}

// One stands where four cells meet, and one jumps off the middle of a wrong cell just before it opens.
TEST(MatchGrid, HoldsNobodyWhoDoesNotLook) {
    ObstacleCourse course("ClosingTime", 30, "ClosingTime");
    const ItemMatchControl& control = ControlOf(*course);
    const auto isWrong = [&](EntityRef cell) {
        return course->Get<ItemMatchGrid>(cell).showId != control.randomFruitId;
    };
    // Ends up as the last wrong cell of the top floor. Lower floors are left out by the height.
    FixedVector3 wrong;
    for (const auto [cell, grid] : course->Walk<ItemMatchGrid>())
        if (course.PositionOf(cell).Y > -1 && isWrong(cell)) wrong = course.PositionOf(cell);
    // Steps 2 from the middle of the cell towards the middle of the field, on both axes, so that
    // there are neighbours on that side: for X above 0 the straddler stands at X - 2. The other
    // three cells may hold the right fruit and still must not carry it.
    const Fixed aside = wrong.X > 0 ? -2 : 2, ahead = wrong.Z > 0 ? -2 : 2;  // just on the same cell
    const EntityRef straddler = course.Add({wrong.X + aside, 0, wrong.Z + ahead});
    const EntityRef hopper = course.Add({wrong.X, 0, wrong.Z}, 0);
    // Cells open 3 seconds before the round ends. The jump comes 0.2 seconds earlier, so the
    // hopper is in the air at that moment and comes down on an open cell.
    const Fixed opens = control.endRoundTime - 3;
    while (course->Global().gameTime < opens - Fixed::FromFloat(0.2f)) course.Tick();
    course.Steer(0, 0, 0, true);
    while (course->Global().gameTime < control.endRoundTime - Fixed::Half) course.Tick();
    for (const EntityRef fallen : {straddler, hopper}) EXPECT_LT(course.Y(fallen), -1);
}

// A character on a wrong cell falls to the next floor, but not farther.
TEST(MatchGrid, CatchesOnTheNextFloor) {
    ObstacleCourse course("ClosingTime", 30, "ClosingTime");
    // The height from one floor to the next.
    constexpr int between = 7;
    std::map<EntityRef, EntityRef> heroes;
    for (const auto [cell, grid] : course->Walk<ItemMatchGrid>())
        if (const FixedVector3 place = course.PositionOf(cell); place.Y > -1)
            heroes[cell] = course.Add({place.X, 0, place.Z});
    ASSERT_EQ(heroes.size(), 16);
    const ItemMatchControl& control = ControlOf(*course);
    const Fixed end = control.endRoundTime - Fixed::Half;  // a little before the next fruits
    while (course->Global().gameTime < end) course.Tick();
    for (const auto& [cell, hero] : heroes) {
        const bool isWrong = course->Get<ItemMatchGrid>(cell).showId != control.randomFruitId;
        // Characters from wrong cells must lie exactly one floor lower at -7. The floor below must
        // have closed or stayed solid for them in time.
        EXPECT_NEAR(course.Y(hero), isWrong ? -between : 0, 0.1);
    }
}

// One bot stands on each cell of the top floor.
TEST(MatchGrid, BotsRunToTheFruitIfTheyKnowIt) {
    for (const bool doKnow : {false, true}) {
        ObstacleCourse course("ClosingTime", 30, "ClosingTime");
        ItemMatchControl& control = ControlOf(*course);
        // The same field is played twice, differing just in whether the bots are told the wanted
        // fruit.
        control.botsKnow = doKnow ? 1 : 0;
        std::vector<EntityRef> bots;
        for (const auto [cell, grid] : course->Walk<ItemMatchGrid>())
            if (const FixedVector3 place = course.PositionOf(cell); place.Y > -1)
                bots.push_back(course.Add({place.X, 0, place.Z}));
        for (const EntityRef bot : bots) course->Add<Bot>(bot);
        // Half a second before the end the cells have opened, but no new fruits have been dealt.
        const Fixed end = control.endRoundTime - Fixed::Half;
        while (course->Global().gameTime < end) course.Tick();
        const auto fallen = std::ranges::count_if(bots, [&](EntityRef bot) { return course.Y(bot) < -1; });
        // Five of the sixteen is the result of this one run, not a rule. A change to how bots move
        // or to what is drawn at random can shift it.
        EXPECT_EQ(fallen, doKnow ? 0 : 5);
        for (const EntityRef bot : bots) EXPECT_FALSE(course->Get<Bot>(bot).refuge) << "it goes on";
    }
}

// The race begins two minutes late, since a player takes so long to load the course.
TEST(MatchGrid, FloorsSinkByTheTimeOfTheRace) {
    ObstacleCourse course("ClosingTime", 30, "ClosingTime");
    course->Global().State = EGameplayState::Waiting;
    // Together with the waiting state this puts the course back to before its first round,
    // although the clock already runs.
    ControlOf(*course).startRoundTime = 0;
    const auto sunk = [&] {
        int count = 0;
        for (const auto [cell, grid] : course->Walk<ItemMatchGrid>()) {
            const float depth = -course.PositionOf(cell).Y.ToFloat();
            // Floors at rest lie at depths 0.5, 7.5, 14.5 and so on, where the remainder is 0. A
            // cell at depth 9 gives 8.5 - 7 = 1.5 and counts as sunk.
            count += std::abs(std::remainder(depth - 0.5f, 7.0f)) > 0.1f ? 1 : 0;
        }
        return count;
    };
    // After this wait and 60 seconds of racing the clock has passed 180, yet nothing may have
    // sunk. After 100 seconds of racing something must have, so the sinking goes by the time since
    // the race began.
    course.Run(120);
    course->Global().State = EGameplayState::InProgress;
    course.Run(60);
    EXPECT_EQ(sunk(), 0);
    course.Run(40);
    EXPECT_GT(sunk(), 0);
}

// The champion jumps on a cell that was about to open, or on one that sinks.
TEST(MatchGrid, FloorsHoldOnceTheRaceIsOver) {
    for (const bool isSinking : {false, true}) {
        ObstacleCourse course("ClosingTime", 30, "ClosingTime");
        const ItemMatchControl& control = ControlOf(*course);
        // At 88.5 seconds a floor is sinking. In the other case the clock stops 3.3 seconds before
        // the end of the round, which is 0.3 before the wrong cells would open.
        const Fixed end = isSinking ? Fixed::FromFloat(88.5f) : control.endRoundTime - Fixed::FromFloat(3.3f);
        while (course->Global().gameTime < end) course.Tick();
        FixedVector3 place;
        // The third floor rests at -14.5, so a cell below -15 has already begun to sink.
        for (const auto [cell, grid] : course->Walk<ItemMatchGrid>())
            if (isSinking ? course.PositionOf(cell).Y < -15 : grid->showId != control.randomFruitId)
                place = course.PositionOf(cell);
        // The surface of a cell is 0.5 above its position.
        const float floor = place.Y.ToFloat() + 0.5f;
        const EntityRef champion = course.Add(At(place.X.ToFloat(), floor, place.Z.ToFloat()), 0);
        course->Global().State = EGameplayState::Finished;
        course.Run(0.3);
        course.Steer(0, 0, 0, true);
        course.Run(0.2);
        EXPECT_GT(course.Y(champion), floor + 0.3f);
        // Long enough for the cell to have opened or sunk far, had the race gone on. The champion
        // must instead land where the jump began.
        course.Run(3.5);
        EXPECT_NEAR(course.Y(champion), floor, 0.3f);
    }
}

TEST(MatchGrid, DealsAndFlashesInGroups) {
    struct Case {
        Fixed GroupSize;
        std::vector<int> Flashes;  // at the start, and after each second
    };
    // Groups go round the nine cells until all have flashed, and the last one is filled up with
    // cells that flash again. Size 4 needs three groups, 12 flashes for 9 cells, and size 10 needs
    // one. Size 0 gives no flashes and must not hang.
    for (const Case& grid : {Case{3, {3, 3, 3, 3}}, Case{4, {4, 4, 4}}, Case{10, {10}}, Case{0, {}}}) {
        ObstacleCourse course("Fruits");
        ItemMatchControl& control = ControlOf(*course);
        control.showGridCount = grid.GroupSize;
        // The number of different fruits expected in successive rounds. The last entry of the
        // map's list is used again once the list has run out.
        for (const int fruits : {2, 3, 4, 4}) {
            // Called directly instead of ticking. The clock is put just past the end of the round
            // below, so that each call from the second on deals a new round.
            ItemRules::Update(*course, control, {});
            std::map<int, int> counts, flashes;
            for (const auto [entity, cell] : course->Walk<ItemMatchGrid>()) {
                ++counts[cell->showId];
                // Sorts the flashes by whole seconds since the round began, so key 0 is the first
                // group.
                for (const Fixed time : course->Heap().Resolve(cell->showGridFruitTime))
                    ++flashes[(time - control.startRoundTime).ToInt()];
            }
            // The first fruits are those of the map.
            EXPECT_EQ(counts.size(), fruits);
            // Integer division checks an even deal: with 4 fruits, 9 / 4 is 2, and a count of 2 or
            // 3 gives 1, while 1 gives 0 and 4 gives 2.
            for (const auto& [fruit, count] : counts) EXPECT_EQ(count / (9 / fruits), 1) << fruit;
            if (fruits > 2) {
                EXPECT_EQ(flashes.size(), grid.Flashes.size());
                for (std::size_t i = 0; i < grid.Flashes.size(); ++i) EXPECT_EQ(flashes[i], grid.Flashes[i]);
            }
            course->Global().gameTime = control.endRoundTime + Fixed::FromRaw(1);
        }
    }
}

TEST(MatchGrid, RestsWithoutFruits) {
    ObstacleCourse course("Fruits");
    ItemMatchControl& control = ControlOf(*course);
    // With this list empty there is nothing to deal, so the end of the round must not start
    // another. The control keeps its old times and reports nothing.
    course->Heap().Resolve(control.randomFruitCount).Clear();
    course->Global().gameTime = control.endRoundTime;
    const Fixed start = control.startRoundTime;
    course.Run(1);
    EXPECT_EQ(control.startRoundTime, start);
    EXPECT_EQ(course.Lines, std::vector<std::string>());
}

}  // namespace
}  // namespace Simulation::Testing
