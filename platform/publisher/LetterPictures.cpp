#include "platform/publisher/LetterPictures.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/assets/Texture.h"
#include "platform/fonts/Characters.h"

namespace Publisher {

namespace {

// Room on each side, which every border needs.
constexpr int kMargin = 1;
constexpr int kLargest = Engine::Texture::LargestSide;

int Fit(float length, int expected) {
    constexpr float largest = kLargest - 2 * kMargin;
    const int whole = static_cast<int>(std::ceil(std::min(length, largest))) + 2 * kMargin;
    return expected > 0 ? std::min(whole, expected) : whole;
}

}  // namespace

LetterPictures::Border LetterPictures::Border::Of(int count) {
    constexpr int shadow = 1, firstDirected = 10, lastDirected = 18;
    if (count <= 0) return {};
    if (count == shadow) return {0, 1, 1};
    if (count < firstDirected || count > lastDirected) return {1, 0, 0};
    const int direction = count - firstDirected;
    return {0, direction % 3 - 1, direction / 3 - 1};
}

class LetterPictures::Picture {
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

bool LetterPictures::HasFont() {
    if (font_ == nullptr && source_ != nullptr) font_ = source_();
    return font_ != nullptr;
}

void LetterPictures::SetSize(float size) {
    size_ = std::clamp(size, 1.f, Fonts::Font::LargestSize);
}

std::optional<LetterPictures::Size> LetterPictures::Measure(std::string_view text, int expectedWidth,
                                                            int expectedHeight) {
    if (!HasFont()) return std::nullopt;
    letters_.clear();
    font_->Measure(text, size_, letters_);
    float width = 0;
    for (const Fonts::Letter& letter : letters_) width += letter.Advance;
    return Size{Fit(width, expectedWidth), Fit(Height(), expectedHeight)};
}

float LetterPictures::AloneAdvance(char32_t character, std::string_view bytes) {
    constexpr std::size_t known = 0x10000;
    if (alone_.empty()) alone_.resize(known, -1);
    const std::size_t place = std::min<std::size_t>(character, known - 1);
    if (alone_[place] < 0 || place == known - 1) {
        std::vector<Fonts::Letter> letter;
        font_->Measure(bytes, 1, letter);
        alone_[place] = letter.front().Advance;
    }
    return alone_[place];
}

bool LetterPictures::MeasureBeginnings(std::string_view text, std::vector<float>& widths, float& height) {
    if (!HasFont()) return false;
    letters_.clear();
    font_->Measure(text, size_, letters_);
    widths.clear();
    widths.reserve(text.size());
    float before = 0;
    for (const Fonts::Letter& letter : letters_) {
        const std::size_t bytes = letter.Character < 0x80 ? 1 : Fonts::FirstCharacter(text).Bytes;
        // A neighbour may come closer, or share a sign with it.
        const float alone = AloneAdvance(letter.Character, text.substr(0, bytes)) * size_;
        const auto width = static_cast<float>(Fit(before + alone, 0));
        for (int unit = 0; unit < letter.Units; ++unit) widths.push_back(width);
        before += letter.Advance;
        text.remove_prefix(bytes);
    }
    height = static_cast<float>(Fit(Height(), 0));
    return true;
}

std::optional<std::vector<std::uint8_t>> LetterPictures::Draw(std::string_view text, std::uint32_t colour,
                                                              const Border& border,
                                                              std::uint32_t borderColour, const Size& size) {
    if (!HasFont() || size.Width < 1 || size.Height < 1 || size.Width > kLargest || size.Height > kLargest)
        return std::nullopt;
    letters_.clear();
    font_->Measure(text, size_, letters_);
    Picture picture(size.Width, size.Height);
    if (border.Shows()) Write(border, borderColour, picture);
    Write({}, colour, picture);
    return picture.Take();
}

void LetterPictures::Write(const Border& border, std::uint32_t colour, Picture& picture) {
    Fonts::GlyphPicture glyph;
    const int baseLine = kMargin + static_cast<int>(std::lround(font_->Ascent() * size_));
    float x = kMargin;
    for (const Fonts::Letter& letter : letters_) {
        if (letter.Glyph.Shows()) {
            const float whole = std::floor(x);
            font_->Draw(letter.Glyph, size_, static_cast<float>(border.Width), x - whole, glyph);
            picture.Add(glyph, static_cast<int>(whole) + glyph.X + border.X, baseLine + glyph.Y + border.Y,
                        colour);
        }
        x += letter.Advance;
    }
}

}  // namespace Publisher
