/*
 * Checks how model files are read into models, palettes, materials and a scene, which broken files
 * are refused, and how a model becomes a source grid. A test joins byte strings from ModelBytes
 * and gives them to Load. Describe then lists the placed voxels, the boxes and the voxel count as
 * one text, while ErrorOf returns the message if loading fails.
 */
#include <gtest/gtest.h>

#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"
#include "framework/voxel/models/ModelFile.h"
#include "framework/voxel/models/ModelGrid.h"
#include "tests/framework/voxel/models/ModelBytes.h"

using namespace Varnis;
using namespace Varnis::Voxel::Models;
using namespace ModelBytes;
using Geometry::Location3D;
using Geometry::Vector3;

namespace {

// One voxel at 0,0,0 with colour 7. The length is needed because the text begins with a zero byte.
constexpr std::string_view kVoxel("\0\0\0\x07", 4);

ModelFile Load(const std::string& bytes) {
    return ModelFile::Load(BytesOf(bytes));
}
std::string ErrorOf(const std::string& bytes) {
    try {
        Load(bytes);
        return "none";
    } catch (const Exception& error) {
        return error.Message();
    }
}

std::string Describe(const Location3D& place) {
    return ToText(place.X) + "," + ToText(place.Y) + "," + ToText(place.Z);
}
// Returns all voxels and the boxes of all models.
std::string Describe(const ModelFile& file) {
    std::string text;
    file.ForEachVoxels([&](const VisitCube& cube) {
        text += Describe(cube.Position) + ":" + ToText(static_cast<int>(cube.ColorIndex)) + " ";
    });
    file.ForEachModels([&](const VisitModel& model) {
        text += "[" + Describe(model.Corner1) + " " + Describe(model.Corner2) + "]";
    });
    return text + " " + ToText(file.Main->TotalVoxelCount);
}

}  // namespace

TEST(ModelFileTest, VoxelsStandInTheScene) {
    const std::string model = Figure(2, 2, 2, kVoxel);
    // Without a scene, X and Y are centred (0 - 2 / 2 = -1) but Z is not, and the box ends at the
    // last voxel.
    EXPECT_EQ(Describe(Load(File(model))), "-1,-1,0:7 [0,0,0 1,1,1] 1");
    const std::string moved = Transform(2, 3, {{"_t", "10 0 0"}});
    // In a scene all three axes are centred, then moved: X is 0 - 1 + 10 = 9. The box now ends one
    // past the last voxel.
    EXPECT_EQ(Describe(Load(File(model + Transform(0, 1) + Group(1, {2}) + moved + Shape(3, 0)))),
              "9,-1,-1:7 [9,-1,-1 11,1,1] 1");
    // A group turns the positions of its children, and a node turns its models. A shape that is used twice
    // appears twice.
    const std::string twice = Transform(0, 1, {{"_t", "10 0 5"}, {"_r", "17"}}) + Group(1, {2, 4, 9}) +
                              moved + Transform(4, 3, {{"_r", "17"}}) + Shape(3, 0);
    // The rotation 17 takes X, Y, Z to -Y, X, Z. Child 9 does not exist and is skipped. The
    // corners of a turned box are not sorted, so the second box runs from X 1 down to -1, and its
    // voxel lies between 1 and 0.
    EXPECT_EQ(Describe(Load(File(model + model + twice))),
              "9,9,4:7 0,9,4:7 [9,9,4 11,11,6][1,9,4 -1,11,6] 2");
    // A transform without frames neither moves nor turns.
    const std::string still =
        Part("nTRN", Number(0) + Dict() + Number(3) + Number(-1) + Number(0) + Number(0));
    EXPECT_EQ(Describe(Load(File(model + still + Shape(3, 0)))), "-1,-1,-1:7 [-1,-1,-1 1,1,1] 1");
    // A part of a scene is one, too.
    ModelFile part = Load(File(model + twice));
    HashMap<std::int32_t, const SceneNode*> nodes;
    for (const SceneNode* const node : part.Main->GetChildren<SceneNode>()) nodes.Add(node->NodeID, node);
    // The new scene starts at node 2, so what node 0 does no longer counts. The voxel total is
    // added up over both scenes: two from loading and one from here.
    part.Main->Scene = SceneGraph::CreateSceneGraph(
        *part.Main, dynamic_cast<const ChunkTransformNode&>(*nodes.Get(2)), nodes);
    EXPECT_EQ(Describe(part), "9,-1,-1:7 [9,-1,-1 11,1,1] 3");
    // A scene cannot begin with a group.
    EXPECT_EQ(Load(File(model + Group(0, {}))).Main->Scene, nullptr);
}

TEST(ModelFileTest, PartsHaveTheirForms) {
    EXPECT_EQ(Load("VOX:1234").Main, nullptr);
    EXPECT_EQ(Load("VOX " + Number(7)).Version, 7);
    EXPECT_EQ(Load(File("")).Main->Palette, nullptr);
    EXPECT_EQ(Load(File("")).GetAABB().Min.X, std::numeric_limits<std::int32_t>::max());

    std::string colors;
    for (int i = 0; i < 256; ++i) colors += {static_cast<char>(i), 20, 30, 40};
    const std::string model = Figure(1, 1, 1, kVoxel);
    const ModelFile file = Load(
        File(Part("PACK", Number(2)) + model + model + model + Part("WHAT", "abc") + Part("RGBA", colors) +
             Part("MATL", Number(3) + Dict({{"_type", "_glass"}, {"_rough", "0.25"}, {"_ior", "x"}})) +
             Part("LAYR", Number(4) + Dict({{"_name", "sky"}, {"_hidden", "1"}}) + Number(-1)) +
             Part("MATT", Number(1) + Number(3) + Number(0) + Number(65) + Number(0))));
    // PACK promises two models, so the third is not kept, and the unknown part WHAT is passed
    // over.
    EXPECT_EQ(file.Main->Models.size(), 2U);
    // Entry i of the file is colour i + 1, and the last entry, with red 255, becomes colour 0.
    EXPECT_EQ(file.Main->Palette->Palette[1], (Color{0, 20, 30, 40}));
    EXPECT_EQ(file.Main->Palette->Palette[0], (Color{255, 20, 30, 40}));
    EXPECT_EQ(file.Main->Palette->Palette[1].ARGB(), 0x2800141EU);
    EXPECT_EQ(file.Main->GetChild<ChunkMaterial>()->Type, MaterialType::Glass);
    EXPECT_EQ(file.Main->GetChild<ChunkMaterial>()->Rough, 0.25F);
    EXPECT_EQ(file.Main->GetChild<ChunkLayer>()->Name, "sky");
    EXPECT_TRUE(file.Main->GetChild<ChunkLayer>()->IsHidden);
    EXPECT_TRUE(file.Main->Materials[0]->IsPlastic && file.Main->Materials[0]->IsGlow);
    EXPECT_EQ(file.Main->Materials[0]->NormalizedPropertyValue.size(), 1U);

    const auto palette = ChunkRGBA::Default();
    // Colours 1 to 215 fall in steps of 0x33, blue fastest: at 36, after 5 x 6 + 5 steps, green
    // and blue are 0. Ramps of ten colours begin at 216; 235 ends the second and 246 begins the
    // grey one.
    const std::pair<std::size_t, std::uint32_t> known[] = {{0, 0},
                                                           {1, 0xFFFFFFFF},
                                                           {2, 0xFFFFCCFF},
                                                           {36, 0xFF0000FF},
                                                           {215, 0x000033FF},
                                                           {216, 0xEE0000FF},
                                                           {235, 0x001100FF},
                                                           {246, 0xEEEEEEFF},
                                                           {255, 0x111111FF}};
    for (const auto& [index, color] : known) EXPECT_EQ(palette->Palette[index].RGBA(), color) << index;

    EXPECT_EQ(Rotation::FromByte(4).Turn({1, 2, 3}), Vector3(1, 2, 3));
    // The two lowest bits name the axis of the first row, the next two that of the second, and bit
    // 4 negates the first: the new X is -Y and the new Y is X.
    EXPECT_EQ(Rotation::FromByte(0x11).Turn({1, 2, 3}), Vector3(-2, 1, 3));
}

TEST(ModelFileTest, BrokenFilesEndInAnError) {
    const std::string model = Figure(1, 1, 1, kVoxel);
    const std::string childrenOfMain = "LoadChunkChildrenError:MAIN Inner:";
    // XYZI promises two voxels but holds one. The second is read from the bytes of the next part,
    // so the lengths reveal it: 4 + 4 bytes against 4 + 2 x 4.
    EXPECT_EQ(
        ErrorOf(File(Part("XYZI", Number(2) + std::string(4, '\0')) + model)),
        childrenOfMain + "LoadChunkContentError:XYZI Inner:Validate BodySize Error : expect:8 != readed:12");
    const auto isRefused = [&](const std::string& children) {
        return ErrorOf(File(children)).starts_with(childrenOfMain);
    };
    EXPECT_TRUE(isRefused(Part("PACK", Number(2)) + model));
    EXPECT_TRUE(isRefused(Part("PACK", Number(1 << 30))));
    EXPECT_TRUE(isRefused(Part("MATT", Number(1))));
    // A key that occurs twice is an error, as is a node number that occurs twice below.
    EXPECT_TRUE(isRefused(Part("LAYR", Number(1) + Dict({{"a", "b"}, {"a", "c"}}) + Number(0))));
    EXPECT_TRUE(isRefused(Transform(0, 1, {{"_t", "1 2"}})));
    EXPECT_TRUE(isRefused(Transform(0, 1) + Shape(1, 0)));
    EXPECT_TRUE(isRefused(Group(1, {}) + Group(1, {})));
    EXPECT_TRUE(isRefused(Transform(0, 1) + Group(1, {0}))) << "leads back";
    // Thirty levels with two children each would make 2^30 nodes.
    std::string levels;
    for (int i = 0; i < 60; i += 2) levels += Transform(i, i + 1) + Group(i + 1, {i + 2, i + 2});
    EXPECT_TRUE(isRefused(levels));
    // Nodes that are nested too deeply, and parts that are nested too deeply.
    std::string deep;
    for (int i = 0; i < 2000; i += 2) deep += Transform(i, i + 1) + Group(i + 1, {i + 2});
    EXPECT_TRUE(isRefused(deep));
    std::string nested;
    for (int i = 0; i < 1000; ++i) nested = Part("PACK", "", nested + "    ");
    EXPECT_NE(ErrorOf(File(nested)).find("Nesting overflow"), std::string::npos);

    const std::string whole = File(model + Transform(0, 1) + Shape(1, 0));
    // With 4 to 11 bytes, the mark is complete but the name of the first part is not, and such a
    // file may load.
    for (std::size_t size = 0; size < whole.size(); ++size)
        if (size < 4 || size > 11) EXPECT_NE(ErrorOf(whole.substr(0, size)), "none") << size;
}

TEST(ModelFileTest, ModelsBecomeSourceGrids) {
    // A column with a gap, a voxel in another column, and empty columns between them.
    const std::string voxels("\0\0\1\x01\0\0\2\x24\0\0\4\x01\1\2\0\x01", 16);
    const auto grid = MakeSourceGrid(Load(File(Figure(4, 4, 8, voxels))), 0.5F);
    EXPECT_EQ(grid->GridSize, 0.5F);
    EXPECT_EQ(grid->XCount(), 2);
    EXPECT_EQ(grid->YCount(), 3);
    const auto& column = *(*grid->Grids)(0, 0);
    ASSERT_EQ(column.Count(), 2);
    // Z 1 and 2 touch and become one span from 1 x 0.5 to 3 x 0.5. Its colour is that of the upper
    // voxel, 0x24 = 36, which is red in the default palette.
    EXPECT_EQ(column[0].Downward, 0.5F);
    EXPECT_EQ(column[0].Upward, 1.5F);
    EXPECT_EQ(column[0].Color, 0xFFFF0000);
    EXPECT_EQ(column[1].Upward, 2.5F);
    EXPECT_EQ((*(*grid->Grids)(1, 2))[0].Downward, 0);
    EXPECT_EQ((*grid->Grids)(1, 0), nullptr);

    EXPECT_EQ(MakeSourceGrid(Load(File("")))->XCount(), 0);
    const std::string model = Figure(1, 1, 1, kVoxel);
    // The copies stand 4,000,000,000 apart, more than a 32-bit number with a sign can hold.
    const std::string wide = Transform(0, 1) + Group(1, {2, 4}) +
                             Transform(2, 3, {{"_t", "-2000000000 0 0"}}) +
                             Transform(4, 3, {{"_t", "2000000000 0 0"}}) + Shape(3, 0);
    EXPECT_THROW(MakeSourceGrid(Load(File(model + wide))), ArgumentException);
    // A hundred nodes that each show a thousand models of a thousand voxels.
    std::string nodes;
    std::string group = Number(1) + Dict() + Number(100);
    for (int i = 3; i < 103; ++i) {
        nodes += Transform(i, 2);
        group += Number(i);
    }
    std::string shape = Number(2) + Dict() + Number(1000);
    for (int i = 0; i < 1000; ++i) shape += Number(0) + Dict();
    const std::string many = Figure(1, 1, 1, std::string(4000, '\0')) + Transform(0, 1) +
                             Part("nGRP", group) + nodes + Part("nSHP", shape);
    // 100 x 1000 x 1000 makes 100,000,000 voxels from a small file, which must be refused.
    EXPECT_THROW(MakeSourceGrid(Load(File(many))), ArgumentException);
}
