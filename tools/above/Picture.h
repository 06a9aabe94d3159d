#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

#include "base/geometry/Point.h"
#include "base/geometry/Vector2.h"
#include "framework/core/collections/ArrayND.h"

namespace Varnis {

struct Color {
    std::uint8_t Red = 0;
    std::uint8_t Green = 0;
    std::uint8_t Blue = 0;

    friend bool operator==(const Color&, const Color&) = default;
};

// A place of Width by Height units, seen from above: +X leads to the right and +Y up.
class Picture {
public:
    static constexpr int Width = 80;
    static constexpr int Height = 48;

    // Each unit is `scale` pixels long.
    explicit Picture(int scale);

    // Colours every pixel whose centre lies between the two corners and passes the test.
    template <class Test>
    void Fill(const Color& color, Test test, const Geometry::Vector2& min = {0, 0},
              const Geometry::Vector2& max = {Width, Height}) {
        const Geometry::Point first = PixelAt(min.X, max.Y);
        const Geometry::Point last = PixelAt(max.X, min.Y);
        for (int column = first.X; column <= last.X; ++column)
            for (int row = first.Y; row <= last.Y; ++row)
                if (test(CenterOf(column, row))) pixels_(column, row) = color;
    }

    // Prints two pixels as one character: in colour in a terminal, as lighter and darker letters in a file.
    void Print() const;
    // Saves the pictures as one PNG file, one below the other.
    static void Save(const std::filesystem::path& path, std::span<const Picture> pictures);

private:
    int Columns() const { return pixels_.Length(0); }
    int Rows() const { return pixels_.Length(1); }
    // The nearest pixel in the picture.
    Geometry::Point PixelAt(float x, float y) const;
    Geometry::Vector2 CenterOf(int column, int row) const noexcept;

    int scale_;
    // Columns and rows, from the top left.
    Array2D<Color> pixels_;
};

}  // namespace Varnis
