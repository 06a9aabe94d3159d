/*
 * Describes a link by its names and target id, without positions, as the error log for links needs
 * it.
 */
#include "framework/core/util/Format.h"
#include "zone/data/SceneGraph.schema.h"

namespace Orbel::Data::SceneGraph {

std::string SceneNextLink::ToString() const {
    return Varnis::Format("from_flag_name={0} to_map_id={1} to_flag_name={2}", from_flag_name, to_map_id,
                          to_flag_name);
}

}  // namespace Orbel::Data::SceneGraph
