/*
 * Holds a view from above as a grid of pixels and puts it out as text or as a PNG file. A picture
 * starts out in the background colour, Fill() paints over it, and Print() and Save() only read it.
 * Y leads up in the place but down in the rows, so PixelAt() and CenterOf() both turn it over.
 */
#include "tools/above/Picture.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <string_view>
#include <unistd.h>

#include "framework/core/stream/FileStream.h"
#include "platform/engine/assets/Texture.h"

namespace Varnis {

namespace {

constexpr Color Background{22, 24, 30};
constexpr Color Gap{240, 240, 235};

// The weights 3, 6 and 1 add up to 10, so the light stays between 0 and 255 and the index between
// 0 and 9. White gives 255 * 10 / 256 = 9, the densest letter.
char LetterOf(const Color& color) {
    constexpr std::string_view letters = " .:-=+*#%@";
    const std::size_t light = (color.Red * 3u + color.Green * 6u + color.Blue) / 10;
    return color == Background ? ' ' : letters[light * letters.size() / 256];
}

}  // namespace

Picture::Picture(int scale) : scale_(scale), pixels_(Width * scale, Height * scale) {
    Fill(Background, [](const Geometry::Vector2&) { return true; });
}

// The far edges lie one pixel outside: at scale 1, x = 80 would be column 80 and y = 0 row 48.
// They become 79 and 47.
Geometry::Point Picture::PixelAt(float x, float y) const {
    const auto scale = static_cast<float>(scale_);
    return {std::clamp(static_cast<int>(x * scale), 0, Columns() - 1),
            std::clamp(static_cast<int>((Height - y) * scale), 0, Rows() - 1)};
}
// At scale 2, the pixel at the top left has its centre at (0.25, 47.75).
Geometry::Vector2 Picture::CenterOf(int column, int row) const noexcept {
    const auto scale = static_cast<float>(scale_);
    return {(static_cast<float>(column) + 0.5F) / scale, Height - (static_cast<float>(row) + 0.5F) / scale};
}

void Picture::Print() const {
    const bool isForPerson = isatty(STDOUT_FILENO) != 0;
    std::string text;
    const auto escape = [&](int what, const Color& color) {
        text += "\x1b[" + std::to_string(what) + ";2;" + std::to_string(color.Red) + ";" +
                std::to_string(color.Green) + ";" + std::to_string(color.Blue) + "m";
    };
    // Height is even, so the row below always exists.
    for (int row = 0; row < Rows(); row += 2) {
        for (int column = 0; column < Columns(); ++column) {
            const Color& upper = pixels_(column, row);
            const Color& lower = pixels_(column, row + 1);
            if (isForPerson) {
                escape(38, upper);
                escape(48, lower);
                // The character fills the upper half with the text colour (38) and leaves the
                // lower half to the background colour (48).
                text += "▀";
            } else {
                // The lower pixel shows where the upper one is empty, so a thing one pixel high
                // does not vanish.
                text += LetterOf(upper == Background ? lower : upper);
            }
        }
        // The colours are reset before the line ends, so they do not run on into the next line.
        text += isForPerson ? "\x1b[0m\n" : "\n";
    }
    std::fwrite(text.data(), 1, text.size(), stdout);
}

// Needs at least one picture, and all of them at the same scale, because the first one sets the
// width.
void Picture::Save(const std::filesystem::path& path, std::span<const Picture> pictures) {
    const int columns = pictures.front().Columns();
    int height = 0;
    for (const Picture& picture : pictures) height += picture.Rows() + picture.scale_;
    const auto texture = Engine::Texture::Create(columns, height);
    // Rows are filled from the highest number down, which puts the first picture at the top.
    int row = height;
    const auto addRow = [&](auto colorAt) {
        --row;
        for (int column = 0; column < columns; ++column) {
            const Color color = colorAt(column);
            texture->SetPixel(column, row, {color.Red, color.Green, color.Blue});
        }
    };
    for (const Picture& picture : pictures) {
        for (int y = 0; y < picture.Rows(); ++y)
            addRow([&](int column) { return picture.pixels_(column, y); });
        for (int y = 0; y < picture.scale_; ++y) addRow([](int) { return Gap; });
    }
    IO::FileStream stream(path, IO::FileMode::Create);
    stream.Write(texture->ToPng());
    stream.Dispose();
}

}  // namespace Varnis
