#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "framework/uikit/packages/Plans.h"

namespace Art {

// A vector drawing as pixels: red, green, blue and alpha, from the top left, not multiplied by alpha.
struct Drawing {
    int Width = 0;
    int Height = 0;
    std::vector<std::uint8_t> Pixels;
};

// How many pixels a unit has in the pictures of the interface. On a screen of 1920 x 1080 each pixel then is
// the mean of four, and twice as large a screen still shows sharp edges.
inline constexpr int PixelsPerUnit = 2;

// What the outermost element of a drawing says besides its size:
//
//     data-outside="0 0 0 8"   so much of it lies outside of the node that shows it: shadows, and the dark
//                              edge below what can be pressed. For left, top, right and bottom
//     data-corners="28"        corners that stay as they are when it is stretched; one number for all sides
//
// FormatException with the file when there is a mistake in it.
Kui::PicturePlan ReadPictureHead(const std::filesystem::path& file, const std::string& path);

// Draws the SVG files of a package, and puts them together into sheets.
class PictureSheets {
public:
    static constexpr int Side = 2048;

    // FormatException with the file when it cannot be drawn.
    void Add(const std::filesystem::path& file, const Kui::PicturePlan& head);
    // Places for all, the highest ones first.
    void Pack(Kui::PackagePlan& plan);

    // As PNG files, once they are packed.
    std::vector<std::vector<std::uint8_t>> ToPng() const;

private:
    struct Entry {
        Kui::PicturePlan Plan;
        Drawing Picture;
    };

    std::vector<Entry> entries_;
    std::vector<Drawing> sheets_;
};

}  // namespace Art
