#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/lockstep/assets/AssetDatabase.h"

// Maps, prototypes of entities and assets as people read and write them: names and values as in TextNode.h, a
// field a line, in the order of the schemas. What a new object has as well is left out.
//
//     Map/Meadow.map          the entities by their names, in the order in which they are created; below
//                             "StaticColliders", before them, the parts of the course that are no entities
//     Map/WindmillLane.course a map and its settings, put together from pieces; README.md there tells how
//     Piece/Windmill.piece    such a piece
//     Character/Runner.entity the components of one entity, which calls itself "self"
//     Character/Runner.asset  the fields of an asset, below the name of its kind
//
// Assets name each other by the path of their file without its ending; that of an entity ends in
// "|EntityPrototype". Default/KIND.asset holds what counts where nobody names an asset of that kind;
// layers have the names that Default/SimulationConfig gives them.
namespace Simulation {

struct BattleFile {
    std::string Path;  // from the folder on
    std::string Text;
};

// Whatever lies below a folder, by its path in Resource. Raises IOException when there is no such folder.
std::vector<BattleFile> LoadBattleFiles(const std::string& folder);

// In the database the name of the folder comes first in all paths. Both raise FormatException for the first
// mistake, with file, line, entity, component and field.
Lockstep::AssetDatabase LoadBattleData(const std::string& folder);
Lockstep::AssetDatabase ReadBattleData(const std::string& folder, const std::vector<BattleFile>& files);

// Which data a machine has: the same for any order of files, and wherever their folder lies. The database has
// that of the files that it was read from; whoever leaves some of them out gives it the one of all.
std::uint64_t DigestOf(const std::vector<BattleFile>& files);

// By the name that it has in texts, "Map/Meadow/Meadow". Null when there is none.
const Lockstep::AssetBase* FindBattleAsset(const Lockstep::AssetDatabase& assets, std::string_view name);

// The file that holds an asset of such a database. Raises ArgumentException for what no file can say.
BattleFile WriteBattleFile(const Lockstep::AssetBase& asset, const Lockstep::AssetDatabase& assets);

}  // namespace Simulation
