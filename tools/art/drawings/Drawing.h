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
    // What has an id: a group of shapes. Places are from 0 to 1, from the bottom left.
    struct Part {
        std::string Name;
        Engine::Vector4 Place;  // left, bottom, width and height
        Engine::Vector2 Size;   // in the units of the drawing
    };
    std::shared_ptr<Engine::Texture> Picture;
    std::vector<Part> Parts;

    // With so many pixels for each unit. FormatException when it cannot be read. When `only` is the id of a
    // group, nothing else is drawn, and there are no parts.
    Drawing(const std::filesystem::path& file, const Palette& palette, double scale = 1,
            const std::string& only = {});
};

}  // namespace Art
