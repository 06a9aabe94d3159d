#pragma once

#include <cstdint>

namespace Varnis::Geometry {

// How a volume lies to a plane.
enum class PlaneIntersectionType : std::int32_t { Front, Back, Intersecting };

}  // namespace Varnis::Geometry
