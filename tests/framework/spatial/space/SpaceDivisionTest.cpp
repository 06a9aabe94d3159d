/*
 * Checks a grid that sorts objects into cells, so that a query for near objects looks only at the
 * cells around. The tests cover the cells and the order of a query, moves between cells, the marks
 * for changed cells, and visitors that alter the grid during a query. Most use World: Place makes
 * a thing with its entry and moves the entry into a cell with SwapSpace, and Around and Within
 * join the names of the visited things. Order and repetitions are thus compared along with the
 * result.
 */
#include <cstdlib>
#include <functional>
#include <gtest/gtest.h>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "framework/spatial/space/SpaceDivision.h"

namespace Varnis::Space {
namespace {

constexpr float Nan = std::numeric_limits<float>::quiet_NaN();
constexpr float Infinite = std::numeric_limits<float>::infinity();

struct Thing {
    explicit Thing(std::string name) : Name(std::move(name)) {}
    // Monsters are owned as things, so they are deleted through this class. The virtual destructor
    // also makes the class polymorphic, which telling a Monster from another Thing at run time
    // requires.
    virtual ~Thing() = default;
    std::string Name;
};
struct Monster : Thing {
    using Thing::Thing;
};

using Division = SpaceDivision<Thing>;
using Entry = Division::SpaceUserTag;
using Cell = Division::SpaceCellNode;

// A space of 10 by 10 cells, each 10 wide, with things in it.
struct World {
    struct Placed {
        std::unique_ptr<Thing> thing;
        std::unique_ptr<Entry> entry;
    };

    World() { division->Init(); }

    template <class T = Thing>
    Entry& Place(const std::string& name, float x, float y) {
        Placed& placed = things.emplace_back();
        placed.thing = std::make_unique<T>(name);
        placed.entry = division->CreateUserTag(*placed.thing);
        // The last argument marks the changed cells as dirty. With false the move leaves no mark.
        division->SwapSpace(*placed.entry, x, y, true);
        return *placed.entry;
    }
    // Destroys all things with this name and their entries. The other entries keep their
    // addresses, so references to them still hold.
    void Delete(const std::string& name) {
        std::erase_if(things, [&](const Placed& placed) {
            if (placed.thing->Name != name) return false;
            EXPECT_EQ(&placed.entry->UserTag(), placed.thing.get());
            return true;
        });
    }
    // Takes the query as a function that receives the visitor. The visitor returns nothing, so it
    // accepts nothing and the query runs to its end.
    static std::string Names(const std::function<void(std::function<void(Thing&)>)>& query) {
        std::string names;
        query([&](Thing& thing) { names += thing.Name; });
        return names;
    }
    std::string Around(float x, float y, float r) const {
        return Names([&](auto add) { division->ForEachNearObjects(x, y, r, add); });
    }
    std::string Within(float x1, float y1, float x2, float y2) const {
        return Names([&](auto add) { division->ForEachNearObjectsRect(x1, y1, x2, y2, add); });
    }

    // Members are destroyed in reverse order, so the entries normally go first and leave their
    // cells while the division still exists. The opposite order has a test of its own.
    std::unique_ptr<Division> division = std::make_unique<Division>(100.0F, 100.0F, 10.0F, 10.0F);
    std::vector<Placed> things;
};
class SpaceDivisionTest : public testing::Test, protected World {};

TEST(SpaceDivision, CountsACellForEachBeginning) {
    struct Case {
        float w, h, cell;
        int columns, rows;
    };
    // 100 / 30 is 3.3 and counts as 4 columns, while 90 / 30 is exactly 3 and adds none. If one
    // side is empty, both counts are 0. The last case, 4096 * 4096, is the largest grid accepted
    // here.
    for (const auto& [w, h, cell, columns, rows] :
         {Case{100, 50, 30, 4, 2}, Case{90, 60, 30, 3, 2}, Case{0.5F, 0, 1, 0, 0},
          Case{4096, 4096, 1, 4096, 4096}}) {
        // Init is not called: the counts are known from the constructor on.
        const Division division(w, h, cell, cell);
        EXPECT_EQ(division.SpaceXCount(), columns);
        EXPECT_EQ(division.SpaceYCount(), rows);
    }
}

TEST(SpaceDivision, RefusesSizesWithoutAGrid) {
    for (const float odd : {Nan, Infinite, -Infinite, -1.0F, 3e38F}) {
        EXPECT_THROW(Division(odd, 10, 1, 1), ArgumentException) << odd;
        EXPECT_THROW(Division(10, odd, 1, 1), ArgumentException) << odd;
        // A cell may be larger than the space, so 3e38 is a valid cell size although it is refused
        // as a width. NaN does not skip the checks below, because comparisons with it are false.
        if (odd > 1e38F && odd != Infinite) continue;
        EXPECT_THROW(Division(10, 10, odd, 1), ArgumentException) << odd;
        EXPECT_THROW(Division(10, 10, 1, odd), ArgumentException) << odd;
    }
    EXPECT_THROW(Division(10, 10, 0, 1), ArgumentException);
    // 10 divided by the smallest positive float overflows to infinity.
    EXPECT_THROW(Division(10, 10, 1, 1e-45F), ArgumentException);
    // One column more than the largest accepted grid.
    EXPECT_THROW(Division(4097, 4096, 1, 1), ArgumentException);
}

TEST_F(SpaceDivisionTest, QueriesVisitTheCellsAround) {
    // Puts one thing in the middle of each cell and names it after the cell: "55 " is at (55, 55).
    for (int x = 0; x < 10; ++x)
        for (int y = 0; y < 10; ++y)
            Place(std::to_string(x) + std::to_string(y) + " ", x * 10.0F + 5, y * 10.0F + 5);

    // First the cell of the point, then the others from the last to the first.
    const std::string around = "55 66 56 46 65 45 64 54 44 ";
    // A coordinate on a border belongs to the cell that begins there, so y = 50 is in row 5.
    EXPECT_EQ(Names([&](auto add) { division->ForEachNearObjects(59, 50, add); }), around);
    // No distance is checked: "44 " at (45, 45) is 14.9 away from (59, 50) and still comes with a
    // radius of 9.9. A visitor that needs an exact circle must measure for itself.
    EXPECT_EQ(Around(59, 50, 9.9F), around);
    EXPECT_EQ(Names([&](auto add) { division->ForEachNearObjects(0, 0, add); }), "00 11 01 10 ");
    // If the radius is at least as large as a cell, cells are visited column by column, with one more on each
    // side.
    EXPECT_EQ(Around(5, 5, 10), "00 01 02 10 11 12 20 21 22 ");
    // From 45 to 65 are the cells 4 to 6, with one more on each side 3 to 7. That gives 25 cells
    // with three characters each.
    EXPECT_EQ(Around(55, 55, 10).size(), 25 * 3);
    // The corners may come in any order. x from 12 to 25 is in the cells 1 and 2, which the margin
    // widens to 0 to 3; y is in row 0 and widens to 0 and 1.
    EXPECT_EQ(Within(25, 5, 12, 8), "00 01 10 11 20 21 30 31 ");
    EXPECT_EQ(Names([&](auto add) { division->ForEachNearObjectsRectWide(25, 5, 12, 8, 13, add); }),
              "00 01 02 03 10 11 12 13 20 21 22 23 30 31 32 33 40 41 42 43 ");
    // The number of objects in the nine cells around, but at least 10: nine objects give 10,
    // twelve give 12.
    EXPECT_EQ(division->GetNearObjectsCapacity(55, 55), 10);
    for (int i = 0; i < 3; ++i) Place("more", 65, 65);
    EXPECT_EQ(division->GetNearObjectsCapacity(55, 55), 12);
    EXPECT_EQ(division->GetNearObjectsCapacity(-55, 55), 10);
}

TEST_F(SpaceDivisionTest, QueriesGiveTheFirstAcceptedObjectOfAClass) {
    Place("a", 5, 5);
    Place<Monster>("b", 5, 5);
    Place<Monster>("c", 15, 5);
    std::string seen;
    // "a" is skipped as it is no Monster, and "c" is not reached because accepting "b" ends the
    // query.
    Monster* const found = division->ForEachNearObjects<Monster>(5, 5, [&](Monster& monster) {
        seen += monster.Name;
        return monster.Name == "b";
    });
    ASSERT_NE(found, nullptr);
    EXPECT_EQ(found->Name, "b");
    EXPECT_EQ(seen, "b");
    EXPECT_EQ(division->ForEachNearObjects(5, 5, [](Thing&) { return false; }), nullptr);

    Cell* const cell = division->GetSpaceCellNode(5, 5);
    EXPECT_EQ(cell->AsChildList<Monster>().Count(), 1);
    std::vector<Entry*> entries;
    cell->AsChildNodeList(entries);
    EXPECT_EQ(entries, (std::vector{things[0].entry.get(), things[1].entry.get()}));
}

TEST_F(SpaceDivisionTest, FindsEverythingInAnEndlessAreaAndNothingNowhere) {
    Place("a", 0, 0);
    Place("b", 99, 99);
    // Outside by less than a cell, -0.99 cells on each axis, still counts as the first cell. From
    // -10 on there is no cell.
    Place("first cell", -9.9F, -9.9F);
    for (const float huge : {1e9F, 3e38F, Infinite}) {
        EXPECT_EQ(Around(50, 50, huge), "afirst cellb") << huge;
        EXPECT_EQ(Within(-huge, huge, huge, -huge), "afirst cellb") << huge;
    }
    for (const float odd : {Nan, Infinite, -Infinite, 3e38F, -3e38F}) {
        for (const float r : {0.0F, 10.0F, 500.0F}) {
            EXPECT_EQ(Around(odd, 0, r), "") << odd;
            EXPECT_EQ(Around(0, odd, r), "") << odd;
        }
        EXPECT_EQ(Within(odd, 0, odd, 0), "") << odd;
        // An entry without a cell stays usable. Moving it in and out again both count as changes.
        Entry& nowhere = Place("nowhere", 5, odd);
        EXPECT_EQ(nowhere.SpaceCell(), nullptr) << odd;
        EXPECT_TRUE(division->SwapSpace(nowhere, 5, 5, true));
        EXPECT_TRUE(division->SwapSpace(nowhere, odd, 5, true));
        EXPECT_EQ(nowhere.SpaceCell(), nullptr) << odd;
    }
    EXPECT_EQ(Around(0, 0, Nan), "");
    EXPECT_EQ(Within(0, 0, 0, Nan), "");
    // Bounds that do not fit into an int.
    constexpr int last = std::numeric_limits<int>::max();
    // The third argument is a distance in cells. 5 + last exceeds an int, so the range has to be
    // limited without computing that sum as an int.
    EXPECT_EQ(division->Clamp(5, 5, last), (Division::CellRange{0, 0, 9, 9}));
    EXPECT_EQ(division->Clamp(last, last, 1).x2, 9);
    // With four arguments these are two corners in any order. They are sorted, then limited to the
    // cells 0 to 9.
    EXPECT_EQ(division->Clamp(7, 70, 3, -5), (Division::CellRange{3, 0, 7, 9}));
}

TEST_F(SpaceDivisionTest, TellsWhoChangedCells) {
    std::string swaps;
    const auto name = [](Cell* cell) {
        return cell == nullptr ? "none" : std::to_string(cell->BX()) + std::to_string(cell->BY());
    };
    // The handler is added before the thing is placed, so that its first entry into a cell is
    // recorded, too.
    division->OnObjectSwapped.Add({[&](Entry& entry, Cell* now, Cell* before) {
        swaps += entry.UserTag().Name + ":" + name(before) + ">" + name(now) + " ";
    }});
    Entry& entry = Place("a", 5, 5);
    EXPECT_FALSE(division->SwapSpace(entry, 6, 6, true));
    EXPECT_TRUE(division->SwapSpace(entry, 15, 5, true));
    // The space ends before 100, so this leads out of it. The next move goes from nowhere to
    // nowhere and is neither a change nor an event.
    EXPECT_TRUE(division->SwapSpace(entry, 100, 5, true));
    EXPECT_FALSE(division->SwapSpace(entry, 5, -10, true));
    EXPECT_TRUE(division->SwapSpace(entry, 5, 25, true));
    division->ClearSpace(entry);
    // Clearing twice must not raise a second event.
    division->ClearSpace(entry);
    EXPECT_EQ(swaps, "a:none>00 a:00>10 a:10>none a:none>02 a:02>none ");
}

TEST_F(SpaceDivisionTest, KnowsWhereSomethingChanged) {
    Entry& entry = Place("a", 5, 5);
    // The mark is on cell 00. The cell of (15, 15) is beside it, that of (25, 15) is two columns
    // away.
    EXPECT_TRUE(division->IsNearPosDirty(15, 15));
    EXPECT_FALSE(division->IsNearPosDirty(25, 15));
    division->ClearPosDirty();
    // Without a position this asks whether anything at all has changed.
    EXPECT_FALSE(division->IsNearPosDirty());

    division->SwapSpace(entry, 15, 5, false);
    EXPECT_FALSE(division->IsNearPosDirty());
    // The thing stays in its cell.
    division->SwapSpace(entry, 16, 5, true);
    // A move within a cell sets only the general mark, not that of the cell. Whoever needs the
    // cell marked calls MarkPosDirty.
    EXPECT_TRUE(division->IsNearPosDirty());
    EXPECT_FALSE(division->IsNearPosDirty(16, 5));
    division->MarkPosDirty(entry);
    EXPECT_TRUE(division->IsNearPosDirty(16, 5));
    // The range of 10 covers columns 2 to 4 and, with the margin, 1 to 5, which includes the
    // marked column 1. From x = 45 it would begin at column 2.
    EXPECT_TRUE(division->IsNearPosDirty(35, 5, 10));
    EXPECT_FALSE(division->IsNearPosDirty(45, 5, 10));
    // A rectangle with its corners in reverse order. The margin widens it to column 1 and row 0,
    // the marked cell.
    EXPECT_TRUE(division->IsNearPosDirty(80, 80, 25, 15));

    // Deleting an entry changes its cell, too.
    division->ClearPosDirty();
    Delete("a");
    EXPECT_TRUE(division->IsNearPosDirty(15, 5));
}

TEST(SpaceDivision, VisitorsMayChangeEverything) {
    // `change` runs when the visitor gets "b". `seen` is what the visitor gets in all.
    struct Case {
        const char* seen;
        std::function<void(World&)> change;
    };
    // A query must outlast the removal of any entry, even the current one. Things deleted or taken
    // out before their turn are left out, things added to the current cell during the query are
    // not visited, and the query ends if all entries or the division are gone.
    const std::vector<Case> cases{
        {"abcd", [](World& world) { world.Delete("a"); }},
        {"abcd", [](World& world) { world.Delete("b"); }},
        {"abd", [](World& world) { world.Delete("c"); }},
        {"abc", [](World& world) { world.Delete("d"); }},
        {"ab", [](World& world) { world.things.clear(); }},
        {"ab", [](World& world) { world.division->Dispose(); }},
        {"abd", [](World& world) { world.division->ClearSpace(*world.things[2].entry); }},
        {"abcd", [](World& world) { world.Place("new", 5, 5); }},
        // Moves "b" to a cell that the query has not reached yet.
        {"abcdb", [](World& world) { world.division->SwapSpace(*world.things[1].entry, 15, 5, true); }},
        // Removes "b" and adds it again. If the query followed it, it would never end.
        {"abcd",
         [](World& world) {
             world.division->ClearSpace(*world.things[1].entry);
             world.division->SwapSpace(*world.things[1].entry, 5, 5, true);
         }},
        // Runs a query within the query.
        {"abd",
         [](World& world) {
             // The inner query passes over the same cell and deletes "c", at which the outer one
             // would arrive next. Each query therefore needs its own position, and both must
             // notice the removal.
             world.division->ForEachNearObjects(5, 5, [&](Thing& thing) {
                 if (thing.Name == "c") world.Delete("c");
             });
         }},
    };
    for (std::size_t i = 0; i < cases.size(); ++i) {
        World world;
        for (const char* name : {"a", "b", "c", "d"}) world.Place(name, 5, 5);
        std::string seen;
        world.division->ForEachNearObjects(5, 5, [&](const Thing& thing) {
            // The name is copied first, since the change may delete the thing. The text equals
            // "ab" just once, so the change does not run again when "b" is visited a second time.
            seen += thing.Name;
            if (seen == "ab") cases[i].change(world);
        });
        EXPECT_EQ(seen, cases[i].seen) << "case " << i;
    }
}

TEST_F(SpaceDivisionTest, EntriesAndDivisionDieInAnyOrder) {
    Place("a", 5, 5);
    Place("b", 5, 5);
    Place("c", 5, 5);
    // Takes out the last and then the first of three entries, so that both ends of the list in the
    // cell are relinked.
    Delete("c");
    Delete("a");
    EXPECT_EQ(division->GetSpaceCell(0, 0)->Count(), 1);
    EXPECT_EQ(Around(5, 5, 1), "b");
    Entry::Iterator iterator(things[0].entry.get());
    // The entry and an iterator on it outlive the division. They must find no cell and no next
    // entry instead of reaching into freed memory.
    division.reset();
    EXPECT_EQ(things[0].entry->SpaceCell(), nullptr);
    EXPECT_FALSE(iterator.MoveNext());
}

TEST_F(SpaceDivisionTest, CellsRefuseWhatIsElsewhere) {
    Entry& entry = Place("a", 5, 5);
    // Returns the message of the exception, or an empty text if the action throws none.
    const auto message = [](const std::function<void()>& action) -> std::string {
        try {
            action();
        } catch (const Exception& error) {
            return error.Message();
        }
        return "";
    };
    Cell& other = *division->GetSpaceCell(1, 1);
    EXPECT_EQ(message([&] { other.Add(entry, true); }), "SpaceUserTag cell already exist");
    EXPECT_EQ(message([&] { other.Remove(entry, true); }), "SpaceUserTag cell not exist");
    // The refused calls must leave both cells as they were.
    EXPECT_EQ(entry.SpaceCell(), division->GetSpaceCell(0, 0));
    EXPECT_EQ(other.Count(), 0);

    FastLinkList<Entry> list;
    Entry& first = Place("b", -50, 0);
    list.Add(first);
    // An entry carries its own links and can be in one list at a time. The second entry is needed
    // to give the first a neighbour, because the check looks for a link to one.
    list.Add(Place("c", -50, 0));
    EXPECT_EQ(message([&] { other.Add(first, true); }),
              "obj.mCurCellNode.Next != null || obj.mCurCellNode.Prev != null");
}

TEST(SpaceDivision, SubclassesMakeTheirOwnCells) {
    struct Area : Cell {
        using Cell::Cell;
        int Number = 7;
    };
    struct Areas : Division {
        using Division::Division;
        std::unique_ptr<Cell> CreateSpaceCellNode(int cx, int cy) override {
            // Column 0 gets plain cells and column 1 gets areas. Init asks for the cells after
            // construction; during the base constructor a virtual call would not reach this
            // override.
            if (cx == 0) return Division::CreateSpaceCellNode(cx, cy);
            return std::make_unique<Area>(cx, cy);
        }
    };
    Areas division(20, 30, 10, 10);
    division.Init();
    Cell* const middle = division.GetSpaceCell(0, 1);
    std::string near;
    middle->ForEachNears(
        [&](Cell* cell) { near += std::to_string(cell->BX()) + std::to_string(cell->BY()) + " "; });
    // The cell itself is not among its neighbours, and places outside the two columns are left
    // out.
    EXPECT_EQ(near, "12 02 11 10 00 ");
    int areas = 0;
    middle->ForEachNears<Area>([&](Area* area) { areas += area == nullptr ? 0 : area->Number; });
    // Three neighbours, 12, 11 and 10, are areas and add 7 each. The plain cells add nothing.
    EXPECT_EQ(areas, 21);
}

}  // namespace
}  // namespace Varnis::Space
