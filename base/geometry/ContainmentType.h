#pragma once

#include <cstdint>

namespace Varnis::Geometry {

// How one volume lies to another: apart, wholly inside it, or partly.
enum class ContainmentType : std::int32_t { Disjoint, Contains, Intersects };

}  // namespace Varnis::Geometry
