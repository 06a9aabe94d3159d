/*
 * Measures and draws texts through one shared letters_, which keeps the font between calls. Each
 * method therefore sets size and style before anything else, or it would work with the font of the
 * call before.
 */
#include "framework/engine/canvas/FontPlatform.h"

#include <span>

#include "framework/gui/data/Texts.schema.h"

namespace Varnis::Engine3D::Canvas {

namespace {

Publisher::LetterPictures::Border BorderOf(int borderTime) {
    using GUI::Data::TextBorderCount;
    // On this platform, a plain shadow falls straight down.
    const bool isPlain = borderTime == static_cast<int>(TextBorderCount::Shadow);
    return Publisher::LetterPictures::Border::Of(isPlain ? static_cast<int>(TextBorderCount::Shadow_C_B)
                                                         : borderTime);
}

Publisher::LetterPictures::Style StyleOf(GUI::Display::FontStyle style) {
    // The style is handed over as its bare number, so both sides have to number their styles
    // alike.
    return Publisher::LetterPictures::Style::Of(static_cast<int>(style));
}

}  // namespace

std::shared_ptr<Engine::Texture> FontPlatform::SysFontTexture(const Text& text, FontStyle style,
                                                              float fontSize, Color fontColor, int borderTime,
                                                              Color borderColor,
                                                              const Geometry::Vector2& expectSize,
                                                              int& boundW, int& boundH) {
    letters_.SetFont(fontSize, StyleOf(style));
    // This one size goes to the caller, to Draw and to the texture, so that the pixels fit the
    // texture exactly. Fractions of the expected size are dropped: 99.7 becomes 99.
    const auto size =
        letters_.Measure(text, static_cast<int>(expectSize.X), static_cast<int>(expectSize.Y)).value();
    boundW = size.Width;
    boundH = size.Height;
    const auto pixels =
        letters_.Draw(text, fontColor.RGBA, BorderOf(borderTime), borderColor.RGBA, size).value();
    // A view of the pixels in memory, without any conversion, so it must not outlive them.
    const auto bytes = std::as_bytes(std::span(pixels));
    return Engine::Texture::Create(boundW, boundH, Engine::PixelFormat::Rgba8, {bytes.begin(), bytes.end()});
}

bool FontPlatform::TestTextLineBreak(const Text& text, float size, FontStyle style, int, float testWidth,
                                     float& realWidth, float& realHeight) {
    letters_.SetFont(size, StyleOf(style));
    const auto real = letters_.Measure(text).value();
    realWidth = static_cast<float>(real.Width);
    realHeight = static_cast<float>(real.Height);
    // A text exactly as wide as testWidth still fits: 100 against 100 is false, 101 is true. The
    // real size is filled in either way.
    return realWidth > testWidth;
}

bool FontPlatform::MeasureBeginnings(const Text& text, float size, FontStyle style, int,
                                     std::vector<float>& widths, float& height) {
    letters_.SetFont(size, StyleOf(style));
    return letters_.MeasureBeginnings(text, widths, height);
}

}  // namespace Varnis::Engine3D::Canvas
