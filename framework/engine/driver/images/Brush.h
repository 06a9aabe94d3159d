#pragma once

#include <span>

#include "platform/engine/assets/Material.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/view/IPainter.h"

namespace Varnis::Engine3D::Impl {

// With what single shapes are drawn, and where: at once, over what is there.
struct Brush {
    const Engine::Material& Material;
    // From the places of the vertices to x and y from -1 to 1.
    Engine::Matrix View = Engine::Matrix::Identity;
    Engine::Texture* Target = nullptr;  // null is the screen

    // Nothing without somebody who draws.
    void Draw(Engine::Strokes strokes, std::span<const Engine::Vertex> vertices) const;
};

}  // namespace Varnis::Engine3D::Impl
