/*
 * Keeps a grid of coloured pixels and puts it out as text or as a PNG file. Drawing uses units
 * with y pointing up, while rows count down from the top; PixelAt and CenterOf convert between the
 * two. Save lines up the rows of several pictures, packs them with zlib and wraps the result in
 * the parts that PNG demands.
 */
#include "tools/draw/Picture.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <string_view>
#include <unistd.h>
#include <vector>
#include <zlib.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"

namespace Varnis {

namespace {

// Also stands for "nothing drawn here" when the picture is printed as letters.
constexpr Color Background{22, 24, 30};
constexpr Color Gap{240, 240, 235};

// Puts the highest byte first, as PNG requires: 258 becomes 0, 0, 1, 2.
void Append(std::vector<std::uint8_t>& bytes, std::uint32_t number) {
    for (const int shift : {24, 16, 8, 0}) bytes.push_back(static_cast<std::uint8_t>(number >> shift));
}

// A part of a PNG file: the length of its content, its kind, the content, and a checksum over both.
void AppendPart(std::vector<std::uint8_t>& file, std::string_view kind,
                std::span<const std::uint8_t> content) {
    Append(file, static_cast<std::uint32_t>(content.size()));
    // Noted after the length is written, because the checksum must not cover it.
    const std::size_t start = file.size();
    file.insert(file.end(), kind.begin(), kind.end());
    file.insert(file.end(), content.begin(), content.end());
    Append(file, static_cast<std::uint32_t>(crc32_z(0, file.data() + start, file.size() - start)));
}

// Weighs green most, as the eye does. White {240, 240, 235} has the light 239, and 239 * 10 / 256
// = 9 gives '@'. Even 255 gives 9, so the index stays within the ten letters.
char LetterOf(const Color& color) {
    constexpr std::string_view letters = " .:-=+*#%@";
    const std::size_t light = (color.Red * 3u + color.Green * 6u + color.Blue) / 10;
    return color == Background ? ' ' : letters[light * letters.size() / 256];
}

}  // namespace

Picture::Picture(int scale) : scale_(scale), pixels_(Width * scale, Height * scale) {
    Fill(Background, [](const Geometry::Vector2&) { return true; });
}

Geometry::Point Picture::PixelAt(float x, float y) const {
    const auto scale = static_cast<float>(scale_);
    return {std::clamp(static_cast<int>(x * scale), 0, Columns() - 1),
            std::clamp(static_cast<int>((Height - y) * scale), 0, Rows() - 1)};
}
Geometry::Vector2 Picture::CenterOf(int column, int row) const noexcept {
    const auto scale = static_cast<float>(scale_);
    return {(static_cast<float>(column) + 0.5F) / scale, Height - (static_cast<float>(row) + 0.5F) / scale};
}

// One line of text holds two rows of pixels: the half block shows the upper one in the text colour
// (38) and the lower one in the background colour (48). The number of rows must therefore be even.
// Output that goes to a file or a pipe gets letters without escape codes.
void Picture::Print() const {
    const bool isForPerson = isatty(STDOUT_FILENO) != 0;
    std::string text;
    const auto escape = [&](int what, const Color& color) {
        text += "\x1b[" + std::to_string(what) + ";2;" + std::to_string(color.Red) + ";" +
                std::to_string(color.Green) + ";" + std::to_string(color.Blue) + "m";
    };
    for (int row = 0; row < Rows(); row += 2) {
        for (int column = 0; column < Columns(); ++column) {
            const Color& upper = pixels_(column, row);
            const Color& lower = pixels_(column, row + 1);
            if (isForPerson) {
                escape(38, upper);
                escape(48, lower);
                text += "▀";
            } else {
                // Falls back to the lower pixel, so that a shape whose edge begins in the second
                // row of a pair is not lost.
                text += LetterOf(upper == Background ? lower : upper);
            }
        }
        text += isForPerson ? "\x1b[0m\n" : "\n";
    }
    std::fwrite(text.data(), 1, text.size(), stdout);
}

// There must be at least one picture, and the others must be as wide as the first, whose width
// goes into the head.
void Picture::Save(const std::filesystem::path& path, std::span<const Picture> pictures) {
    std::vector<std::uint8_t> rows;
    std::uint32_t height = 0;
    const int columns = pictures.front().Columns();
    const auto addRow = [&](auto colorAt) {
        // Every row begins with how it is packed: not at all.
        rows.push_back(0);
        for (int column = 0; column < columns; ++column) {
            const Color color = colorAt(column);
            rows.insert(rows.end(), {color.Red, color.Green, color.Blue});
        }
        ++height;
    };
    for (const Picture& picture : pictures) {
        for (int row = 0; row < picture.Rows(); ++row)
            addRow([&](int column) { return picture.pixels_(column, row); });
        // The gap is one unit thick at any scale and also follows the last picture. Its rows count
        // towards the height in the head.
        for (int row = 0; row < picture.scale_; ++row) addRow([](int) { return Gap; });
    }
    // Starts as the upper bound for the packed data; compress replaces it with the real size, to
    // which the buffer is then cut.
    uLongf size = compressBound(rows.size());
    std::vector<std::uint8_t> packed(size);
    if (compress(packed.data(), &size, rows.data(), rows.size()) != Z_OK)
        throw IOException("The picture could not be compressed.");
    packed.resize(size);

    std::vector<std::uint8_t> head;
    Append(head, static_cast<std::uint32_t>(columns));
    Append(head, height);
    // Eight bits for each of red, green and blue.
    head.insert(head.end(), {8, 2, 0, 0, 0});

    std::vector<std::uint8_t> file{0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
    AppendPart(file, "IHDR", head);
    AppendPart(file, "IDAT", packed);
    AppendPart(file, "IEND", {});
    IO::FileStream stream(path, IO::FileMode::Create);
    stream.Write(file);
    stream.Dispose();
}

}  // namespace Varnis
