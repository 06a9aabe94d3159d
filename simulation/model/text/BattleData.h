#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/lockstep/assets/AssetDatabase.h"

// Maps, prototypes of entities and assets as people read and write them: names and values as in TextNode.h, a
// field a line, in the order of the schemas. Fields with their default value are left out.
//
//     Map/Meadow/Meadow.map             the entities by their names, in the order in which they are created.
//                                       Below "StaticColliders", before them, stands what is no entity
//     Map/WindmillLane/*.course         a map and its settings, put together from pieces
//     Piece/Sails.piece                 such a piece; data/battle/README.md tells how
//     Character/PlayerCharacter.entity  the components of one entity, which calls itself "self"
//     Character/Runner.asset            the fields of an asset, below the name of its kind
//
// Assets name each other by the path of their file without its ending; that of an entity ends in
// "|EntityPrototype". Default/KIND.asset is the asset that counts where nothing names another one of that
// kind. Layers have the names that Default/SimulationConfig gives them.
namespace Simulation {

struct BattleFile {
    std::string Path;  // below the folder
    std::string Text;
};

// Loads all files below a folder, which is a path of IO::Resource. Raises IOException when there is no such
// folder.
std::vector<BattleFile> LoadBattleFiles(const std::string& folder);

// In the database, all paths begin with the name of the folder. Both functions raise FormatException for the
// first mistake, with file, line, entity, component and field.
Lockstep::AssetDatabase LoadBattleData(const std::string& folder);
Lockstep::AssetDatabase ReadBattleData(const std::string& folder, const std::vector<BattleFile>& files);

// Tells which data a machine has. It is the same for any order of the files, and wherever their folder lies.
// A database has the digest of the files that it was read from. Code that leaves some of them out has to give
// it the digest of all.
std::uint64_t DigestOf(const std::vector<BattleFile>& files);

// Finds an asset by the name that it has in texts, as "Map/Meadow/Meadow". Null for an unknown one.
const Lockstep::AssetBase* FindBattleAsset(const Lockstep::AssetDatabase& assets, std::string_view name);

// The file that holds an asset of such a database. Raises ArgumentException for an asset that no file can
// describe.
BattleFile WriteBattleFile(const Lockstep::AssetBase& asset, const Lockstep::AssetDatabase& assets);

}  // namespace Simulation
