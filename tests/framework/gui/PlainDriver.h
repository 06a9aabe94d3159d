/*
 * Lets code that draws and measures run without a graphics device. PlainDriver answers requests
 * for pictures and text layers with objects that know little more than their size, and measures
 * text by a simple formula, so tests can work out results by hand. It also keeps notes of what was
 * asked, which tests read from its public fields.
 */
#pragma once

#include <string>
#include <vector>

#include "framework/core/util/Utf16.h"
#include "framework/gui/display/GraphicsDriver.h"

namespace Varnis::GUI::Display {

class PlainImage : public Image {
public:
    PlainImage(int width, int height) : Image("PlainImage"), width_(width), height_(height) {}
    int Width() const override { return width_; }
    int Height() const override { return height_; }
    // One in both directions means that the picture fills its whole texture, with no unused edge.
    float MaxU() const override { return 1; }
    float MaxV() const override { return 1; }
    void CopyPixels(Image&, int, int, int, int, int, int) override {}
    void Flush() override {}

private:
    int width_;
    int height_;
};

class PlainTextLayer : public TextLayer {
public:
    // The size loses its fraction here: 12.9 becomes 12.
    PlainTextLayer(const Varnis::Text& text, float size, FontStyle style)
        : TextLayer(text, static_cast<int>(size), style, "PlainTextLayer") {}
    Ref<Image> GetBuffer() override { return nullptr; }
};

// A driver without an engine. Letters are half as wide as they are high. Every picture is 20 × 10 pixels,
// except "missing.png", which does not exist.
class PlainDriver : public GraphicsDriver {
public:
    // Three letters at size 10 are 3 × 10 / 2 = 15 wide and 10 high. Letters count in UTF-16
    // units, so a sign that needs a surrogate pair is two wide. The result is true only beyond
    // testWidth; a text that fits exactly does not break.
    bool TestTextLineBreak(const Text& text, float size, FontStyle, int, float testWidth, float& realWidth,
                           float& realHeight) override {
        ++measurements;
        realWidth = static_cast<float>(LengthUtf16(text)) * size / 2;
        realHeight = size;
        return realWidth > testWidth;
    }
    void ReloadImage(Image&) override {}
    Ref<Image> CreateImage(std::string_view resource) override {
        // Noted before the name is checked, so requests for missing pictures are listed as well.
        loaded.emplace_back(resource);
        return resource.ends_with("missing.png") ? nullptr : MakeRef<PlainImage>(20, 10);
    }
    Ref<Image> CreateImage(const Ref<IO::Stream>&) override { return nullptr; }
    Ref<Image> CreateImage(std::span<const std::uint8_t>, int, int) override { return nullptr; }
    Ref<Image> CreateRGBImage(int width, int height, std::span<const std::uint32_t> rgba) override {
        // Keeps the pixels of the latest picture only; each call replaces those before.
        pixels.assign(rgba.begin(), rgba.end());
        return MakeRef<PlainImage>(width, height);
    }
    using GraphicsDriver::CreateRGBImage;
    Ref<TextLayer> CreateTextLayer(const Text& text, float size, FontStyle style) override {
        return MakeRef<PlainTextLayer>(text, size, style);
    }
    Ref<VertexBuffer> CreateVertexBuffer(int) override { return nullptr; }

    std::vector<std::uint32_t> pixels;
    std::vector<std::string> loaded;
    int measurements = 0;
};

}  // namespace Varnis::GUI::Display
