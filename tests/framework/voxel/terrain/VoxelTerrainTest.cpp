/*
 * Checks how a voxel terrain is built from columns of nodes, stored, read back and queried.
 * Helpers turn nodes into a terrain and a terrain into text, so terrains are compared as strings
 * and expected layers are short literals. Building comes first, then size limits and the binary,
 * text and XML forms, and between and after these the queries on finished terrains. Maps are
 * written as rows of characters, where x counts along a row and y counts the rows. Within some
 * tests a position, layer or stream is carried from check to check, so the order matters there.
 */
#include <gtest/gtest.h>
#include <limits>

#include "base/geometry/Ray.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"
#include "framework/io/xml/XmlObjectStream.h"
#include "framework/reflect/xml/XmlObjects.h"
#include "framework/voxel/terrain/VoxelRayCast.h"
#include "framework/voxel/terrain/VoxelStream.h"
#include "framework/voxel/terrain/VoxelTerrainText.h"
#include "tests/framework/voxel/Maze.h"

using namespace Varnis;
using namespace Varnis::Voxel::Data;
using Geometry::Vector2;
using Geometry::Vector3;
using Geometry::Terrain::ITerrainBlock;

namespace {

// Upper end of the topmost layer in a column, which has no layer above it to limit it.
constexpr float kHighest = std::numeric_limits<float>::max();

// The stream is lent to the output, so it must outlive it. The bytes are taken while the output
// still exists, which relies on terrain.Save having written everything through by then.
std::vector<std::uint8_t> Save(const VoxelTerrain3D& terrain) {
    IO::MemoryStream stream;
    IO::OutputStream output(IO::Borrow(stream));
    terrain.Save(output);
    return stream.ToArray();
}
// The stream and the input end with this function, so the terrain has to read all that it needs in
// its constructor.
Ref<VoxelTerrain3D> Load(std::span<const std::uint8_t> file) {
    IO::MemoryStream stream(file);
    IO::InputStream input(IO::Borrow(stream));
    return MakeRef<VoxelTerrain3D>(input);
}

// Returns everything that a terrain consists of.
std::string Describe(const VoxelTerrain3D& terrain) {
    std::string text = terrain.ToString();
    const Vector3 size = terrain.AABB().Size();
    text += ToText(size.X) + " " + ToText(size.Y) + " " + ToText(size.Z);
    terrain.ForEachLayers([&](const VoxelLayer& layer) {
        // Equal strings are taken as equal terrains. The link flags are part of the text because a
        // wrong link would not show in the heights or the colour.
        text += "\n" + ToText(layer.X()) + "," + ToText(layer.Y()) + "," + ToText(layer.Layer()) + ": " +
                ToText(layer.Downward()) + " " + ToText(layer.Upward()) + " " + ToText(layer.Color()) + " " +
                ToText(static_cast<int>(layer.NextFlags()));
    });
    return text;
}

// The first argument is the height of the surface and the second that of the underside, so Node(4,
// 2) is a body from 2 to 4.
VoxelNodeData Node(float upward, float downward, std::uint32_t color = 0xFF00FF00) {
    VoxelNodeData node;
    node.Color = color;
    node.Upward = upward;
    node.Downward = downward;
    return node;
}

// Returns the layers that are built from one column, as "underside surface colour;".
std::string Build(std::initializer_list<VoxelNodeData> nodes,
                  const std::function<void(VoxelBuildConfig&)>& configure = nullptr) {
    // One blank gives a grid with a single column. Its content is then replaced by the nodes in
    // the order in which they were passed, unsorted.
    const Ref<VoxelTerrainData> data = MakeSource({" "});
    auto column = MakeRef<Array<VoxelNodeData>>(static_cast<int>(nodes.size()));
    std::ranges::copy(nodes, column->begin());
    (*data->Grids)(0, 0) = column;
    const auto config = MakeRef<VoxelBuildConfig>();
    if (configure) configure(*config);
    std::string text;
    // The terrain is a temporary that ends with this statement, so the callback may read the
    // layers but must not keep them.
    VoxelTerrain3D(*data, config).ForEachLayers([&](const VoxelLayer& layer) {
        // Only the lowest four bits of the colour are shown: 0xFF000002 becomes 2, and the default
        // 0xFF00FF00 becomes 0.
        text +=
            ToText(layer.Downward()) + " " + ToText(layer.Upward()) + " " + ToText(layer.Color() & 0xF) + ";";
    });
    return text;
}

}  // namespace

TEST(VoxelTerrainTest, ColumnsBecomeLayers) {
    const auto combine = [](VoxelCombineDirection direction) {
        return [direction](VoxelBuildConfig& config) { config.CombineDir = direction; };
    };
    // Node a spans 0 to 1, b spans 2 to 4 and c spans 8 to 9. The colours of a and b differ, while
    // b and c share one.
    const auto a = Node(1, 0, 0xFF000001);
    const auto b = Node(4, 2, 0xFF000002);
    const auto c = Node(9, 8, 0xFF000002);
    EXPECT_EQ(Build({}), "");
    // The nodes are ordered by height first. By default the gap from 1 to 2 is then closed, and
    // the joined layer takes the colour of the upper node.
    EXPECT_EQ(Build({b, a}), "0 4 2;");
    // The gap from 4 to 8 is too wide to be closed, so c stays a layer of its own although it has
    // the colour of b.
    EXPECT_EQ(Build({c, a, b}), "0 4 2;8 9 2;");
    // Down joins the same two nodes, but the colour of the lower one remains.
    EXPECT_EQ(Build({a, b}, combine(VoxelCombineDirection::Down)), "0 4 1;");
    // The modes for the same colour leave a and b apart, because 1 and 2 differ. In the next two
    // checks both nodes have colour 2 and are joined.
    EXPECT_EQ(Build({a, b}, combine(VoxelCombineDirection::UpSameColor)), "0 1 1;2 4 2;");
    EXPECT_EQ(Build({b, Node(5, 4, 0xFF000002)}, combine(VoxelCombineDirection::UpSameColor)), "2 5 2;");
    EXPECT_EQ(Build({b, Node(5, 4, 0xFF000002)}, combine(VoxelCombineDirection::DownSameColor)), "2 5 2;");
    // NA joins nothing, not even nodes that touch at 4 and share a colour.
    EXPECT_EQ(Build({b, Node(5, 4, 0xFF000002)}, combine(VoxelCombineDirection::NA)), "2 4 2;4 5 2;");
    // The surface is that of the node with the higher underside, even if another one reaches higher.
    EXPECT_EQ(Build({Node(9, 0), Node(3, 1)}), "0 3 0;");
    // Thin layers grow downwards. Nodes below ClipHorizonAltitude are lifted before that.
    EXPECT_EQ(Build({Node(3, 2.5F)}), "2 3 0;");
    const auto clip = [](VoxelBuildConfig& config) {
        config.ClipHorizon = true;
        config.ClipHorizonAltitude = 2;
    };
    // The first node lies wholly below the horizon of 2. Lifted to 2 and then grown downwards by
    // 1, it starts at 1, and the joined layer ends at 9, the surface of the second node.
    EXPECT_EQ(Build({Node(1, -4), Node(9, 1)}, clip), "1 9 0;");
    // Nodes with an ignored colour are left out only if they are alone in their column.
    EXPECT_EQ(Build({Node(3, 1, 0xFF000000)}), "");
    EXPECT_EQ(Build({Node(3, 1, 0xFF000000), Node(9, 8, 0xFF000000)}), "1 3 0;8 9 0;");
    // NaN cannot be sorted, so it is refused.
    constexpr float none = std::numeric_limits<float>::quiet_NaN();
    // Here the NaN stands between two good nodes. The next check has a lone node, so a column that
    // needs no sorting is covered as well.
    EXPECT_THROW(Build({Node(1, 0), Node(none, 2), Node(9, 8)}), InvalidDataException);
    EXPECT_THROW(Build({Node(1, none)}), InvalidDataException);
}

TEST(VoxelTerrainTest, ColumnsHaveAtMost255Layers) {
    const auto build = [](int count) {
        const Ref<VoxelTerrainData> data = MakeSource({" "});
        auto column = MakeRef<Array<VoxelNodeData>>(count);
        // Node i reaches from 10 * i to 10 * i + 1. The gaps of 9 keep neighbours from being
        // joined, so the column gets exactly as many layers as nodes.
        for (int i = 0; i < count; ++i)
            (*column)[i] = Node(static_cast<float>(10 * i + 1), static_cast<float>(10 * i));
        (*data->Grids)(0, 0) = column;
        return MakeRef<VoxelTerrain3D>(*data, MakeRef<VoxelBuildConfig>());
    };
    const auto terrain = build(255);
    // The fullest allowed column must also survive the way through a file.
    EXPECT_EQ(Describe(*Load(Save(*terrain))), Describe(*terrain));
    EXPECT_EQ(terrain->GetVoxelLayer(0, 0, 254)->Top(), kHighest);
    // The layer above number 253 is number 254, whose underside lies at 10 * 254 = 2540.
    EXPECT_EQ(terrain->GetVoxelLayer(0, 0, 253)->UpLayer()->Downward(), 2540);
    try {
        build(256);
        // Reached only if 256 layers are accepted. FAIL reports this and returns without throwing,
        // so the handler below does not see it.
        FAIL();
    } catch (const InvalidDataException& error) {
        EXPECT_EQ(error.Message(), "Layer too much : 00 : layers=256 ");
    }
}

TEST(VoxelTerrainTest, SizesHaveLimits) {
    // No column is set in the new grid, so its cells stay without nodes.
    const auto build = [](float cellSize, int x, int y) {
        VoxelTerrainData data;
        data.GridSize = cellSize;
        data.Grids = MakeRef<Array2D<Ref<Array<VoxelNodeData>>>>(x, y);
        return MakeRef<VoxelTerrain3D>(data, MakeRef<VoxelBuildConfig>());
    };
    EXPECT_THROW(build(0, 1, 1), ArgumentException);
    EXPECT_THROW(build(std::numeric_limits<float>::infinity(), 1, 1), ArgumentException);
    EXPECT_THROW(build(std::numeric_limits<float>::quiet_NaN(), 1, 1), ArgumentException);
    // A side may have 32767 cells at most. 32768 is refused here, and 32767 is accepted below.
    EXPECT_THROW(build(1, 32768, 1), ArgumentException);
    // The number of cells is limited as well: 4097 * 4096 = 16781312 are too many, while 4096 *
    // 4096 = 16777216 pass. CheckSize judges the bare numbers, so no grid of that size has to be
    // created.
    EXPECT_THROW(VoxelTerrain3D::CheckSize(1, 4097, 4096), ArgumentException);
    VoxelTerrain3D::CheckSize(1, 4096, 4096);
    EXPECT_EQ(build(1, 1, 32767)->YCount(), 32767);

    // A terrain without cells answers all queries, too.
    for (const auto& empty : {build(1, 0, 0), build(1, 3, 0), build(1, 2, 2)}) {
        // The three terrains are empty in different ways: no cells in either direction, a width
        // without rows, and cells without layers.
        Random random(1);
        Vector3 pos(1, 1, 0);
        ITerrainBlock* layer = nullptr;
        EXPECT_EQ(empty->GetVoxelLayerByObject(pos), nullptr);
        EXPECT_FALSE(empty->TryUpdatePos(pos, layer));
        EXPECT_EQ(empty->GetRandomLayer(random), nullptr);
        EXPECT_EQ(empty->GetRandomLayer(random, 0, 0, 0), nullptr);
        EXPECT_EQ(empty->GetRandomLayerByPos(random, pos, 5), nullptr);
        EXPECT_EQ(Describe(*Load(Save(*empty))), Describe(*empty));
    }
}

TEST(VoxelTerrainTest, FilesBringAllBack) {
    for (const bool isPacked : {false, true}) {
        const auto terrain = MakeTerrain(kMaze, [&](VoxelBuildConfig& config) {
            config.IsGZip = isPacked;
            // Differs from 1, the value of a terrain without a configuration, so that a lost
            // setting can be noticed.
            config.StepIntercept = 1.5F;
        });
        const std::vector<std::uint8_t> file = Save(*terrain);
        const auto loaded = Load(file);
        EXPECT_EQ(loaded->IsGZip(), isPacked);
        EXPECT_EQ(Describe(*loaded), Describe(*terrain));
        // Saving the loaded terrain must give the same bytes again, which also covers what
        // Describe leaves out.
        EXPECT_EQ(Save(*loaded), file);

        // Incomplete files must be refused. Lengths from 0 to 40 are tried one by one, and from
        // there on in steps of 97: 137, 234 and so on.
        for (std::size_t size = 0; size < file.size(); size += size < 40 ? 1 : 97)
            EXPECT_THROW(Load(std::span(file).first(size)), Exception) << size;
    }
}

TEST(VoxelTerrainTest, ATerrainWithoutConfigurationHasSteps) {
    IO::MemoryStream stream;
    IO::OutputStream output(IO::Borrow(stream));
    // Writes a body by hand, with a null object in the place of the configuration. The values
    // after it follow the order in which a terrain reads them, so they must change together with
    // that format.
    VoxelStream::Save(output, VoxelTerrain3D::FILE_HEAD, {}, [](IO::OutputStream& body) {
        IO::PutXmlObject(body, nullptr);
        body.PutF32(1);
        for (int i = 0; i < 4; ++i) body.PutS32(0);
        for (int i = 0; i < 2; ++i) body.PutF32(0);
    });
    // Without a stored configuration the value falls back to 1, not to 0.
    EXPECT_EQ(Load(stream.ToArray())->StepIntercept(), 1);
}

TEST(VoxelTerrainTest, StraightWalksTellTheirLayers) {
    const auto terrain = MakeTerrain({"...#"});
    VoxelLayer& first = *terrain->GetVoxelLayer(0, 0, 0);
    std::string text;
    // Returns what the walk returns: null if the way is free, otherwise the layer that stops it.
    const auto walk = [&](int to) {
        text.clear();
        return terrain->ForEachMoveLinearTo2D(
            first, *terrain->GetVoxelLayer(to, 0, 0), 1.8F,
            [&](const VoxelCell& cell, const VoxelLayer& src, const VoxelLayer& layer) {
                // The source stays the start of the whole walk. It does not move on from cell to
                // cell.
                EXPECT_EQ(&src, &first);
                EXPECT_EQ(&layer.OwnerCell(), &cell);
                text += ToText(cell.X()) + " ";
            });
    };
    EXPECT_EQ(walk(2), nullptr);
    // The cell in which the walk starts is not reported.
    EXPECT_EQ(text, "1 2 ");
    EXPECT_EQ(walk(3), terrain->GetVoxelLayer(3, 0, 0));
}

// Tools show the maze from this file.
TEST(VoxelTerrainTest, TheMazeIsAlsoAFile) {
    // The path is relative, so the tests must run in the folder that contains tools.
    const std::vector<std::uint8_t> bytes = IO::ReadAllBytes("tools/voxel/maze.txt");
    IO::TextReader reader(AsText(bytes));
    const auto config = MakeRef<VoxelBuildConfig>();
    config->FlipY = false;
    EXPECT_EQ(Describe(VoxelTerrain3D(*VoxelTerrainText::LoadFromText(reader), config)),
              Describe(*MakeTerrain(kMaze)));
}

TEST(VoxelTerrainTest, ContainersFollowEachOther) {
    constexpr int count = 300000;
    for (const bool isPacked : {false, true}) {
        IO::MemoryStream stream;
        // Both views borrow the same stream and share its one position, so SetPosition moves the
        // reader and the writer alike.
        IO::OutputStream output(IO::Borrow(stream));
        IO::InputStream input(IO::Borrow(stream));
        BitSet32 flags;
        VoxelStream::SetGZip(flags, isPacked);
        for (const int number : {1, 2}) {
            VoxelStream::Save(output, "VOXT", flags, [&](IO::OutputStream& body) {
                // The first byte moves the numbers, so that some lie across the borders of packed chunks.
                body.PutU8(0);
                for (int i = 0; i < count; ++i) body.PutS32(number);
            });
        }
        // Marks the place right behind the second container.
        output.PutU8(7);

        // A reader may stop before the end of the body.
        stream.SetPosition(0);
        // Only 1 byte of 1200001 is read. Load must still move on to the next container, or the
        // second Load would meet body bytes where it expects its head.
        VoxelStream::Load(input, "VOXT", flags, [](IO::InputStream& body) { body.GetU8(); });
        std::int64_t sum = 0;
        VoxelStream::Load(input, "VOXT", flags, [&](IO::InputStream& body) {
            body.GetU8();
            for (int i = 0; i < count; ++i) sum += body.GetS32();
        });
        // Only the second container is summed, and its 300000 numbers are all 2.
        EXPECT_EQ(sum, 2 * count);
        EXPECT_EQ(stream.ReadByte(), 7);

        stream.SetPosition(0);
        EXPECT_THROW(VoxelStream::Load(input, "VOXP", flags, [](IO::InputStream&) {}), InvalidDataException);
        // Lengths that lead backwards, or beyond the end.
        for (const std::int64_t length : {-1, 20, 1 << 30}) {
            // The length follows the four letters of the head, hence position 4. Overwriting it
            // spoils the first container, so this comes after the checks that read it.
            stream.SetPosition(4);
            output.PutS64(length);
            stream.SetPosition(0);
            const auto read = [](IO::InputStream& body) { body.GetS64(); };
            EXPECT_THROW(VoxelStream::Load(input, "VOXT", flags, read), InvalidDataException) << length;
        }
    }
}

TEST(VoxelTerrainTest, SourcesComeAsTextAndAsXml) {
    // The first cell has a floor from -1 to 0 and a bridge from 3 to 4. The last cell is blank.
    const Ref<VoxelTerrainData> source = MakeSource({"=.", "# "});
    source->MinX = -2.5F;
    // 0.1 has no exact binary value, so the comparisons below also show whether a float survives
    // both formats.
    source->MinHeight = 0.1F;
    (*(*source->Grids)(0, 0))[1].BaseLine = true;
    const auto save = [](const VoxelTerrainData& data) {
        IO::StringWriter writer;
        // SaveToText returns true if its callback stopped it, so false means that the text is
        // complete.
        EXPECT_FALSE(VoxelTerrainText::SaveToText(data, writer));
        return writer.ToString();
    };
    const std::string text = save(*source);
    EXPECT_TRUE(text.starts_with("GridSize=1\nXLength=2\nYLength=2\nMinX=-2.5\n")) << text;
    // In the line of a node, the colour is followed by surface, underside and BaseLine. Grids[0,1]
    // is the first cell of the second row, so x is the first index.
    EXPECT_NE(
        text.find("Grids[0,0]=2\nGrids[0,0][0]=0xFF00FF00,0,-1,False\nGrids[0,0][1]=0xFF00FF00,4,3,True\n"
                  "Grids[0,1]=1\n"),
        std::string::npos)
        << text;
    const auto load = [](std::string_view grid) {
        IO::TextReader reader(grid);
        return VoxelTerrainText::LoadFromText(reader);
    };
    EXPECT_EQ(save(*load(text)), text);
    // Cuts the text before line breaks and equals signs, so that it ends behind a value or a bare
    // name. The last character is left out, because a text that lacks nothing else need not fail.
    for (std::size_t size = 0; size < text.size() - 1; ++size)
        if (text[size] == '\n' || text[size] == '=')
            EXPECT_THROW(load(std::string_view(text).substr(0, size)), Exception) << size;
    // Both sides stay below 32767, but 30000 * 30000 = 900000000 cells exceed the limit on their
    // number.
    EXPECT_THROW(
        load("GridSize=1\nXLength=30000\nYLength=30000\nMinX=0\nMinY=0\nMaxX=0\nMaxY=0\nMinHeight=0\n"),
        ArgumentException);

    // Stopped after the first of four columns.
    IO::StringWriter writer;
    std::string progress;
    // The callback first gets an empty place and 0, and returns false to go on. After [0,0] it
    // returns true, which ends the work at 1 of 4 columns, or 0.25.
    EXPECT_TRUE(VoxelTerrainText::SaveToText(*source, writer, [&](std::string_view place, float done) {
        progress += std::string(place) + " " + ToText(done) + ";";
        return !place.empty();
    }));
    EXPECT_EQ(progress, " 0;[0,0] 0.25;");

    // Compared through the text form, so the way through XML has to keep all that the text shows.
    const Ref<VoxelTerrainData> read =
        VoxelTerrainText::LoadFromXML(XmlUtil::ObjectToXml(source.Cast<VoxelTerrainData>()));
    EXPECT_EQ(save(*read), text);
    const auto loadXml = [](const std::string& size, const std::string& layer) {
        // The first of the two columns is an empty element. The second holds one node, which is
        // later found at (0, 1). Fields such as MinY are absent, and the XML is accepted all the
        // same.
        return VoxelTerrainText::LoadFromXML(XmlUtil::FromString(
            "<root><size>" + size +
            R"(</size><MinX>3</MinX><voxels element_type="Varnis.Voxel.Data.VoxelNodeData[]"
              rank="2" ranges="1,2"><element/><element
              rank="1" length="1"><element>)" +
            layer + "</element></element></voxels></root>"));
    };
    const Ref<VoxelTerrainData> other = loadXml(
        "0.5",
        "<color>4278255360</color><upward>2.5</upward><downward>-1</downward><baseline>true</baseline>");
    EXPECT_EQ(other->GridSize, 0.5F);
    EXPECT_EQ(other->MinX, 3);
    const VoxelNodeData& node = (*(*other->Grids)(0, 1))[0];
    // 4278255360 is the decimal form of this colour.
    EXPECT_EQ(node.Color, 0xFF00FF00);
    EXPECT_EQ(node.Upward, 2.5F);
    EXPECT_EQ(node.Downward, -1);
    EXPECT_TRUE(node.BaseLine);
    // The cell size is also checked for XML, with the same exception as for a terrain that is
    // built directly.
    EXPECT_THROW(loadXml("0", ""), ArgumentException);
}

TEST(VoxelTerrainTest, HeightsFindTheirLayers) {
    const auto terrain = MakeTerrain({"=.", ". "});
    const VoxelCell& bridge = *terrain->GetVoxelCell(0, 0);
    // The border between two layers belongs to the lower one. For objects that stand there, it belongs to the
    // upper one.
    EXPECT_EQ(bridge.GetLayerByAltitude(3)->Layer(), 0);
    Vector3 thing(0.5F, 0.5F, 3);
    EXPECT_EQ(terrain->GetVoxelLayerByObject(thing)->Layer(), 1);
    // The object stood at the underside of the upper layer and is set on its surface.
    EXPECT_EQ(thing.Z, 4);
    EXPECT_EQ(terrain->GetVoxelLayerByAltitude(0, 0, -2), nullptr);
    // With true as the last argument, a height below all layers gives the ground layer instead of
    // null.
    EXPECT_EQ(terrain->GetVoxelLayerByAltitude(0, 0, -2, true), &bridge.GroundLayer());
    thing.Z = -2;
    EXPECT_EQ(terrain->GetVoxelLayerByObject(thing)->Layer(), 0);
    EXPECT_EQ(thing.Z, 0);
    // Height 2 is equally far from the surfaces at 0 and 4, and the lower layer is chosen. In the
    // next check the distances are 2.1 and 1.9, both more than the allowed 1.
    EXPECT_EQ(bridge.FindNearAltitude(2, 2)->Layer(), 0);
    EXPECT_EQ(bridge.FindNearAltitude(2.1F, 1), nullptr);

    // Positions are cut towards zero to find their cell. An object farther outside is moved into the nearest
    // cell.
    thing = {-0.5F, 1.5F, 0};
    // -0.5 is cut to 0, so the object counts as inside the first cell and is not moved.
    EXPECT_EQ(terrain->GetVoxelLayerByObject(thing)->Y(), 1);
    EXPECT_EQ(thing, Vector3(-0.5F, 1.5F, 0));
    thing = {-3, 7, 5};
    EXPECT_EQ(terrain->GetVoxelLayerByObject(thing)->Y(), 1);
    // x and y move to the centre of cell (0, 1), while z stays as it is.
    EXPECT_EQ(thing, Vector3(0.5F, 1.5F, 5));
    thing = {9, 9, 0};
    // The nearest cell is (1, 1), which has no layer.
    EXPECT_EQ(terrain->GetVoxelLayerByObject(thing), nullptr);

    ITerrainBlock* layer = nullptr;
    const auto lift = [&](float z) {
        Vector3 pos(1.5F, 0.5F, z);
        // std::pair takes its arguments by reference, so pos.Z is copied after TryUpdatePos has
        // run, in whichever order the arguments are evaluated.
        return std::pair(terrain->TryUpdatePos(pos, layer), pos.Z);
    };
    // The ground spans -1 to 0. A position inside it is lifted to the surface, one above it is
    // kept, and one below it is refused and left unchanged.
    EXPECT_EQ(lift(-0.9F), std::pair(true, 0.0F));
    EXPECT_EQ(lift(3), std::pair(true, 3.0F));
    EXPECT_EQ(lift(-1.5F), std::pair(false, -1.5F));
    EXPECT_EQ(layer, nullptr);
    const auto inside = MakeTerrain({"#"});
    Vector3 deep(0.5F, 0.5F, 2);
    EXPECT_FALSE(inside->TryMoveTo(deep, layer));
    // The refused move still tells which layer is in the way.
    EXPECT_EQ(layer, inside->GetVoxelLayer(0, 0, 0));
    EXPECT_TRUE(inside->TryIntersectMapByPos(deep, layer));
    EXPECT_FALSE(inside->TryTestInAirByPos(deep, layer));
    EXPECT_TRUE(inside->TryTestInAirByPos({0.5F, 0.5F, 9.1F}, layer));
}

TEST(VoxelTerrainTest, LinksLeadOneStepUpAndDown) {
    const auto terrain = MakeTerrain({"t.s", "1=#", "  d"});
    // Writes each target as three digits: x, y and layer.
    const auto next = [&](int x, int y, int layer) {
        std::string text;
        terrain->GetVoxelLayer(x, y, layer)->ForEachNextNodes([&](const VoxelLayer& to) {
            text += ToText(to.X()) + ToText(to.Y()) + ToText(to.Layer()) + " ";
        });
        return text;
    };
    // Links also run diagonally, as to (0, 1). The cells (0, 0) and (2, 1) are absent because they
    // are too high.
    EXPECT_EQ(next(1, 0, 0), "200 010 110 ");
    EXPECT_EQ(next(0, 0, 0), "010 ");
    EXPECT_EQ(next(1, 1, 1), "");

    // A link can be removed and added again. A link to a step that is too high has no effect.
    VoxelLayer& low = *terrain->GetVoxelLayer(1, 0, 0);
    VoxelLayer& step = *terrain->GetVoxelLayer(2, 0, 0);
    VoxelLayer& high = *terrain->GetVoxelLayer(0, 0, 0);
    EXPECT_TRUE(low.ContainsNextNode(step));
    EXPECT_FALSE(low.TryLinkNextNode(step));
    // Links are removed and added at both ends, as the checks from the other side show.
    EXPECT_TRUE(low.TryUnlinkNextNode(step));
    EXPECT_FALSE(step.ContainsNextNode(low));
    EXPECT_TRUE(step.TryLinkNextNode(low));
    EXPECT_TRUE(low.ContainsNextNode(step));
    // The call reports success, yet GetNextNode gives null. Its result does not tell whether the
    // neighbour can be reached.
    EXPECT_TRUE(low.TryLinkNextNode(high));
    EXPECT_EQ(low.GetNextNode(-1, 0), nullptr);
    // These two layers are two cells apart, so they cannot be linked.
    EXPECT_FALSE(high.TryLinkNextNode(step));

    // An area that cannot be given completely yields no layers at all, not a part of them.
    EXPECT_EQ(terrain->GetVoxelLayersPlane(low, 1, 2).Count(), 2);
    EXPECT_EQ(terrain->GetVoxelLayersPlane(low, 2, 2).Count(), 0);
    int chunks = 0;
    int layers = 0;
    terrain->ForEachChunkLayers(
        [&](const std::vector<VoxelLayer*>& list, const Geometry::Location2D&) {
            ++chunks;
            layers += static_cast<int>(list.size());
        },
        3);
    EXPECT_EQ(chunks, 4);
    EXPECT_EQ(layers, terrain->TotalLayerCount());
}

TEST(VoxelTerrainTest, ThingsSlideOverTheFloor) {
    const auto terrain = MakeTerrain({"...", ".#.", "..d"});
    // The layer and the position are carried along, so each move starts where the one before it
    // ended.
    ITerrainBlock* layer = terrain->GetVoxelLayer(0, 0, 0);
    Vector3 pos(0.5F, 0.5F, 0);
    const auto move = [&](const Vector2& target) {
        const bool isFar = terrain->TryMoveSpellOnFloor(pos, layer, target);
        const auto& at = dynamic_cast<const VoxelLayer&>(*layer);
        return (isFar ? "far " : "") + ToText(at.X()) + ToText(at.Y()) + " " + ToText(pos.X) + "," +
               ToText(pos.Y);
    };
    EXPECT_EQ(move({0.75F, 0.25F}), "00 0.75,0.25");
    // The wall only stops the movement towards it.
    EXPECT_EQ(move({1.25F, 1.25F}), "10 1.25,0.25");
    // y = 1.25 would lie in the wall at (1, 1), so y stays at 0.25 while x goes on.
    EXPECT_EQ(move({1.5F, 1.25F}), "10 1.5,0.25");
    // The target is two rows away. The wall between does not stop the thing, and the call returns
    // true.
    EXPECT_EQ(move({1.5F, 2.5F}), "far 12 1.5,2.5");
    // The thing does not move into the ditch.
    EXPECT_EQ(move({2.5F, 2.25F}), "12 1.5,2.25");
}

TEST(VoxelTerrainTest, RaysMeetLayers) {
    const auto terrain = MakeTerrain({"....#", ".=..#"});
    Vector3 touch;
    const auto cast = [&](const Vector3& from, const Vector3& direction, bool isSlab) {
        const Geometry::RayCast ray(from, direction, 1);
        // RayCastVoxelBounding looks for the whole body of a layer, sides included, and
        // RayCastVoxel for its surface.
        const VoxelLayer* const layer = isSlab ? VoxelRayCast::RayCastVoxelBounding(terrain.Get(), ray, touch)
                                               : VoxelRayCast::RayCastVoxel(terrain.Get(), ray, touch);
        return layer == nullptr ? "none" : ToText(layer->X()) + ToText(layer->Y()) + ToText(layer->Layer());
    };
    // Rays straight down, from outside, under the bridge, and above everything.
    EXPECT_EQ(cast({1.5F, 1.5F, 20}, {0, 0, -1}, false), "111");
    EXPECT_EQ(touch, Vector3(1.5F, 1.5F, 4));
    // The ray sinks by 0.5 for each unit of x. From height 2.2 it reaches the ground after 4.4
    // units, at x = 3.4.
    EXPECT_EQ(cast({-1, 0.5F, 2.2F}, {1, 0, -0.5F}, false), "300");
    // Height 2 is below the underside of the bridge at 3, so the ray goes on to the side of the
    // wall at x = 4.
    EXPECT_EQ(cast({0.5F, 1.5F, 2}, {1, 0, 0}, true), "410");
    EXPECT_EQ(touch, Vector3(4, 1.5F, 2));
    EXPECT_EQ(cast({0.5F, 1.5F, 20}, {1, 0, 0}, true), "none");
    // A miss resets the point that the earlier hit had left.
    EXPECT_EQ(touch, Vector3::Zero);
}

TEST(VoxelTerrainTest, RaysMeetAllGroundBeforeThem) {
    const std::string row(6, '.');
    const auto terrain = MakeTerrain(Rows(4, row));
    // The 6 by 4 layers span -1 to 0 and together fill this box.
    const Geometry::BoundingBox floor(Vector3(0, 0, -1), Vector3(6, 4, 0));
    Random random(1);
    const auto any = [&](float from, float to) {
        return from + (to - from) * static_cast<float>(random.NextDouble());
    };
    int met = 0;
    for (int i = 0; i < 20000; ++i) {
        const Vector3 from(any(-3, 9), any(-3, 7), any(-6, 6));
        const Vector3 direction(any(-1, 1), any(-1, 1), any(-1, 1));
        const Geometry::RayCast ray(from, direction, 1);
        // The point where the line crosses z = 0. From z = 2 with a direction of -0.5 the factor
        // is -4, so the point is from + 4 * direction. A horizontal ray needs no special case,
        // since the product below is then 0.
        const Vector3 surface = from - direction * (from.Z / direction.Z);
        const bool isMet =
            from.Z * direction.Z < 0 && surface.X >= 0 && surface.X <= 6 && surface.Y >= 0 && surface.Y <= 4;
        Vector3 touch;
        // A fatal check ends the test at the first wrong ray and prints it.
        ASSERT_EQ(VoxelRayCast::RayCastVoxel(terrain.Get(), ray, touch) != nullptr, isMet)
            << from.ToString() << direction.ToString();
        if (isMet) ASSERT_LT(Vector3::Distance(touch, surface), 0.01F);
        ASSERT_EQ(VoxelRayCast::RayCastVoxelBounding(terrain.Get(), ray, touch) != nullptr,
                  Geometry::Ray(from, direction).Intersects(floor).has_value())
            << from.ToString() << direction.ToString();
        met += isMet ? 1 : 0;
    }
    // Without enough hits, the two sides could agree on misses alone.
    EXPECT_GT(met, 1000);
}
