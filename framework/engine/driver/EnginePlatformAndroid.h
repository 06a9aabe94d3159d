#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "framework/engine/driver/IEnginePlatform.h"
#include "framework/engine/driver/JavaClass.h"
#include "framework/engine/driver/WWWHelper.h"

namespace Varnis::Engine3D_Android {

// Reads the package of the app through the Java side. What fails there raises a JavaError.
class AndroidWWWHelper final : public Engine3D::Impl::WWWHelper {
public:
    AndroidWWWHelper();

    bool isFileExists(const std::string& path) override;
    IO::ResourceData getJavaData(const std::string& path) override;

private:
    JavaClass helper_;
};

// Writes with the font of the device. What fails on the Java side is an error in the log, and gives nothing.
class AndroidSysFont {
public:
    AndroidSysFont();

    // For the texts that follow.
    void sysSetFont(std::string_view fontName, GUI::Display::FontStyle fontStyle, float fontSize);
    // The size in pixels.
    bool sysFontTest(const Text& pText, int bgCount, int expectSizeW, int expectSizeH, int& outW, int& outH);
    // Four bytes for each pixel: red, green, blue, alpha.
    Engine::JavaBytes sysFontGetPixels(const Text& pText, GUI::Display::Color fontColor, int bgCount,
                                       GUI::Display::Color bgColor, int pixelW, int pixelH);

private:
    template <class Ask>
    auto Try(Ask ask) -> decltype(ask(std::declval<const Engine::IJavaClass&>()));

    JavaClass class_;
};

// What the engine driver needs of an Android device. It brings the way to the files in the app's package.
class EnginePlatformAndroid final : public Engine3D::Platform::IEnginePlatform {
public:
    std::shared_ptr<Engine::Texture> SysFontTexture(const Text& text, FontStyle style, float fontSize,
                                                    Color fontColor, int borderTime, Color borderColor,
                                                    const Geometry::Vector2& expectSize, int& boundW,
                                                    int& boundH) override;
    bool TestTextLineBreak(const Text& text, float size, FontStyle style, int borderTime, float testWidth,
                           float& realWidth, float& realHeight) override;

private:
    AndroidWWWHelper packageFiles_;
    AndroidSysFont mSysFont;
};

}  // namespace Varnis::Engine3D_Android
