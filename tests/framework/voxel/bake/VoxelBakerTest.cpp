/*
 * Checks how objects of a scene are baked into columns of voxel nodes, how close nodes are merged,
 * and how the result is written to files. The fixture keeps an application with a scene and a
 * region of two by two cells around the origin. Tests add boxes or pictures to the scene, and Bake
 * turns one cell into text, so that heights and colours are compared together. Merging works on
 * plain lists of nodes and needs no scene. The file test stops the baker at chosen progress
 * messages and counts the files that are left.
 */
#include <gtest/gtest.h>

#include "framework/archive/zip/ZipUtil.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/io/files/StreamReads.h"
#include "framework/voxel/bake/VoxelBaker.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/bundles/BundleWriter.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/MeshCollider.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Renderers.h"
#include "platform/opengl/Offscreen.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;
using namespace Varnis::Engine3D;
using namespace Varnis::Engine3D::Voxel;
using namespace Varnis::Voxel::Data;
using Geometry::Vector2;
using Geometry::Vector3;

namespace {

class VoxelBakerTest : public testing::Test {
protected:
    // The members are initialised before this body runs, so the region already exists. It reaches
    // from -1 to 1 in x and z, which gives two cells of width 1 each way.
    VoxelBakerTest() { region->boundsExtends = {1, 9, 1}; }

    ::Engine::GameObject& AddBox(const Vector3& place, const Vector3& size) {
        const auto object = scenes.Create("box");
        object->Transform().SetPosition(place);
        // The box has only a collider and no renderer, so the baker finds its shape but no
        // picture.
        object->AddComponent<::Engine::Collider>()->Size = size;
        return *object;
    }
    // A picture with a red left half and a blue right half.
    static std::shared_ptr<::Engine::Texture> MakePicture() {
        auto picture = ::Engine::Texture::Create(2, 1);
        picture->SetPixel(0, 0, ::Engine::Colour::Of(0xFF0000));
        picture->SetPixel(1, 0, ::Engine::Colour::Of(0x0000FF));
        return picture;
    }
    // Adds a flat square that covers the region and shows the picture, from this part of it on.
    void AddPicture(float height, const std::shared_ptr<::Engine::Texture>& picture = MakePicture(),
                    float from = 0) {
        const auto object = scenes.Create("picture");
        object->Transform().SetPosition({0, height, 0});
        const auto mesh = std::make_shared<::Engine::Mesh>();
        for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
            ::Engine::Vertex& vertex = mesh->Vertices.emplace_back();
            // The square reaches from -2 to 2, twice as wide as the region. The cells have their
            // middles at -0.5 and 0.5, which lie at 0.375 and 0.625 of the picture: one in the red
            // half, the other in the blue one.
            vertex.Place = {corner.X * 4 - 2, 0, corner.Y * 4 - 2};
            vertex.Texture = corner + Vector2(from, 0);
        }
        // Both triangles share the diagonal from corner 0 to corner 2 and have the same winding,
        // so they face the same way.
        mesh->Triangles = {0, 1, 2, 0, 2, 3};
        const auto material = std::make_shared<::Engine::Material>();
        material->SetTexture(::Engine::Material::MainTexture, picture);
        const auto renderer = object->AddComponent<::Engine::MeshRenderer>();
        renderer->Mesh = mesh;
        renderer->SetMaterials({material});
    }
    // Returns the nodes of a cell, as "underside surface colour;".
    std::string Bake(int x, int y, float width = 1) {
        VoxelBakerConfig config;
        config.width = width;
        // Each call bakes the whole region anew, so changes to the scene between two calls show in
        // the second.
        const Ref<VoxelTerrainData> data = VoxelBaker(config).Bake(*region);
        std::string text;
        for (const VoxelNodeData& node : *(*data->Grids)(x, y))
            text += ToText(node.Downward) + " " + ToText(node.Upward) + " " + FormatNumber(node.Color, "X8") +
                    ";";
        return text;
    }

    ::Engine::Application application{{.show = [](const std::string&) {}}};
    ::Engine::Scenes& scenes = application.Scenes();
    const ::Engine::Handle<VoxelAABB> region = scenes.Create("region")->AddComponent<VoxelAABB>();
};

}  // namespace

TEST_F(VoxelBakerTest, ObjectsBecomeNodes) {
    // A cell in which nothing is found still gets one node, with its surface at 0 and the colour
    // 0.
    EXPECT_EQ(Bake(0, 0), "-0.25 0 00000000;");
    AddPicture(3);
    // A flat mesh gives a node without thickness.
    EXPECT_EQ(Bake(0, 0), "3 3 FFFF0000;");
    EXPECT_EQ(Bake(1, 1), "3 3 FF0000FF;");
    // A box is solid, and white without a picture.
    ::Engine::GameObject& box = AddBox({0.5F, 6, 0.5F}, {1, 2, 1});
    EXPECT_EQ(Bake(1, 1), "3 3 FF0000FF;5 7 FFFFFFFF;");
    // With the default settings, an object on this layer is left out of the bake.
    box.SetLayer(2);
    EXPECT_EQ(Bake(1, 1), "3 3 FF0000FF;");
}

TEST_F(VoxelBakerTest, PicturesGoOnAsTheyAreDrawn) {
    const auto repeating = MakePicture();
    repeating->Repeats = true;
    // The part from -1 on puts the two cells at -0.625 and -0.375 of the picture. Without
    // repeating, both take the colour of its left edge, which is red. With repeating they wrap to
    // 0.375 and 0.625, red and blue.
    AddPicture(3, MakePicture(), -1);
    AddPicture(6, repeating, -1);
    EXPECT_EQ(Bake(0, 0), "3 3 FFFF0000;6 6 FFFF0000;");
    EXPECT_EQ(Bake(1, 1), "3 3 FFFF0000;6 6 FF0000FF;");
}

TEST_F(VoxelBakerTest, PackedPicturesNeedSomebodyWhoDraws) {
    const auto picture = MakePicture();
    picture->SetName("picture");
    ::Engine::BundleWriter writer("test.ab", application.Bundles().Kinds());
    writer.Add(picture);
    const auto bundle = application.Bundles().Load(::Engine::ByteSource(writer.Finish()));
    AddPicture(3, bundle->Find<::Engine::Texture>("picture"));
    // Nothing can unpack the picture yet, so the baker falls back to white, as for an object
    // without a picture.
    EXPECT_EQ(Bake(0, 0), "3 3 FFFFFFFF;") << "not black";
    // The context is declared before the painter and so outlives it. From here on the same bakes
    // find the real colours.
    const OpenGl::Offscreen context;
    const Render::Painter painter(OpenGl::MakeDevice(), Render::Painter::Screen::Memory);
    EXPECT_EQ(Bake(0, 0), "3 3 FFFF0000;");
    EXPECT_EQ(Bake(1, 1), "3 3 FF0000FF;");
}

TEST_F(VoxelBakerTest, GapsPartAnObject) {
    // A table top, 1 m thick, with a leg that stands beside the middle of the cell.
    ::Engine::GameObject& table = AddBox({0, 4.5F, 0}, {2, 1, 2});
    const auto leg = table.AddComponent<::Engine::Collider>();
    leg->Size = {0.1F, 3, 0.1F};
    // The centre is relative to the table at 4.5, so the leg reaches from 0 to 3 and leaves a gap
    // of 1 m below the top.
    leg->Centre = {0.5F, -3, 0.5F};
    // The borders are exact to half a step.
    EXPECT_EQ(Bake(1, 1), "0 3.125 FFFFFFFF;3.875 5 FFFFFFFF;");
}

TEST_F(VoxelBakerTest, TheSceneStaysAsItWas) {
    AddPicture(3);
    const auto renderer = scenes.FindComponent<::Engine::MeshRenderer>();
    Bake(0, 0);
    // The picture has no collider of its own. The baker gives it one for the bake and must take it
    // away again.
    EXPECT_FALSE(renderer->Object().GetComponent<::Engine::MeshCollider>());
    // A mesh is only found if it has a collider.
    VoxelBakerConfig config;
    config.autoBindMeshCollider = false;
    // Reading the first node is fine even if nothing is found, because an empty cell still has
    // one.
    const auto surface = [&] { return (*(*VoxelBaker(config).Bake(*region)->Grids)(0, 0))[0].Upward; };
    EXPECT_EQ(surface(), 0);
    renderer->Object().AddComponent<::Engine::MeshCollider>();
    EXPECT_EQ(surface(), 3);
    // This collider belongs to the scene, so the baker must not remove it along with its own.
    Bake(0, 0);
    EXPECT_TRUE(renderer->Object().GetComponent<::Engine::MeshCollider>());
}

TEST(VoxelMergeTest, NodesThatAreCloseBecomeOne) {
    const auto merge = [](std::initializer_list<VoxelNodeData> nodes) {
        std::vector<VoxelNodeData> voxels = nodes;
        // The list is changed in place. In the cases below, the lowest node that is left reaches
        // down to 0.
        VoxelBaker::MergeVoxels(voxels, 0);
        std::string text;
        for (const VoxelNodeData& node : voxels)
            text += ToText(node.Downward) + " " + ToText(node.Upward) + " " + ToText(node.Color) + ";";
        return text;
    };
    const auto node = [](float downward, float upward, std::uint32_t color, bool isBase = false) {
        VoxelNodeData result;
        result.Downward = downward;
        result.Upward = upward;
        result.Color = color;
        result.BaseLine = isBase;
        return result;
    };
    EXPECT_EQ(merge({}), "");
    // The order of the input does not matter. The gap from 2.5 to 4 is closed, and the upper node
    // gives the colour; the gap of 2 in the next case stays open.
    EXPECT_EQ(merge({node(4, 5, 2), node(1, 2.5F, 1)}), "0 5 2;");
    EXPECT_EQ(merge({node(4, 5, 2), node(1, 2, 1)}), "0 2 1;4 5 2;");
    // Overlapping nodes are joined as well.
    EXPECT_EQ(merge({node(0, 9, 1), node(8, 10, 2)}), "0 10 2;");
    // Thin nodes are made thicker before they are compared.
    EXPECT_EQ(merge({node(1, 2, 1), node(4.25F, 4.25F, 2)}), "0 4.25 2;");
    // A node that lies wholly below 0 is dropped.
    EXPECT_EQ(merge({node(-3, -1, 1), node(4, 5, 2)}), "0 5 2;");
    // Water and base lines reach down to the bottom, so nothing is left below them.
    EXPECT_EQ(merge({node(0, 1, 1), node(5, 6, 0xFF0000FF), node(9, 10, 2)}), "0 6 4278190335;9 10 2;");
    EXPECT_EQ(merge({node(0, 1, 1), node(5, 6, 3, true), node(9, 10, 2)}), "0 6 3;9 10 2;");

    // Channels are limited to 0 to 1 and then rounded: 0.5 becomes 0x80, 2 becomes 0xFF and -1
    // becomes 0. The alpha comes first in the number.
    EXPECT_EQ(VoxelBaker::ColorToUint({0.5F, 2, -1, 1}), 0xFF80FF00);
    EXPECT_EQ(VoxelBaker::UintToColor(0xFF003300), Geometry::Vector4(0, 0.2F, 0, 1));
    EXPECT_EQ(VoxelBaker::FloatToInt(0.5F), 128);
    EXPECT_EQ(VoxelBaker::FloatToInt(1), 255);
}

TEST_F(VoxelBakerTest, FilesAreCompleteOrMissing) {
    const TempFolder folder;
    const std::string path = (folder / "maps/a.txt").string();
    const auto run = [&](std::string_view end) {
        // Returning true for a progress message cancels the bake at that point.
        VoxelBaker().RunBakeToXml(&*region, path, [&](std::string_view text, float) { return text == end; });
        // The sum is the number of files that exist: the text and its zip.
        return std::filesystem::exists(path) + std::filesystem::exists(path + ".zip");
    };
    EXPECT_EQ(run("Ray Test : 1 , 0"), 0);
    EXPECT_EQ(run("Encode Voxt : [1,0]"), 0);
    // The text is complete before the zip is begun, so cancelling here leaves just the text.
    EXPECT_EQ(run("Encode Zip : " + path + ".zip"), 1);
    EXPECT_EQ(run("never"), 2);
    const Ref<Zarcle::ZipUtil::OpenStream> entry = Zarcle::ZipUtil::LoadZipFirstEntry(path + ".zip");
    EXPECT_EQ(entry->EntryName(), "a.txt");
    EXPECT_EQ(IO::IOUtil::ReadAllText(*entry), folder.Read("maps/a.txt"));
    // A null region must not throw, and the progress function may be left out.
    VoxelBaker().RunBakeToXml(nullptr, path);

    // One value is 0 while the other is valid, so the constructor must refuse each of them on its
    // own.
    for (const auto& [width, step] : {std::pair(0.0F, 1.0F), std::pair(1.0F, 0.0F)}) {
        VoxelBakerConfig config;
        config.width = width;
        config.minHeight = step;
        EXPECT_THROW(VoxelBaker{config}, ArgumentException);
    }
    // A region that is smaller than a cell has no cells.
    region->boundsExtends = {0.1F, 1, 1};
    EXPECT_EQ(VoxelBaker().Bake(*region)->XCount(), 0);
}
