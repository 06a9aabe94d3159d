#pragma once

#include <cmath>
#include <limits>

#include "base/geometry/Vector3.h"

// Orders for lists of objects, by how far they are from a place:
//
//     std::ranges::sort(targets, ObjectSorterNearest(pos));
//
// Objects without a valid place are last in a nearest-first order, and first in a farthest-first order.
namespace Varnis::Game3D::Slave::Helper {

class ObjectSorterNearest {
public:
    explicit ObjectSorterNearest(const Geometry::Vector3& pos) : pos_(pos) {}

    // The elements of the list are pointers or references.
    template <class T>
    bool operator()(const T& a, const T& b) const {
        return Key(*a) < Key(*b);
    }

private:
    template <class T>
    float Key(const T& object) const {
        const float key = Geometry::Vector3::DistanceSquared(pos_, object.Position());
        return std::isnan(key) ? std::numeric_limits<float>::infinity() : key;
    }

    Geometry::Vector3 pos_;
};

// Orders by how far two bodies are from just touching: an object, and a body of this radius at the place.
class ObjectBodySorterNearest {
public:
    ObjectBodySorterNearest(const Geometry::Vector3& pos, float radius) : pos_(pos), radius_(radius) {}

    template <class T>
    bool operator()(const T& a, const T& b) const {
        return Key(*a) < Key(*b);
    }

private:
    template <class T>
    float Key(const T& object) const {
        const float touching = radius_ * radius_ + object.RadiusSize() * object.RadiusSize();
        const float key = std::abs(Geometry::Vector3::DistanceSquared(pos_, object.Position()) - touching);
        return std::isnan(key) ? std::numeric_limits<float>::infinity() : key;
    }

    Geometry::Vector3 pos_;
    float radius_;
};

// Reverses the order.
template <class Nearest>
class Farthest : Nearest {
public:
    using Nearest::Nearest;

    template <class T>
    bool operator()(const T& a, const T& b) const {
        return Nearest::operator()(b, a);
    }
};
using ObjectSorterFarthest = Farthest<ObjectSorterNearest>;
using ObjectBodySorterFarthest = Farthest<ObjectBodySorterNearest>;

}  // namespace Varnis::Game3D::Slave::Helper
