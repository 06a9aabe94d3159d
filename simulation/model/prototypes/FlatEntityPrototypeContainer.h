#pragma once

#include <vector>

#include "platform/lockstep/prototypes/BuiltInPrototypes.h"
#include "simulation/model/FrameTables.schema.io.h"

namespace Simulation {

// The prototypes of one entity, in a list for each component: those of the layer below come first.
class FlatEntityPrototypeContainer : public Lockstep::EntityPrototypeContainer, public ComponentPrototypes {
public:
    std::vector<Lockstep::Transform3D_Prototype> Transform3D;
    std::vector<Lockstep::Collider3D_Prototype> Collider3D;
    std::vector<Lockstep::Body3D_Prototype> Body3D;
    std::vector<Lockstep::ViewLink_Prototype> ViewLink;

    // Appends a copy of each to the list of its component.
    void Store(const std::vector<const Lockstep::ComponentPrototype*>& prototypes);
    void Collect(std::vector<const Lockstep::ComponentPrototype*>& result) const override;
};

template <>
struct FieldsOf<FlatEntityPrototypeContainer> {
    template <class TSelf, class TVisitor>
    static void Visit(TSelf& self, TVisitor&& visit) {
        visit("Transform3D", self.Transform3D);
        visit("Collider3D", self.Collider3D);
        visit("Body3D", self.Body3D);
        visit("ViewLink", self.ViewLink);
        FieldsOf<ComponentPrototypes>::Visit(self, visit);
    }
};

}  // namespace Simulation
