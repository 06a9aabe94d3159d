#pragma once

#include <limits>

#include "base/geometry/Vector3.h"

namespace Varnis::Game3D::Slave::Helper {

// Finds the object that is nearest to a place, and the first of several that are equally far.
//
//     Nearest<LayerUnit> nearest(pos, range);
//     zone.ForEachNearObjects<LayerUnit>(pos.X, pos.Y, range, std::ref(nearest));
//     LayerUnit* const unit = nearest.Get();
template <class T>
class Nearest {
public:
    explicit Nearest(const Geometry::Vector3& pos, float range = std::numeric_limits<float>::infinity())
        : pos_(pos), bound_(range * range) {}

    void operator()(T& object) {
        const float distance = Geometry::Vector3::DistanceSquared(pos_, object.Position());
        if (!(found_ == nullptr ? distance <= bound_ : distance < bound_)) return;
        found_ = &object;
        bound_ = distance;
    }
    // Null if there was no object within the range.
    T* Get() const { return found_; }

private:
    Geometry::Vector3 pos_;
    // The square of the largest distance that the next object may have.
    float bound_;
    T* found_ = nullptr;
};

}  // namespace Varnis::Game3D::Slave::Helper
