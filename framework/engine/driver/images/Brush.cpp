/*
 * Passes vertices to the application's current painter with the brush's material, view and target,
 * and skips the call for an empty span.
 */
#include "framework/engine/driver/images/Brush.h"

#include "platform/engine/Application.h"

namespace Varnis::Engine3D::Impl {

void Brush::Draw(Engine::Strokes strokes, std::span<const Engine::Vertex> vertices) const {
    Engine::IPainter* const painter = Engine::Application::Current().Painter();
    if (painter && !vertices.empty()) painter->Draw(strokes, vertices, Material, View, Target);
}

}  // namespace Varnis::Engine3D::Impl
