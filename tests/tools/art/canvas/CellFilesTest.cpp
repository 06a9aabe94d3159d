/*
 * Builds a CellProject in memory, writes it as XML and as bytes, reads both back with their
 * loaders and compares the tables with the original. The values are chosen to be awkward: empty
 * lists and names, separators within texts, Chinese characters and references to things that do
 * not exist. A new field should get a value other than its default here, or its loss would go
 * unnoticed. Finally the bytes are cut at each length, which the loader must reject.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/Utf16.h"
#include "tools/art/canvas/CellFiles.h"

using namespace Varnis;
using namespace Varnis::GUI::Cell;

namespace {

// Gives the set the next free index, counted from 0 in the order of adding. The count must be read
// before the set joins the table.
template <class Set>
Ref<Set> Add(HashMap<std::string, Ref<Set>>& table, const std::string& name) {
    const auto set = MakeRef<Set>();
    set->Index = table.Count();
    set->Name = name;
    table.Add(name, set);
    return set;
}

template <class Loader>
Ref<Loader> Load(std::span<const std::uint8_t> bytes) {
    // The stream ends with this function, so the loader must have read all it needs when Load
    // returns.
    IO::MemoryStream stream{bytes};
    const auto loader = MakeRef<Loader>();
    loader->Load("a/b", stream);
    return loader;
}

void ExpectEqual(const auto& a, const auto& b) {
    // Stops here if the counts differ, as the loop ends by `a` alone and would run past the end of
    // a shorter `b`.
    ASSERT_EQ(a.Count(), b.Count());
    // Walks through both tables in step, so the entries must also come back in the same order.
    // Sets are compared by content, not by reference.
    for (auto i = a.begin(), k = b.begin(); i != a.end(); ++i, ++k) {
        EXPECT_EQ((*i).key, (*k).key);
        EXPECT_TRUE(*(*i).value == *(*k).value) << (*i).key;
    }
}

}  // namespace

TEST(CellFilesTest, BothFormsGiveTheSame) {
    Art::CellProject project;
    // The "&" has to survive in XML, where it must be escaped.
    const auto images = Add(project.ImgTable, "duck & co");
    images->Clips = {{1, 2, 3, 4, "键"}, {}, {5, 6, 7, 8, ""}};
    images->Extention = "png";
    images->TotalW = 100, images->TotalH = 50, images->SplitSize = 32;
    // Commas and line breaks within a value must not be taken for separators.
    images->AppendData = "one\ntwo, three\n";
    Add(project.ImgTable, "tiles")->IsTiles = true;
    project.ImgTable["tiles"]->Extention = "jpg";

    const auto sprite = Add(project.SprTable, "duck");
    sprite->ImagesName = "duck & co";
    sprite->ComplexMode = true;
    sprite->FPS = 12;
    sprite->Parts = {{1.5f, -2, 3, 2, GUI::Display::Trans::TRANS_ROT90, 0.5f, 0.1f, 2, 1.25f, 7, 8}, {}};
    // Each frame lists parts by index, here 0 and 1 for the two parts above. The empty frame must
    // not vanish, or the later ones would move up.
    sprite->PartFrames = {{1, 0}, {}, {0}};
    sprite->Blocks = {{7, 0.5f, 1, 2, 3}};
    sprite->BlockFrames = {{0}, {}};
    // Covers a name outside ASCII, an animation without frames, and one without a name whose only
    // frame has default values.
    sprite->Animations = {
        {"走", {{0, 1, 0, 1, 0, 0.5f, "step"}, {2, 0, 0, 0, 0, 1, ""}}}, {"rest", {}}, {"", {{}}}};
    sprite->AppendData = "Scale=2\n";

    const auto map = Add(project.MapTable, "yard");
    map->ImagesName = "tiles";
    map->XCount = 3, map->YCount = 2, map->CellW = 8, map->CellH = 9;
    map->Blocks = {{MapSet::BlockType::CD_TYPE_LINE, 1, 2, 3, 4, 5, 6, 7}};
    // Each layer has 6 cells, one for each of the 3 by 2 places of the map.
    map->Layers.resize(2, std::vector<MapSet::Cell>(6));
    map->Layers[1][4] = {1, 2, 3};

    const auto world = Add(project.WorldTable, "world");
    world->GridXCount = 2, world->GridYCount = 3, world->Width = 100;
    // One value for each of the 2 by 3 fields of the grid.
    world->Terrian = {1, 2, 3, 4, 5, 6};
    world->Data = "x\n";
    const WorldSet::Placed place{4, 10, -20, "data\n"};
    world->Maps[4] = {{place, "m", "i", 3}, "yard"};
    world->Sprs[4] = {{place, "s", "i", 0}, "duck", 1, 2};
    world->Imgs[4] = {
        {place, "p", "i", 1}, 2, GUI::Display::ImageAnchor::R_B, GUI::Display::ImageTrans::MR_270};
    // The point leads to itself, to 5, which is added only afterwards, and to 99, which does not
    // exist. All three links must come back as they were.
    world->WayPoints[4] = {place, {4, 5, 99}};
    world->WayPoints[5] = {{5, 0, 0, ""}, {4}};
    world->Regions[4] = {place, 5, 6};
    world->Events[4] = {{4, 1, 2, "raw, text"}, 77, "event", "file"};

    const std::string text = Art::WriteCellXml(project);
    const auto xml = Load<CPJLoaderXML>(BytesOf(text));
    const auto bytes = Art::WriteCellBytes(project);
    const auto binary = Load<CPJLoaderBIN>(bytes);
    // Both loaders are compared through their common base, so a difference in either form fails
    // the same checks.
    for (const CPJLoader* const loader :
         {static_cast<CPJLoader*>(xml.Get()), static_cast<CPJLoader*>(binary.Get())}) {
        ExpectEqual(project.ImgTable, loader->ImgTable);
        ExpectEqual(project.SprTable, loader->SprTable);
        ExpectEqual(project.MapTable, loader->MapTable);
        ExpectEqual(project.WorldTable, loader->WorldTable);
    }
    // A file that is cut at any place is an error.
    for (std::size_t length = 0; length < bytes.size(); ++length)
        EXPECT_THROW(Load<CPJLoaderBIN>(std::span(bytes).first(length)), Exception) << length;
}
