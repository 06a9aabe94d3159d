/*
 * Checks how a voxel terrain becomes meshes and scene objects, and the shapes of the gizmos.
 * Terrains are built from rows of signs, where each sign stands for the layers of a cell. Baking
 * splits them into chunks of 32 cells, at once or as a task with a callback for each chunk, and
 * Describe turns the chunks into text. Another way makes a copy of a template object for each
 * layer instead.
 */
#include <algorithm>
#include <atomic>
#include <gtest/gtest.h>

#include "framework/core/await/AwaiterManager.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/util/NumberText.h"
#include "framework/voxel/bake/VoxelGizmos.h"
#include "framework/voxel/bake/VoxelToMesh.h"
#include "platform/engine/Application.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Renderers.h"
#include "tests/framework/core/threading/StepUntil.h"
#include "tests/framework/voxel/Maze.h"

using namespace Varnis;
using namespace Varnis::Engine3D::Voxel;
using namespace Varnis::Voxel::Data;
using Geometry::BoundingBox;
using Geometry::Location2D;
using Geometry::Vector3;

namespace {

// Returns the first cell of each chunk and the number of its layers, as "x,y: layers;".
std::string Describe(std::vector<VoxelChunk> parts) {
    // The parameter is a copy, so sorting does not touch the caller's list. It makes the text
    // independent of the order in which chunks with different X arrive.
    std::ranges::sort(parts, {}, [](const VoxelChunk& part) { return part.sliceLocation.X; });
    std::string text;
    for (const VoxelChunk& part : parts)
        text += ToText(part.sliceLocation.X) + "," + ToText(part.sliceLocation.Y) + ": " +
                ToText(part.vertices.size() / VoxelToMesh::CUBE_VERTICES_COUNT) + ";";
    return text;
}

class VoxelToMeshTest : public testing::Test {
protected:
    ::Engine::Application application{{.show = [](const std::string&) {}}};
    ::Engine::Scenes& scenes = application.Scenes();
};

}  // namespace

TEST_F(VoxelToMeshTest, ChunksHaveABoxForEachLayer) {
    const std::string row(40, '.');
    const auto wide = MakeTerrain(Rows(10, row));
    // A row of 40 cells is cut at 32, which gives 32 * 10 and 8 * 10 boxes.
    EXPECT_EQ(Describe(VoxelToMesh::BakeVoxelChunkMeshs(wide)), "0,0: 320;32,0: 80;");
    // An error in one chunk does not affect the others.
    const auto rest = VoxelToMesh::BakeVoxelChunkMeshsAsync(wide, [](const VoxelChunk& part) {
        if (part.sliceLocation.X == 0) throw Exception("lost");
    });
    EXPECT_EQ(Describe(TaskExt::WaitForResult(rest)), "32,0: 80;");
    // One layer repeated 5000 times is enough to overfill a mesh. The layers are then spread over
    // several chunks with the same first cell, at most 2400 in each here.
    const std::vector<VoxelLayer*> many(5000, wide->GetVoxelLayer(0, 0, 0));
    std::vector<VoxelChunk> parts;
    VoxelToMesh::BakeVoxelChunkLayers(*VoxelToMesh::CreateVoxelCube(1), *wide, {0, 0}, many,
                                      [&](VoxelChunk part) { parts.push_back(std::move(part)); });
    EXPECT_EQ(Describe(parts), "0,0: 2400;0,0: 2400;0,0: 200;");

    const auto source = MakeSource(Rows(32, "3"));
    source->GridSize = 0.5F;
    const auto config = MakeRef<VoxelBuildConfig>();
    config->FlipY = false;
    const VoxelChunk column =
        std::move(VoxelToMesh::BakeVoxelChunkMeshs(MakeRef<VoxelTerrain3D>(*source, config)).front());
    const auto mesh = column.GetMesh();
    mesh->Check();
    EXPECT_EQ(mesh->Vertices[0].Colour, (::Engine::Colour{0, 255, 0, 255}));
    // The first row lies at the far end.
    const auto first = std::span(mesh->Vertices).last(VoxelToMesh::CUBE_VERTICES_COUNT);
    // The box starts inside out, so the first vertex sets both of its corners.
    BoundingBox box(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (const ::Engine::Vertex& vertex : first) {
        // Vertices are relative to their chunk, so its position has to be added.
        box.Min = Vector3::Min(box.Min, vertex.Place + column.position);
        box.Max = Vector3::Max(box.Max, vertex.Place + column.position);
    }
    // 32 rows of 0.5 are 16 long, so the first row lies from 15.5 to 16. The heights -1 and 3 come
    // from the sign and are not scaled by the cell size.
    EXPECT_EQ(box.Min, Vector3(0, -1, 15.5F));
    EXPECT_EQ(box.Max, Vector3(0.5F, 3, 16));
}

// The main thread may stand still meanwhile, and the application may end.
TEST(BakingTest, NeedsNoMainThread) {
    const auto terrain = MakeTerrain(Rows(32, std::string(320, '.')));
    // The callbacks go on after the application has ended, so the counter must be declared outside
    // its block.
    std::atomic<int> baked = 0;
    {
        const ::Engine::Application application{{.show = [](const std::string&) {}}};
        Global::Common::CoroutineAwaiter::AwaiterManager::Instance();
        EXPECT_EQ(VoxelToMesh::BakeVoxelChunkMeshs(terrain).size(), 10);
        const auto late = [&](const VoxelChunk&) {
            // The delay makes it likely that chunks are still being baked when the application
            // ends.
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            ++baked;
        };
        static_cast<void>(VoxelToMesh::BakeVoxelChunkMeshsAsync(terrain, late));
    }
    // Waiting here also keeps the counter alive until all ten chunks have used it. The empty step
    // shows that nothing has to be run on this thread.
    StepUntil([&] { return baked == 10; }, [] {});
}

TEST_F(VoxelToMeshTest, CopiesStandForLayers) {
    const auto temp = VoxelGizmos::CreateVoxelRect(scenes, 1, 1, 1);
    temp->SetLayer(9);
    // The template is hidden, but its copies must be visible.
    temp->SetActive(false);
    const auto terrain = MakeTerrain({"=3"});
    const auto parent = VoxelToMesh::CreateVoxelTerrainInstancing(*terrain, *temp);
    // The bridge has two layers and the other cell one.
    ASSERT_EQ(parent->Transform().Children().size(), 3U);
    ::Engine::GameObject& last = *parent->Transform().Children()[0];
    EXPECT_TRUE(last.IsActiveInScene());
    EXPECT_EQ(last.Layer(), 9);
    // This copy belongs to the second cell, whose layer reaches from -1 to 3. The template is 1
    // high with its origin at a corner, so the position is the underside and the scale the
    // thickness of 4.
    EXPECT_EQ(last.Transform().Position(), Vector3(1, -1, 1));
    EXPECT_EQ(last.Transform().LocalScale(), Vector3(1, 4, 1));
    const auto renderer = last.GetComponent<::Engine::MeshRenderer>();
    EXPECT_EQ(renderer->Bounds().Max, Vector3(2, 3, 2));
    EXPECT_EQ(renderer->SharedMaterials()[0]->GetVector(::Engine::Material::MainColour),
              Geometry::Vector4(0, 1, 0, 1));
}

TEST_F(VoxelToMeshTest, GizmosStandOnTheGround) {
    const auto cylinder = VoxelGizmos::CreateVoxelCylinder(scenes, 2, 3);
    const auto strip = VoxelGizmos::CreateVoxelStrip(scenes, 2, 6, 90, 3);
    // The collider's size is in the object's own axes, while the renderer's bounds are in those of
    // the world. Turning the strip by 90 degrees therefore swaps 2 and 6 only in the bounds.
    for (const auto& [shape, size, bounds] : {std::tuple(cylinder, Vector3(4, 3, 4), Vector3(4, 3, 4)),
                                              std::tuple(strip, Vector3(2, 3, 6), Vector3(6, 3, 2))}) {
        const auto collider = shape->GetComponent<::Engine::Collider>();
        EXPECT_EQ(collider->Size, size);
        // Half the height puts the underside at 0.
        EXPECT_EQ(collider->Centre, Vector3(0, 1.5F, 0));
        const BoundingBox around = shape->GetComponent<::Engine::MeshRenderer>()->Bounds();
        EXPECT_NEAR(Vector3::Distance(around.Size(), bounds), 0, 0.001F);
        EXPECT_EQ(around.Min.Y, 0);
    }
}
