#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "framework/engine/driver/IEnginePlatform.h"
#include "framework/engine/driver/JavaClass.h"
#include "framework/engine/driver/WWWHelper.h"

namespace Varnis::Engine3D_Android {

// Reads files in the app's package through the Java side. An error there raises a JavaError.
class AndroidWWWHelper final : public Engine3D::Impl::WWWHelper {
public:
    AndroidWWWHelper();

    bool isFileExists(const std::string& path) override;
    IO::ResourceData getJavaData(const std::string& path) override;

private:
    JavaClass helper_;
};

// Writes with the font of the device, through the Java side. An error there is logged, and the result is
// empty.
class AndroidSysFont {
public:
    AndroidSysFont();

    // Sets the font for the texts that follow.
    void sysSetFont(std::string_view fontName, GUI::Display::FontStyle fontStyle, float fontSize);
    // Finds the size of the text in pixels. False when that fails.
    bool sysFontTest(const Text& pText, int bgCount, int expectSizeW, int expectSizeH, int& outW, int& outH);
    // The picture of the text, with four bytes for each pixel: red, green, blue, alpha.
    Engine::JavaBytes sysFontGetPixels(const Text& pText, GUI::Display::Color fontColor, int bgCount,
                                       GUI::Display::Color bgColor, int pixelW, int pixelH);

private:
    template <class Ask>
    auto Try(Ask ask) -> decltype(ask(std::declval<const Engine::IJavaClass&>()));

    JavaClass class_;
};

// The platform of an Android device: letters, and the files in the app's package.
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
