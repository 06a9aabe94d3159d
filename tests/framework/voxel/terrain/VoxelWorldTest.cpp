/*
 * Checks bodies that move over a voxel world, and the manager that hands out shared worlds. An
 * agent is created by a world and must enter it; from then on it has a current layer, which moves,
 * falls and transports keep up to date. Results and positions are turned into text, so that many
 * cases read as one string. The later tests follow worlds through files, the cache and several
 * threads, and check which factory is registered. That registration is shared by all tests, so the
 * scope of each manager or factory matters.
 */
#include <gtest/gtest.h>

#include "framework/core/threading/TaskExt.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/NumberText.h"
#include "framework/voxel/terrain/VoxelObject.h"
#include "framework/voxel/terrain/VoxelWorld.h"
#include "framework/voxel/terrain/VoxelWorldManager.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/voxel/Maze.h"

using namespace Varnis;
using namespace Varnis::Voxel::Data;
using Geometry::Vector2;
using Geometry::Vector3;
using Geometry::Terrain::AgentMoveResult;
using Geometry::Terrain::ITerrainAgent;
using Geometry::Terrain::ITerrainBlock;
using Geometry::Terrain::ITerrainWorld;
using Geometry::Terrain::TerrainFactory;

namespace {

Ref<VoxelWorld> MakeWorld(const Rows& rows,
                          const std::function<void(VoxelBuildConfig&)>& configure = nullptr) {
    return MakeRef<VoxelWorld>("a.voxw", MakeTerrain(rows, configure), nullptr);
}
// An agent has a current layer only while it is in a world, so it enters before a test uses it.
Ref<ITerrainAgent> Enter(const Ref<VoxelWorld>& world, const Vector3& pos) {
    Ref<ITerrainAgent> agent = world->CreateAgent(pos);
    agent->EnterWorld(world);
    return agent;
}

std::string NameOf(AgentMoveResult result) {
    // The names stand in the order of the numeric values of AgentMoveResult. The value is used as
    // an index without a check, so a new or moved enumerator needs the same change here.
    constexpr const char* names[] = {"smooth", "touchX", "touchY", "cross", "arrived", "blocked"};
    return names[static_cast<int>(result)];
}

}  // namespace

TEST(VoxelObjectTest, StepsFollowTheGround) {
    const auto world = MakeWorld({"s.t", "..#", "#d."});
    // Each call makes a fresh agent, so the cases do not influence each other.
    const auto move = [&](const Vector3& from, const Vector2& to, bool land = true, float speed = 0) {
        const Ref<ITerrainAgent> agent = Enter(world, from);
        agent->SetSpeedZ(speed);
        const std::string result = NameOf(agent->TryMoveTo(to, 9, land));
        return result + " " + ToText(agent->X()) + "," + ToText(agent->Y()) + "," + ToText(agent->Z());
    };
    const Vector3 middle(1.5F, 0.5F, 0);
    EXPECT_EQ(move(middle, {0.5F, 0.25F}), "arrived 0.5,0.25,0.8");
    // The step is too high for x to go on, yet y still moves to 0.25. "blocked" therefore does not
    // mean that the body stood still.
    EXPECT_EQ(move(middle, {2.5F, 0.25F}), "blocked 1.5,0.25,0");
    // A rising body does not climb steps. With `land` set to false, a body keeps its height.
    EXPECT_EQ(move(middle, {0.5F, 0.5F}, true, 1), "blocked 1.5,0.5,0");
    EXPECT_EQ(move({0.5F, 0.5F, 0.8F}, {1.5F, 0.5F}), "arrived 1.5,0.5,0");
    EXPECT_EQ(move({0.5F, 0.5F, 0.8F}, {1.5F, 0.5F}, false), "arrived 1.5,0.5,0.8");
    // Passes a wall, first on one side and then on the other.
    EXPECT_EQ(move({1.5F, 1.5F, 0}, {2.25F, 0.25F}), "touchX 1.5,0.25,0");
    // The body starts in the cell whose surface is at 0.8 and is lifted to it. Above the ditch it
    // keeps that height.
    EXPECT_EQ(move({0.25F, 0.75F, 0}, {1.5F, 2.5F}), "cross 1.5,2.5,0.8");
    // Steps down into the ditch, but not back up, and not over a step that is too high.
    EXPECT_EQ(move({1.5F, 1.5F, 0}, {1.5F, 2.5F}), "cross 1.5,2.5,0");
    EXPECT_EQ(move({1.5F, 2.5F, -3}, {1.5F, 1.5F}), "blocked 1.5,2.5,-3");
    // A target outside the terrain is refused, not moved into the nearest cell.
    EXPECT_EQ(move(middle, {7, 0.5F}), "blocked 1.5,0.5,0");
}

TEST(VoxelObjectTest, WalksKeepTheirColour) {
    const auto source = MakeSource({".d."});
    (*(*source->Grids)(1, 0))[0].Color = 0xFFFF0000;
    const auto config = MakeRef<VoxelBuildConfig>();
    const auto world = MakeRef<VoxelWorld>("a", MakeRef<VoxelTerrain3D>(*source, config), nullptr);
    const auto leave = [&](const std::function<void(ITerrainAgent&)>& prepare, bool land = true) {
        const Ref<ITerrainAgent> agent = Enter(world, {0.5F, 0.5F, 0});
        prepare(*agent);
        return NameOf(agent->TryMoveOffset({1, 0}, land));
    };
    // The test above enters such a ditch with the same setting, so it is the other colour that
    // stops this walk.
    EXPECT_EQ(leave([](ITerrainAgent&) {}), "blocked");
    // The colour does not matter to a body that does not land, that has the rule switched off, or
    // that flies.
    EXPECT_EQ(leave([](ITerrainAgent&) {}, false), "cross");
    EXPECT_EQ(leave([](ITerrainAgent& agent) { agent.SetMoveKeepInColor(false); }), "cross");
    EXPECT_EQ(leave([](ITerrainAgent& agent) { agent.Fly(1); }), "cross");
}

TEST(VoxelObjectTest, BodiesFallAndFly) {
    const auto world = MakeWorld({"c."});
    const Ref<ITerrainAgent> agent = Enter(world, {0.5F, 0.5F, 0.5F});
    std::string events;
    agent->OnFallenDown.Add([&](ITerrainAgent&, float speed) { events += "down " + ToText(speed) + ";"; });
    // The body moves with the speed from before the update, which is 0, and only then gains -9.8.
    // So z is still 0.5 after the first update.
    agent->Update(1000);
    EXPECT_EQ(agent->Z(), 0.5F);
    EXPECT_EQ(agent->SpeedZ(), -9.8F);
    agent->Update(1000);
    // The second update has brought the body to the ground. This one must not report the fall
    // again.
    agent->Update(1000);
    EXPECT_EQ(agent->Z(), 0);
    EXPECT_EQ(events, "down -9.8;");
    agent->FlyTo(100);
    // The ceiling of the cell ends the flight at 2.5, far below the height asked for.
    EXPECT_EQ(agent->Z(), 2.5F);
    agent->FlyTo(-100);
    EXPECT_EQ(agent->Z(), 0);

    // Within its cell, a body keeps its layer, even far above it.
    agent->Transport({0.25F, 0.5F, 9});
    EXPECT_EQ(agent->Position(), Vector3(0.25F, 0.5F, 9));
    EXPECT_EQ(agent->CurrentLayer(), world->Terrain()->GetVoxelLayer(0, 0, 0));
    agent->Transport({1.5F, 0.5F, -9});
    // In another cell the layer is looked up anew, and the body is set on its surface.
    EXPECT_EQ(agent->Z(), 0);
    EXPECT_EQ(agent->Clone()->CurrentLayer(), agent->CurrentLayer());
    agent->LeaveWorld();
    EXPECT_EQ(agent->CurrentLayer(), nullptr);
    EXPECT_FALSE(agent->IsInTheAir());
}

TEST(VoxelObjectTest, StraightWalksTellEachChangeOnce) {
    const auto world = MakeWorld({"......", "......", "......", "...#.."});
    for (const Vector2& end :
         {Vector2(5.5F, 0.5F), Vector2(0.5F, 3.5F), Vector2(5.5F, 2.75F), Vector2(3.5F, 3.5F)}) {
        const Ref<ITerrainAgent> agent = Enter(world, {0.5F, 0.5F, 0});
        std::set<ITerrainBlock*> heard;
        agent->OnLayerChanged.Add([&](ITerrainAgent&, ITerrainBlock* from, ITerrainBlock* to) {
            // The source stays the layer where the whole walk began, also when later cells are
            // reported.
            EXPECT_EQ(from, world->Terrain()->GetVoxelLayer(0, 0, 0));
            EXPECT_TRUE(heard.insert(to).second);
        });
        ITerrainBlock* touched = nullptr;
        // Only the last end lies in the wall. Both sides are made from the same literals, so
        // comparing the floats exactly works.
        const bool isFree = end != Vector2(3.5F, 3.5F);
        EXPECT_EQ(NameOf(agent->MoveLinearTo2D(end, touched)), isFree ? "cross" : "blocked");
        EXPECT_EQ(touched == nullptr, isFree);
        // A body stands on the layer below its feet.
        EXPECT_EQ(agent->CurrentLayer(), world->Terrain()->GetVoxelLayerByPos(agent->Position()));
        if (isFree) EXPECT_EQ(agent->CurrentLayer(), world->Terrain()->GetVoxelLayerByPos({end, 0}));
    }
    // Where the ground ends, a body cannot go on, although it touches nothing.
    const auto island = MakeWorld({". ."});
    const Ref<ITerrainAgent> agent = Enter(island, {0.5F, 0.5F, 0});
    // Starts with a real layer, so that the check for null shows that the call clears it.
    ITerrainBlock* touched = agent->CurrentLayer();
    EXPECT_EQ(NameOf(agent->MoveLinearTo2D({2.5F, 0.5F}, touched)), "blocked");
    EXPECT_EQ(touched, nullptr);
    // The body does not leave the first cell, which ends at x = 1.
    EXPECT_LT(agent->X(), 1);
}

TEST(VoxelWorldTest, RandomPlacesLieNearAndAreReached) {
    const auto world = MakeWorld(kMaze);
    Random random(1);
    std::set<ITerrainBlock*> found;
    for (int i = 0; i < 200; ++i) {
        ITerrainBlock* const block = world->FindNearRandomMoveableNode(random, kMazeStart, 3);
        // A fatal check, because the lines below use the block.
        ASSERT_NE(block, nullptr);
        // The radius asked for is 3. The centre of the cell may lie up to 1 farther out.
        EXPECT_LE(Vector2::Distance(block->UpwardCenterPos(), kMazeStart), 4);
        EXPECT_LE(block->Upward(), 3);
        found.insert(block);
        EXPECT_LE(world->FindNearRandomMoveableNodeRect(random, *block, 2, 2)->Upward(), 4);
    }
    // Shows that the choice varies and is not the same node each time.
    EXPECT_GE(found.size(), 3U);
}

// A factory without worlds. The tests compare its address to tell which factory is registered.
class OtherFactory : public TerrainFactory {
    Ref<ITerrainWorld> GetOrCreateVoxelWorld(const std::string&) override { return nullptr; }
    Task<Ref<ITerrainWorld>> GetOrCreateVoxelWorldAsync(std::string) override { co_return nullptr; }
};

TEST(VoxelWorldManagerTest, ThereIsAlwaysOne) {
    VoxelWorldManager* const own = &VoxelWorldManager::Instance();
    {
        // A new manager takes the place of the current one until its scope ends.
        const VoxelWorldManager other;
        EXPECT_EQ(&VoxelWorldManager::Instance(), &other);
        // A factory of another kind replaces only the TerrainFactory instance. The manager's own
        // instance stays.
        const OtherFactory factory;
        EXPECT_EQ(&VoxelWorldManager::Instance(), &other);
        EXPECT_EQ(TerrainFactory::Instance(), &factory);
    }
    // The objects ended in reverse order, the factory first, and the earlier manager is back in
    // both places.
    EXPECT_EQ(&VoxelWorldManager::Instance(), own);
    EXPECT_EQ(TerrainFactory::Instance(), own);
}

TEST(VoxelWorldManagerTest, AnotherFactoryStaysWhenAWorldIsLoaded) {
    // Created first, so that it is registered while the world is loaded. Loading must not put a
    // manager in its place.
    const OtherFactory other;
    const auto file = VoxelWorld::SaveToBin(*MakeWorld(kMaze));
    EXPECT_NE(VoxelWorld::LoadFromBin(file), nullptr);
    EXPECT_EQ(TerrainFactory::Instance(), &other);
}

TEST(VoxelWorldManagerTest, WorldsAreSharedUntilTheyAreCleared) {
    VoxelWorldManager manager;
    EXPECT_EQ(TerrainFactory::Instance(), &manager);
    const TempFolder folder;
    const std::string path = (folder.Path() / "maze.voxw").string();
    const auto load = [&] { return manager.GetOrCreateVoxelWorld(path); };
    try {
        // The file does not exist yet. The failure must not be remembered, because the same path
        // is loaded successfully further down.
        load();
        FAIL();
    } catch (const Exception& error) {
        EXPECT_TRUE(error.Message().starts_with("Error Load Voxel File : " + path + " : "))
            << error.Message();
    }

    auto world = MakeWorld(kMaze);
    world->Attributes->Put("music", Value(Text("wind")));
    VoxelWorld::SaveToFile(*world, path);
    const Ref<ITerrainWorld> loaded = load();
    EXPECT_EQ(load(), loaded);
    EXPECT_EQ(loaded->PathFinder(), nullptr);
    Text music;
    EXPECT_TRUE(loaded.Cast<VoxelWorld>()->TryGetAttributeAs("music", music));
    EXPECT_EQ(music, "wind");
    EXPECT_FALSE(loaded.Cast<VoxelWorld>()->TryGetAttributeAs("light", music));
    EXPECT_EQ(TaskExt::WaitForResult(manager.GetOrCreateVoxelWorldAsync(path)), loaded);

    // A body keeps the world in which it stands.
    Ref<ITerrainAgent> agent = loaded->CreateAgent(kMazeStart);
    agent->EnterWorld(loaded);
    manager.Clear();
    // The old world is still held by loaded, so its address cannot be reused. A different pointer
    // proves that a new world was made.
    EXPECT_NE(load(), loaded);
    HashMap<std::string, Ref<VoxelWorld>> more;
    more.Add("other", world);
    more.Add(path, world);
    // The load above has cached this path again, so CacheAll meets a key that exists. It is not
    // undone as a whole: "other" is found in the cache afterwards.
    EXPECT_THROW(manager.CacheAll(more), DuplicateKeyException);
    EXPECT_EQ(manager.GetOrCreateVoxelWorld("other"), world);
}

TEST(VoxelWorldManagerThreads, ManyAskAtOnce) {
    const TempFolder folder;
    const std::string path = (folder.Path() / "maze.voxw").string();
    VoxelWorld::SaveToFile(*MakeWorld(kMaze), path);
    VoxelWorldManager manager;
    std::vector<Task<Ref<ITerrainWorld>>> requests;
    for (int i = 0; i < 20; ++i) {
        // i = 0, 5, 10 and 15 ask for a file that is missing, so 4 of the 40 requests fail.
        requests.push_back(manager.GetOrCreateVoxelWorldAsync(i % 5 == 0 ? "missing" : path));
        // The lambda refers to the manager and the path, so both must live until the request is
        // done. The loop below waits for that.
        requests.push_back(ThreadPool::Run([&] { return manager.GetOrCreateVoxelWorld(path); }));
    }
    int missing = 0;
    for (const auto& request : requests) {
        // WaitForResult throws the failure of its own request. Catching it here lets the loop go
        // on to the others.
        try {
            EXPECT_NE(TaskExt::WaitForResult(request), nullptr);
        } catch (const Exception&) {
            ++missing;
        }
    }
    EXPECT_EQ(missing, 4);
}
