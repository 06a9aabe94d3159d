/*
 * Works out which part of a texture goes to which rectangle, and draws it as one quad. DrawImage
 * and DrawImageTrans fill in the picture's own size and pass the work on; DrawImageRegion starts
 * from the whole quad and then narrows its texture part.
 */
#include "framework/engine/driver/images/EngineQuards2D.h"

#include <array>

namespace Varnis::Engine3D::Impl {

using GUI::Display::Trans;

EngineQuards2D EngineQuards2D::DrawImage(const IEngineImageInterface& src, float x, float y) {
    return DrawImageZoom(src, x, y, static_cast<float>(src.Width()), static_cast<float>(src.Height()));
}

EngineQuards2D EngineQuards2D::DrawImageZoom(const IEngineImageInterface& src, float x, float y, float w,
                                             float h) {
    // Texture rows count from the bottom, so the picture's top is at v 1 and its lower edge at 1 -
    // MaxV. With a MaxV of 0.75, v runs from 1 down to 0.25.
    return {&src, 0, 1, src.MaxU(), 1 - src.MaxV(), x, y, x + w, y, x + w, y + h, x, y + h};
}

EngineQuards2D EngineQuards2D::DrawImageTrans(const IEngineImageInterface& src, float x, float y,
                                              Trans trans) {
    const auto width = static_cast<float>(src.Width()), height = static_cast<float>(src.Height());
    return DrawImageRegion(src, 0, 0, width, height, x, y, width, height, trans);
}

EngineQuards2D EngineQuards2D::DrawImageRegion(const IEngineImageInterface& src, float sx, float sy, float sw,
                                               float sh, float dx, float dy, float dw, float dh, Trans) {
    const float width = static_cast<float>(src.Width()), height = static_cast<float>(src.Height());
    EngineQuards2D quad = DrawImageZoom(src, dx, dy, dw, dh);
    // Pixels become shares of the texture. For a width of 100 and a MaxU of 0.5, sx 20 and sw 40
    // give u from 0.1 to 0.3.
    quad.u0 = sx * src.MaxU() / width;
    quad.v0 = 1 - sy * src.MaxV() / height;
    quad.u1 = (sx + sw) * src.MaxU() / width;
    quad.v1 = 1 - (sy + sh) * src.MaxV() / height;
    return quad;
}

void EngineQuards2D::Draw(const Brush& brush) const {
    const auto corner = [](float x, float y, float u, float v) {
        Engine::Vertex vertex;
        vertex.Place = {x, y, 0};
        vertex.Texture = {u, v};
        return vertex;
    };
    const std::array corners = {corner(x0, y0, u0, v0), corner(x1, y1, u1, v0), corner(x2, y2, u1, v1),
                                corner(x3, y3, u0, v1)};
    brush.Draw(Engine::Strokes::Quads, corners);
}

}  // namespace Varnis::Engine3D::Impl
