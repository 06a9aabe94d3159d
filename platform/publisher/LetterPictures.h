#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/fonts/Font.h"

namespace Publisher {

// Returns the font of the phone. Called when a text is first measured or drawn.
using FontSource = std::function<std::shared_ptr<Fonts::Font>()>;

// Draws a line of text as a picture. There is one face; bold and slanted letters are made from it, and take
// the same room. Without a font, every text fails. Main thread only.
class LetterPictures {
public:
    // A border or a shadow below the letters.
    struct Border {
        int Width = 0;  // pixels on each side of the letters
        int X = 0;      // offset of a shadow in pixels, Y down
        int Y = 0;

        // From the number in calls of the engine driver: 0 is none, 1 a shadow, 10 to 18 shadows in all
        // directions, others a border.
        static Border Of(int count);
        bool Shows() const { return Width != 0 || X != 0 || Y != 0; }
    };
    struct Style {
        bool IsBold = false;
        bool IsSlanted = false;
        bool IsUnderlined = false;

        // From the number in calls of the engine driver. The numbers are no flags and follow no pattern.
        static Style Of(int number);
    };
    struct Size {
        int Width = 0;
        int Height = 0;
    };

    explicit LetterPictures(FontSource source) : source_(std::move(source)) {}

    void SetFont(float size, const Style& style);

    // The size of the picture for a text, in pixels, with a margin for a border. An expected size above 0 is
    // the largest result; what lies beyond it is cut off. Null without a font.
    std::optional<Size> Measure(std::string_view text, int expectedWidth = 0, int expectedHeight = 0);
    // For each UTF-16 unit of a text, the width of the text up to and with it, as Measure gives it, and the
    // height. False without a font.
    bool MeasureBeginnings(std::string_view text, std::vector<float>& widths, float& height);
    // The picture as RGBA, four bytes a pixel, with rows from the bottom up. Null without a font, and for a
    // size that no texture has. Colours are 0xRRGGBBAA.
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
    std::vector<Fonts::Letter> letters_;  // of the last text that was measured
    // By character, the width of a letter without a neighbour, for a size of 1. Below 0 when it is not known
    // yet.
    std::vector<float> alone_;
};

}  // namespace Publisher
