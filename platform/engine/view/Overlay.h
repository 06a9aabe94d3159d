#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/engine/assets/Colour.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

// Flat triangles that are drawn over all that cameras show, in their order: windows, and what is in them.
// Places are in pixels of the screen, from its top left.
struct Overlay {
    struct Point {
        Vector2 Place;
        Vector2 Texture;  // from the bottom left of its picture
        Engine::Colour Colour;
    };
    struct Rectangle {
        float Left = 0, Top = 0, Width = 0, Height = 0;
    };
    // How a layer mixes with what is below it.
    enum class Mix {
        Over,
        Premultiplied,  // Over, for pictures whose colours are multiplied by their alpha, as targets are
        Copy,
        Add,
    };
    struct Layer {
        std::uint32_t Start = 0;  // in Triangles
        std::uint32_t Count = 0;
        std::shared_ptr<const Texture> Picture;  // null is white
        Overlay::Mix Mix = Mix::Over;
        bool IsGrey = false;  // in shades of one pale colour, as what is switched off
        bool IsClipped = false;
        Rectangle Clip;  // nothing outside changes

        // In the place of triangles: this object with all below it. Place leads from its own space to the
        // screen, where one unit is a pixel, and X, Y and Z lead right, down and away.
        Handle<GameObject> Object;
        Matrix Place = Matrix::Identity;

        // In the place of triangles: so many of the layers that follow, blurred over about so many pixels.
        float Blur = 0;
        std::uint32_t Blurred = 0;
    };

    std::vector<Point> Points;
    std::vector<std::uint32_t> Triangles;  // three indices each
    std::vector<Layer> Layers;
    // Nobody sees what cameras would show on the screen, so it need not be drawn.
    bool CoversScreen = false;

    // Keeps the memory for the next frame.
    void Clear() {
        CoversScreen = false;
        Points.clear();
        Triangles.clear();
        Layers.clear();
    }
};

}  // namespace Engine
