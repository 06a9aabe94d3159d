#pragma once

#include <memory>

#include "platform/engine/assets/Mesh.h"
#include "platform/engine/view/Looks.h"

namespace Render {

// A box of one colour around its origin.
inline std::shared_ptr<Engine::Mesh> MakeBox(const Engine::Vector3& half, const Engine::Colour& colour,
                                             Engine::Look look = Engine::Look::Plain) {
    using Engine::Vector3;
    const auto mesh = std::make_shared<Engine::Mesh>();
    for (const Vector3& normal : {Vector3(1, 0, 0), Vector3(-1, 0, 0), Vector3(0, 1, 0), Vector3(0, -1, 0),
                                  Vector3(0, 0, 1), Vector3(0, 0, -1)}) {
        const Vector3 side(normal.Y, normal.Z, normal.X), up = Vector3::Cross(normal, side);
        const auto first = static_cast<std::uint32_t>(mesh->Vertices.size());
        for (const auto& [x, y] : {std::pair(-1, -1), {-1, 1}, {1, 1}, {1, -1}})
            mesh->Vertices.push_back(
                {.Place = (normal + side * static_cast<float>(x) + up * static_cast<float>(y)) * half,
                 .Normal = normal,
                 .Texture = {static_cast<float>(x + 1) / 2, static_cast<float>(y + 1) / 2},
                 .Colour = colour,
                 .Accent = {255, 255, 255, static_cast<std::uint8_t>(look)}});
        for (const std::uint32_t corner : {0u, 2u, 1u, 0u, 3u, 2u}) mesh->Triangles.push_back(first + corner);
    }
    mesh->Parts = {{0, static_cast<std::uint32_t>(mesh->Triangles.size())}};
    mesh->CalculateBounds();
    return mesh;
}

}  // namespace Render
