#pragma once

#include "framework/core/types/TypeInfo.h"
#include "platform/lockstep/assets/AssetBase.h"
#include "platform/lockstep/numbers/FixedCurve.h"
#include "platform/lockstep/physics/Contacts3D.h"
#include "simulation/model/records/Fields.h"

// Descriptions of types of the layer below, which no schema describes. Code that reads, writes or prints such
// a type has to include this, so that its names are the same in files and dumps.
DESCRIBE_TYPE(Lockstep::ShapeKind3D);

namespace Simulation {

template <>
struct FieldsOf<Lockstep::FixedCurve::Key> {
    template <class TSelf, class TVisitor>
    static void Visit(TSelf& self, TVisitor&& visit) {
        visit("Time", self.Time);
        visit("Value", self.Value);
        visit("InTangent", self.InTangent);
        visit("OutTangent", self.OutTangent);
    }
};

template <>
struct FieldsOf<Lockstep::EntityView> {
    template <class TSelf, class TVisitor>
    static void Visit(TSelf&, TVisitor&&) {}
};

}  // namespace Simulation
