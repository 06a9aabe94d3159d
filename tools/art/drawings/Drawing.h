#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "platform/engine/assets/Texture.h"
#include "tools/art/Palette.h"

namespace Art {

// A vector drawing as a picture. Its colours are classes, named as in the palette: "Sun" fills a shape, and
// "Sun-line" draws its outline. Toys.h tells of a third way.
struct Drawing {
    // A group of shapes with an id.
    struct Part {
        std::string Name;
        Engine::Vector4 Place;  // left, bottom, width and height, as shares of the picture
        Engine::Vector2 Size;   // in the units of the drawing
    };
    std::shared_ptr<Engine::Texture> Picture;
    std::vector<Part> Parts;

    // `scale` is the number of pixels for each unit. Raises FormatException when the file cannot be drawn.
    // When `only` is the id of a group, nothing else is drawn, and there are no parts. `around` shows so many
    // more pixels on each side, with what lies beyond the edge.
    Drawing(const std::filesystem::path& file, const Palette& palette, double scale = 1,
            const std::string& only = {}, int around = 0);
};

}  // namespace Art
