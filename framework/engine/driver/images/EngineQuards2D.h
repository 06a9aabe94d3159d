#pragma once

#include "framework/engine/driver/images/Brush.h"
#include "framework/engine/driver/images/EngineImage.h"
#include "framework/gui/display/Drawing.schema.h"

namespace Varnis::Engine3D::Impl {

// A part of a picture, and the rectangle that it fills. Places count from the top left. The brush has to have
// the material of the picture.
struct EngineQuards2D {
    const IEngineImageInterface* src = nullptr;
    float u0 = 0, v0 = 0, u1 = 0, v1 = 0;
    // The four corners, clockwise from the top left.
    float x0 = 0, y0 = 0, x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0;

    // These show the whole picture.
    static EngineQuards2D DrawImage(const IEngineImageInterface& src, float x, float y);
    static EngineQuards2D DrawImageZoom(const IEngineImageInterface& src, float x, float y, float w, float h);
    // `trans` has no effect: the picture is drawn upright.
    static EngineQuards2D DrawImageTrans(const IEngineImageInterface& src, float x, float y,
                                         GUI::Display::Trans trans);
    static EngineQuards2D DrawImageRegion(const IEngineImageInterface& src, float sx, float sy, float sw,
                                          float sh, float dx, float dy, float dw, float dh,
                                          GUI::Display::Trans trans);

    void Draw(const Brush& brush) const;
};

}  // namespace Varnis::Engine3D::Impl
