#pragma once

#include <memory>
#include <vector>

#include "platform/engine/assets/Mesh.h"

namespace Art {

// Paint on the ground, seen from above: X to the right, Z up, in metres. Later paint covers earlier paint.
//
//     Flat eye;
//     eye.In(white).Disc(0, 0, 1);
//     eye.In(ink).Disc(0.2f, 0, 0.4f);
class Flat {
public:
    Flat& In(Engine::Colour colour);
    Flat& Disc(float x, float z, float radius) { return Ring(x, z, radius, radius); }
    // `radius` is that of the outer edge, and `width` leads inwards from there.
    Flat& Ring(float x, float z, float radius, float width);
    // Turned clockwise around its middle.
    Flat& Bar(float x, float z, float halfWidth, float halfLength, float degrees = 0);

    // The first colour lies 4 mm above 0, and each call of In lifts the paint by 3 mm.
    std::shared_ptr<Engine::Mesh> MakeMesh() const;
    friend bool operator==(const Flat&, const Flat&) = default;

private:
    // A band between two lines of points, which go round clockwise.
    struct Band {
        Engine::Colour Colour;
        float Height;
        std::vector<Engine::Vector2> Outside;
        std::vector<Engine::Vector2> Inside;
        friend bool operator==(const Band&, const Band&) = default;
    };

    Engine::Colour colour_;
    float height_ = 0.001f;
    std::vector<Band> bands_;
};

}  // namespace Art
