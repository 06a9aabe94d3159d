/*
 * Finds terrain brushes and unit actions in their lists, and keeps a flag for each cell of a zone.
 * The grid of flags is created when a cell first gets a flag other than the default; until then
 * GetFlag answers with DefaultFlag. Positions are turned into cell indices by CellAt and then pass
 * the range check of TryGetFlag, so a place outside also gives the default.
 */
#include <algorithm>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/util/Format.h"
#include "zone/data/Definitions.schema.h"
#include "zone/data/records/ZoneMarks.h"

namespace Orbel::Data {

namespace Misc {

namespace {

// The first brush that fits, or null.
template <class Fits>
Ref<TerrainDefinitionMap::MapBlockBrush> FindBrush(const TerrainDefinitionMap& map, Fits fits) {
    // The tests read each brush up to the first match, so the list must not hold nulls. Of several
    // brushes that fit, the one earliest in the list wins.
    const auto found = std::ranges::find_if(*map.Brushes, fits);
    return found != map.Brushes->end() ? *found : nullptr;
}

}  // namespace

void TerrainDefinitionMap_MapBlockBrush::SetIsBlock(bool isBlock) {
    // All bits except Block, so that clearing it keeps the other flags of the brush.
    const auto others = static_cast<MapBlockBrushFlag>(~static_cast<std::int32_t>(MapBlockBrushFlag::Block));
    Flag = isBlock ? Flag | MapBlockBrushFlag::Block : Flag & others;
}

std::string TerrainDefinitionMap_MapBlockBrush::ToString() const {
    // The value comes last, as eight hexadecimal digits: 255 is written as 000000FF.
    return Varnis::Format("[{1}] {2} : {0:X8}", Value, Flag, Name);
}

Ref<ArrayList<Ref<TerrainDefinitionMap::MapBlockBrush>>> TerrainDefinitionMap::StandardBrushes() {
    // Each call makes a new list with new brushes, so a map can change its own without affecting
    // another.
    auto brushes = MakeRef<ArrayList<Ref<MapBlockBrush>>>();
    brushes->Add(MakeRef<MapBlockBrush>(0, MapBlockBrushFlag::NA, "NA"));
    brushes->Add(MakeRef<MapBlockBrush>(ColorValueAttribute::COLOR_GREEN, MapBlockBrushFlag::Block, "Block"));
    brushes->Add(
        MakeRef<MapBlockBrush>(ColorValueAttribute::COLOR_DARK_GRAY, MapBlockBrushFlag::Safe, "Safe"));
    return brushes;
}

Ref<TerrainDefinitionMap::MapBlockBrush> TerrainDefinitionMap::GetMapBlockBrush(std::int32_t value) const {
    return FindBrush(*this, [=](const auto& brush) { return brush->Value == value; });
}

bool TerrainDefinitionMap::TryGetMapBlockBrushByIndex(std::int32_t index, Ref<MapBlockBrush>& brush) const {
    const bool isThere = index >= 0 && index < Brushes->Count();
    brush = isThere ? (*Brushes)[index] : nullptr;
    return isThere;
}

bool TerrainDefinitionMap::TryGetMapBlockBrushByFlag(MapBlockBrushFlag flag,
                                                     Ref<MapBlockBrush>& brush) const {
    // The flags must be equal as a whole: a search for Block does not find a brush with Block and
    // Safe.
    brush = FindBrush(*this, [=](const auto& one) { return one->Flag == flag; });
    return brush != nullptr;
}

bool TerrainDefinitionMap::TryGetMapBlockBrushByName(const Text& name, Ref<MapBlockBrush>& brush) const {
    brush = FindBrush(*this, [&](const auto& one) { return one->Name == name; });
    return brush != nullptr;
}

Ref<ArrayList<Ref<UnitActionDefinitionMap_UnitActionKeyFrame>>>
UnitActionDefinitionMap_UnitAction::OneKeyFrame() {
    auto queue = MakeRef<ArrayList<Ref<UnitActionKeyFrame>>>();
    queue->Add(MakeRef<UnitActionKeyFrame>());
    return queue;
}

std::string UnitActionDefinitionMap_UnitAction::ToString() const {
    std::string names;
    // The comma goes before each name but the first, so none is left at the end.
    for (const auto& frame : *ActionQueue) names += (names.empty() ? "" : ", ") + frame->ToString();
    return Varnis::Format("{0} : {1}", Action, names);
}

HashMap<UnitActionStatus, Ref<UnitActionDefinitionMap::UnitAction>> UnitActionDefinitionMap::UnitActionMap()
    const {
    HashMap<UnitActionStatus, Ref<UnitAction>> map;
    // The map is built anew on each call but refers to the same actions as the list. A change to
    // an action shows in both, while an action added to the list later is missing here.
    for (const auto& action : *ActionMap) map.Put(action->Action, action);
    return map;
}

}  // namespace Misc

namespace Template {

namespace {

// The index of the cell at a position. -1 outside the grid.
std::int32_t CellAt(float position, std::int32_t cellSize, std::int32_t count) {
    const float cell = position / static_cast<float>(cellSize);
    // The range is tested before the cast, since casting a float that does not fit is undefined;
    // NaN fails the test too. The cast cuts towards 0, so with cells of 10 a position of 25 is in
    // cell 2, and -5 still counts as cell 0.
    return cell > -1 && cell < static_cast<float>(count) ? static_cast<std::int32_t>(cell) : -1;
}

}  // namespace

// The product is taken in 64 bits, because 70000 x 70000 would overflow 32 bits before it could be
// compared with the limit.
void ZoneInfo::CheckSize(std::int32_t xcount, std::int32_t ycount) {
    // Rows without cells count as well, since each of them is a line in the text of a terrain.
    if (xcount < 0 || ycount < 0 || std::int64_t{std::max(xcount, 1)} * std::max(ycount, 1) > MostCells)
        throw Varnis::ArgumentException(
            Varnis::Format("A zone cannot have {0} x {1} cells.", xcount, ycount));
}

ZoneInfo::ZoneInfo(std::int32_t xcount, std::int32_t ycount, std::int32_t gridW, std::int32_t gridH,
                   std::int32_t defaultFlag)
    : GridCellW(gridW), GridCellH(gridH), XCount(xcount), YCount(ycount), DefaultFlag(defaultFlag) {
    CheckSize(xcount, ycount);
}

// Does not check the indices itself. Where they may lie outside the zone, TryGetFlag is the one to
// call.
std::int32_t ZoneInfo::GetFlag(std::int32_t bx, std::int32_t by) const {
    return matrix != nullptr ? (*matrix)(bx, by) : DefaultFlag;
}

void ZoneInfo::PutFlag(std::int32_t bx, std::int32_t by, std::int32_t flag) {
    if (matrix == nullptr) {
        // Without a grid each cell already reads as the default, so there is nothing to store.
        if (flag == DefaultFlag) return;
        // Checked before the grid is created, so that too large a size raises before memory is
        // taken for it.
        CheckSize(XCount, YCount);
        matrix = MakeRef<Varnis::Array2D<std::int32_t>>(XCount, YCount);
    }
    (*matrix)(bx, by) = flag;
}

bool ZoneInfo::TryGetFlag(std::int32_t bx, std::int32_t by, std::int32_t& flag) const {
    const bool isInside = bx >= 0 && bx < XCount && by >= 0 && by < YCount;
    // GetFlag is called only for cells inside, and `flag` gets a value in both cases.
    flag = isInside ? GetFlag(bx, by) : DefaultFlag;
    return isInside;
}

bool ZoneInfo::TryGetFlagByPos(float x, float y, std::int32_t& flag) const {
    // The -1 that CellAt gives for a place outside fails the range check there.
    return TryGetFlag(CellAt(x, GridCellW, XCount), CellAt(y, GridCellH, YCount), flag);
}

float ZoneInfo::GetFlagByPos(float x, float y) const {
    std::int32_t flag;
    // The result can be ignored, as `flag` is set even if the place is outside.
    TryGetFlagByPos(x, y, flag);
    return static_cast<float>(flag);
}

}  // namespace Template

}  // namespace Orbel::Data
