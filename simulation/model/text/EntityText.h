/*
 * Declares the step between a whole entity and its text nodes: reading hands a new container to
 * the caller, and writing gives one node for each component, without touching the entity.
 */
#pragma once

#include <memory>
#include <vector>

#include "platform/lockstep/prototypes/Prototype.h"
#include "simulation/model/text/FieldReader.h"
#include "simulation/model/text/FieldWriter.h"

namespace Simulation {

// The components of an entity, by their names.
std::unique_ptr<Lockstep::EntityPrototypeContainer> ReadEntity(FieldReader& reader,
                                                               const std::vector<TextNode>& components);
std::vector<TextNode> WriteEntity(const FieldWriter& writer,
                                  const Lockstep::EntityPrototypeContainer& entity);

}  // namespace Simulation
