#include <iostream>
#include <string>
#include <string_view>

#include "framework/core/util/Utf16.h"
#include "framework/voxel/terrain/VoxelWorld.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;
using namespace Varnis::Voxel::Data;
using Geometry::Terrain::ITerrainAgent;
using Geometry::Terrain::ITerrainWayPoint;

namespace {

// In any world that loads, bodies must be able to go anywhere and to look for ways.
void WalkThrough(const Ref<VoxelWorld>& world) {
    // More places would only take time.
    constexpr int most = 50;
    Random random(1);
    VoxelLayer* last = nullptr;
    int count = 0;
    world->Terrain()->ForEachLayers([&](VoxelLayer& layer) {
        const Ref<ITerrainAgent> agent = world->CreateAgent(layer);
        agent->EnterWorld(world);
        agent->TryMoveOffset({1, 1}, true);
        agent->Update(33);
        world->FindNearRandomMoveableNode(random, *agent, 5);
        if (world->PathFinder() != nullptr) {
            Ref<ITerrainWayPoint> way = world->PathFinder()->FindPathByLayer(last, &layer);
            while (way) agent->TryMoveToPath(way, 100, true);
        }
        last = &layer;
        return ++count == most;
    });
}

}  // namespace

void Try(std::string_view input) {
    // Saving prints how long it took.
    std::cout.setstate(std::ios::failbit);
    CheckRewriting(input, [](std::string_view file) {
        const Ref<VoxelWorld> world = VoxelWorld::LoadFromBin(BytesOf(file));
        WalkThrough(world);
        return std::string(AsText(VoxelWorld::SaveToBin(*world)));
    });
}
