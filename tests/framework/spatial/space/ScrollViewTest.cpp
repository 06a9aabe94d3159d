/*
 * Checks that a scrolling view keeps the tiles around it in a buffer, fetches few new ones when it
 * moves, and reports the tiles that enter and leave. World is the map: it names tiles by their
 * place and records each fetch, so the tests can predict every tile from its coordinates. Two
 * scrolls, LookRangeScroll and KestromScroll, are moved over it, and then their fetches, buffers
 * or events are compared with the predicted names. A view goes on fetching from its world, so the
 * world has to outlive it.
 */
#include <algorithm>
#include <gtest/gtest.h>
#include <limits>
#include <memory>
#include <random>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "framework/spatial/space/KestromScroll.h"
#include "framework/spatial/space/LookRangeScroll.h"

namespace Varnis::Space {
namespace {

using Geometry::BoundingBox;
using Geometry::Location3D;
using Geometry::Size3D;
using Geometry::Vector3;

constexpr float Nan = std::numeric_limits<float>::quiet_NaN();
constexpr float Infinite = std::numeric_limits<float>::infinity();

// Tiles are named by their place.
std::string NameOf(int x, int y, int z) {
    return std::to_string(x) + "," + std::to_string(y) + "," + std::to_string(z);
}

struct World : IScrollMap<std::string> {
    bool IsInfinity() const override { return isInfinite; }
    bool IsSycMap() const override { return isCyclic; }
    Vector3 GridSize() const override { return gridSize; }
    Size3D Length() const override { return length; }
    std::string GetMetaData(int x, int y, int z) override {
        // The name uses the coordinates just as the view passes them. In a cyclic world the
        // wrapping is therefore left to the view, and a missing wrap shows in the name.
        fetched.push_back(NameOf(x, y, z));
        return fetched.back();
    }
    // Empties the record as it returns it, so each check sees only the fetches since the one
    // before. This lets two views share a world.
    std::vector<std::string> Fetched() { return std::exchange(fetched, {}); }

    bool isInfinite = false;
    bool isCyclic = false;
    Vector3 gridSize{4, 4, 4};
    Size3D length{20, 1, 1};
    std::vector<std::string> fetched;
};

using View = IScrollView<std::string>;
using LookRange = LookRangeScroll<std::string>;
using Kestrom = KestromScroll<std::string>;

TEST(ScrollView, FetchesOnlyWhatComesNear) {
    World world;
    LookRange spare(world, {10, 1, 1}, 0);
    Kestrom tight(world, {10, 1, 1});
    // On x, a view of 10 over tiles of 4 can touch four: from 3 to 13 it touches the tiles 0 to 3.
    // On y and z a size of 1 can touch two, but the world is one tile thick there, so the buffers
    // hold one.
    EXPECT_EQ(spare.ViewCount(), Size3D(4, 2, 2));
    EXPECT_EQ(spare.BuffCount(), Size3D(6, 1, 1));
    EXPECT_EQ(tight.BuffCount(), Size3D(5, 1, 1));

    struct Step {
        // The left edge of the view. The position is its centre, which explains the 5 added below.
        float x;
        std::vector<std::string> spare;
        std::vector<std::string> tight;
    };
    // The tight buffer starts at the first tile under the view, so at x = 4 it needs tile 5. The
    // spare one moves only as far as it must: at x = 12 the view starts in tile 3 and needs 3 to
    // 6, so the buffer goes from 0 to 5 to 1 to 6 and fetches one tile. The order of the fetches
    // is compared, too.
    const std::vector<Step> steps{
        {1,
         {"0,0,0", "1,0,0", "2,0,0", "3,0,0", "4,0,0", "5,0,0"},
         {"0,0,0", "1,0,0", "2,0,0", "3,0,0", "4,0,0"}},
        {2, {}, {}},
        {4, {}, {"5,0,0"}},
        // Moves by three tiles at once.
        {12, {"6,0,0"}, {"7,0,0", "6,0,0"}},
        {8, {}, {"2,0,0"}},
        {0, {"0,0,0"}, {"0,0,0", "1,0,0"}},
        {-50, {}, {}},
        // Moves to the end of the world.
        {500,
         {"17,0,0", "18,0,0", "19,0,0", "20,0,0", "21,0,0", "22,0,0"},
         {"17,0,0", "18,0,0", "19,0,0", "20,0,0", "21,0,0"}},
    };
    for (const Step& step : steps) {
        spare.SetViewPos({step.x + 5, 0, 0});
        EXPECT_EQ(world.Fetched(), step.spare) << step.x;
        tight.SetViewPos({step.x + 5, 0, 0});
        EXPECT_EQ(world.Fetched(), step.tight) << step.x;
    }
    // The view is held inside the world, so 500 ends at 80 - 10 = 70, in tile 17. The buffer is
    // not: it asks for tiles up to 22, although the last one is 19. A map must be able to answer
    // that.
    EXPECT_EQ(spare.ViewBounds(), BoundingBox(70, 0, 0, 80, 1, 1));
    EXPECT_EQ(spare.CurrentViewLocatoin(), Location3D(17, 0, 0));
}

TEST(ScrollView, RefusesSizesWithoutABuffer) {
    const auto refuses = [](const Vector3& gridSize, const Size3D& length, const Vector3& viewSize) {
        World world;
        world.gridSize = gridSize;
        world.length = length;
        EXPECT_THROW(Kestrom(world, viewSize), ArgumentException);
        EXPECT_THROW(LookRange(world, viewSize, 3), ArgumentException);
    };
    const Vector3 one = Vector3::One;
    // Large on each axis, so that the size of the world does not limit the buffer before the view
    // size is judged.
    const Size3D many(1000, 1000, 1000);
    for (const float odd : {Nan, Infinite, -Infinite, -1.0F}) {
        refuses({1, odd, 1}, many, one);
        refuses(one, many, {1, 1, odd});
    }
    refuses({0, 1, 1}, many, one);
    refuses(one, {5, 5, -1}, one);
    // About 300 * 300 * 300 = 27 million tiles, too many for a buffer.
    refuses(one, many, Vector3(300));
    refuses(one, many, {3e38F, 1, 1});
    // The smallest positive float. The size is above zero, but 1 divided by it overflows to
    // infinity.
    refuses(Vector3(1e-45F), many, one);
}

// Moves about. After each step, all tiles under the view must be in the buffer, and the tiles that have
// entered and not left must be those of the buffer.
void MoveAbout(World& world, View& view) {
    // A multiset keeps repetitions, so a tile that enters twice without leaving shows as a
    // difference. A set would hide it.
    std::multiset<std::string> present;
    const auto add = [&](View&, const std::string& tile, const Location3D& place) {
        EXPECT_EQ(tile, NameOf(place.X, place.Y, place.Z));
        present.insert(tile);
    };
    const auto remove = [&](View&, const std::string& tile, const Location3D&) {
        // No tile has an empty name, so a slot without a tile is passed over. Unlike erase with a
        // key, extract takes out a single copy, and its result is false if there was none.
        if (!tile.empty()) EXPECT_TRUE(present.extract(tile)) << tile;
    };
    view.OnEnterView.Add({add});
    view.OnLeaveView.Add({remove});

    const auto wrapped = [&](int place, int length) {
        return world.isCyclic ? CMath::CycNum(place, length) : place;
    };
    // The seed is fixed so that a failing step comes back in the next run.
    std::mt19937 random(1);
    for (int step = 0; step < 100; ++step) {
        // Every tenth step may go 100 units, which is 25 tiles of 4 and beyond the whole buffer.
        // The others go at most two tiles, so old and new contents overlap.
        const float reach = step % 10 == 0 ? 100 : 8;
        std::uniform_real_distribution<float> way(-reach, reach);
        view.MoveViewPos({way(random), way(random), way(random)});

        const Location3D first = view.CurrentViewLocatoin();
        const Size3D touched = view.ViewCount();
        const Size3D kept = view.BuffCount();
        // In a small world the buffer holds fewer tiles than the view can touch, so only the
        // smaller count can be looked up.
        CUtils::ForEach3D(
            std::min(touched.X, kept.X), std::min(touched.Y, kept.Y), std::min(touched.Z, kept.Z),
            [&](int x, int y, int z) {
                const Location3D place(first.X + x, first.Y + y, first.Z + z);
                std::string tile;
                EXPECT_TRUE(view.TryGetMapBuff(place, tile));
                EXPECT_EQ(tile, NameOf(wrapped(place.X, world.length.X), wrapped(place.Y, world.length.Y),
                                       wrapped(place.Z, world.length.Z)));
            });
        std::multiset<std::string> tiles;
        view.ForEachWorldBuffer([&](const std::string& tile, int, int, int) { tiles.insert(tile); });
        ASSERT_EQ(tiles, present) << "step " << step;
    }
    // Disposing has to report each remaining tile as leaving. It must happen here, because the
    // handlers refer to local variables of this function.
    view.Dispose();
    EXPECT_TRUE(present.empty());
}

TEST(ScrollView, KeepsTheTilesUnderTheView) {
    for (const bool isInfinite : {false, true}) {
        for (const bool isCyclic : {false, true}) {
            World world;
            world.isInfinite = isInfinite;
            world.isCyclic = isCyclic;
            world.length = {7, 5, 3};
            // The temporary pointer lives until the end of the statement, so each view is gone
            // before the length of the world changes.
            MoveAbout(world, *std::make_unique<LookRange>(world, Vector3(10, 4, 2), 0));
            MoveAbout(world, *std::make_unique<Kestrom>(world, Vector3(10, 4, 2)));
            // The world is smaller than the area that the view touches.
            world.length = {3, 2, 1};
            MoveAbout(world, *std::make_unique<LookRange>(world, Vector3(10, 4, 2), 0));
            MoveAbout(world, *std::make_unique<Kestrom>(world, Vector3(10, 4, 2)));
        }
    }
}

TEST(ScrollView, MovesAnyDistance) {
    World world;
    world.isInfinite = true;
    world.isCyclic = true;
    world.gridSize = Vector3::One;
    world.length = {1000, 1, 1};
    Kestrom view(world, {300, 1, 1});
    view.SetViewPos({100, 0, 0});
    for (const float odd : {Nan, Infinite, -Infinite}) {
        view.MoveViewPos({odd, 0, 0});
        // An odd number on one axis discards the whole move; otherwise x would become 0 here.
        view.SetViewPos({0, odd, 0});
        EXPECT_EQ(view.ViewPosition(), Vector3(100, 0, 0));
    }
    // A single move by 2^32 - 256 tiles, almost from the first to the last place that an int can name.
    view.MoveViewPos({-2147483648.0F, 0, 0});
    view.MoveViewPos({4294967040.0F, 0, 0});
    // The left edge arrives at 2147483392, and the world repeats after 1000 tiles, which leaves
    // 392.
    EXPECT_EQ(view.CurrentViewLocatoin().X, 392);
    // The first and the last of the 301 tiles that a view of 300 can touch.
    for (const int x : {392, 692}) {
        std::string tile;
        EXPECT_TRUE(view.TryGetMapBuff(x, 0, 0, tile));
        EXPECT_EQ(tile, NameOf(x, 0, 0));
    }
}

TEST(ScrollView, WalksThroughTheBuffer) {
    World world;
    world.length = {9, 9, 1};
    LookRange view(world, {10, 10, 1}, 0);
    std::string tile;
    EXPECT_FALSE(view.TryGetMapBuff(0, 0, 0, tile));
    // The first call also fetches the tiles.
    std::string seen;
    const auto add = [&](const std::string& name, int, int, int) { seen += name + " "; };
    // Upper edges belong to the box: x from 5 to 8 covers the tiles 1 and 2, y from 3 to 4 the
    // tiles 0 and 1. The depth of 9 is cut to the one layer there is. The result is false since
    // the callback accepts nothing.
    EXPECT_FALSE(view.ForEachWorldBuffer(BoundingBox(5, 3, 0, 8, 4, 9), add));
    EXPECT_EQ(seen, "1,0,0 1,1,0 2,0,0 2,1,0 ");
    seen.clear();
    const BoundingBox everything(Vector3(-Infinite), Vector3(Infinite));
    view.ForEachWorldBuffer(everything, add);
    // Each name ends with a space, so this counts tiles. An endless box is cut to the buffer of 6
    // by 6.
    EXPECT_EQ(std::ranges::count(seen, ' '), 36);
    seen.clear();
    // A corner of NaN and a box with swapped corners both contain nothing.
    view.ForEachWorldBuffer({Vector3(Nan), Vector3(9)}, add);
    view.ForEachWorldBuffer({Vector3(9), Vector3(1)}, add);
    EXPECT_EQ(seen, "");

    view.MoveViewPos({2, 0, 0});
    EXPECT_TRUE(view.Visit([&](const std::string& name, const Vector3& corner) {
        seen = name;
        // The corner is relative to the view: tile 1,1,0 begins at (4, 4, 0) and the view at x =
        // 2.
        return corner == Vector3(2, 4, 0);
    }));
    EXPECT_EQ(seen, "1,1,0");

    const auto isWanted = [](const std::string& name, const Location3D&, const Vector3&) {
        return name == "3,0,0";
    };
    EXPECT_TRUE(view.TryRayCastMap({{1, 1, 1}, Vector3::UnitX, 50}, isWanted, tile));
    EXPECT_EQ(tile, "3,0,0");
    EXPECT_FALSE(view.TryRayCastMap({{1, 1, 1}, Vector3::UnitY, 50}, isWanted, tile));
}

}  // namespace
}  // namespace Varnis::Space
