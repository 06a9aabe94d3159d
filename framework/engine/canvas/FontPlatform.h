/*
 * Holds the means to answer text requests from a single font given at construction. The three
 * overrides turn a text with its size, style and border into a texture, a line-break test or a
 * list of widths, and hand measured sizes back through reference parameters.
 */
#pragma once

#include "framework/engine/driver/IEnginePlatform.h"
#include "platform/publisher/LetterPictures.h"

namespace Varnis::Engine3D::Canvas {

// A platform for desktops, which writes with a font of the program:
// EngineDriver::SetDirver(MakeRef<FontPlatform>(font)). It has one typeface only. Main thread only.
class FontPlatform final : public Platform::IEnginePlatform {
public:
    // The callable keeps its own shared_ptr, so the font lives at least as long as it does, and
    // the same font comes back on each call.
    explicit FontPlatform(std::shared_ptr<Fonts::Font> font) : letters_([font] { return font; }) {}

    std::shared_ptr<Engine::Texture> SysFontTexture(const Text& text, FontStyle style, float fontSize,
                                                    Color fontColor, int borderTime, Color borderColor,
                                                    const Geometry::Vector2& expectSize, int& boundW,
                                                    int& boundH) override;
    bool TestTextLineBreak(const Text& text, float size, FontStyle style, int borderTime, float testWidth,
                           float& realWidth, float& realHeight) override;
    bool MeasureBeginnings(const Text& text, float size, FontStyle style, int borderTime,
                           std::vector<float>& widths, float& height) override;

private:
    Publisher::LetterPictures letters_;
};

}  // namespace Varnis::Engine3D::Canvas
