#pragma once

#include <functional>
#include <memory>

#include "framework/uikit/Basics.h"
#include "platform/engine/view/Overlay.h"

namespace Kui {

// A texture of which nodes show parts. While nodes hold the sheet, its texture may still be missing, or go
// and come again.
struct Sheet {
    std::shared_ptr<const Engine::Texture> Texture;
    // Whether the texture has a white corner for solid colours, see WhitePixels.
    bool HasWhite = false;
};

// A part of a sheet, as images and loaders show it.
struct Picture {
    std::shared_ptr<const Kui::Sheet> Sheet;
    // The corners of the part, as shares of the texture's size, from its bottom left.
    Vector2 UpperLeft{0, 1};
    Vector2 LowerRight{1, 0};
    // The size of a node that shows the picture as it was drawn, in units.
    Vector2 Size;
    // How far the picture reaches beyond that node: with shadows, and with the dark edge below things to
    // press.
    Sides Outside;
    // The corners that keep their size when the picture is stretched, including what lies outside. All are 0
    // if everything is stretched.
    Sides Corners;
    // Whether nothing shines through the picture, not even at its edges.
    bool IsOpaque = false;

    bool HasCorners() const noexcept { return Corners.Sum() != Vector2(); }
};

// Makes a picture of a texture that belongs to no package, such as a target that cameras draw into. It always
// shows the newest frame. `onRelease` is called when the picture is no longer held.
std::shared_ptr<const Picture> PictureOf(std::shared_ptr<const Engine::Texture> texture,
                                         std::function<void()> onRelease = nullptr);

}  // namespace Kui
