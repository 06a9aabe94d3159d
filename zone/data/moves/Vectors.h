#pragma once

#include <algorithm>
#include <string>
#include <utility>

#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "zone/data/Basics.h"

// Places that several objects share by reference, so that all of them see a change. Values that are not
// shared, and the fields of records, are vectors of base/geometry.
namespace Orbel::Data::Helper {

class IVector2 {
public:
    virtual ~IVector2() = default;

    virtual Geometry::Vector2 ToGeometry2() const = 0;
    virtual void FromGeometry2(const Geometry::Vector2& pos) = 0;

    float X() const { return ToGeometry2().X; }
    float Y() const { return ToGeometry2().Y; }
    void SetX(float x) { FromGeometry2({x, Y()}); }
    void SetY(float y) { FromGeometry2({X(), y}); }
};

class IVector3 : public virtual IVector2 {
public:
    virtual Geometry::Vector3 ToGeometry3() const = 0;
    virtual void FromGeometry3(const Geometry::Vector3& pos) = 0;

    float Z() const { return ToGeometry3().Z; }
    void SetZ(float z) { FromGeometry3({ToGeometry2(), z}); }

    Geometry::Vector2 ToGeometry2() const override { return ToGeometry3(); }
    // Keeps Z.
    void FromGeometry2(const Geometry::Vector2& pos) override { FromGeometry3({pos, Z()}); }
};

// An object that is a circle when seen from above.
class IRoundObject : public virtual IVector2 {
public:
    virtual float RadiusSize() const = 0;
};

// A copy is a place of its own, which moves independently.
class Vector2 : public IVector2 {
public:
    Geometry::Vector2 Value;

    Vector2() = default;
    Vector2(float x, float y) : Value(x, y) {}
    Vector2(const Geometry::Vector2& value) : Value(value) {}

    Geometry::Vector2 ToGeometry2() const override { return Value; }
    void FromGeometry2(const Geometry::Vector2& pos) override { Value = pos; }

    // "1,2.5"
    std::string ToString() const;
    // Two null references are equal.
    static bool Equals2D(const Ref<Vector2>& a, const Ref<Vector2>& b);
};

class Vector3 : public IVector3 {
public:
    Geometry::Vector3 Value;

    Vector3() = default;
    Vector3(float x, float y, float z) : Value(x, y, z) {}
    Vector3(const Geometry::Vector3& value) : Value(value) {}

    Geometry::Vector3 ToGeometry3() const override { return Value; }
    void FromGeometry3(const Geometry::Vector3& pos) override { Value = pos; }

    bool IsNaN() const { return Value.IsNaN(); }
    std::string ToString() const;
    static bool Equals3D(const Ref<Vector3>& a, const Ref<Vector3>& b);
};

// The way from one place to another: an angle in radians, the distance in the plane, and the difference in
// height.
struct Polar3 {
    float direction = 0;
    float distance = 0;
    float height = 0;

    friend bool operator==(const Polar3&, const Polar3&) = default;
};

// A line between two shared places. It changes when one of them moves.
class Line2 {
public:
    Ref<Vector2> p = MakeRef<Vector2>();
    Ref<Vector2> q = MakeRef<Vector2>();

    Line2() = default;
    Line2(float x0, float y0, float x1, float y1)
        : p(MakeRef<Vector2>(x0, y0)), q(MakeRef<Vector2>(x1, y1)) {}
    Line2(Ref<Vector2> p, Ref<Vector2> q) : p(std::move(p)), q(std::move(q)) {}

    float getMinX() const { return std::min(p->X(), q->X()); }
    float getMaxX() const { return std::max(p->X(), q->X()); }
    float getMinY() const { return std::min(p->Y(), q->Y()); }
    float getMaxY() const { return std::max(p->Y(), q->Y()); }

    // A line between copies of both places.
    Line2 Clone() const { return {MakeRef<Vector2>(*p), MakeRef<Vector2>(*q)}; }
};

}  // namespace Orbel::Data::Helper
