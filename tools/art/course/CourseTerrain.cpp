/*
 * Prepares the scene of a course for the voxel baker and runs it. Layers decide what the baker
 * sees: everything is first put on a layer that it ignores, then the walkable parts of the land go
 * back to the default layer. The bounds of those same parts give the region to bake.
 */
#include "tools/art/course/CourseTerrain.h"

#include <algorithm>
#include <string_view>

#include "framework/core/base/Exceptions.h"
#include "framework/engine/tools/EngineExtensions.h"
#include "framework/engine/tools/VoxelAABB.h"
#include "framework/voxel/bake/VoxelBaker.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Renderers.h"

namespace Art {

using Engine::GameObject;
using Varnis::Engine3D::VoxelAABB;
using Varnis::Engine3D::Voxel::VoxelBakerConfig;
using Varnis::Geometry::BoundingBox;

namespace {

// The object that has all that never moves, and those of its children that are only there to be looked at.
constexpr const char* Ground = "Land";
constexpr std::string_view Surroundings[] = {"Water", "Islands", "Clouds", "Landmarks", "Life", "Marks"};

}  // namespace

Varnis::Ref<Varnis::Voxel::Data::VoxelTerrainData> BakeCourse(GameObject& course, float width) {
    GameObject* const ground = Varnis::Engine3D::EngineExtensions::FindDeep(course, Ground);
    if (ground == nullptr) throw Varnis::Exception("This scene has no ground.");

    VoxelBakerConfig config;
    config.width = width;
    // Any layer that the baker's own configuration ignores will do.
    const int ignored = Engine::Layers::Find(config.ignoreLayers);
    course.Visit(Engine::Search::Everything, [&](GameObject& object) { object.SetLayer(ignored); });
    // Starts inside out, so that the first merge yields just the bounds of the first renderer.
    BoundingBox around(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (GameObject* const part : ground->Transform().Children()) {
        // Decoration stays on the ignored layer and does not widen the region either.
        if (std::ranges::find(Surroundings, part->Name()) != std::end(Surroundings)) continue;
        part->Visit(Engine::Search::Active, [&](GameObject& object) {
            object.SetLayer(Engine::Layers::Default);
            if (const auto renderer = object.GetComponent<Engine::MeshRenderer>())
                around = BoundingBox::CreateMerged(around, renderer->Bounds());
        });
    }

    // The baker takes its region from a component, so an object is made for it and destroyed after
    // the bake. Bounds from -10 to 30 along an axis give position 10 and extent 20.
    const auto region = course.Home().Create("region")->AddComponent<VoxelAABB>();
    region->Object().Transform().SetPosition((around.Min + around.Max) / 2);
    region->boundsExtends = around.Size() / 2;
    const auto data = Varnis::Engine3D::Voxel::VoxelBaker(config).Bake(*region);
    region->Object().Destroy();
    return data;
}

}  // namespace Art
