#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/engine/assets/Colour.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

// Flat triangles that are drawn over the pictures of all cameras, in their order: windows and their content.
// Places are in pixels from the top left of the screen.
struct Overlay {
    struct Point {
        Vector2 Place;
        Vector2 Texture;  // texture coordinates, from the bottom left of the picture
        Engine::Colour Colour;
    };
    struct Rectangle {
        float Left = 0, Top = 0, Width = 0, Height = 0;
    };
    // How a layer mixes with what is below it.
    enum class Mix {
        Over,
        Premultiplied,  // like Over, for colours that are multiplied by their alpha, as in targets
        Copy,
        Add,
    };
    struct Layer {
        std::uint32_t Start = 0;  // index into Triangles
        std::uint32_t Count = 0;
        std::shared_ptr<const Texture> Picture;  // null is white
        Overlay::Mix Mix = Mix::Over;
        bool IsGrey = false;  // in shades of one pale colour, for disabled elements
        bool IsClipped = false;
        Rectangle Clip;  // pixels outside stay unchanged

        // If set, the layer shows this object and all below it instead of triangles. Place converts from the
        // object's own space to the screen, where one unit is a pixel, and X, Y and Z lead right, down and
        // away from the viewer.
        Handle<GameObject> Object;
        Matrix Place = Matrix::Identity;

        // If Blurred is above 0, the layer shows the next Blurred layers instead of triangles, blurred over
        // about Blur pixels.
        float Blur = 0;
        std::uint32_t Blurred = 0;
    };

    std::vector<Point> Points;
    std::vector<std::uint32_t> Triangles;  // three indices for each triangle
    std::vector<Layer> Layers;
    // The overlay hides the whole screen, so cameras need not draw there.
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
