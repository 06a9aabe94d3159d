/*
 * Holds the serialization of scenes for clients, the collection of records with serial numbers,
 * and the conversion of a terrain between its grid and its text. TerrainData keeps both forms:
 * ZoneData makes the grid from the text when it is first needed, and SetTerrain replaces the grid
 * and, if asked, writes sizes and text from it. WriteMap and ReadMap are counterparts and must
 * agree on the format.
 */
#include <algorithm>
#include <bit>
#include <charconv>

#include "framework/core/util/Format.h"
#include "framework/io/stream/InputArchive.h"
#include "framework/io/stream/OutputArchive.h"
#include "framework/reflect/ObjectWalks.h"
#include "zone/data/Scenes.schema.h"
#include "zone/data/Scenes.schema.io.h"
#include "zone/data/root/TemplateManager.h"

namespace Orbel::Data::ZoneEditor {

using Template::ZoneInfo;

namespace {

// Appends a number without leading zeros.
void AppendHexadecimal(std::string& text, std::uint32_t number) {
    // Starts at the highest digit that is not 0. For 31 the width is 5 bits, so the shifts are 4
    // and 0 and the text is 1F. The `| 1` makes 0 come out as a single 0.
    for (int shift = (std::bit_width(number | 1) - 1) / 4 * 4; shift >= 0; shift -= 4)
        text += "0123456789ABCDEF"[number >> shift & 15];
}

}  // namespace

// ---- The scene

std::vector<Ref<SceneObjectData>> SceneData::AllObjects() const {
    std::vector<Ref<SceneObjectData>> all;
    const auto add = [&](const auto& list) { all.insert(all.end(), list->begin(), list->end()); };
    add(Points);
    add(Regions);
    add(Decorations);
    add(Units);
    add(Items);
    add(Areas);
    return all;
}

// Tells whether some decoration is Blockable. Nothing is compared with an earlier state.
bool SceneData::IsDecorationChanged() const {
    return std::ranges::any_of(*Decorations, [](const auto& decoration) { return decoration->Blockable; });
}

const Ref<ZoneInfo>& SceneData::ZoneData() const {
    return Terrain->ZoneData();
}

void SceneData::SetTerrain(const Ref<ZoneInfo>& zonedata, bool save) {
    Terrain->SetTerrain(zonedata, save);
}

// Collects on the first call and then returns the same list. Records added to the scene later
// appear only after CollectSerialDatas has run again, as it does on each write.
const Ref<ArrayList<Ref<ISNData>>>& SceneData::GetSerialDatas() {
    if (serial_datas == nullptr) CollectSerialDatas();
    return serial_datas;
}

void SceneData::CollectSerialDatas() {
    std::vector<Ref<ISNData>> found;
    // The walk needs a Ref, but the scene may be owned elsewhere. This pointer shares no
    // ownership, so it neither deletes the scene nor keeps it alive.
    const Ref<Object> scene = std::shared_ptr<Object>(std::shared_ptr<void>(), this);
    Varnis::PropertyUtil::CollectFieldTypeValues(scene, found);
    serial_datas = MakeRef<ArrayList<Ref<ISNData>>>();
    for (auto& data : found) serial_datas->Add(std::move(data));
}

void SceneData::WriteExternalByClient(IO::IOutputStream& output) {
    IO::OutputArchive archive(output);
    ioBase(archive);
}

void SceneData::ReadExternalByClient(IO::IInputStream& input) {
    IO::InputArchive archive(input);
    ioBase(archive);
    // The client form has no flags, so the grid gets only its sizes. The text is cleared
    // afterwards because SetTerrain writes one when IsEditor is set, even without saving.
    Terrain->SetTerrain(TerrainData::ToZoneData(*Terrain, true), false);
    Terrain->TerrainTextData = "";
}

std::string VoxelInfo::ToString() const {
    return Varnis::Format("CW={0},CH={1},Step={2}", VoxelGridCellW, VoxelGridCellH, VoxelStepIntercept);
}

// ---- Its terrain

const Ref<ZoneInfo>& TerrainData::ZoneData() {
    // The grid is kept after this. A later change of TerrainTextData has no effect on it until the
    // grid is replaced.
    if (mZoneData == nullptr) mZoneData = ToZoneData(*this, false);
    return mZoneData;
}

void TerrainData::SetTerrain(const Ref<ZoneInfo>& zonedata, bool save) {
    mZoneData = zonedata;
    // Without saving, the grid is new while sizes and text still describe the old one. A null grid
    // is then possible too, and the next ZoneData builds one from the text again. With saving,
    // `zonedata` must not be null.
    if (!save && !Template::TemplateManager::IsEditor) return;
    XCount = zonedata->XCount;
    YCount = zonedata->YCount;
    GridCellW = zonedata->GridCellW;
    GridCellH = zonedata->GridCellH;
    TotalTop = zonedata->TotalTop;
    TotalBottom = zonedata->TotalBottom;
    TerrainTextData = WriteMap(zonedata);
}

Ref<ZoneInfo> TerrainData::ToZoneData(const TerrainData& terrain, bool client) {
    const auto zonedata =
        MakeRef<ZoneInfo>(terrain.XCount, terrain.YCount, terrain.GridCellW, terrain.GridCellH, 0);
    zonedata->TotalTop = terrain.TotalTop;
    zonedata->TotalBottom = terrain.TotalBottom;
    if (!client) ReadMap(*zonedata, terrain.TerrainTextData);
    return zonedata;
}

// Writes one row in braces per line, with flags in hexadecimal. A grid of 3 by 2 with the flags 0,
// 1, 255 and 16, 0, 0 gives, after an empty first line, the lines {0,1,FF}, and {10,0,0}, with a
// comma after each brace.
Text TerrainData::WriteMap(const Ref<ZoneInfo>& zonedata) {
    if (zonedata == nullptr) return nullptr;
    std::string text = "\n";
    // A file can describe a huge grid in a few bytes if it has no flags. Written cell by cell, its text would
    // take hundreds of megabytes.
    constexpr std::int64_t kMostWithoutMatrix = 1 << 20;
    // The product is computed in 64 bits, as two large counts would overflow 32. A grid of 1024 by
    // 1024 is exactly at the limit and is still written cell by cell.
    const bool isLarge = std::int64_t{zonedata->XCount} * zonedata->YCount > kMostWithoutMatrix;
    if (zonedata->XCount == 0) return text;
    if (isLarge && !zonedata->HasMatrix()) {
        // Missing rows read as 0.
        if (zonedata->DefaultFlag == 0) return text;
        text += "{*";
        AppendHexadecimal(text, static_cast<std::uint32_t>(zonedata->DefaultFlag));
        return text + "},\n";
    }
    for (std::int32_t y = 0; y < zonedata->YCount; ++y) {
        text += '{';
        for (std::int32_t x = 0; x < zonedata->XCount; ++x) {
            if (x > 0) text += ',';
            AppendHexadecimal(text, static_cast<std::uint32_t>(zonedata->GetFlag(x, y)));
        }
        text += "},\n";
    }
    return text;
}

namespace {

std::int32_t ParseFlag(std::string_view cell) {
    std::uint32_t flag = 0;
    // The whole cell must be a hexadecimal number that fits 32 bits; a space or a sign raises
    // FormatException. FFFFFFFF is accepted and becomes -1, which is how WriteMap writes that
    // flag.
    const auto [end, error] = std::from_chars(cell.data(), cell.data() + cell.size(), flag, 16);
    if (error != std::errc() || end != cell.data() + cell.size())
        throw Varnis::FormatException("No flag of a terrain: " + std::string(cell));
    return static_cast<std::int32_t>(flag);
}

}  // namespace

void TerrainData::ReadMap(ZoneInfo& zonedata, std::string_view text) {
    std::size_t next = 0;
    for (std::int32_t y = 0; y < zonedata.YCount; ++y) {
        const std::size_t begin = text.find('{', next);
        // If no opening brace was found, `begin` is npos and this search fails as well, so one
        // check covers both. Rows missing at the end keep the flags that the grid already has.
        next = text.find('}', begin);
        if (next == text.npos) return;
        std::string_view row = text.substr(begin + 1, next - begin - 1);
        // The star form stands for the whole grid, not for one row, so reading ends with it.
        if (row.starts_with('*')) {
            zonedata.DefaultFlag = ParseFlag(row.substr(1));
            return;
        }
        for (std::int32_t x = 0; x < zonedata.XCount && !row.empty(); ++x) {
            const std::string_view cell = row.substr(0, row.find(','));
            // The last cell has no comma after it, hence the limit to the size of the row.
            row.remove_prefix(std::min(cell.size() + 1, row.size()));
            // An empty cell leaves its flag alone but still takes up a column: in 1,,3 the 3 goes
            // to x = 2. Cells beyond XCount are ignored.
            if (cell.empty()) continue;
            zonedata.PutFlag(x, y, ParseFlag(cell));
        }
    }
}

}  // namespace Orbel::Data::ZoneEditor
