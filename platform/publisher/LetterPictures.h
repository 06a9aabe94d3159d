#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/fonts/Font.h"

namespace Publisher {

// Gives the font of the phone, when a text is first measured.
using FontSource = std::function<std::shared_ptr<Fonts::Font>()>;

// Texts as pictures, a line at a time, in one face. Its letters are made thicker, or lean, for other styles;
// they take the same room. Without a font, every text fails. Main thread only.
class LetterPictures {
public:
    // What lies below the letters, in the colour of the border.
    struct Border {
        int Width = 0;  // pixels around the letters
        int X = 0;      // or how far their shadow falls, Y down
        int Y = 0;

        // By the number that callers give: 0 is none, 1 a shadow, 10 to 18 shadows to all sides.
        static Border Of(int count);
        bool Shows() const { return Width != 0 || X != 0 || Y != 0; }
    };
    struct Style {
        bool IsBold = false;
        bool IsSlanted = false;
        bool IsUnderlined = false;

        // By the number that callers give. They have no common order.
        static Style Of(int number);
    };
    struct Size {
        int Width = 0;
        int Height = 0;
    };

    explicit LetterPictures(FontSource source) : source_(std::move(source)) {}

    void SetFont(float size, const Style& style);

    // With the room that every border needs. What is larger than the expected size, above 0, is cut off
    // there.
    std::optional<Size> Measure(std::string_view text, int expectedWidth = 0, int expectedHeight = 0);
    // The widths of all beginnings of a text, one for each UTF-16 unit, as Measure gives them, and its
    // height. False without a font.
    bool MeasureBeginnings(std::string_view text, std::vector<float>& widths, float& height);
    // Four bytes a pixel, with rows from the bottom up. Nothing for a size that no texture has.
    std::optional<std::vector<std::uint8_t>> Draw(std::string_view text, std::uint32_t colour,
                                                  const Border& border, std::uint32_t borderColour,
                                                  const Size& size);

private:
    class Picture;

    bool HasFont();
    float Height() const { return (font_->Ascent() + font_->Descent()) * size_; }
    void Write(const Border& border, std::uint32_t colour, Picture& picture);
    float AloneAdvance(char32_t character, std::string_view bytes);

    const FontSource source_;
    std::shared_ptr<Fonts::Font> font_;
    float size_ = 1;
    Style style_;
    std::vector<Fonts::Letter> letters_;  // that were measured last
    // How far letters reach that have no neighbour behind them, for a size of 1. Below 0 is not known yet.
    std::vector<float> alone_;
};

}  // namespace Publisher
