#pragma once

#include <variant>

#include "platform/engine/assets/Mesh.h"

namespace Art {

using Engine::BoundingBox;
using Engine::Matrix;
using Engine::Vector3;

// The forms of round solids, each in axes of its own and around 0. Lengths are in metres.
struct Ball {
    Vector3 Radii;
    friend bool operator==(const Ball&, const Ball&) = default;
};
// A rod with round ends. The first one is at 0.
struct Limb {
    float Radius;
    Vector3 End;
    float EndRadius;
    friend bool operator==(const Limb&, const Limb&) = default;
};
// A rod that was bent around the second axis.
struct Ring {
    float Radius;
    float RodRadius;
    friend bool operator==(const Ring&, const Ring&) = default;
};
// Lies across the second axis.
struct Disc {
    float Radius;
    float HalfHeight;
    float Edge;  // how round it is
    friend bool operator==(const Disc&, const Disc&) = default;
};
struct Box {
    Vector3 Half;
    float Edge;
    friend bool operator==(const Box&, const Box&) = default;
};

// Three directions at right angles, each of length 1.
struct Axes {
    Vector3 X = Engine::Space::Right;
    Vector3 Y = Engine::Space::Up;
    Vector3 Z = Engine::Space::Forward;

    static Axes Turned(const Vector3& degrees);
    // The Y axis leads along `axis`.
    static Axes Along(const Vector3& axis);
    friend bool operator==(const Axes&, const Axes&) = default;
};

struct Solid {
    std::variant<Ball, Limb, Ring, Disc, Box> Form;
    Vector3 Centre;
    Art::Axes Axes;
    bool IsCut = false;  // it takes away from what was welded before it
    std::uint8_t Bone = 0;

    // The distance from a point to the surface, less than 0 inside. Exact near the surface.
    float Distance(const Vector3& point) const;
    BoundingBox Around() const;
    float Thickness() const;
    // The same solid at the other side of the plane between left and right.
    Solid Mirrored() const;
    friend bool operator==(const Solid&, const Solid&) = default;
};

}  // namespace Art
