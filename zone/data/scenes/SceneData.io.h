/*
 * Describes the binary layout of a scene once for both directions: the same calls write the fields
 * or read them, depending on the archive. ioBase holds what both forms share, and io adds the
 * grid, abilities, script, events and environment variables after it. The layout has no names or
 * marks for its fields here, so the order of the calls is the format, and writer and reader must
 * change together.
 */
#pragma once

#include "framework/core/types/Wire.h"

namespace Orbel::Data::ZoneEditor {

// The beginning of both binary forms of a scene: the full one, and the one for clients.
template <class Archive>
void SceneData::ioBase(Archive& archive) {
    namespace Wire = Varnis::Wire;

    archive.S32(ID);
    archive.UTF(Name);
    archive.UTF(IconName);
    archive.UTF(Comment);
    archive.Optional(FuncID);
    archive.UTF(UserTag);
    archive.Array(Attributes, Wire::UTF{archive});
    archive.UTF(EditorPath);
    // The format has some fields twice, and one that is no longer used.
    archive.S32(ID);
    archive.UTF(FileName);
    archive.UTF(VoxelFileName);
    archive.UTF(BGM);
    archive.S32(TotalTimeLimitSEC);
    archive.UTF(ResourceProperty);
    archive.UTF(Name);
    archive.UTF(Desc);
    archive.Array(Attributes, Wire::UTF{archive});
    archive.S32(SpaceDivW);
    archive.S32(FullPlayer);
    archive.S32(MaxPlayer);
    archive.S32(MaxUnit);
    archive.Bool(IsPublicMap);
    archive.S32(DefaultUnitLevel);
    archive.Bool(RemoveUnitOnDisconnect);
    archive.Bool(EnableServerAOI);
    archive.Obj(OverrideTerrainDefinition);
    float unused = 0;
    archive.F32(unused);
    archive.List(Points, Wire::Obj{archive});
    archive.List(Regions, Wire::Obj{archive});
    archive.List(Decorations, Wire::Obj{archive});
    archive.List(Units, Wire::Obj{archive});
    archive.List(Items, Wire::Obj{archive});
    archive.List(Areas, Wire::Obj{archive});
    archive.Obj(Properties);
    // The list is collected afresh for each write, so that it matches the records the scene has
    // now. When reading, it comes from the stream instead.
    if constexpr (Archive::IsWriting) CollectSerialDatas();
    archive.List(serial_datas, Wire::Obj{archive});
    archive.Body(*Voxel);
    // The sizes belong to the shared part because the client form carries no grid.
    // ReadExternalByClient builds an empty grid from them.
    for (std::int32_t TerrainData::*const number :
         {&TerrainData::XCount, &TerrainData::YCount, &TerrainData::GridCellW, &TerrainData::GridCellH,
          &TerrainData::TotalTop, &TerrainData::TotalBottom})
        archive.S32((*Terrain).*number);
}

template <class Archive>
void SceneData::io(Archive& archive) {
    namespace Wire = Varnis::Wire;

    ioBase(archive);
    Ref<Template::ZoneInfo> grid;
    if constexpr (Archive::IsWriting) grid = Terrain->ZoneData();
    archive.Ext(grid);
    // The terrain text is not in the stream. Saving makes it anew from the grid, along with the
    // sizes, which replace those that ioBase has read.
    if constexpr (!Archive::IsWriting) Terrain->SetTerrain(grid, true);
    archive.List(Abilities, Wire::Obj{archive});
    archive.UTF(Script);
    archive.List(Events, Wire::Ext{archive});
    archive.List(EnvironmentVars, Wire::Obj{archive});
}

}  // namespace Orbel::Data::ZoneEditor
