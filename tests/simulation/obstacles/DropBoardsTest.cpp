/*
 * Checks a field of boards in which just a connected path holds. The first three tests play the
 * DropBoards map: characters or bots are put on it, the course is ticked, and the outcome is read
 * from events, positions and bot state. CanSelect is then tried by itself on small sets of cells.
 * The DropBoardPath fixture builds its own 8 by 8 grid on the same course and has ItemRules::Init
 * search a path again and again, with and without holes, so that the shape of many random paths is
 * checked without running any ticks.
 */
#include <gtest/gtest.h>

#include "simulation/model/Bots.schema.h"
#include "simulation/obstacles/fields/DropBoards.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

TEST(DropBoards, FallUnderWhoeverLandsBesideThePath) {
    ObstacleCourse course("DropBoards");
    for (const bool isSafe : {true, false}) {
        // Each match overwrites the one before, so the last board of the wanted kind is the one
        // that is tried.
        EntityRef tried;
        for (const auto [entity, board] : course->Walk<ItemDropBoard>())
            if (board->isFixed == isSafe) tried = entity;
        const EntityRef character = course.Add(course.PositionOf(tried) + FixedVector3::Up, 0);
        int drops = 0, holds = 0, destroyed = 0;
        for (int i = 0; i < 2 * course.Ticks; ++i) {
            course.Tick();
            // Events are read after each tick and added up, as Raised below is too. A landing on a
            // fixed board also raises EventTriggerDropGrid, with isDrop false, so both outcomes
            // can be counted.
            for (const auto* const event : static_cast<Lockstep::FrameBase&>(*course).Events())
                if (const auto* const landing = dynamic_cast<const EventTriggerDropGrid*>(event))
                    ++(landing->isDrop ? drops : holds);
            destroyed += course.Raised<EventItemDestroyEvent>();
        }
        EXPECT_EQ(drops, isSafe ? 0 : 1);
        EXPECT_EQ(destroyed, isSafe ? 0 : 1);
        EXPECT_EQ(course->Exists(tried), isSafe);
        EXPECT_EQ(course.Is(character, RoleRules::IsDied), !isSafe);
        if (isSafe) EXPECT_EQ(holds, 1);
    }
}

TEST(DropBoards, BotsFindThePath) {
    ObstacleCourse course("DropBoards");
    std::vector<EntityRef> bots;
    for (int i = 0; i < 4; ++i) {
        bots.push_back(course.Add({i - 1, 0, -7}));
        course->Add<Bot>(bots.back());
    }
    // The height matters as much as the distance: a bot that fell beyond the last row would have Z
    // above 9 too, but not Y above -1.
    const auto hasCrossed = [&](EntityRef bot) { return course.Z(bot) > 9 && course.Y(bot) > -1; };
    // Counts the seconds run so far. If some bot is still not across, the loop stops with exactly
    // 120 and the check below fails; otherwise the value is the time that the slowest bot took.
    int seconds = 0;
    while (!std::ranges::all_of(bots, hasCrossed) && ++seconds < 120) course.Run(1);
    EXPECT_LT(seconds, 120);
    EXPECT_EQ(course.Lines, std::vector<std::string>());
}

TEST(DropBoards, LeadOnWhoeverStandsStill) {
    ObstacleCourse course("DropBoards");
    EntityRef safe;
    for (const auto [entity, board] : course->Walk<ItemDropBoard>())
        if (board->roadIndex == 1) safe = entity;
    const EntityRef bot = course.Add(course.PositionOf(safe) + FixedVector3::Up);
    course->Add<Bot>(bot).maxReactTime = 100;
    course.Run(1);
    EXPECT_TRUE(course->Get<Bot>(bot).NeedMove);
    // Clearing NeedMove stands for a bot that has stopped. One second later it must still be
    // clear, and after three more the board under it must have set it again.
    course->Get<Bot>(bot).NeedMove = false;
    course.Run(1);
    EXPECT_FALSE(course->Get<Bot>(bot).NeedMove);
    course.Run(3);
    EXPECT_TRUE(course->Get<Bot>(bot).NeedMove);
}

TEST(DropBoards, SelectCellsBesideOneOther) {
    const std::set<int> cells = {203, 204};
    // Cells are numbered by row times 100 plus column. Next to {203, 204}, cell 202 touches just
    // 203 and 304 touches just 204, so both may be chosen.
    for (const int cell : {202, 205, 103, 304}) EXPECT_TRUE(ItemRules::CanSelect(cells, cell)) << cell;
    // 203 is already taken, 201 is two columns away from 203, and 102 touches it just at a corner.
    for (const int cell : {203, 201, 102}) EXPECT_FALSE(ItemRules::CanSelect(cells, cell)) << cell;
    EXPECT_FALSE(ItemRules::CanSelect({103, 202}, 203)) << "beside two";
    // With no cell chosen there is no neighbour to continue from, so the first cell of a path
    // cannot come from CanSelect.
    EXPECT_FALSE(ItemRules::CanSelect({}, 1));
}

// A field of 8 by 8, with holes.
class DropBoardPath : public testing::Test {
protected:
    static constexpr int Size = 8;

    DropBoardPath() : Course("DropBoards") {
        Entity = Course->Create();
        auto& field = Course->Add<ItemDropBoardControl>(Entity);
        field.gridList = Course->Heap().AllocateList<RowItemDropBoards>();
        for (int row = 0; row < Size; ++row) {
            // The handle is stored in its row before the list is filled. Both uses resolve to the
            // same list, so the boards added below show up in the field.
            const auto boards = Course->Heap().AllocateList<EntityRef>();
            Course->Heap().Resolve(field.gridList).Add({boards});
            for (int column = 0; column < Size; ++column) {
                Boards[row][column] = Course->Create();
                Course->Heap().Resolve(boards).Add(Boards[row][column]);
            }
        }
    }
    // Returns the row in which the path ends after it was searched.
    int Lay(int holes) {
        // Gives every entity a fresh board, since an earlier call has removed some and marked
        // others as part of its path.
        for (auto& row : Boards)
            for (const EntityRef board : row) Course->Set(board, ItemDropBoard{});
        // The same board can be drawn twice, so this makes at most the given number of holes.
        for (int i = 0; i < holes; ++i)
            Course->Remove<ItemDropBoard>(
                Boards[Course->Random().Next(0, Size)][Course->Random().Next(0, Size)]);
        ItemRules::Init(*Course, Course->Get<ItemDropBoardControl>(Entity), Entity);

        // Sorted by roadIndex. As the keys differ, a first key of 1 and a last key equal to the
        // size prove that there are no gaps: 1, 2, 4 would have size 3 but end at 4.
        std::map<int, const ItemDropBoard*> path;
        for (auto& row : Boards)
            for (const EntityRef entity : row) {
                const ItemDropBoard* const board = Course->TryGet<ItemDropBoard>(entity);
                if (!board) continue;
                EXPECT_EQ(board->isFixed, board->roadIndex != 0);
                if (board->isFixed) path[board->roadIndex] = board;
            }
        // No row has the number -1, so a field without a path does not count as arrived.
        if (path.empty()) return -1;
        EXPECT_EQ(path.begin()->first, 1);
        EXPECT_EQ(path.rbegin()->first, std::ssize(path));
        EXPECT_EQ(path[1]->row, 0);
        for (const auto& [index, board] : path)
            for (const auto& [otherIndex, other] : path) {
                // Two boards of the path touch exactly if they follow each other. This rules out
                // jumps as well as a path that runs alongside itself, where a player could take a
                // short cut.
                const int distance = std::abs(board->row - other->row) + std::abs(board->col - other->col);
                EXPECT_EQ(distance == 1, std::abs(index - otherIndex) == 1) << index << " " << otherIndex;
                // Of two boards, the earlier one must not lie in a later row: the path may go
                // sideways or onward, but not back.
                EXPECT_TRUE(board->row <= other->row || index > otherIndex) << "back";
            }
        return path.rbegin()->second->row;
    }

    ObstacleCourse Course;
    EntityRef Entity;
    EntityRef Boards[Size][Size];
};

TEST_F(DropBoardPath, LeadsToTheLastRow) {
    for (int i = 0; i < 200; ++i) EXPECT_EQ(Lay(0), Size - 1);
    int arrived = 0;
    for (int i = 0; i < 200; ++i) arrived += Lay(12) == Size - 1;
    EXPECT_GT(arrived, 50) << "it may end at holes, but finds its way around most of them";
    EXPECT_LT(arrived, 200);
}

}  // namespace
}  // namespace Simulation::Testing
