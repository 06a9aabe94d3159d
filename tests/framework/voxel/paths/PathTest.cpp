// Whole paths through the maze, found by both path finders and followed by a body.
#include <cmath>
#include <gtest/gtest.h>
#include <set>

#include "framework/archive/MPQResourceLoader.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/NumberText.h"
#include "framework/io/Resource.h"
#include "framework/voxel/paths/DummyAstar.h"
#include "framework/voxel/paths/SpaceAstar.h"
#include "framework/voxel/paths/VoxelAstar.h"
#include "framework/voxel/terrain/VoxelObject.h"
#include "framework/voxel/terrain/VoxelWorld.h"
#include "tests/framework/archive/Pack.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/voxel/Maze.h"

using namespace Varnis;
using namespace Varnis::Voxel::Data;
using Geometry::Vector2;
using Geometry::Vector3;
using Geometry::Terrain::AgentMoveResult;
using Geometry::Terrain::ITerrainAgent;
using Geometry::Terrain::ITerrainBlock;
using Geometry::Terrain::ITerrainWayPoint;
using PathFinder::SpaceAstar;
using PathFinder::VoxelAstar;

namespace {

// Gives an empty text for a missing way, so that a way and its absence can be compared alike.
std::string Describe(const Ref<ITerrainWayPoint>& way) {
    std::string text;
    if (!way) return text;
    for (const ITerrainWayPoint& point : *way)
        text += ToText(point.Position().X) + "," + ToText(point.Position().Y) + "," +
                ToText(point.Position().Z) + " ";
    return text;
}

// Returns everything that a path finder knows.
std::string Describe(const IVoxelAstar& astar) {
    // Writes one line for each node: its range, weight and area, then for each link the position
    // of the neighbour and the cell and layer at both ends. The order counts, so two path finders
    // give the same text if they visit the same nodes and links in the same order.
    std::string text;
    astar.ForEachNodes([&](const IVoxelMapNode& node) {
        const Geometry::Rectangle range = node.Range();
        text += "\n" + ToText(range.X) + "," + ToText(range.Y) + " " + ToText(range.Width) + "x" +
                ToText(range.Height) + " " + ToText(node.Weight()) + " " + ToText(node.CloseAreaIndex()) +
                ":";
        node.ForEachNextLinks([&](const IVoxelMapNode& next, const VoxelLayer& from, const VoxelLayer& to) {
            text += " " + ToText(next.Position().X) + "," + ToText(next.Position().Y) + " " +
                    ToText(from.X()) + ToText(from.Y()) + ToText(from.Layer()) + ToText(to.X()) +
                    ToText(to.Y()) + ToText(to.Layer());
        });
    });
    return text;
}

// Writes down the events of a body. Checks that every change of its layer is reported once.
class Diary {
public:
    // Takes the current layer as the first "from", so the diary is begun after the body has
    // entered its world. The handlers hold a pointer to the diary and stay registered, so the
    // diary must live for as long as the body moves.
    explicit Diary(ITerrainAgent& agent) : layer_(agent.CurrentLayer()) {
        // Each report must start where the last one ended. A change that was skipped or told twice
        // breaks this chain.
        agent.OnLayerChanged.Add([this](ITerrainAgent&, ITerrainBlock* from, ITerrainBlock* to) {
            EXPECT_EQ(from, layer_);
            EXPECT_NE(from, to);
            layer_ = to;
            layers.insert(to);
        });
        // A body bumps while it rises and lands while it falls; a speed with the wrong sign leaves
        // a question mark, which no test expects.
        agent.OnBumpHead.Add([this](ITerrainAgent&, float speed) { events += speed > 0 ? "bump " : "? "; });
        agent.OnFallenDown.Add([this](ITerrainAgent&, float speed) { events += speed < 0 ? "land " : "? "; });
    }

    // The layers that were entered. The one where the diary began is missing unless the body comes
    // back to it.
    std::set<ITerrainBlock*> layers;
    std::string events;

private:
    ITerrainBlock* layer_;
};

template <class Finder>
Ref<VoxelWorld> MakeWorld(const Rows& rows) {
    const auto terrain = MakeTerrain(rows);
    return MakeRef<VoxelWorld>("worlds/maze.voxw", terrain, MakeRef<Finder>(terrain));
}

}  // namespace

template <class Finder>
class MazeTest : public testing::Test {
protected:
    const Ref<VoxelWorld> world = MakeWorld<Finder>(kMaze);

    Ref<ITerrainAgent> Enter(const Vector3& pos) const {
        Ref<ITerrainAgent> agent = world->CreateAgent(pos);
        agent->EnterWorld(world);
        return agent;
    }
};
using Finders = testing::Types<VoxelAstar, SpaceAstar>;
// Runs each typed test with both path finders. As the base class depends on the type, its members
// need this-> in the tests.
TYPED_TEST_SUITE(MazeTest, Finders);

TYPED_TEST(MazeTest, BodiesGoOverTheBridgeAndUnderIt) {
    const VoxelTerrain3D& terrain = *this->world->Terrain();
    // Steps per second. Time and distance shrink together: 33 ms with 4 / 30, or 16 ms with 4 /
    // 60, so that the speed stays near 4 per second.
    for (const int steps : {30, 60}) {
        const Ref<ITerrainAgent> agent = this->Enter(kMazeStart);
        Diary diary(*agent);
        Ref<ITerrainWayPoint> path = this->world->PathFinder()->FindPathByPos(kMazeStart, kMazeEnd);
        ASSERT_TRUE(path);
        // To the end of the maze and back.
        for (const Vector3& end : {kMazeEnd, kMazeStart}) {
            int count = 0;
            // TryMoveToPath moves the path on, and it is null at the end. The count stops a body
            // that is stuck after 30 seconds.
            for (; path && count < 30 * steps; ++count) {
                agent->Update(1000 / steps);
                agent->TryMoveToPath(path, 4.0F / static_cast<float>(steps), true);
                ASSERT_FALSE(agent->IsInTheAir());
            }
            EXPECT_EQ(agent->Position(), end) << steps;
            path = this->world->PathFinder()->FindPathByPos(kMazeEnd, kMazeStart);
        }
        // Cell 7,5 has the bridge as layer 1 and the road as layer 0.
        EXPECT_TRUE(diary.layers.contains(terrain.GetVoxelLayer(7, 5, 1)));
        EXPECT_TRUE(diary.layers.contains(terrain.GetVoxelLayer(7, 5, 0)) ||
                    diary.layers.contains(terrain.GetVoxelLayer(8, 5, 0)));
        EXPECT_FALSE(diary.layers.contains(terrain.GetVoxelLayer(11, 1, 0))) << "the ditch";
        EXPECT_EQ(diary.events, "");
    }
}

TYPED_TEST(MazeTest, BodiesJumpAndFall) {
    for (const int interval : {33, 16}) {
        const float step = 4 * static_cast<float>(interval) / 1000;
        // 200 updates are 6.6 or 3.2 seconds, by which time each of these jumps and falls must be
        // over.
        const auto wait = [&](ITerrainAgent& agent) {
            for (int i = 0; i < 200; ++i) agent.Update(interval);
        };
        // Jumps over the ditch, which the path avoids.
        Ref<ITerrainAgent> agent = this->Enter({10, 1.5F, 0});
        Diary jumped(*agent);
        agent->Jump(5);
        while (agent->X() < 13) {
            agent->Update(interval);
            ASSERT_NE(agent->TryMoveOffset({step, 0}, true), AgentMoveResult::Blocked);
        }
        wait(*agent);
        EXPECT_EQ(agent->Z(), 0);
        EXPECT_EQ(jumped.events, "land ");

        // Jumps against the low ceiling.
        agent = this->Enter({9.5F, 9.5F, 0});
        Diary bumped(*agent);
        agent->Jump(6);
        wait(*agent);
        EXPECT_EQ(bumped.events, "bump land ");

        // Falls from the bridge to the road.
        agent = this->Enter({7.5F, 5.1F, 4});
        Diary fallen(*agent);
        // Y goes from 5.1 to 4.9 and so leaves the row of the bridge.
        EXPECT_EQ(agent->TryMoveOffset({0, -0.2F}, true), AgentMoveResult::MoveCross);
        EXPECT_TRUE(agent->IsInTheAir());
        EXPECT_EQ(agent->LandAirDistance(), 4);
        wait(*agent);
        EXPECT_EQ(agent->Z(), 0);
        EXPECT_EQ(fallen.events, "land ");
        // One layer was entered, that of the road: neither the fall nor the landing passes through
        // another.
        EXPECT_EQ(fallen.layers.size(), 1U);
    }
}

TYPED_TEST(MazeTest, BodiesArriveOnShortWays) {
    // Rows count Y and characters count X, both from 0, so 2.5, 0.5 is the middle of the third
    // cell in the first row.
    const struct {
        const char* what;
        Rows rows;
        Vector3 start, end;
    } cases[] = {
        {"round a hole", {"...  ...", "...  ...", "........"}, {2.5F, 0.5F, 0}, {5.5F, 0.5F, 0}},
        {"round a ditch", {"...dd...", "...dd...", "........"}, {2.5F, 0.5F, 0}, {5.5F, 0.5F, 0}},
        {"past the corner of a pit",
         {".d...", ".....", ".....", "....."},
         {0.607F, 1.3F, 0},
         {4.39F, 0.131F, 0}},
        {"from an arch to the road below", {".123c=.", "......."}, {4.5F, 0.5F, 3.5F}, {5.5F, 0.5F, 0}},
        {"over a corner", {"..#", "..#", "##.", "##."}, {0.5F, 0.5F, 0}, {2.5F, 3.5F, 0}},
        {"over a corner at once", {".#", "#."}, {0.5F, 0.5F, 0}, {1.5F, 1.5F, 0}},
    };
    for (const auto& one : cases) {
        const auto world = MakeWorld<TypeParam>(one.rows);
        const Ref<ITerrainAgent> agent = world->CreateAgent(one.start);
        agent->EnterWorld(world);
        Ref<ITerrainWayPoint> path = world->PathFinder()->FindPathByPos(one.start, one.end);
        // The body moves so slowly that it falls into a pit before it has passed it.
        for (int left = 2000; path && left > 0; --left) {
            agent->Update(33);
            agent->TryMoveToPath(path, 0.03F, true);
        }
        // Compares layers and not places: on the arch and on the road below it, X and Y can be the
        // same.
        EXPECT_EQ(agent->CurrentLayer(), world->Terrain()->GetVoxelLayerByPos(one.end)) << one.what;
    }
}

TYPED_TEST(MazeTest, NoWayLeadsWhereOneMustNotWalk) {
    const auto source = MakeSource({"...", "..."});
    // Recolours X 1 in both rows before the terrain is built, so that no row leads past it.
    for (const int y : {0, 1}) (*(*source->Grids)(1, y))[0].Color = 0xFF0000FF;
    const auto config = MakeRef<VoxelBuildConfig>();
    config->AllWorkable = false;
    const auto terrain = MakeRef<VoxelTerrain3D>(*source, config);
    EXPECT_FALSE(MakeRef<TypeParam>(terrain)->FindPathByPos({0.5F, 0.5F, 0}, {2.5F, 0.5F, 0}));
}

TYPED_TEST(MazeTest, WorldsKeepTheirWays) {
    const std::string way = Describe(this->world->PathFinder()->FindPathByPos(kMazeStart, kMazeEnd));
    // Without this check, two path finders that find nothing would pass the comparison of ways
    // below.
    EXPECT_NE(way, "");
    for (const bool isPacked : {false, true}) {
        const auto terrain = MakeTerrain(kMaze, [&](VoxelBuildConfig& config) { config.IsGZip = isPacked; });
        const auto finder = MakeRef<TypeParam>(terrain);
        const std::vector<std::uint8_t> file = VoxelWorld::SaveToBin(VoxelWorld("a/b.voxw", terrain, finder));
        const Ref<VoxelWorld> loaded = VoxelWorld::LoadFromBin(file);
        EXPECT_EQ(loaded->FileName, "b.voxw");
        EXPECT_EQ(Describe(*loaded->PathFinder()), Describe(*finder));
        EXPECT_EQ(Describe(loaded->PathFinder()->FindPathByPos(kMazeStart, kMazeEnd)), way);
        EXPECT_EQ(VoxelWorld::SaveToBin(*loaded), file);

        // If the end of the file is missing, loading fails or the world has no path finder.
        for (std::size_t size = 0; size < file.size(); size += size < 40 ? 1 : 301) {
            try {
                EXPECT_EQ(VoxelWorld::LoadFromBin(std::span(file).first(size))->PathFinder(), nullptr);
            } catch (const Exception&) {
            }
        }
    }
}

TYPED_TEST(MazeTest, WorldsComeFromFoldersAndArchives) {
    const TempFolder folder;
    const auto archives = MakeRef<MPQ::MPQFileSystem>();
    // Creating the loader below changes settings that the whole program shares, so the root is
    // kept and put back at the end.
    const std::string root = IO::Resource::PathRoot();
    auto& own = dynamic_cast<TypeParam&>(*this->world->PathFinder());
    for (const bool isPacked : {false, true}) {
        // Terrain and path finder each have their own switch for packing.
        this->world->Terrain()->SetIsGZip(isPacked);
        own.SetIsGZip(isPacked);
        const std::string name = isPacked ? "packed.voxw" : "plain.voxw";
        VoxelWorld::SaveToFile(*this->world, (folder / name).string());
        folder.Write(name + ".mpq", MPQ::Pack({{"/worlds/" + name, folder.Read(name)}}));
        archives->LoadMPQ((folder / (name + ".mpq")).string());
        const MPQ::MPQResourceLoader loader("mpq:///worlds/", archives);
        // The full path is read from the folder, the bare name from the archive through the
        // loader.
        for (const std::string& path : {(folder / name).string(), name}) {
            const Ref<VoxelWorld> loaded = VoxelWorld::LoadFromFile(path);
            EXPECT_EQ(Describe(*loaded->PathFinder()), Describe(own)) << path;
            // The cast throws if another kind of path finder was loaded.
            EXPECT_EQ(dynamic_cast<TypeParam&>(*loaded->PathFinder()).IsGZip(), isPacked);
        }
    }
    IO::DefaultResourceLoader::SetMPQ(nullptr);
    IO::Resource::SetPathRoot(root);
}

TYPED_TEST(MazeTest, WaysEndWhereNobodyGetsOn) {
    IVoxelAstar& finder = *this->world->PathFinder();
    VoxelTerrain3D& terrain = *this->world->Terrain();
    EXPECT_FALSE(finder.FindPathByPos(kMazeStart, {0.5F, 0.5F, 9})) << "the top of a wall";
    EXPECT_FALSE(finder.FindPathByPos(kMazeStart, {-5, 3, 0}));
    EXPECT_FALSE(finder.FindPathByLayer(nullptr, terrain.GetVoxelLayer(1, 5, 0)));

    // A step can stand at any node of the same path finder.
    const IVoxelMapNode& node = *finder.GetMapNode(terrain.GetVoxelLayer(1, 5, 0));
    EXPECT_EQ(&finder.GenWayPoint(node)->MapNode(), &node);
    // A node of another path finder is turned away with null.
    EXPECT_EQ(finder.GenWayPoint(PathFinder::DummyMapNode()), nullptr);

    Astar::FindPathParams few;
    // A limit of 0 steps still gives a part of the way, not null.
    few.StepLimit = 0;
    const Ref<ITerrainWayPoint> part = finder.FindPathByPos(kMazeStart, kMazeEnd, &few);
    ASSERT_TRUE(part);
    EXPECT_LT(part->TotalDistance(), 10);

    // A path can be read without its world.
    Ref<ITerrainWayPoint> way;
    {
        // The world ends with this block, while the way lives on and must hold all that it is
        // asked for below.
        const auto gone = MakeWorld<TypeParam>({"...", ".#.", "..."});
        way = gone->PathFinder()->FindPathByPos({0.5F, 0.5F, 0}, {2.5F, 2.5F, 0});
    }
    // The straight line is the square root of 8, about 2.83, and no way can be shorter; 2.8 leaves
    // room for rounding.
    EXPECT_GT(way->TotalDistance(), 2.8F);
    // Checks that the range begins at 0,0. Its size may differ between the path finders, so it is
    // compared with itself.
    EXPECT_EQ(way->Range(), Geometry::Rectangle(0, 0, way->Range().Width, way->Range().Height));
}

TEST(DummyAstarTest, WorldsLoseIt) {
    const auto terrain = MakeTerrain(kMaze);
    const auto finder = MakeRef<PathFinder::DummyAstar>();
    EXPECT_EQ(finder->FindPathByPos(kMazeStart, kMazeEnd, nullptr), nullptr);
    const auto file = VoxelWorld::SaveToBin(VoxelWorld("a", terrain, finder));
    EXPECT_EQ(VoxelWorld::LoadFromBin(file)->PathFinder(), nullptr);
    // Its steps cannot be linked.
    const Ref<ITerrainWayPoint> step = finder->GenWayPoint(PathFinder::DummyMapNode());
    // A link to itself would make an endless way, so that Describe ends shows that nothing was
    // linked.
    step->LinkNext(step);
    EXPECT_EQ(Describe(step), "");
    EXPECT_FALSE(step->PosEquals(*step));
}

TEST(VoxelAstarTest, WaysBeginBelowThePosition) {
    const auto terrain = MakeTerrain({"==.."});
    const Vector3 end(3.5F, 0.5F, 0);
    // The start is given twice and differs: the layer is the bridge, but the position has Z 0, on
    // the road below. One path finder refuses this, the other starts from the road.
    VoxelLayer* const bridge = terrain->GetVoxelLayer(0, 0, 1);
    EXPECT_FALSE(SpaceAstar(terrain).FindPathByLayerPos(bridge, {0.5F, 0.5F, 0}, end));
    EXPECT_EQ(Describe(VoxelAstar(terrain).FindPathByLayerPos(bridge, {0.5F, 0.5F, 0}, end)),
              "0.5,0.5,0 1.5,0.5,0 2.5,0.5,0 3.5,0.5,0 ");
}

TEST(VoxelAstarTest, AnyNumberOfAreasCanBeSaved) {
    // The steps are so high that no cell is linked to a neighbour.
    Rows rows;
    std::string even, odd;
    for (int i = 0; i < 128; ++i) {
        // Neighbours differ by 2 along a row and by 4 between rows, so each of the 256 x 257 =
        // 65,792 cells is an area of its own.
        even += "02";
        odd += "46";
    }
    for (int i = 0; i < 257; ++i) rows.push_back(i % 2 == 0 ? even : odd);
    const auto terrain = MakeTerrain(rows);
    VoxelAstar astar(terrain);
    ASSERT_GT(astar.CloseAreaCount(), 65535);
    // Area 65536 is the first whose number does not fit into 16 bits, and it must come back from
    // the stream as well.
    EXPECT_EQ(astar.GetCloseAreaCount(65536), 1);
    IO::MemoryStream stream;
    IO::OutputStream output(IO::Borrow(stream));
    astar.Save(output);
    stream.SetPosition(0);
    IO::InputStream input(IO::Borrow(stream));
    EXPECT_EQ(VoxelAstar(terrain, input).GetCloseAreaCount(65536), 1);
}

TEST(SpaceAstarTest, SpacesAreAboutAsWideAsHigh) {
    const auto spaces = [](const Rows& rows) {
        std::string text;
        SpaceAstar(MakeTerrain(rows)).ForEachNodes([&](const IVoxelMapNode& node) {
            const Geometry::Rectangle range = node.Range();
            // Puts each space before the text so far, so they are listed from the last visited to
            // the first.
            text = ToText(range.X) + ToText(range.Y) + ":" + ToText(range.Width) + "x" +
                   ToText(range.Height) + " " + text;
        });
        return text;
    };
    EXPECT_EQ(spaces({"....", "....", "....", "...."}), "00:4x4 ");
    EXPECT_EQ(spaces({"...", "...", "...", "...", "..."}), "00:3x3 03:3x2 ");
    EXPECT_EQ(spaces({"....."}), "00:2x1 20:2x1 40:1x1 ");
    EXPECT_EQ(spaces({".", ".", "."}), "00:1x1 01:1x1 02:1x1 ");
    // The bridge is one space, and the road below it another.
    EXPECT_EQ(spaces({"==", "=="}), "00:2x2 00:2x2 ");
}

TEST(SpaceAstarTest, WaysLeadThroughTheLinksBetweenSpaces) {
    const auto terrain = MakeTerrain({"..#..", "..#..", ".....", "..#..", "..#.."});
    SpaceAstar astar(terrain);
    const auto find = [&](const Vector3& from, const Vector3& to) {
        return Describe(astar.FindPathByPos(from, to));
    };
    // Two points in one space, and a short way without obstacles. Both paths are straight.
    EXPECT_EQ(find({0.25F, 0.25F, 0}, {1.5F, 1.5F, 0}), "0.25,0.25,0 1.5,1.5,0 ");
    // Y 2 is the one row without a wall, so this line leads through the gap.
    EXPECT_EQ(find({1.5F, 2.5F, 0}, {3.5F, 2.25F, 0}), "1.5,2.5,0 3.5,2.25,0 ");
    // A longer path enters and leaves each space at its links. All its parts can be walked straight.
    const Ref<ITerrainWayPoint> way = astar.FindPathByPos({0.5F, 0.5F, 0}, {4.25F, 0.5F, 0});
    for (Ref<ITerrainWayPoint> point = way; point->Next(); point = point->Next()) {
        Vector3 place = point->Position();
        VoxelLayer* touched;
        EXPECT_TRUE(terrain->WalkStraight(
            place, point->Next()->Position(), 1.8F, [](const VoxelLayer&) {}, touched))
            << Describe(way);
    }

    // Weights apply to the spaces under a mesh, until the next call.
    const auto weights = [&](float x, float weight) {
        Geometry::Triangles mesh;
        // The mesh reaches 1.5 from x: from 0.25 it lies over the left room, from 3.75 over the
        // right one.
        mesh.Vertices.push_back({{x, 0.25F, 0}, {x + 1.5F, 0.25F, 0}, {x, 1.5F, 0}});
        astar.CombineMesh(mesh, weight);
        return ToText(astar.GetMapNode(terrain->GetVoxelLayer(0, 0, 0))->Weight()) + " " +
               ToText(astar.GetMapNode(terrain->GetVoxelLayer(4, 0, 0))->Weight());
    };
    EXPECT_EQ(weights(0.25F, 4), "4 1");
    // The weight of 4 from the call before is gone, and the left space has 1 again.
    EXPECT_EQ(weights(3.75F, 2), "1 2");
}

TEST(SpaceAstarTest, MarksEndWithTheirPathFinder) {
    const auto terrain = MakeTerrain({"..", ".."});
    VoxelLayer& layer = *terrain->GetVoxelLayer(1, 1, 0);
    auto first = MakeRef<SpaceAstar>(terrain);
    EXPECT_EQ(first->GetMapNode(&layer), layer.MapNode);
    // The layers hold one mark each, so the second path finder takes them over and the first finds
    // nothing any more.
    const auto second = MakeRef<SpaceAstar>(terrain);
    EXPECT_FALSE(first->FindPathByLayer(&layer, &layer));
    // The end of the first must leave alone the marks that are now the second's.
    first = nullptr;
    EXPECT_EQ(second->GetMapNode(&layer), layer.MapNode);
    // The comparison above would also pass if both were null.
    EXPECT_NE(layer.MapNode, nullptr);

    // A path finder that could not be loaded leaves no marks either.
    IO::MemoryStream stream;
    IO::OutputStream output(IO::Borrow(stream));
    second->Save(output);
    stream.SetPosition(0);
    IO::InputStream input(IO::Borrow(stream));
    const auto other = MakeTerrain({"..", "..", "  ", ".."});
    // No destructor runs for an object whose constructor throws, so the constructor must take back
    // its own marks.
    EXPECT_THROW(SpaceAstar(other, input), Exception);
    other->ForEachLayers([](const VoxelLayer& mark) { EXPECT_EQ(mark.MapNode, nullptr); });
}
