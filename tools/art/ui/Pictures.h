#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "framework/uikit/packages/Plans.h"
#include "platform/engine/assets/Texture.h"
#include "tools/art/Palette.h"
#include "tools/art/ui/Colours.h"

namespace Art {

// What the outermost element of a drawing says besides its width and height in units:
//
//     data-outside="0 0 0 8"   so much of it lies outside of the node that shows it: shadows, and the dark
//                              edge below what can be pressed. For left, top, right and bottom
//     data-corners="28"        corners that stay as they are when it is stretched; one number for all sides
//     data-colours="Sky Leaf"  the same exists in these colours (Colours.h)
//     data-pictures="groups"   each group in it that has an id is a picture of its own, called by that and as
//                              large as the drawing: so a family shares what stands in its defs
//     data-address="5ufu3mpqu9la21"   a second address
//
// Raises FormatException with the file for a mistake in it.
struct PictureHead {
    Kui::PicturePlan Plan;
    std::string Colours;
    std::vector<std::string> Groups;  // empty for a single picture
};
PictureHead ReadPictureHead(const std::filesystem::path& file, const std::string& path);

// Puts the vector drawings of a package together into textures.
class PictureSheets {
public:
    // On a screen of 1920 x 1080 each pixel then is the mean of four, and twice as large a screen still shows
    // sharp edges.
    static constexpr int PixelsPerUnit = 2;

    explicit PictureSheets(const Palette& palette) : palette_(palette) {}

    // Raises FormatException with the file when it cannot be drawn.
    void Add(const std::filesystem::path& file, const Kui::PicturePlan& head,
             const ColourVersion& version = {}, const std::string& group = {});
    // Adds a picture that is drawn already.
    void Add(std::shared_ptr<Engine::Texture> picture, const Kui::PicturePlan& head) {
        entries_.push_back({head, std::move(picture)});
    }
    // Packs all pictures into textures, the highest ones first. `plan` gets their places and sheets.
    std::vector<std::shared_ptr<Engine::Texture>> Pack(Kui::PackagePlan& plan);

private:
    struct Entry {
        Kui::PicturePlan Plan;
        std::shared_ptr<Engine::Texture> Picture;
    };

    const Palette& palette_;
    std::vector<Entry> entries_;
};

}  // namespace Art
