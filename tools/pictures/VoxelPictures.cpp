/*
 * Draws voxel terrains as coloured meshes, together with what is computed on them. DrawMaze loads
 * a small terrain from text and lays over it the paths of two path finders and the track of an
 * agent that follows the second. DrawTerrain bakes the voxels of a course from its scene and shows
 * half of them on the course itself. Terrains have their height in Z and the scene has it in Y, so
 * both functions swap these axes.
 */
#include <algorithm>

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Utf16.h"
#include "framework/engine/EngineKinds.h"
#include "framework/engine/tools/VoxelAABB.h"
#include "framework/voxel/bake/VoxelToMesh.h"
#include "framework/voxel/paths/SpaceAstar.h"
#include "framework/voxel/paths/VoxelAstar.h"
#include "framework/voxel/terrain/VoxelTerrainText.h"
#include "framework/voxel/terrain/VoxelWorld.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/debug/Mark.h"
#include "platform/engine/physics/Shapes.h"
#include "platform/engine/view/Renderers.h"
#include "tools/art/course/CourseTerrain.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using namespace Engine;
using namespace Varnis::Voxel::Data;
using Varnis::MakeRef;
using Varnis::Ref;
using Varnis::Geometry::Terrain::ITerrainWayPoint;

// Shows a terrain in the colours of its heights, from blue to orange. Everything higher is cut off at the
// ground, so that one sees what is behind it.
void ShowTerrain(Studio& studio, const Ref<VoxelTerrain3D>& terrain, const Vector3& place, float low,
                 float high) {
    for (auto& chunk : Varnis::Engine3D::Voxel::VoxelToMesh::BakeVoxelChunkMeshs(terrain)) {
        for (std::size_t i = 0; i < chunk.vertices.size(); ++i) {
            float& height = chunk.vertices[i].Y;
            // This comes before the colour is chosen, so cut vertices get the colour of height -1.
            // With low -3 and high 5 that is a quarter of the way from blue to orange: (116, 100,
            // 186).
            if (height > high) height = -1;
            const float part = std::clamp((height - low) / (high - low), 0.0f, 1.0f);
            const auto mix = [part](float a, float b) {
                return static_cast<std::uint8_t>(a + (b - a) * part);
            };
            chunk.colors32[i] = {mix(70, 255), mix(80, 160), mix(225, 70), 255};
        }
        const auto renderer = studio.Scenes().Create("chunk")->AddComponent<MeshRenderer>();
        // The mesh is fetched after the loop, so that it has the changed heights and colours.
        renderer->Mesh = chunk.GetMesh();
        renderer->SetMaterials({std::make_shared<Material>()});
        renderer->Object().Transform().SetPosition(chunk.position + place);
    }
}

// A straight bar between two points.
void Connect(Studio& studio, const Vector3& from, const Vector3& to, float width,
             const std::shared_ptr<Material>& paint) {
    const auto bar = Shapes::Create(studio.Scenes(), "bar", Shapes::MakeCube(), Collider::Form::Box);
    bar->GetComponent<MeshRenderer>()->SetMaterials({paint});
    // The long side of the cube is its Z axis, turned towards `to`. The extra width lets each end
    // reach half a width beyond its point, so that bars meeting at a corner leave no gap: a
    // distance of 2 with width 0.12 gives a length of 2.12.
    bar->Transform().SetLocal((from + to) / 2, Space::LookRotation(to - from),
                              {width, width, Vector3::Distance(from, to) + width});
}

std::shared_ptr<Material> Paint(const Vector4& colour) {
    auto material = std::make_shared<Material>();
    material->SetVector(Material::MainColour, colour);
    return material;
}

Ref<VoxelTerrain3D> LoadMaze() {
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes("tools/voxel/maze.txt");
    Varnis::IO::TextReader reader(Varnis::AsText(bytes));
    const auto config = MakeRef<VoxelBuildConfig>();
    config->FlipY = false;
    return MakeRef<VoxelTerrain3D>(*VoxelTerrainText::LoadFromText(reader), config);
}

}  // namespace

void DrawMaze(const std::filesystem::path& file) {
    constexpr Vector3 start(1.5f, 5.5f, 0), end(14.5f, 9.5f, 0);
    Studio studio;
    studio.Application().Surroundings().HasFog = false;
    const Ref<VoxelTerrain3D> terrain = LoadMaze();
    ShowTerrain(studio, terrain, {}, -3, 5);
    // Turns a point of the terrain into one of the scene. Y runs the other way there: if the
    // terrain measured 12 in Y, the start (1.5, 5.5, 0) would go to (1.5, 0.5, 6.5) for `above`
    // 0.5.
    const auto place = [&](const Vector3& point, float above) {
        return Vector3(point.X, point.Z + above, terrain->TotalSizeY() - point.Y);
    };
    // The way is taken by value, so going along it leaves the caller's pointer at the first point;
    // the agent below still needs it. An empty way draws nothing.
    const auto show = [&](Ref<ITerrainWayPoint> way, float above, const Vector4& colour) {
        const auto paint = Paint(colour);
        for (; way && way->Next(); way = way->Next())
            Connect(studio, place(way->Position(), above), place(way->Next()->Position(), above), 0.12f,
                    paint);
    };
    // The paths lie at different heights, 0.5 and 0.8, so that both can be seen where they
    // coincide.
    show(PathFinder::VoxelAstar(terrain).FindPathByPos(start, end), 0.5f, {0.9f, 0.15f, 0.2f, 1});
    const auto world = MakeRef<VoxelWorld>("maze.voxw", terrain, MakeRef<PathFinder::SpaceAstar>(terrain));
    Ref<ITerrainWayPoint> way = world->PathFinder()->FindPathByPos(start, end);
    show(way, 0.8f, {0.55f, 0.2f, 0.85f, 1});

    const auto agent = world->CreateAgent(start);
    agent->EnterWorld(world);
    const auto white = Paint({1, 1, 1, 1});
    // Nothing but TryMoveToPath can change `way` here, so the loop ends when that call has used up
    // the path and left it null.
    while (way) {
        const Vector3 before = agent->Position();
        agent->Update(33);
        agent->TryMoveToPath(way, 0.1f, true);
        // Steps without movement are left out, since a bar between equal points has no direction.
        if (agent->Position() != before)
            Connect(studio, place(before, 0.1f), place(agent->Position(), 0.1f), 0.1f, white);
    }
    studio.Camera().FieldOfView = 40;
    studio.Look({8, 18, -5}, {8, 0, 5});
    studio.Save(file);
}

void DrawTerrain(const std::filesystem::path& file) {
    Studio studio;
    studio.Scenes().Kinds().Add(Varnis::Engine3D::FrameworkComponents());
    const auto bundle = studio.LoadBundle("scene/meadow");
    Handle<GameObject> course;
    // Each scene with a root is copied into the studio, and the last one is the course that gets
    // baked.
    for (const auto& item : bundle->Items())
        if (const auto* const scene = dynamic_cast<const Template*>(item.Asset.get()); scene && scene->Root())
            course = studio.Scenes().Copy(*scene->Root());
    const Ref<VoxelTerrainData> data = Art::BakeCourse(*course, 0.5f);

    // Keeps the lower half of the columns in X and all rows, so that the rest of the course stays
    // uncovered.
    const auto terrain = MakeRef<VoxelTerrain3D>(*data->Clip(0, 0, data->XCount() / 2, data->YCount()),
                                                 MakeRef<VoxelBuildConfig>());
    const Varnis::Geometry::BoundingBox& box = terrain->AABB();
    // The offset puts the terrain where it was baked. Raising it by 0.02 keeps it off the ground
    // of the course, which would otherwise lie in the same plane. The top of the box is the upper
    // limit, so that heights within it are not cut off.
    ShowTerrain(studio, terrain, {data->MinX, 0.02f, data->MinY}, -2, box.Max.Z);
    const auto region = studio.Scenes().Create("region")->AddComponent<Varnis::Engine3D::VoxelAABB>();
    // These are half sizes, measured from the middle. They cover the whole course in X, not just
    // the half shown as terrain.
    region->boundsExtends =
        Vector3(data->MaxX - data->MinX, box.Max.Z - box.Min.Z, data->MaxY - data->MinY) / 2;
    const Vector3 middle((data->MinX + data->MaxX) / 2, (box.Min.Z + box.Max.Z) / 2,
                         (data->MinY + data->MaxY) / 2);
    region->Object().Transform().SetPosition(middle);
    // Has to be set up before Save, whose frame is the one that gets drawn.
    const auto marks = studio.Application().Loop().On(Phase::EndOfFrame, [&] { DrawMarks(studio.Camera()); });
    studio.Look(middle + Vector3(0, 26, -38), middle + Vector3(0, 0, -12));
    studio.Save(file);
}

}  // namespace Pictures
