/*
 * Feeds small projects, as XML and as bytes, to the two loaders and checks the tables they fill.
 * Load runs a text through a memory stream into either kind of loader, and LoadXml puts the common
 * head of a project around the part that a test cares about. Good input is compared field by
 * field. Bad input has to end in an exception, also where its numbers promise far more data than
 * there is.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/Utf16.h"
#include "framework/gui/cell/CPJLoader.h"

namespace Varnis::GUI::Cell {
namespace {

// Exceptions of the loader pass through to the test. The path is just a name here, as the content
// comes from the bytes.
template <class Loader>
Ref<Loader> Load(std::string_view bytes) {
    IO::MemoryStream stream{std::span<const std::uint8_t>(BytesOf(bytes))};
    const auto loader = MakeRef<Loader>();
    loader->Load("ui/toys.xml", stream);
    return loader;
}

// The spaces around "png" are there on purpose: the loader has to trim them. The given sets come
// after the head, so they can also hold a second IMAGE_TILE.
Ref<CPJLoaderXML> LoadXml(const std::string& sets) {
    return Load<CPJLoaderXML>("<project><IMAGE_TYPE> png </IMAGE_TYPE><IMAGE_TILE>False</IMAGE_TILE>" + sets +
                              "</project>");
}

// Announces three clips but describes only the one at index 1, so the others have to exist with
// default values.
const std::string Images =
    R"(<images index="0" name="toys" size="3" output_file="" output_type="group">
       <clip index="1" x="1" y="2" width="3" height="4" data="duck"/><Append data="2,ab,1,c,"/></images>)";

// A grid of 2 × 3 cells needs six numbers of terrain, which is what this has.
std::string World(const std::string& what) {
    return R"(<level><world index="0" name="w" grid_x_count="2" grid_y_count="3" grid_w="8" grid_h="8" width="16"
        height="24" data="" terrain="1,2,3,4,5,6">)" +
           what + "</world></level>";
}

TEST(CPJLoaderTest, ReadsTextsUntilTheFirstEmptyOne) {
    using List = std::vector<std::string>;
    // Each text is written as its length, a comma, the text and another comma.
    EXPECT_EQ((List{"abc", "de"}), CPJLoaderXML::GetArray1D("3,abc,2,de,"));
    // A length of 0 ends the list, so "xyz" is not read although it is well formed.
    EXPECT_EQ(List{"ab"}, CPJLoaderXML::GetArray1D("2,ab,0,,3,xyz,"));
    // Something that is no number, here "x", ends the list quietly as well. Every text read
    // becomes a line with its own line break.
    EXPECT_EQ("ab\n", CPJLoaderXML::GetArray1DLines("2,ab,x"));
    EXPECT_EQ("", CPJLoaderXML::GetArray1DLines(""));
}

TEST(CPJLoaderTest, ReadsXml) {
    const auto loader = LoadXml("<resource>" + Images + R"(
        <map index="0" name="m" images_name="toys" xcount="2" ycount="2" cellw="8" cellh="8" layer_count="2"
             cd_part_count="1">
            <cd_part index="0" type="line" mask="1" x1="1" y1="2" x2="3" y2="4" width="5" height="6"/>
            <layer index="1" tile_matrix="{1,2},{3,4}," flip_matrix="{0,0},{0,5}," flag_matrix="{0,0},{0,6},"/>
        </map></resource>)" + World(R"(
            <unit_sprite index="3" spr_name="n" id="duck" animate_id="1" frame_id="2" x="4" y="5" priority="abc"
                images="toys" spr_data="1,a,"/>
            <unit_image index="0" img_name="i" id="toys" tile_id="1" anchor="C_C" trans="5" x="0" y="0"
                images="" img_data=""/>
            <waypoint index="1" x="0" y="0" path_data=""/><waypoint index="2" x="0" y="0" path_data=""/>
            <waypoint_link start="1" end="2"/><waypoint_link start="2" end="1"/><waypoint_link start="9" end="1"/>
            <event index="0" id="7" x="1" y="2" event_name="e" event_file="f" event_data="raw,"/>)"));
    const ImagesSet& images = *loader->ImgTable["toys"];
    EXPECT_EQ(3u, images.Clips.size());
    EXPECT_EQ((ImagesSet::Clip{1, 2, 3, 4, "duck"}), images.Clips[1]);
    EXPECT_EQ("png", images.Extention);
    EXPECT_EQ("ab\nc\n", images.AppendData);
    EXPECT_FALSE(images.IsTiles);

    const MapSet& map = *loader->MapTable["m"];
    // Cells are counted row by row: index 3 is the second column of the second row. It joins the
    // fourth entries of the three matrices: tile 4, flip 5, flag 6.
    EXPECT_EQ((MapSet::Cell{4, 5, 6}), map.Layers.at(1).at(3));
    EXPECT_EQ(MapSet::BlockType::CD_TYPE_LINE, map.Blocks.at(0).Type);

    const WorldSet& world = *loader->WorldTable["w"];
    EXPECT_EQ((std::vector{1, 2, 3, 4, 5, 6}), world.Terrian);
    // The priority "abc" is no number and counts as 0 instead of stopping the loader.
    EXPECT_EQ(0, world.Sprs.at(3).Priority);
    // Data of sprites is read as a list of texts, so "1,a," becomes "a" with a line break. Data of
    // events stays as it is, see "raw," below.
    EXPECT_EQ("a\n", world.Sprs.at(3).Data);
    EXPECT_EQ(Display::ImageTrans::MR_90, world.Imgs.at(0).ImgTrans);
    // Links lead one way, from start to end. The link from 9, a point that does not exist, is
    // dropped without an error.
    EXPECT_EQ(std::set{2}, world.WayPoints.at(1).Nexts);
    EXPECT_EQ(std::set{1}, world.WayPoints.at(2).Nexts);
    EXPECT_EQ("raw,", world.Events.at(0).Data);
    EXPECT_EQ("toys", loader->DefaultImageName());
    EXPECT_TRUE(loader->DefaultSpriteName().IsNull());
}

TEST(CPJLoaderTest, TextsOfFramesMayHoldAnySign) {
    // The counts 2, 0 and 1 deal out the frames to the animations a, b and c. In fdata each text
    // has its length before it, so braces and commas inside are not taken for the end of a group:
    // "3,a}b" is the text "a}b", and "2,{," is "{,".
    const auto loader = LoadXml(R"(<resource><sprite index="0" name="s" images_name="" scene_part_count="0"
        scene_frame_count="0" cd_part_count="0" cd_frame_count="0" animate_count="3"><frames names="1,a,1,b,1,c,"
        counts="2,0,1" animates="{0,0},{},{0}," cd_map="{0,0},{},{0}," cd_atk="{0,0},{},{0},"
        cd_def="{0,0},{},{0}," cd_ext="{0,0},{},{0}," alpha="{1,1},{},{1}," fdata="{3,a}b,2,{,,},{},{1,},},"/>
        </sprite></resource>)");
    const auto& animations = loader->SprTable["s"]->Animations;
    EXPECT_EQ("a}b", animations[0].Frames[0].Data);
    EXPECT_EQ("{,", animations[0].Frames[1].Data);
    EXPECT_EQ("}", animations[2].Frames[0].Data);
}

TEST(CPJLoaderTest, RefusesWhatContradictsItself) {
    // Fills in what a map needs, so each case gives only the counts and layers that matter to it.
    const auto map = [](const std::string& counts, const std::string& layer = "") {
        return "<resource><map index='0' name='m' images_name='' cellw='8' cellh='8' cd_part_count='0' " +
               counts + ">" + layer + "</map></resource>";
    };
    // Among these are a name used twice, missing attributes, a clip index of 1 in a set of size 1,
    // a matrix with one tile for two cells, and a truth value that is neither true nor false. The
    // product 65536 × 65536 is 2 to the 32nd, which would be 0 in 32 bits, so the size must be
    // checked without overflow. 4096 × 4096 × 2 is refused for its 33,554,432 cells, though each
    // side is small.
    const std::string broken[] = {
        "<resource>" + Images + Images + "</resource>",
        "<resource><images index='0'/></resource>",
        "<resource><images index='0' name='a' size='65536' output_file='' output_type=''/></resource>",
        "<resource><images index='0' name='a' size='-1' output_file='' output_type=''/></resource>",
        "<resource><images index='0' name='a' size='1' output_file='' output_type=''><clip index='1' x='0' "
        "y='0' "
        "width='0' height='0' data=''/></images></resource>",
        map("xcount='65536' ycount='65536' layer_count='1'"),
        map("xcount='4096' ycount='4096' layer_count='2'"),
        map("xcount='2' ycount='1' layer_count='1'",
            "<layer index='0' tile_matrix='{1},' flip_matrix='{1,2},' flag_matrix='{1,2},'/>"),
        World("<waypoint index='1' x='0' y='0' path_data=''/><waypoint index='1' x='0' y='0' path_data=''/>"),
        World("<region index='1' x='0' y='0' width='1' region_data=''/>"),
        "<IMAGE_TILE>maybe</IMAGE_TILE>",
    };
    for (const std::string& one : broken) EXPECT_THROW(LoadXml(one), Exception) << one;
    std::string many;
    for (int i = 0; i < 100; ++i)
        many +=
            "<images index='0' name='" + std::to_string(i) + "' size='65535' output_file='' output_type=''/>";
    // A hundred sets of 65535 clips make 6,553,500. The limit therefore holds for the whole
    // project and not just for one set.
    EXPECT_THROW(LoadXml("<resource>" + many + "</resource>"), Exception) << "they add up";
}

TEST(CPJLoaderTest, BytesThatAnnounceTooMuchAreCut) {
    using namespace std::string_literals;
    // The suffix s keeps the zero bytes: a plain literal would end at the first of them when it
    // becomes a string.
    const std::string head = "CEFS\2\0\0\1"s + std::string(10, '\0') + "\0\0CEIM"s;
    const struct {
        std::string bytes;
        // Message of the expected InvalidDataException, or null where the bytes must run out with
        // an EOFException.
        const char* error;
    } cases[] = {
        {"CEFX", "Unknow File Type : CE_HEAD_START"},
        {head + "\0\0\0\0CEMP"s, "Unknow File Type : CE_SPR_START"},
        {head + "\xFF\xFF\xFF\x7F"s, nullptr},
        {head + "\1\0\0\0\0\0\0\0\0\0\xFF\xFF\xFF\x7F"s, nullptr},
        {head + "\0\0\0\0CESP\0\0\0\0CEMP\1\0\0\0"s + std::string(8, '\0') +
             "\xFF\xFF\xFF\x7F\xFF\xFF\xFF\x7F\0\0\0\0\0\0\0\0\1\0\0\0\0\0\0\0"s,
         nullptr},
    };
    for (const auto& one : cases) {
        try {
            Load<CPJLoaderBIN>(one.bytes);
            // Reached only if loading succeeds, which none of these cases may do.
            ADD_FAILURE();
        } catch (const EOFException&) {
            // A case that names an error must fail with that error and not by running out of
            // bytes.
            EXPECT_EQ(nullptr, one.error);
        } catch (const InvalidDataException& error) {
            EXPECT_STREQ(one.error, error.what());
        }
    }
    // The same head loads when every section follows with a count of zero, so the failures above
    // come from what they add after it.
    const auto empty = Load<CPJLoaderBIN>(head + "\0\0\0\0CESP\0\0\0\0CEMP\0\0\0\0CEWD\0\0\0\0"s);
    EXPECT_EQ(0, empty->ImgTable.Count());
    EXPECT_EQ(CPJLoaderBIN::VERSION_VALUE_2001, empty->VersionValue);
}

}  // namespace
}  // namespace Varnis::GUI::Cell
