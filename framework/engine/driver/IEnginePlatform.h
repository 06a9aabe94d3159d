#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "base/geometry/Vector2.h"
#include "framework/archive/zip/Unzip.h"
#include "framework/core/base/Text.h"
#include "framework/gui/display/Color.h"
#include "framework/gui/display/TextLayer.h"
#include "platform/engine/assets/Texture.h"

namespace Varnis::Engine3D::Platform {

// What the engine driver leaves to the platform: writing with the system's font, copying pixels, and
// unpacking. Main thread only, except for the last two functions. `borderTime` means the same as in a
// TextLayer.
class IEnginePlatform {
public:
    using AtomicLong = Concurrent::AtomicLong;
    using Color = GUI::Display::Color;
    using FontStyle = GUI::Display::FontStyle;
    using MPQUpdater = MPQ::Updater::MPQUpdater;
    using RemoteFileInfo = MPQ::Updater::RemoteFileInfo;

    virtual ~IEnginePlatform() = default;

    // Gives a new picture of the text, and its size in pixels. `expectSize` is the size that the caller
    // expects, or 0. Never null: a text that cannot be written gives a transparent picture of 8 x 8 pixels.
    virtual std::shared_ptr<Engine::Texture> SysFontTexture(const Text& text, FontStyle style, float fontSize,
                                                            Color fontColor, int borderTime,
                                                            Color borderColor,
                                                            const Geometry::Vector2& expectSize, int& boundW,
                                                            int& boundH) = 0;

    // Whether the text is wider than `testWidth`. Also gives its size.
    virtual bool TestTextLineBreak(const Text& text, float size, FontStyle style, int borderTime,
                                   float testWidth, float& realWidth, float& realHeight) = 0;
    // Does the same as GraphicsDriver::MeasureBeginnings, if the platform can measure all beginnings at once.
    // Otherwise false.
    virtual bool MeasureBeginnings(const Text&, float /*size*/, FontStyle, int /*borderTime*/,
                                   std::vector<float>& /*widths*/, float& /*height*/) {
        return false;
    }

    // Copies a rectangle. Parts that lie outside of either picture are left out. Rows count from the bottom.
    virtual void CopyPixels(const Engine::Texture& src, int sx, int sy, int sw, int sh, Engine::Texture& dst,
                            int dx, int dy);

    // These two do what the functions of Zarcle::Unzip do. A platform that has a faster way replaces them.
    virtual bool NativeDecompressFile(const MPQUpdater& updater, const RemoteFileInfo& zip_file,
                                      const RemoteFileInfo& mpq_file, AtomicLong& current_unzip_bytes) {
        return Zarcle::Unzip::Zarcle_RunUnzipMPQ(updater, zip_file, mpq_file, current_unzip_bytes);
    }
    virtual bool NativeDecompressMemory(std::span<const std::uint8_t> src, std::span<std::uint8_t> dst) {
        return Zarcle::Unzip::Zarcle_DecompressZ(src, dst);
    }
};

// Stands in until the platform is known. It cannot write texts.
class DummyEnginePlatform final : public IEnginePlatform {
public:
    std::shared_ptr<Engine::Texture> SysFontTexture(const Text&, FontStyle, float, Color, int, Color,
                                                    const Geometry::Vector2&, int& boundW,
                                                    int& boundH) override {
        boundW = boundH = 8;
        return Engine::Texture::Create(boundW, boundH);
    }
    bool TestTextLineBreak(const Text&, float, FontStyle, int, float, float& realWidth,
                           float& realHeight) override {
        realWidth = realHeight = 8;
        return false;
    }
    void CopyPixels(const Engine::Texture&, int, int, int, int, Engine::Texture&, int, int) override {}
};

}  // namespace Varnis::Engine3D::Platform
