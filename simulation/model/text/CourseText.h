#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/core/util/TextNode.h"
#include "simulation/model/BattleAssets.schema.h"
#include "simulation/model/assets/Map.h"
#include "simulation/model/text/TextNames.h"

// Courses that are put together from pieces. data/battle/README.md tells how both are written.
namespace Simulation {

// A stretch of way, written once: Piece/Windmill.piece.
struct Piece {
    std::string File;
    std::vector<Varnis::TextNode> Nodes;
};
using Pieces = std::map<std::string, Piece, std::less<>>;

// Adds what the lines of a course describe to an empty map and its settings. `names` gets the map's entities,
// which are called after their line: "Mill.Sails". Raises FormatException, with the file of the course or the
// piece.
void ReadCourse(const std::string& file, const std::vector<Varnis::TextNode>& nodes, const Pieces& pieces,
                TextNames& names, Map& map, MapSetting& setting);

}  // namespace Simulation
