/*
 * Tests path finding on a terrain by random trips. For each trip, both path finders look for a way
 * between the same two points, and their answers are compared. Each way that reaches the goal is
 * then walked by a body in a shared VoxelWorld. The seed fixes the random choices, so a reported
 * fault can be repeated with the same terrain, count and seed.
 */
#include "tools/art/course/CourseTrips.h"

#include "framework/core/util/Format.h"
#include "framework/core/util/Random.h"
#include "framework/voxel/paths/SpaceAstar.h"
#include "framework/voxel/paths/VoxelAstar.h"
#include "framework/voxel/terrain/VoxelWorld.h"

namespace Art {

using namespace Varnis::Voxel::Data;
using Varnis::Geometry::Vector3;
using Varnis::Geometry::Terrain::ITerrainWayPoint;

namespace {

// The last point of a way. Null when the way does not reach `goal`.
const ITerrainWayPoint* EndOf(const Varnis::Ref<ITerrainWayPoint>& way, const VoxelLayer& goal) {
    // A path finder may return a way that stops short, so a way that exists is not enough: its
    // last point has to lie in the goal's own layer, compared by address.
    const ITerrainWayPoint* last = nullptr;
    if (way)
        for (const ITerrainWayPoint& point : *way) last = &point;
    const auto isGoal = [&](const Vector3& place) {
        return goal.OwnerCell().Terrain().GetVoxelLayerByPos(place) == &goal;
    };
    return last != nullptr && isGoal(last->Position()) ? last : nullptr;
}

bool Arrives(const Varnis::Ref<VoxelWorld>& world, const Vector3& start, Varnis::Ref<ITerrainWayPoint> way,
             const VoxelLayer& goal, float stride) {
    // The way has to reach `goal`, or EndOf gives null here. The end is kept before the walk,
    // because the loop hands `way` over until it is null.
    const Vector3 end = EndOf(way, goal)->Position();
    const auto body = world->CreateAgent(start);
    body->EnterWorld(world);
    // The most steps that a body can need: the whole length, and two more strides for each point.
    int points = 1;
    for (auto point = way; point; point = point->Next()) ++points;
    const float length = way->TotalDistance() + Vector3::Distance(start, way->Position());
    // The limit keeps a body that is stuck from walking for ever. A length of 10 m, a stride of
    // 0.5 and 3 points give 20 + 2 * 4 = 28 steps.
    for (int left = static_cast<int>(length / stride) + 2 * points; way && left > 0; --left) {
        body->Update(33);
        body->TryMoveToPath(way, stride, true);
    }
    // X and Y have to match exactly, while the height is judged by the layer alone.
    return body->CurrentLayer() == &goal && body->X() == end.X && body->Y() == end.Y;
}

}  // namespace

CourseTrips TravelAbout(const Varnis::Ref<VoxelTerrain3D>& terrain, int trips, int seed) {
    const auto spaces = Varnis::MakeRef<PathFinder::SpaceAstar>(terrain);
    const auto layers = Varnis::MakeRef<PathFinder::VoxelAstar>(terrain);
    const auto world = Varnis::MakeRef<VoxelWorld>("trips.voxw", terrain, spaces);
    Varnis::Random random(seed);
    CourseTrips result;
    for (int i = 0; i < trips; ++i) {
        constexpr int near = 12;
        VoxelLayer* const from = terrain->GetRandomLayer(random);
        // Even trips go anywhere, odd ones to a place near the start. From X 20, the near area
        // begins at 14.
        VoxelLayer* const to =
            i % 2 == 0 ? terrain->GetRandomLayer(random)
                       : terrain->GetRandomLayer(random, from->X() - near / 2, from->Y() - near / 2, near);
        if (to == nullptr) continue;
        const Vector3 start = terrain->GetUpwardRandomPos(*from, random);
        const Vector3 end = terrain->GetUpwardRandomPos(*to, random);
        const float stride = static_cast<float>(random.Next(2, 40)) / 100;
        const auto fault = [&](const char* what) {
            result.Faults.push_back(Varnis::Format("from {0} to {1} by {2}: {3}", start.ToString(),
                                                   end.ToString(), stride, what));
        };
        const auto bySpaces = spaces->FindPathByLayerPos(from, start, to, end);
        const auto byLayers = layers->FindPathByLayerPos(from, start, to, end);
        const bool hasSpaces = EndOf(bySpaces, *to) != nullptr, hasLayers = EndOf(byLayers, *to) != nullptr;
        // A trip counts once, even when both find a way. When neither does, it is no fault.
        if (hasSpaces || hasLayers) ++result.Ways;
        if (hasLayers && !hasSpaces) fault("SpaceAstar finds no way");
        if (hasSpaces && !hasLayers) fault("VoxelAstar finds no way");
        // A way is walked even if the other path finder has none, so one trip can add two faults.
        if (hasSpaces && !Arrives(world, start, bySpaces, *to, stride))
            fault("the way of SpaceAstar ends early");
        if (hasLayers && !Arrives(world, start, byLayers, *to, stride))
            fault("the way of VoxelAstar ends early");
    }
    return result;
}

}  // namespace Art
