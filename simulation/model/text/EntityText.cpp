/*
 * Turns text nodes into the component lists of a FlatEntityPrototypeContainer and back, leaving
 * the fields of each component to FieldReader and FieldWriter.
 */
#include "simulation/model/text/EntityText.h"

#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"

namespace Simulation {

std::unique_ptr<Lockstep::EntityPrototypeContainer> ReadEntity(FieldReader& reader,
                                                               const std::vector<TextNode>& components) {
    auto entity = std::make_unique<FlatEntityPrototypeContainer>();
    for (const TextNode& node : components)
        reader.Within(node, node.Name, [&] {
            FieldReader::CheckName(components, node);
            FieldReader::CheckParts(node);
            // The name of the node selects the list, and the component is added to it before its
            // fields are read, so fields that the text leaves out keep their defaults.
            if (!ReadFieldOf(*entity, node.Name,
                             [&](auto& list) { reader.ReadFields(node.Parts, list.emplace_back()); }))
                throw Varnis::FormatException("there is no such component");
        });
    return entity;
}

std::vector<TextNode> WriteEntity(const FieldWriter& writer,
                                  const Lockstep::EntityPrototypeContainer& entity) {
    std::vector<TextNode> components;
    VisitFields(dynamic_cast<const FlatEntityPrototypeContainer&>(entity),
                [&](std::string_view name, const auto& prototypes) {
                    for (const auto& prototype : prototypes)
                        components.push_back({std::string(name), {}, 0, writer.Write(prototype)});
                });
    return components;
}

}  // namespace Simulation
