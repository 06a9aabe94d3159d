/*
 * Copies a block between two pictures after cutting it to their sides, and logs a refused copy
 * instead of raising the error.
 */
#include "framework/engine/driver/IEnginePlatform.h"

#include <algorithm>
#include <stdexcept>

#include "platform/engine/Application.h"

namespace Varnis::Engine3D::Platform {

void IEnginePlatform::CopyPixels(const Engine::Texture& src, int sx, int sy, int sw, int sh,
                                 Engine::Texture& dst, int dx, int dy) {
    // Where a block begins, and how much of it lies within a side of the picture.
    struct Span {
        int Begin, Length;
    };
    const auto clamp = [](int begin, int length, int side) {
        // A begin of -3 with a length of 10 on a side of 8 gives 0 and 7. A block that starts
        // beyond the side gives length 0.
        const int first = std::clamp(begin, 0, side);
        return Span{first, std::clamp(begin + length, 0, side) - first};
    };
    const Span fromX = clamp(sx, sw, src.Width()), toX = clamp(dx, sw, dst.Width());
    const Span fromY = clamp(sy, sh, src.Height()), toY = clamp(dy, sh, dst.Height());
    try {
        // Source and target were cut separately, so the smaller length is what fits both.
        dst.SetPixels(toX.Begin, toY.Begin, src, fromX.Begin, fromY.Begin, std::min(fromX.Length, toX.Length),
                      std::min(fromY.Length, toY.Length));
    } catch (const std::logic_error& error) {
        Engine::Application::Current().Log().Error(error.what());
    }
}

}  // namespace Varnis::Engine3D::Platform
