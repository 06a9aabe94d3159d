#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace Engine {

// The pixels of a picture file: red, green, blue and alpha, a byte each, with rows from the bottom up.
struct PictureFile {
    int Width = 0;
    int Height = 0;
    std::vector<std::byte> Pixels;
};

// Both throw std::invalid_argument, with the reason, for broken files. They take no more memory than a
// complete file of this length could need.
PictureFile ReadPng(std::span<const std::uint8_t> file);
PictureFile ReadJpeg(std::span<const std::uint8_t> file);

std::vector<std::uint8_t> WritePng(const PictureFile& picture);

}  // namespace Engine
