#include "platform/publisher/SystemLetters.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "platform/engine/assets/Texture.h"
#include "platform/publisher/JavaTable.h"

namespace Publisher {

namespace {

using Arguments = JavaTable::Arguments;
using Engine::JavaBytes;
using Engine::JavaValue;

template <class T>
const T& At(Arguments arguments, std::size_t index) {
    const T* const value = index < arguments.size() ? std::get_if<T>(&arguments[index]) : nullptr;
    if (value == nullptr) throw Engine::JavaError("The method expects another argument");
    return *value;
}

// What lies below the letters, in the colour of the border.
struct Border {
    int Width = 0;  // pixels around the letters
    int X = 0;      // or how far their shadow falls, Y down
    int Y = 0;

    static Border Of(int count) {
        constexpr int shadow = 1, firstDirected = 10, lastDirected = 18;
        if (count <= 0) return {};
        if (count == shadow) return {0, 1, 1};
        if (count < firstDirected || count > lastDirected) return {1, 0, 0};
        const int direction = count - firstDirected;
        return {0, direction % 3 - 1, direction / 3 - 1};
    }
    bool Shows() const { return Width != 0 || X != 0 || Y != 0; }
};

// Room on each side, which every border needs.
constexpr int kMargin = 1;
constexpr int kLargest = Engine::Texture::LargestSide;

class Picture {
public:
    Picture(int width, int height)
        : width_(width), height_(height), bytes_(static_cast<std::size_t>(width) * height * 4) {}

    // `x` and `y` are the place of the glyph's first pixel, from the top left.
    void Add(const Fonts::GlyphPicture& glyph, int x, int y, std::uint32_t colour) {
        for (int row = std::max(0, -y); row < std::min(glyph.Height, height_ - y); ++row)
            for (int column = std::max(0, -x); column < std::min(glyph.Width, width_ - x); ++column)
                Mix(x + column, y + row, colour,
                    glyph.Coverage[static_cast<std::size_t>(row) * glyph.Width + column]);
    }
    std::vector<std::uint8_t> Take() { return std::move(bytes_); }

private:
    void Mix(int x, int y, std::uint32_t colour, std::uint8_t coverage) {
        const auto part = [&](int index) { return (colour >> (24 - 8 * index) & 255) / 255.f; };
        std::uint8_t* const pixel = &bytes_[(static_cast<std::size_t>(height_ - 1 - y) * width_ + x) * 4];
        const float above = part(3) * static_cast<float>(coverage) / 255;
        const float below = static_cast<float>(pixel[3]) / 255 * (1 - above);
        const float alpha = above + below;
        if (alpha <= 0) return;
        for (int i = 0; i < 3; ++i)
            pixel[i] = static_cast<std::uint8_t>(
                std::lround((part(i) * 255 * above + static_cast<float>(pixel[i]) * below) / alpha));
        pixel[3] = static_cast<std::uint8_t>(std::lround(alpha * 255));
    }

    const int width_;
    const int height_;
    std::vector<std::uint8_t> bytes_;
};

class SystemLetters {
public:
    explicit SystemLetters(FontSource source) : source_(std::move(source)) {}

    void SetSize(float size) { size_ = std::clamp(size, 1.f, Fonts::Font::LargestSize); }

    bool Measure(const std::string& text, int expectedWidth, int expectedHeight) {
        if (!HasFont()) return false;
        float width = 0;
        for (const Fonts::Letter& letter : Letters(text)) width += letter.Advance;
        const auto fit = [](float length, int expected) {
            constexpr float largest = kLargest - 2 * kMargin;
            const int whole = static_cast<int>(std::ceil(std::min(length, largest))) + 2 * kMargin;
            return expected > 0 ? std::min(whole, expected) : whole;
        };
        Width = fit(width, expectedWidth);
        Height = fit((font_->Ascent() + font_->Descent()) * size_, expectedHeight);
        return true;
    }

    JavaBytes Draw(const std::string& text, std::uint32_t colour, Border border, std::uint32_t borderColour,
                   int width, int height) {
        if (!HasFont() || width < 1 || height < 1 || width > kLargest || height > kLargest)
            return std::nullopt;
        const std::vector<Fonts::Letter> letters = Letters(text);
        Picture picture(width, height);
        if (border.Shows()) Write(letters, border, borderColour, picture);
        Write(letters, {}, colour, picture);
        return picture.Take();
    }

    int Width = 0;
    int Height = 0;

private:
    bool HasFont() {
        if (font_ == nullptr && source_ != nullptr) font_ = source_();
        return font_ != nullptr;
    }

    std::vector<Fonts::Letter> Letters(const std::string& text) {
        std::vector<Fonts::Letter> letters;
        font_->Measure(text, size_, letters);
        return letters;
    }

    void Write(std::span<const Fonts::Letter> letters, Border border, std::uint32_t colour,
               Picture& picture) {
        Fonts::GlyphPicture glyph;
        const int baseLine = kMargin + static_cast<int>(std::lround(font_->Ascent() * size_));
        float x = kMargin;
        for (const Fonts::Letter& letter : letters) {
            if (letter.Glyph.Shows()) {
                const float whole = std::floor(x);
                font_->Draw(letter.Glyph, size_, static_cast<float>(border.Width), x - whole, glyph);
                picture.Add(glyph, static_cast<int>(whole) + glyph.X + border.X,
                            baseLine + glyph.Y + border.Y, colour);
            }
            x += letter.Advance;
        }
    }

    const FontSource source_;
    std::shared_ptr<Fonts::Font> font_;
    float size_ = 1;
};

}  // namespace

std::shared_ptr<Engine::IJavaClass> PlaySystemLetters(FontSource source) {
    const auto letters = std::make_shared<SystemLetters>(std::move(source));
    const auto colourAt = [](Arguments arguments, std::size_t index) {
        return static_cast<std::uint32_t>(At<std::int32_t>(arguments, index));
    };
    return JavaTable::MakeClass(
        {},
        {{"sysSetFont",
          [letters](Arguments arguments) {
              letters->SetSize(At<float>(arguments, 2));
              return JavaValue();
          }},
         {"sysFontTest",
          [letters](Arguments arguments) {
              return JavaValue(letters->Measure(At<std::string>(arguments, 0), At<std::int32_t>(arguments, 2),
                                                At<std::int32_t>(arguments, 3)));
          }},
         {"sysFontGetPixels",
          [letters, colourAt](Arguments arguments) {
              return JavaValue(letters->Draw(At<std::string>(arguments, 0), colourAt(arguments, 1),
                                             Border::Of(At<std::int32_t>(arguments, 2)),
                                             colourAt(arguments, 3), At<std::int32_t>(arguments, 4),
                                             At<std::int32_t>(arguments, 5)));
          }}},
        {{"sysFontTestW", [letters] { return letters->Width; }},
         {"sysFontTestH", [letters] { return letters->Height; }}});
}

}  // namespace Publisher
