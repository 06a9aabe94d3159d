#pragma once

#include "framework/core/types/Value.h"
#include "framework/geometry/BoundingBox.h"
#include "framework/geometry/BoundingBox2D.h"
#include "framework/geometry/BoundingSphere.h"
#include "framework/geometry/Location2D.h"
#include "framework/geometry/Location3D.h"
#include "framework/geometry/Matrix.h"
#include "framework/geometry/Plane.h"
#include "framework/geometry/Point.h"
#include "framework/geometry/Quaternion.h"
#include "framework/geometry/Ray.h"
#include "framework/geometry/Rectangle.h"
#include "framework/geometry/Size2D.h"
#include "framework/geometry/Size3D.h"
#include "framework/geometry/Vector2.h"
#include "framework/geometry/Vector3.h"
#include "framework/geometry/Vector4.h"
#include "framework/geometry/shapes/Line2.h"
#include "framework/geometry/shapes/Triangles.h"
#include "framework/geometry/shapes/VoxelShapes.h"

// The values of framework/geometry as types that are known by name, with their fields.
DESCRIBE_TYPE(Varnis::Geometry::Vector2);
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

std::span<const TypeFunction> GeometryStructs();

}  // namespace Varnis
