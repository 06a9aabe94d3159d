#pragma once

#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/Visitors.h"
#include "framework/core/stream/TextReader.h"
#include "framework/core/stream/TextWriter.h"
#include "framework/reflect/xml/XmlDocument.h"
#include "framework/voxel/Terrain.schema.h"

// Source grids as text. A broken one raises an Exception.
//
//     GridSize=1
//     XLength=2
//     …                                      YLength, MinX, MinY, MaxX, MaxY, MinHeight
//     Grids[0,0]=1                           how many layers a column has
//     Grids[0,0][0]=0xFF00FF00,2.5,0,False   colour, surface, underside and BaseLine of each
//     Grids[0,1]=0
//     …
namespace Varnis::Voxel::Data::VoxelTerrainText {

Ref<VoxelTerrainData> LoadFromText(IO::TextReader& reader);

// `progress` gets "[x,y]" and the share that is done, after each column. It ends the work by returning true;
// SaveToText then returns true as well.
bool SaveToText(const VoxelTerrainData& data, IO::TextWriter& output,
                const BreakPredicate<std::string_view, float>& progress = nullptr);

// Reads what XmlSerializer has written. Also knows the names of other programs: size and voxels; color,
// upward, downward and baseline.
Ref<VoxelTerrainData> LoadFromXML(const XmlDocument& doc);

}  // namespace Varnis::Voxel::Data::VoxelTerrainText
