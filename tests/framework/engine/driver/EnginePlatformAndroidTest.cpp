/*
 * Tests the Android platform without a device, by giving the application a Java side that the test
 * controls. Phone answers the calls for packaged files and text drawing from its public fields and
 * notes the text calls, so a test can change an answer and then check both the result and the
 * arguments sent. The last test swaps in SdkStandIn with a real font to check actual pixels.
 * Copying pixels between textures needs no Java side at all.
 */
#include <gtest/gtest.h>

#include "framework/engine/driver/EnginePlatformAndroid.h"
#include "platform/engine/Application.h"
#include "platform/publisher/JavaNames.h"
#include "platform/publisher/JavaTable.h"
#include "platform/publisher/SdkStandIn.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/platform/fonts/SmallFont.h"

namespace Varnis::Engine3D_Android {
namespace {

using Engine::JavaBytes;
using Engine::JavaValue;
using Engine::Texture;
using GUI::Display::Color;
using GUI::Display::FontStyle;
using Publisher::JavaTable;
using Strings = std::vector<std::string>;

// A phone that gives the answers of the test.
class Phone : public Engine::IJavaSide {
public:
    // Any name other than the two known ones gets the text class, so a misspelt class name would
    // not show up here as missing.
    std::shared_ptr<Engine::IJavaClass> OpenClass(std::string_view name) override {
        if (name == kPlayerClass) return JavaTable::MakeClass({{"currentActivity", activity}});
        if (name == Publisher::kPackageFilesClass) return Package();
        return Letters();
    }
    std::shared_ptr<Engine::IJavaObject> MakeListener(std::string_view, Listener) override { return nullptr; }

    const std::shared_ptr<Engine::IJavaObject> activity = std::make_shared<JavaTable>(JavaTable::Methods());
    int inits = 0;
    bool canMeasure = true;
    int width = 3, height = 2;
    // Exactly enough for the default size: 3 * 2 pixels of 4 bytes each.
    JavaBytes pixels = std::vector<std::uint8_t>(24, 7);
    Strings calls;

private:
    std::shared_ptr<Engine::IJavaClass> Package() {
        // The helper must hand over the same activity that the player class offers. The count
        // shows how often it does so.
        const auto init = [this](JavaTable::Arguments arguments) {
            EXPECT_EQ(std::get<std::shared_ptr<Engine::IJavaObject>>(arguments[0]), activity);
            ++inits;
            return JavaValue();
        };
        const auto has = [](JavaTable::Arguments path) { return std::get<std::string>(path[0]) == "a"; };
        // A missing file is answered with a null array rather than an empty one, which getJavaData
        // has to pass on as nullopt.
        const auto read = [has](JavaTable::Arguments path) {
            return JavaValue(has(path) ? JavaBytes({1, 2}) : std::nullopt);
        };
        return JavaTable::MakeClass({}, {{"init", init}, {"isFileExists", has}, {"getBytes", read}});
    }

    std::shared_ptr<Engine::IJavaClass> Letters() {
        // Writes a call as its name followed by its texts, whole numbers and floats; values of
        // other types are left out. Floats get six decimals, so 20.5 appears as 20.500000.
        const auto note = [this](std::string call, JavaTable::Arguments arguments) {
            for (const JavaValue& value : arguments) {
                if (const auto* text = std::get_if<std::string>(&value)) call += " " + *text;
                if (const auto* number = std::get_if<std::int32_t>(&value))
                    call += " " + std::to_string(*number);
                if (const auto* size = std::get_if<float>(&value)) call += " " + std::to_string(*size);
            }
            calls.push_back(call);
        };
        // The methods and the two computed fields read the phone's members when they are asked, so
        // a test may change an answer between two calls.
        return JavaTable::MakeClass(
            {},
            {{"sysSetFont",
              [note](JavaTable::Arguments arguments) {
                  note("font", arguments);
                  return JavaValue();
              }},
             {"sysFontTest",
              [this, note](JavaTable::Arguments arguments) {
                  note("test", arguments);
                  return JavaValue(canMeasure);
              }},
             {"sysFontGetPixels",
              [this, note](JavaTable::Arguments arguments) {
                  note("pixels", arguments);
                  return JavaValue(pixels);
              }}},
            {{"sysFontTestW", [this] { return width; }}, {"sysFontTestH", [this] { return height; }}});
    }
};

class EnginePlatformAndroidTest : public testing::Test {
protected:
    // Draws a text and returns its size, such as "3 x 2". The placeholder has "8 x 8".
    std::string Write() {
        // Both start at 0, so the comparison with the texture shows that the call filled them in,
        // also when it falls back to the placeholder.
        int width = 0, height = 0;
        const auto texture = platform.SysFontTexture("Go", FontStyle::STYLE_BOLD, 20.5f, Color(0xFF0000FF), 8,
                                                     Color(0x000000FF), {50, 40}, width, height);
        EXPECT_EQ(texture->Width(), width);
        EXPECT_EQ(texture->Height(), height);
        return std::to_string(width) + " x " + std::to_string(height);
    }

    EnginePlatformAndroid platform;
};

TEST_F(EnginePlatformAndroidTest, ReadsThePackageOfEachApplication) {
    // The helper is a single object for the whole process, while applications come and go. It
    // therefore has to initialise itself once for each new Java side, not once for good and not at
    // every call.
    Engine3D::Impl::WWWHelper& files = Engine3D::Impl::WWWHelper::Instance();
    EXPECT_EQ(ErrorOf([&] { files.isFileExists("a"); }), "There is no Java side");
    for (int i = 0; i < 2; ++i) {
        const auto java = std::make_shared<Phone>();
        const Engine::Application application({.java = java});
        EXPECT_TRUE(files.isFileExists("a"));
        EXPECT_FALSE(files.isFileExists("b"));
        EXPECT_EQ(files.getJavaData("a"), (std::vector<std::uint8_t>{1, 2}));
        EXPECT_EQ(files.getJavaData("b"), std::nullopt);
        EXPECT_EQ(java->inits, 1);
    }
}

TEST_F(EnginePlatformAndroidTest, WritesWithTheFontOfThePhone) {
    const auto java = std::make_shared<Phone>();
    const Engine::Application application({.java = java});
    EXPECT_EQ(Write(), "3 x 2");
    // The colour 0xFF0000FF does not fit a signed 32-bit number and arrives as 4278190335 -
    // 4294967296 = -16776961. The 3 and 2 at the end are the size measured just before.
    EXPECT_EQ(java->calls,
              (Strings{"font Helvetica 1 20.500000", "test Go 8 50 40", "pixels Go -16776961 8 255 3 2"}));

    // One byte less than the 24 needed, so the placeholder is returned instead of a texture with a
    // part missing.
    java->pixels->resize(23);
    EXPECT_EQ(Write(), "8 x 8") << "too few pixels";
    java->pixels = std::nullopt;
    EXPECT_EQ(Write(), "8 x 8");
    // An empty array matches a width of 0, since 0 * 2 * 4 = 0 bytes, so the size itself has to be
    // rejected.
    java->pixels.emplace();
    java->width = 0;
    EXPECT_EQ(Write(), "8 x 8") << "no size";
    java->canMeasure = false;
    EXPECT_EQ(Write(), "8 x 8");
}

TEST_F(EnginePlatformAndroidTest, TellsWhetherALineIsTooLong) {
    const auto java = std::make_shared<Phone>();
    const Engine::Application application({.java = java});
    const auto isTooLong = [&](float limit) {
        float width = 0, height = 0;
        const bool result =
            platform.TestTextLineBreak("Go", 9.9f, FontStyle::STYLE_PLAIN, 0, limit, width, height);
        EXPECT_EQ(width, 3);
        EXPECT_EQ(height, 2);
        return result;
    };
    // A line exactly as wide as the limit still fits. It is measured once, with 0 in place of the
    // limit, and the font size 9.9 is cut to 9.
    EXPECT_FALSE(isTooLong(3));
    EXPECT_EQ(java->calls, (Strings{"font Helvetica 0 9.000000", "test Go 0 0 0"}));
    EXPECT_TRUE(isTooLong(2.9f));
    // Only a line that is too long is measured again with the limit, which is cut from 2.9 to 2.
    EXPECT_EQ(java->calls.back(), "test Go 0 2 0");
}

TEST_F(EnginePlatformAndroidTest, CopiesWhatLiesWithinBothPictures) {
    Engine::Application application;
    const auto source = Texture::Create(4, 4);
    // The red values count from 1 to 16, row by row, so each copied pixel tells where it came
    // from.
    for (int i = 0; i < 16; ++i)
        source->SetPixel(i % 4, i / 4, {static_cast<std::uint8_t>(i + 1), 0, 0, 255});
    const struct {
        int sx, sy, sw, sh, dx, dy;
        std::string rows;  // the red values of the target, row by row from the bottom
    } cases[] = {
        {0, 0, 4, 4, 0, 0, "1 2 3 5 6 7 9 10 11 "}, {2, 3, 9, 9, 1, 2, "0 0 0 0 0 0 0 15 16 "},
        {-1, 0, 2, 1, 0, 0, "1 0 0 0 0 0 0 0 0 "},  {-5, 0, 5, 4, 0, 0, "0 0 0 0 0 0 0 0 0 "},
        {0, 0, 4, 4, 3, 0, "0 0 0 0 0 0 0 0 0 "},
    };
    // The second case keeps only 2 by 1 pixels, the 15 and 16 of the top row. In the third, the
    // column left of the source is dropped and the width shrinks to 1, but the target position
    // does not move, so the 1 lands at x = 0. Nothing is copied once no width is left or the
    // target starts outside.
    for (const auto& test : cases) {
        const auto target = Texture::Create(3, 3);
        platform.CopyPixels(*source, test.sx, test.sy, test.sw, test.sh, *target, test.dx, test.dy);
        std::string rows;
        for (int i = 0; i < 9; ++i) rows += std::to_string(target->Pixel(i % 3, i / 3).R) + " ";
        EXPECT_EQ(rows, test.rows);
    }
}

TEST_F(EnginePlatformAndroidTest, TheStandInWritesLikeAPhone) {
    const auto load = [] { return std::make_shared<Fonts::Font>(Fonts::ReadFont(Fonts::SmallFontBytes())); };
    const auto java = std::make_shared<Publisher::SdkStandIn>(Publisher::SdkStandIn::AgreeToAll, load);
    const Engine::Application application({.java = java});
    const auto write = [&](const char* text, int border, Geometry::Vector2 expected) {
        int width = 0, height = 0;
        return platform.SysFontTexture(text, FontStyle::STYLE_PLAIN, 40, Color(0xFF0000FF), border,
                                       Color(0x0000FFFF), expected, width, height);
    };
    // Sums up one part of the colour in these rows.
    const auto amount = [](const Texture& texture, int first, int end, std::uint8_t Engine::Colour::*part) {
        int sum = 0;
        for (int y = first; y < end; ++y)
            for (int x = 0; x < texture.Width(); ++x)
                sum += texture.Pixel(x, y).*part * texture.Pixel(x, y).A / 255;
        return sum;
    };
    const auto plain = write("T", 0, {});
    const int half = plain->Height() / 2;
    EXPECT_GT(amount(*plain, half, plain->Height(), &Engine::Colour::R),
              amount(*plain, 0, half, &Engine::Colour::R))
        << "the bar of a T is above";
    // Without a border its blue must not appear, even though the colour is passed along.
    EXPECT_EQ(amount(*plain, 0, plain->Height(), &Engine::Colour::B), 0);
    EXPECT_GT(amount(*write("T", 8, {}), 0, plain->Height(), &Engine::Colour::B), 0) << "a border";
    EXPECT_GT(write("TT", 0, {})->Width(), plain->Width());
    // A width of 10 in the expected size fixes the width of the texture, while 0 leaves a side to
    // the text.
    EXPECT_EQ(write("TT", 0, {10, 0})->Width(), 10);
}

}  // namespace
}  // namespace Varnis::Engine3D_Android
