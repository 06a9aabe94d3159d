#pragma once

#include <cstdint>

#include "base/geometry/BoundingBox.h"
#include "framework/core/base/Ref.h"
#include "framework/core/collections/ArrayList.h"

namespace Gate::Data {

// A part of a map that one area of a zone looks after.
class MapChunk : public Varnis::Object {
public:
    MapChunk(std::int32_t id, const Varnis::Geometry::Location3D& location,
             const Varnis::Geometry::Size3D& size)
        : ChunkID(id), ChunkLocation(location), ChunkSize(size), AABB(location, size) {}

    const std::int32_t ChunkID;
    const Varnis::Geometry::Location3D ChunkLocation;
    const Varnis::Geometry::Size3D ChunkSize;
    const Varnis::Geometry::BoundingBox AABB;
    // The chunks beside this one. Neighbours in each other's lists keep each other alive: to free them, empty
    // one of the lists.
    Varnis::ArrayList<Varnis::Ref<MapChunk>> Nexts;
};

}  // namespace Gate::Data
