#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "framework/engine/driver/images/EngineImage.h"
#include "framework/engine/driver/images/EngineTextLayer.h"
#include "framework/engine/driver/images/EngineVertexBuffer.h"
#include "framework/gui/display/GraphicsDriver.h"

namespace Varnis::Engine3D::Impl {

// Pictures, texts and vertices for the 2D runtime, made with the engine: the drawing side of the
// EngineDriver. When something cannot be made, the result is null, and the error is logged.
//
// A path to a picture begins like any other path of the EngineDriver. What is built into the program can be a
// texture or a file. A picture that came from a path can release its textures (EngineImage::ReleaseTexture).
class DrawingDriver : public GUI::Display::GraphicsDriver {
public:
    using FontStyle = GUI::Display::FontStyle;
    using Image = GUI::Display::Image;
    using TextLayer = GUI::Display::TextLayer;
    using VertexBuffer = GUI::Display::VertexBuffer;

    // If set, gives the path where a picture really lies.
    std::function<std::string(const std::string& path)> RedirectImage;
    // If set, gives a picture in place of one that is broken.
    std::function<Ref<EngineImage>(const std::string& path)> OnGetDefaultImg;

    virtual Ref<EngineImage> CreateEngineImage(std::string_view resource);
    virtual Ref<EngineImage> CreateEngineImage(const Ref<IO::Stream>& stream);
    virtual Ref<EngineImage> CreateEngineImage(std::span<const std::uint8_t> imageData, int imageOffset,
                                               int imageLength);
    // `rgba` has the pixels column by column, each column from the bottom up.
    virtual Ref<EngineImage> CreateEngineRGBImage(int width, int height, std::span<const std::uint32_t> rgba);
    virtual Ref<EngineImage> CreateEngineRGBImage(int width, int height);
    virtual Ref<EngineTextLayer> CreateEngineTextLayer(const Text& text, float size, FontStyle style);
    virtual Ref<EngineVertexBuffer> CreateEngineVertexBuffer(int capacity);

    // ---- GraphicsDriver

    bool TestTextLineBreak(const Text& text, float size, FontStyle style, int borderTime, float testWidth,
                           float& realWidth, float& realHeight) override;
    void MeasureBeginnings(const Text& text, float size, FontStyle style, int borderTime,
                           std::vector<float>& widths, float& height) override;
    void ReloadImage(Image& img) override;
    Ref<Image> CreateImage(std::string_view resource) override { return CreateEngineImage(resource); }
    Ref<Image> CreateImage(const Ref<IO::Stream>& stream) override { return CreateEngineImage(stream); }
    Ref<Image> CreateImage(std::span<const std::uint8_t> imageData, int imageOffset,
                           int imageLength) override {
        return CreateEngineImage(imageData, imageOffset, imageLength);
    }
    Ref<Image> CreateRGBImage(int width, int height, std::span<const std::uint32_t> rgba) override {
        return CreateEngineRGBImage(width, height, rgba);
    }
    Ref<Image> CreateRGBImage(int width, int height) override { return CreateEngineRGBImage(width, height); }
    Ref<TextLayer> CreateTextLayer(const Text& text, float size, FontStyle style) override {
        return CreateEngineTextLayer(text, size, style);
    }
    Ref<VertexBuffer> CreateVertexBuffer(int capacity) override { return CreateEngineVertexBuffer(capacity); }
};

}  // namespace Varnis::Engine3D::Impl
