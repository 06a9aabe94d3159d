#pragma once

#include <array>

#include "platform/engine/scene/Space.h"

namespace Render {

using Engine::Matrix;
using Engine::Vector3;
using Engine::Vector4;

// The constants of a view, field by field as shaders/View.glsl declares them.
struct ViewBlock {
    static constexpr int SpotSquares = 16;  // along each side
    static constexpr std::size_t SpotsPerSquare = 8;

    Matrix ToScreen;
    Matrix FromScreen;
    Matrix ToShadow;
    Vector4 Eye;
    Vector4 Sun;
    Vector4 SunLight;
    Vector4 AboveLight;
    Vector4 BelowLight;
    Vector4 SkyTop;
    Vector4 SkyLow;
    Vector4 Fog;
    Vector4 FogReach;
    Vector4 Outline;
    std::array<Vector4, 64> Spots;
    std::array<std::array<std::uint8_t, SpotsPerSquare>, SpotSquares * SpotSquares> SpotLists{};
};

}  // namespace Render
