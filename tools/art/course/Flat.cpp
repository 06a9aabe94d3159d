/*
 * Collects flat shapes as bands and turns them into one coloured mesh. In sets the colour and
 * height that the following shapes copy, so it has to be called before the first shape and again
 * for paint that shall lie on top. Discs, rings and bars are all bands, which lets MakeMesh treat
 * them alike.
 */
#include "tools/art/course/Flat.h"

#include <cmath>
#include <numbers>

namespace Art {

using Engine::Vector2;

Flat& Flat::In(Engine::Colour colour) {
    colour_ = colour;
    height_ += 0.003f;  // less would flicker in the distance
    return *this;
}

Flat& Flat::Ring(float x, float z, float radius, float width) {
    Band& band = bands_.emplace_back(Band{colour_, height_, {}, {}});
    // A radius of exactly 1 still gets 24 corners.
    const int corners = radius > 1 ? 64 : 24;
    for (int i = 0; i < corners; ++i) {
        // The angle runs backwards to go clockwise: with 64 corners, number 16 is at -90 degrees,
        // below the middle.
        const float angle =
            -2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(corners);
        const Vector2 way(std::cos(angle), std::sin(angle));
        band.Outside.push_back(Vector2(x, z) + way * radius);
        // When width equals radius, all inner points fall on the middle, which makes a disc.
        band.Inside.push_back(Vector2(x, z) + way * (radius - width));
    }
    return *this;
}

Flat& Flat::Bar(float x, float z, float halfWidth, float halfLength, float degrees) {
    Band& band = bands_.emplace_back(Band{colour_, height_, {}, {}});
    const float angle = degrees * std::numbers::pi_v<float> / 180, sine = std::sin(angle),
                cosine = std::cos(angle);
    for (const Vector2& corner : {Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1), Vector2(-1, -1)}) {
        const Vector2 way = corner * Vector2(halfWidth, halfLength);
        // At 90 degrees, the corner direction (0, 1) becomes (1, 0), so up turns to the right.
        band.Outside.emplace_back(x + way.X * cosine + way.Y * sine, z + way.Y * cosine - way.X * sine);
        band.Inside.emplace_back(x, z);
    }
    return *this;
}

std::shared_ptr<Engine::Mesh> Flat::MakeMesh() const {
    const auto mesh = std::make_shared<Engine::Mesh>();
    for (const Band& band : bands_) {
        const auto first = static_cast<std::uint32_t>(mesh->Vertices.size());
        const auto corners = static_cast<std::uint32_t>(band.Outside.size());
        for (std::uint32_t i = 0; i < corners; ++i)
            for (const Vector2& place : {band.Outside[i], band.Inside[i]}) {
                Engine::Vertex& vertex = mesh->Vertices.emplace_back();
                vertex.Place = {place.X, band.Height, place.Y};
                vertex.Normal = Engine::Space::Up;
                vertex.Colour = band.Colour;
            }
        for (std::uint32_t i = 0; i < corners; ++i) {
            // Outer and inner points alternate, two for each corner. The remainder leads the last
            // corner back to the first: with 24 corners, number 23 joins number 0.
            const std::uint32_t here = first + 2 * i, next = first + 2 * ((i + 1) % corners);
            mesh->Triangles.insert(mesh->Triangles.end(), {here, next, here + 1, next, next + 1, here + 1});
        }
    }
    mesh->Parts = {{0, static_cast<std::uint32_t>(mesh->Triangles.size())}};
    mesh->CalculateBounds();
    return mesh;
}

}  // namespace Art
