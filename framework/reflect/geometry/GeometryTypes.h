/*
 * Makes the geometry structs known to the type system, so that values of them can be described at
 * run time. The functions behind these entries are defined in GeometryTypes.cpp, and
 * GeometryStructs returns the whole set.
 */
#pragma once

#include "base/geometry/BoundingBox.h"
#include "base/geometry/BoundingBox2D.h"
#include "base/geometry/BoundingSphere.h"
#include "base/geometry/Location2D.h"
#include "base/geometry/Location3D.h"
#include "base/geometry/Matrix.h"
#include "base/geometry/Plane.h"
#include "base/geometry/Point.h"
#include "base/geometry/Quaternion.h"
#include "base/geometry/Ray.h"
#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"
#include "base/geometry/Size3D.h"
#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "base/geometry/Vector4.h"
#include "base/geometry/shapes/Line2.h"
#include "base/geometry/shapes/Triangles.h"
#include "base/geometry/shapes/VoxelShapes.h"
#include "framework/core/types/Value.h"

// The values of base/geometry as types that are known by name, with their fields.
DESCRIBE_TYPE(Varnis::Geometry::Vector2);
// These lines stand outside the namespace, so each type is written with its full name. Each one
// needs a matching DESCRIBE_STRUCT in GeometryTypes.cpp that defines its TypeEntry.
DESCRIBE_TYPE(Varnis::Geometry::Vector3);
DESCRIBE_TYPE(Varnis::Geometry::Vector4);
DESCRIBE_TYPE(Varnis::Geometry::Quaternion);
DESCRIBE_TYPE(Varnis::Geometry::Matrix);
DESCRIBE_TYPE(Varnis::Geometry::BoundingBox);
DESCRIBE_TYPE(Varnis::Geometry::BoundingBox2D);
DESCRIBE_TYPE(Varnis::Geometry::BoundingSphere);
DESCRIBE_TYPE(Varnis::Geometry::Plane);
DESCRIBE_TYPE(Varnis::Geometry::Ray);
DESCRIBE_TYPE(Varnis::Geometry::Point);
DESCRIBE_TYPE(Varnis::Geometry::Rectangle);
DESCRIBE_TYPE(Varnis::Geometry::RectangleF);
DESCRIBE_TYPE(Varnis::Geometry::Size2D);
DESCRIBE_TYPE(Varnis::Geometry::Size3D);
DESCRIBE_TYPE(Varnis::Geometry::Location2D);
DESCRIBE_TYPE(Varnis::Geometry::Location3D);
DESCRIBE_TYPE(Varnis::Geometry::Line2);
DESCRIBE_TYPE(Varnis::Geometry::Triangle);
DESCRIBE_TYPE(Varnis::Geometry::VoxelCylinder);
DESCRIBE_TYPE(Varnis::Geometry::VoxelFan);
DESCRIBE_TYPE(Varnis::Geometry::VoxelStripe);
DESCRIBE_TYPE(Varnis::Geometry::VoxelRectStripe);

namespace Varnis {

// The structs described above, in the same order. The list is written out by hand in
// GeometryTypes.cpp, so a new DESCRIBE_TYPE line does not extend it.
std::span<const TypeFunction> GeometryStructs();

}  // namespace Varnis
