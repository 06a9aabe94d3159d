#pragma once

#include <span>

#include "platform/engine/assets/Material.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/view/IPainter.h"

namespace Varnis::Engine3D::Impl {

// How and where single shapes are drawn. They are drawn at once, over what is there.
struct Brush {
    const Engine::Material& Material;
    // Maps the places of the vertices to x and y from -1 to 1.
    Engine::Matrix View = Engine::Matrix::Identity;
    Engine::Texture* Target = nullptr;  // null is the screen

    // Does nothing when the application has no painter.
    void Draw(Engine::Strokes strokes, std::span<const Engine::Vertex> vertices) const;
};

}  // namespace Varnis::Engine3D::Impl
