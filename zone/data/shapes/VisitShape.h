#pragma once

#include "zone/data/ZoneShapes.schema.h"

namespace Orbel::Data::Misc {

// Calls visit(shape) with the shape as an object of its own class, and returns its result. False for an
// unknown class.
template <class Visit>
bool VisitShape(const IZoneShape& shape, Visit&& visit) {
    const auto visitAs = [&]<class T>() {
        const auto* const one = dynamic_cast<const T*>(&shape);
        return one != nullptr && visit(*one);
    };
    return visitAs.template operator()<ShapePoint>() || visitAs.template operator()<ShapeLine>() ||
           visitAs.template operator()<ShapeEllipse>() || visitAs.template operator()<ShapeRect>() ||
           visitAs.template operator()<ShapeRound>() || visitAs.template operator()<ShapeStripWidth>();
}

}  // namespace Orbel::Data::Misc
