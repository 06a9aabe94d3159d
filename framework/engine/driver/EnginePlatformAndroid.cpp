/*
 * Writes and measures text with the device's font and reads files from the app's package, both by
 * calls into Java classes. SysFontTexture takes three steps on one AndroidSysFont: set the font,
 * measure the text, fetch its pixels. The order matters, since the font applies to the texts that
 * follow and the pixels are asked for in the measured size. A Java error in the last two steps
 * comes back as an empty result, which SysFontTexture turns into a placeholder picture.
 */
#include "framework/engine/driver/EnginePlatformAndroid.h"

#include <cmath>
#include <span>
#include <stdexcept>

#include "platform/engine/Application.h"
#include "platform/publisher/JavaNames.h"

namespace Varnis::Engine3D_Android {

namespace {

using Engine::IJavaClass;
using Engine::Texture;

constexpr std::string_view fontName = "Helvetica";

void Report(const std::exception& error) {
    Engine::Application::Current().Log().Error(error.what());
}

// Null when there are too few pixels for the size.
std::shared_ptr<Texture> PictureOf(std::span<const std::uint8_t> pixels, int width, int height) {
    const auto bytes = std::as_bytes(pixels);
    try {
        return Texture::Create(width, height, Engine::PixelFormat::Rgba8, {bytes.begin(), bytes.end()});
    } catch (const std::invalid_argument&) {
        return nullptr;
    }
}

std::int32_t Packed(GUI::Display::Color colour) {
    // The bits stay the same and only the sign changes: 0xFF000000 is passed as -16777216.
    return static_cast<std::int32_t>(colour.RGBA);
}

}  // namespace

// ---- The package of the app

AndroidWWWHelper::AndroidWWWHelper()
    : helper_(Publisher::kPackageFilesClass, [](Engine::IJavaSide& java, const IJavaClass& opened) {
          // JavaClass::Get runs this inside each opening, so init has the activity before the
          // first question about a file. It cannot capture anything, because Begin is a plain
          // function pointer.
          opened.Call("init", {java.CurrentActivity()});
      }) {}

bool AndroidWWWHelper::isFileExists(const std::string& path) {
    return helper_.Get()->Call<bool>("isFileExists", {path});
}

IO::ResourceData AndroidWWWHelper::getJavaData(const std::string& path) {
    return helper_.Get()->Call<Engine::JavaBytes>("getBytes", {path});
}

// ---- Letters

AndroidSysFont::AndroidSysFont() : class_(Publisher::kSystemLettersClass) {}

template <class Ask>
auto AndroidSysFont::Try(Ask ask) -> decltype(ask(std::declval<const IJavaClass&>())) {
    try {
        return ask(*class_.Get());
    } catch (const Engine::JavaError& error) {
        Report(error);
        // An empty value of the type that ask returns: false, no bytes, or nothing for void.
        // Exceptions other than JavaError pass through.
        return decltype(ask(std::declval<const IJavaClass&>()))();
    }
}

void AndroidSysFont::sysSetFont(std::string_view font, GUI::Display::FontStyle fontStyle, float fontSize) {
    Try([&](const IJavaClass& sysFont) {
        sysFont.Call("sysSetFont", {font, static_cast<std::int32_t>(fontStyle), fontSize});
    });
}

bool AndroidSysFont::sysFontTest(const Text& pText, int bgCount, int expectSizeW, int expectSizeH, int& outW,
                                 int& outH) {
    return Try([&](const IJavaClass& sysFont) {
        // On failure outW and outH keep their values, on which TestTextLineBreak relies.
        if (!sysFont.Call<bool>("sysFontTest", {pText.View(), bgCount, expectSizeW, expectSizeH}))
            return false;
        outW = sysFont.StaticNumber("sysFontTestW");
        outH = sysFont.StaticNumber("sysFontTestH");
        return true;
    });
}

Engine::JavaBytes AndroidSysFont::sysFontGetPixels(const Text& pText, GUI::Display::Color fontColor,
                                                   int bgCount, GUI::Display::Color bgColor, int pixelW,
                                                   int pixelH) {
    return Try([&](const IJavaClass& sysFont) {
        return sysFont.Call<Engine::JavaBytes>(
            "sysFontGetPixels", {pText.View(), Packed(fontColor), bgCount, Packed(bgColor), pixelW, pixelH});
    });
}

std::shared_ptr<Texture> EnginePlatformAndroid::SysFontTexture(const Text& text, FontStyle style,
                                                               float fontSize, Color fontColor,
                                                               int borderTime, Color borderColor,
                                                               const Geometry::Vector2& expectSize,
                                                               int& boundW, int& boundH) {
    boundW = static_cast<int>(expectSize.X);
    boundH = static_cast<int>(expectSize.Y);
    mSysFont.sysSetFont(fontName, style, fontSize);
    // The bounds go in by value as the expected size and are overwritten with the measured one,
    // which then fixes the size of the picture.
    if (mSysFont.sysFontTest(text, borderTime, boundW, boundH, boundW, boundH)) {
        const auto pixels =
            mSysFont.sysFontGetPixels(text, fontColor, borderTime, borderColor, boundW, boundH);
        if (const auto texture = pixels ? PictureOf(*pixels, boundW, boundH) : nullptr) return texture;
    }
    // Also replaces a measured size when only the pixels failed, so the bounds match the
    // placeholder.
    boundW = boundH = 8;
    const auto placeholder = Texture::Create(boundW, boundH);
    placeholder->IsSmooth = false;
    return placeholder;
}

bool EnginePlatformAndroid::TestTextLineBreak(const Text& text, float size, FontStyle style, int borderTime,
                                              float testWidth, float& realWidth, float& realHeight) {
    mSysFont.sysSetFont(fontName, style, std::trunc(size));
    int width = 0, height = 0;
    // Measures without an expected size. When this fails, both sizes stay 0, and the text counts
    // as fitting into any testWidth from 0 up.
    mSysFont.sysFontTest(text, borderTime, 0, 0, width, height);
    realWidth = static_cast<float>(width);
    realHeight = static_cast<float>(height);
    if (testWidth >= realWidth) return false;
    // Measures again with testWidth as the expected width. For a text 130 wide and a testWidth of
    // 100, realWidth becomes the width found now, or stays 130 if this fails. realHeight keeps the
    // first measurement.
    mSysFont.sysFontTest(text, borderTime, static_cast<int>(testWidth), 0, width, height);
    realWidth = static_cast<float>(width);
    return true;
}

}  // namespace Varnis::Engine3D_Android
