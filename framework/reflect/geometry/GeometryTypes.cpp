/*
 * Builds the run-time descriptions of the geometry structs, so that their values can be created
 * and their fields reached without naming the C++ type. DESCRIBE_STRUCT defines the function that
 * returns the TypeInfo of one struct, made on the first call from a constant table of FIELD
 * entries. GeometryStructs lists the same structs as one set. A new struct needs a DESCRIBE_TYPE
 * line in the header, a DESCRIBE_STRUCT line here and a place in that list.
 */
#include "framework/reflect/geometry/GeometryTypes.h"

#include <cstddef>

// Vectors share functions through an empty base class. It moves no field, so offsetof is right here.
#pragma clang diagnostic ignored "-Winvalid-offsetof"

namespace Varnis {

using namespace Geometry;

namespace {

// The TypeInfo is never deleted, because plain references to it are handed out. `fields` is only a
// view, so the array behind it must live as long; the macro below makes it static for that reason.
const TypeInfo& Described(std::string_view fullName, std::span<const FieldInfo> fields, Value (*create)()) {
    return *new TypeInfo(
        {.Kind = TypeKind::Struct, .FullName = fullName, .Fields = fields, .Create = create});
}

}  // namespace

// One name gives the text, the type and the offset, so the three cannot drift apart. A name that
// the struct lacks does not compile.
#define FIELD(TYPE, NAME) \
    { #NAME, &AccessTo < decltype(TYPE::NAME)>, offsetof(TYPE, NAME) }
// Pass TYPE without its namespace, because its spelling becomes part of the full name. The local
// static is built once even if several threads make the first call together. The static_assert at
// the end takes the semicolon that follows each use.
#define DESCRIBE_STRUCT(TYPE, ...)                                                                           \
    const TypeInfo& TypeEntry<TYPE>::Get() {                                                                 \
        static constexpr FieldInfo fields[] = {__VA_ARGS__};                                                 \
        static const auto& type = Described("Varnis.Geometry." #TYPE, fields, [] { return Value(TYPE()); }); \
        return type;                                                                                         \
    }                                                                                                        \
    static_assert(true)

// Gives the type "Varnis.Geometry.Vector2" with the fields "X" and "Y".
DESCRIBE_STRUCT(Vector2, FIELD(Vector2, X), FIELD(Vector2, Y));
DESCRIBE_STRUCT(Vector3, FIELD(Vector3, X), FIELD(Vector3, Y), FIELD(Vector3, Z));
DESCRIBE_STRUCT(Vector4, FIELD(Vector4, X), FIELD(Vector4, Y), FIELD(Vector4, Z), FIELD(Vector4, W));
DESCRIBE_STRUCT(Quaternion, FIELD(Quaternion, X), FIELD(Quaternion, Y), FIELD(Quaternion, Z),
                FIELD(Quaternion, W));
DESCRIBE_STRUCT(Matrix, FIELD(Matrix, M11), FIELD(Matrix, M12), FIELD(Matrix, M13), FIELD(Matrix, M14),
                FIELD(Matrix, M21), FIELD(Matrix, M22), FIELD(Matrix, M23), FIELD(Matrix, M24),
                FIELD(Matrix, M31), FIELD(Matrix, M32), FIELD(Matrix, M33), FIELD(Matrix, M34),
                FIELD(Matrix, M41), FIELD(Matrix, M42), FIELD(Matrix, M43), FIELD(Matrix, M44));
DESCRIBE_STRUCT(BoundingBox, FIELD(BoundingBox, Min), FIELD(BoundingBox, Max));
DESCRIBE_STRUCT(BoundingBox2D, FIELD(BoundingBox2D, Min), FIELD(BoundingBox2D, Max));
DESCRIBE_STRUCT(BoundingSphere, FIELD(BoundingSphere, Center), FIELD(BoundingSphere, Radius));
DESCRIBE_STRUCT(Plane, FIELD(Plane, Normal), FIELD(Plane, D));
// Fields are listed in the order written here. Their offsets come from offsetof, so that order
// need not match the layout in memory.
DESCRIBE_STRUCT(Ray, FIELD(Ray, Direction), FIELD(Ray, Position));
DESCRIBE_STRUCT(Point, FIELD(Point, X), FIELD(Point, Y));
DESCRIBE_STRUCT(Rectangle, FIELD(Rectangle, X), FIELD(Rectangle, Y), FIELD(Rectangle, Width),
                FIELD(Rectangle, Height));
DESCRIBE_STRUCT(RectangleF, FIELD(RectangleF, X), FIELD(RectangleF, Y), FIELD(RectangleF, Width),
                FIELD(RectangleF, Height));
DESCRIBE_STRUCT(Size2D, FIELD(Size2D, X), FIELD(Size2D, Y));
DESCRIBE_STRUCT(Size3D, FIELD(Size3D, X), FIELD(Size3D, Y), FIELD(Size3D, Z));
DESCRIBE_STRUCT(Location2D, FIELD(Location2D, X), FIELD(Location2D, Y));
DESCRIBE_STRUCT(Location3D, FIELD(Location3D, X), FIELD(Location3D, Y), FIELD(Location3D, Z));
DESCRIBE_STRUCT(Line2, FIELD(Line2, P), FIELD(Line2, Q));
DESCRIBE_STRUCT(Triangle, FIELD(Triangle, A), FIELD(Triangle, B), FIELD(Triangle, C));
DESCRIBE_STRUCT(VoxelCylinder, FIELD(VoxelCylinder, Center), FIELD(VoxelCylinder, Radius),
                FIELD(VoxelCylinder, Height));
DESCRIBE_STRUCT(VoxelFan, FIELD(VoxelFan, Center), FIELD(VoxelFan, Radius), FIELD(VoxelFan, Height),
                FIELD(VoxelFan, StartAngle), FIELD(VoxelFan, EndAngle));
// LineRaidus must be spelled as in the struct, and the same text is the field's name at run time.
DESCRIBE_STRUCT(VoxelStripe, FIELD(VoxelStripe, LineP), FIELD(VoxelStripe, LineQ),
                FIELD(VoxelStripe, LineRaidus), FIELD(VoxelStripe, Z), FIELD(VoxelStripe, Height));
DESCRIBE_STRUCT(VoxelRectStripe, FIELD(VoxelRectStripe, LineP), FIELD(VoxelRectStripe, LineQ),
                FIELD(VoxelRectStripe, LineRaidus), FIELD(VoxelRectStripe, Z),
                FIELD(VoxelRectStripe, Height));

// A struct left out here keeps its TypeEntry but is absent from the set that callers receive.
std::span<const TypeFunction> GeometryStructs() {
    return Types<Vector2, Vector3, Vector4, Quaternion, Matrix, BoundingBox, BoundingBox2D, BoundingSphere,
                 Plane, Ray, Point, Rectangle, RectangleF, Size2D, Size3D, Location2D, Location3D, Line2,
                 Triangle, VoxelCylinder, VoxelFan, VoxelStripe, VoxelRectStripe>;
}

}  // namespace Varnis
