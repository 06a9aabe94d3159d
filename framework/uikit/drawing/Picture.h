#pragma once

#include <functional>
#include <memory>

#include "framework/uikit/Basics.h"
#include "platform/engine/view/Overlay.h"

namespace Kui {

// A texture that nodes show parts of. It may come later, or go and come again, while they hold it.
struct Sheet {
    std::shared_ptr<const Engine::Texture> Texture;
    // Has a white corner for solid colours (WhitePixels).
    bool HasWhite = false;
};

// What images and loaders show: a part of a sheet.
struct Picture {
    std::shared_ptr<const Kui::Sheet> Sheet;
    // The corners of the part, as shares of the texture's size, from its bottom left.
    Vector2 UpperLeft{0, 1};
    Vector2 LowerRight{1, 0};
    // How large the node is that shows it as it was drawn.
    Vector2 Size;
    // What lies outside of that node: shadows, and the dark edge below whatever can be pressed.
    Sides Outside;
    // Corners of these sizes, with what lies outside, stay as they are when it is stretched. All are 0 when
    // everything grows.
    Sides Corners;
    // Nothing shines through it, not even at its edges.
    bool IsOpaque = false;

    bool HasCorners() const noexcept { return Corners.Sum() != Vector2(); }
};

// Of a texture that belongs to no package, such as a target that cameras draw into: it always shows the
// newest frame. `onRelease` is called when nobody holds the picture any more.
std::shared_ptr<const Picture> PictureOf(std::shared_ptr<const Engine::Texture> texture,
                                         std::function<void()> onRelease = nullptr);

}  // namespace Kui
