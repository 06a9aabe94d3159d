/*
 * Checks the voxel ground that is built from rows of characters, and how the shown place of a unit
 * follows the one from the server. The column of a character is x and its row is y, so the middle
 * of a cell lies at .5. The first test asks one small map about heights, collisions and a path.
 * The second calls FixPos once for each case and then again from an invalid place.
 */
#include "tests/zone/replica/TestZone.h"
#include "zone/replica/terrain/VoxelClientTerrain3D.h"

namespace Varnis::Game3D::Slave::Layer {

TEST_F(TestZone, TheGroundHasLayersWallsAndWays) {
    // A bridge, and a wall in the middle of the way.
    Enter({"..........", ".####.....", "....#..=..", "..........", "......0123"});
    const auto terrain = zone->Terrain3D().As<VoxelClientTerrain3D>();
    EXPECT_EQ(terrain->TotalWidth(), 10);
    EXPECT_EQ(terrain->TotalHeight(), 5);
    EXPECT_EQ(terrain->FindPathParams.StepLimit, zone->CFG()->AI_FIND_PATH_STEP_LIMIT);

    float down = 0, up = 0, top = 0;
    // The ground reaches from -0.5 to 0.5 here, and the space above it ends at 3.5 under the
    // bridge. The Z that is asked for picks the layer: from 6 the same cell gives 4.5.
    ASSERT_TRUE(terrain->TryGetVoxelUpRange({7.5f, 2.5f, 1}, down, up, top));
    EXPECT_EQ(std::vector({down, up, top}), (std::vector{-0.5f, 0.5f, 3.5f})) << "below the bridge";
    ASSERT_TRUE(terrain->TryGetVoxelUpRange({7.5f, 2.5f, 6}, up));
    EXPECT_EQ(up, 4.5f) << "on it";
    ASSERT_TRUE(terrain->TryGetVoxelUpRange({99, 4.5f, 1}, up));
    EXPECT_EQ(up, 3.5f) << "outside, the nearest cell counts";

    EXPECT_TRUE(terrain->TouchMapByPos({2.5f, 1.5f, 5}));
    EXPECT_FALSE(terrain->TouchMapByPos({2.5f, 0.5f, 0.5f}));
    // The cell marked 1 has its surface at 1.5. From 1 the step of 0.5 is climbed, while from -0.2
    // it would be 1.7 and is refused.
    Vector3 pos(7.5f, 4.5f, 1);
    EXPECT_TRUE(terrain->TryMoveTo(pos));
    EXPECT_EQ(pos.Z, 1.5f) << "up a step";
    pos.Z = -0.2f;
    EXPECT_FALSE(terrain->TryMoveTo(pos)) << "too deep in the ground";
    EXPECT_FALSE(terrain->IsInAir(pos));
    EXPECT_EQ(pos.Z, 1.5f);
    pos.Z = 2;
    EXPECT_TRUE(terrain->IsInAir(pos));

    const auto way = terrain->FindPath({3.5f, 0.5f, 0.5f}, {3.5f, 2.5f, 0.5f});
    ASSERT_NE(way, nullptr);
    EXPECT_GT(way->GetTotalDistance(), 5) << "around the wall";
    int steps = 0;
    for (ILayerWayPoint& point : *way) {
        EXPECT_FALSE(terrain->TouchMapByPos(point.Position()));
        ++steps;
    }
    EXPECT_GT(steps, 2);
    EXPECT_EQ(way->Tail().Next(), nullptr);
    EXPECT_EQ(way->Next()->Prev(), way);
    EXPECT_TRUE(way->PosEquals(*way));
    EXPECT_FALSE(way->PosEquals(way->Tail()));
}

TEST_F(TestZone, PlacesFollowTheServerAsFastAsTheirUnits) {
    struct Case {
        const char* what;
        float rate;
        UnitActionStatus state;
        Vector3 server;
        Vector3 shown;
        bool isThere;
    };
    using enum UnitActionStatus;
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // At rate 1 a unit covers 0.3 in 50 ms. A target 0.1 away is reached exactly, yet the result
    // is false because the unit still had to move. One that stands jumps but keeps to the ground.
    // Without speed, or 30 away, it takes the server's place with its height, and the result is
    // true.
    const Case cases[] = {
        {"walks", 1, Move, {12, 10, GroundZ}, {10.3f, 10, GroundZ}, false},
        {"arrives", 1, Move, {10.1f, 10, GroundZ}, {10.1f, 10, GroundZ}, false},
        {"is there", 1, Move, {10, 10, GroundZ}, {10, 10, GroundZ}, true},
        {"stands", 1, Idle, {12, 10, 3}, {12, 10, GroundZ}, false},
        {"has no speed", 0, Move, {12, 10, 3}, {12, 10, 3}, true},
        {"is far away", 1, Move, {40, 10, 3}, {40, 10, 3}, true},
    };
    std::uint32_t id = 10;
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        const auto add = MakeRef<AddUnitEvent>();
        add->Sync = MakeUnit(++id, 1, {10, 10, GroundZ});
        add->Sync->fields->currentFMR = one.rate;
        add->Sync->status = static_cast<std::uint8_t>(one.state);
        zone->PreQueueEvent(add);
        ILayerUnitPosition& place = zone->GetUnit(id)->LocalPos();
        EXPECT_EQ(place.FixPos(one.server, 50), one.isThere);
        EXPECT_LT(Vector3::Distance(place.Position(), one.shown), 1e-4f);
        // A unit without a valid place gets one again.
        place.SetPos({nan, nan, nan});
        place.FixPos(one.server, 50);
        EXPECT_EQ(place.Position(), one.server);
    }
}

}  // namespace Varnis::Game3D::Slave::Layer
