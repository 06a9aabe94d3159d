/*
 * Tests drawing, text and input of the canvas without a real window. EngineGraphics collects
 * shapes between Begin and End and offers them as points, triangles and layers, which the first
 * tests examine directly. The later ones build a scene under a DisplayRoot, feed a scripted window
 * with clicks and keys, and let one step of the application's loop carry them to the scene and
 * draw a new picture. Engine driver and platform are global, so each test runs inside the fixture
 * that sets them.
 */
#include <gtest/gtest.h>

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Utf16.h"
#include "framework/engine/canvas/EngineCanvas.h"
#include "framework/engine/canvas/FileNode.h"
#include "framework/engine/canvas/FontPlatform.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/gui/UIFactory.h"
#include "framework/gui/scenegraph/DisplayRoot.h"
#include "platform/window/ScriptedWindow.h"

namespace Varnis::Engine3D::Canvas {
namespace {

using namespace std::chrono_literals;
using Geometry::Vector2;
using GUI::Display::Color;
using GUI::Display::Trans;
using Impl::EngineDriver;

// The platform with its small font stays for the whole process, while each test gets its own
// engine driver, window and application. The members exist before the body of the constructor
// runs.
class EngineCanvasTest : public testing::Test {
protected:
    EngineCanvasTest() {
        // Only the first call in a process has an effect.
        EngineDriver::SetDirver(MakeRef<FontPlatform>(
            std::make_shared<Fonts::Font>(Fonts::ReadFont(IO::ReadAllBytes("tests/files/Small.font")))));
        EngineDriver::SetEngineDriver(MakeRef<EngineDriver>());
    }
    // Takes the driver away while the application still exists, since members are destroyed after
    // this body.
    ~EngineCanvasTest() override { EngineDriver::SetEngineDriver(nullptr); }

    // Declared before the application, which is given this window when it is created.
    const std::shared_ptr<Window::ScriptedWindow> window = std::make_shared<Window::ScriptedWindow>();
    Engine::Application application{{.window = window}};
};

TEST_F(EngineCanvasTest, WhatIsAlikeIsOneLayer) {
    EngineGraphics context;
    GUI::Display::Graphics& g = context;
    context.Begin();
    const auto image = EngineDriver::EngineInstance().CreateRGBImage(4, 2);
    // Draws a square at the top and a picture at 50 below it. The calls are 100 apart, so nothing
    // overlaps and six shapes can be sorted into two layers, one of squares and one of pictures.
    const auto draw = [&](float x) {
        g.FillRect(x, 0, 5, 5);
        g.BeginImage(image);
        g.DrawImage(x, 50);
    };
    draw(0), draw(100), draw(200);
    context.End();
    EXPECT_EQ(2u, context.Result().Layers.size());

    context.Begin();
    draw(0);
    // Draws the picture chosen inside draw once more, now over the first square. The square that
    // follows covers it again, so it cannot join the layer of the first one without ending up
    // below the picture.
    g.DrawImage(1, 1);
    g.FillRect(0, 0, 5, 5);
    context.End();
    EXPECT_EQ(3u, context.Result().Layers.size()) << "the last one lies over a picture";

    // Shapes that lie outside the clip are left out. A shape that lies partly inside is clipped.
    context.Begin();
    // Moves the origin to 100, so the clip covers 100 to 110. The first square, from 102 to 107,
    // lies inside and needs no clipping; the second begins at 120 and is dropped.
    g.Translate(100, 0);
    g.SetClip(0, 0, 10, 10);
    g.FillRect(2, 2, 5, 5);
    g.FillRect(20, 2, 5, 5);
    // PopClip brings back the clip from 100 to 110 but not the origin, which stays at 150.
    g.PushClip();
    g.Translate(50, 0);
    g.SetClip(0, 0, 10, 10);
    g.PopClip();
    // From 150 - 45 = 105 the shape reaches to 155, beyond the clip's edge at 110. It therefore
    // needs a layer of its own with the clip set.
    g.FillRect(-45, 2, 50, 5);
    context.End();
    ASSERT_EQ(2u, context.Result().Layers.size());
    EXPECT_FALSE(context.Result().Layers[0].IsClipped);
    EXPECT_EQ(100, context.Result().Layers[1].Clip.Left);
    image->Dispose();
}

TEST_F(EngineCanvasTest, TurnsPictures) {
    const auto image = EngineDriver::EngineInstance().CreateRGBImage(4, 2);
    // Which corner of the picture is drawn at the upper left, and which at the upper right. 0 is the upper
    // left corner of the picture; the others follow clockwise.
    const struct {
        Trans trans;
        int left, right;
    } cases[] = {{Trans::TRANS_NONE, 0, 1},          {Trans::TRANS_ROT90, 3, 0},
                 {Trans::TRANS_ROT180, 2, 3},        {Trans::TRANS_ROT270, 1, 2},
                 {Trans::TRANS_MIRROR, 1, 0},        {Trans::TRANS_MIRROR_ROT90, 2, 1},
                 {Trans::TRANS_MIRROR_ROT180, 3, 2}, {Trans::TRANS_MIRROR_ROT270, 0, 3}};
    // Places in the texture, where the second number grows upwards: the upper left corner is (0,
    // 1). The order matches the numbering of the table.
    const Vector2 corners[] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
    for (const auto& one : cases) {
        EngineGraphics context;
        GUI::Display::Graphics& g = context;
        context.Begin();
        g.BeginImage(image);
        g.DrawImageTrans(10, 20, one.trans);
        context.End();
        const auto& points = context.Result().Points;
        // Quarter turns have odd numbers in the enum, and they swap the sides. The 4 by 2 picture
        // at (10, 20) then ends at (12, 24) instead of (14, 22). New values of Trans have to keep
        // to this.
        const bool isOnSide = (static_cast<int>(one.trans) & 1) != 0;
        EXPECT_EQ(Vector2(10, 20), points[0].Place);
        EXPECT_EQ(Vector2(isOnSide ? 12 : 14, isOnSide ? 24 : 22), points[2].Place);
        EXPECT_EQ(corners[one.left], points[0].Texture) << static_cast<int>(one.trans);
        EXPECT_EQ(corners[one.right], points[1].Texture) << static_cast<int>(one.trans);
    }
    image->Dispose();
}

TEST_F(EngineCanvasTest, FillsWhatIsNotConvex) {
    EngineGraphics context;
    GUI::Display::Graphics& g = context;
    context.Begin();
    // A square of 10 by 10 with a notch cut in from one side, its first corner repeated at the
    // end. The notch has a base of 10 and a depth of 8, so 100 - 40 = 60 remain. A simple fan from
    // the first corner would cover 50 + 15 + 25 = 90.
    const Vector2 arrow[] = {{0, 0}, {10, 0}, {10, 10}, {5, 2}, {0, 10}, {0, 0}};
    g.FillPolygon(arrow);
    context.End();
    const auto& picture = context.Result();
    float area = 0;
    // Five corners give three triangles, that is nine indices.
    for (std::size_t i = 0; i < 9; i += 3) {
        const auto at = [&](std::size_t k) { return picture.Points[picture.Triangles[i + k]].Place; };
        const Vector2 a = at(1) - at(0), b = at(2) - at(0);
        // Half the cross product of two sides is the area, and abs makes the direction of the
        // corners irrelevant.
        area += std::abs(a.X * b.Y - a.Y * b.X) / 2;
    }
    EXPECT_FLOAT_EQ(60, area);
}

TEST_F(EngineCanvasTest, WritesAndMeasures) {
    auto& driver = EngineDriver::EngineInstance();
    std::vector<float> fast, slow;
    float height = 0;
    const Text text = "To AVA: 一丁七万，丈三 😀 well";
    driver.MeasureBeginnings(text, 28, {}, 0, fast, height);
    // The qualified name calls the version of the base class, which the driver's own faster one
    // has to match for each beginning of the text.
    driver.GraphicsDriver::MeasureBeginnings(text, 28, {}, 0, slow, height);
    // Counted in UTF-16 units the face takes up 16 and 17, so a beginning of 17 units ends between
    // its halves.
    slow[std::size_t(17)] = fast[std::size_t(17)];  // lies within a character, where both may differ
    EXPECT_EQ(slow, fast);

    EngineGraphics context;
    GUI::Display::Graphics& g = context;
    context.Begin();
    g.SetFontSize(20);
    const Vector2 line = g.MeasureString("To AVA well"), lines = g.MeasureString("To AVA well", 80);
    // A width of 80 breaks the text once, which makes it exactly twice as high.
    EXPECT_EQ(2 * line.Y, lines.Y);
    g.DrawString("To AVA well", Vector2(100, 100), GUI::Display::Anchor::ANCHOR_RIGHT);
    context.End();
    ASSERT_EQ(1u, context.Result().Layers.size());
    // The anchor puts the right end of the text at 100, so its first point lies one text width to
    // the left.
    EXPECT_EQ(100 - line.X, context.Result().Points[0].Place.X);
    g.Dispose();
}

TEST_F(EngineCanvasTest, StylesShow) {
    // The amount of ink in the upper and in the lower half, and its average distance from the left in pixels.
    // FullRows counts rows without a gap.
    struct Ink {
        float Upper = 0, Lower = 0, UpperX = 0, LowerX = 0;
        int FullRows = 0;
    };
    // Draws two upright strokes in the given style and measures where the ink lies. The gap
    // between the letters keeps plain rows from being full.
    const auto write = [](GUI::Display::FontStyle style) {
        const auto layer = EngineDriver::EngineInstance().CreateTextLayer("ll", 28, style);
        layer->SetBorderTime(0);
        const auto texture = layer->GetBuffer().As<Impl::EngineImage>()->Texture();
        Ink ink;
        for (int y = 0; y < texture->Height(); ++y) {
            // Rows of the texture count from the bottom, so the higher half of y is the upper half
            // of the letters.
            const bool isUpper = 2 * y > texture->Height();
            bool isFull = true;
            for (int x = 0; x < texture->Width(); ++x) {
                const float alpha = texture->Pixel(x, y).A;
                (isUpper ? ink.Upper : ink.Lower) += alpha;
                (isUpper ? ink.UpperX : ink.LowerX) += alpha * static_cast<float>(x);
                isFull = isFull && alpha > 0;
            }
            ink.FullRows += isFull;
        }
        // Turns the sums into averages weighted by the ink. Both halves must contain some, or this
        // divides by zero.
        ink.UpperX /= ink.Upper;
        ink.LowerX /= ink.Lower;
        layer->Dispose();
        return ink;
    };
    using enum GUI::Display::FontStyle;
    const Ink plain = write(STYLE_PLAIN), bold = write(STYLE_BOLD), italic = write(STYLE_ITALIC);
    EXPECT_GT(bold.Upper, plain.Upper * 1.05f);
    EXPECT_NEAR(plain.UpperX, plain.LowerX, 0.5f);
    // Slanted letters have their upper ink further right, by more than one pixel here.
    EXPECT_GT(italic.UpperX, italic.LowerX + 1);
    EXPECT_EQ(0, plain.FullRows);
    // Only a line under the text joins the letters, so at least one row has no gap.
    EXPECT_GT(write(STYLE_BOLD_ITALIC_UNDERLINED).FullRows, 0);
}

TEST_F(EngineCanvasTest, EachFrameBeginsAnew) {
    EngineGraphics context;
    GUI::Display::Graphics& g = context;
    // Read before the first frame, these are the defaults to which Begin has to return.
    const float size = g.CurrentFontSize(), pen = g.CurrentPenSize();
    context.Begin();
    g.SetFontSize(40);
    g.SetPenSize(7);
    // Left open on purpose: the next Begin must drop the saved font, so that PopFont finds nothing
    // and throws.
    g.PushFont();
    context.End();
    context.Begin();
    EXPECT_EQ(size, g.CurrentFontSize());
    EXPECT_EQ(pen, g.CurrentPenSize());
    EXPECT_THROW(g.PopFont(), InvalidOperationException);

    // Text between BeginImage and DrawImage does not replace the picture.
    const auto image = EngineDriver::EngineInstance().CreateRGBImage(4, 2);
    g.BeginImage(image);
    g.DrawString("well", Vector2(50, 50));
    g.DrawString("well", Geometry::RectangleF(50, 50, 90, 20));
    g.DrawImage(1, 1);
    context.End();
    const auto& points = context.Result().Points;
    // The last four points belong to the picture, and the second from the end is its far corner:
    // (1, 1) plus 4 by 2 gives (5, 3). Had a text become the current picture, its size would show
    // here.
    EXPECT_EQ(Vector2(5, 3), points[points.size() - 2].Place);
    image->Dispose();
    g.Dispose();
}

TEST_F(EngineCanvasTest, TextsComeFromTheFactory) {
    // Counts the text layers and leaves the making of them to the base class. The object is not
    // handed to anyone here, yet text drawn directly and text from a file both have to pass
    // through it.
    struct Factory final : GUI::UIFactory {
        Ref<GUI::RichText::RichTextLayer> CreateRichTextLayer(
            float width, GUI::RichText::RichTextAlignment anchor) override {
            ++Made;
            return UIFactory::CreateRichTextLayer(width, anchor);
        }
        int Made = 0;
    } factory;
    EngineGraphics context;
    GUI::Display::Graphics& g = context;
    context.Begin();
    g.DrawString("well", Vector2(50, 50));
    context.End();
    EXPECT_EQ(1, factory.Made);
    const std::string letter = "<letter>well</letter>";
    ShowFile("letter.xml", BytesOf(letter));
    EXPECT_EQ(2, factory.Made);
    g.Dispose();
}

TEST_F(EngineCanvasTest, HearsWhatArrivesInTheWindow) {
    using namespace GUI::SceneGraph;
    EngineCanvas canvas(application);
    DisplayRoot root(canvas);
    const auto square = MakeRef<DisplayNode>();
    // The node draws a square of 50 by 50, and the component below covers the same area, so what
    // is seen is what can be clicked.
    square->DrawBegin.Add(
        [](DisplayNode&, const GraphicsArgs& args) { args.Graphics.FillRect(0, 0, 50, 50); });
    root.AddChild(square);
    const auto component =
        square->Components().AddComponent(MakeRef<RectInteracviteComponent>(0.0f, 0.0f, 50.0f, 50.0f));
    std::string heard;
    component->MouseClick.Add([&](InteractiveComponent&, const MouseArgs& args) {
        // The location is relative to the square, whose origin lies in the middle of the canvas.
        heard += args.Location == Vector2(10, 20) ? "click " : "elsewhere ";
    });
    canvas.KeyDown.Add([&](IDisplayCanvas&, const KeyboardArgs& args) {
        heard += args.KeyCode == Keys::D3 && args.Shift ? "3 " : "";
    });
    canvas.KeyPress.Add(
        [&](IDisplayCanvas&, const KeyboardArgs& args) { heard += static_cast<char>(args.KeyChar); });
    const Vector2 size = canvas.Size();
    // The window counts pixels from the bottom, the canvas from the top.
    const Vector2 place(size.X / 2 + 10, size.Y - (size.Y / 2 + 20));
    window->Click(place);
    application.Loop().Step(16ms);
    window->Tap(place);
    application.Loop().Step(16ms);
    window->Press(Window::Key::LeftShift);
    window->Press(Window::Key::Digit3);
    window->Arrive(Window::TextTyped{"#"});
    // The work is queued after the keys, but is expected before them: the step runs queued work
    // first and passes on the input then.
    canvas.Invoke([&] { heard += "work "; });
    application.Loop().Step(16ms);
    EXPECT_EQ("click click work 3 #", heard);
    // Three steps of the loop have run so far, and each counted as one tick.
    EXPECT_EQ(3, root.Tick());
    EXPECT_FALSE(canvas.Picture().Layers.empty());

    // A finger can drag things, too.
    window->Touch(place, Window::FingerPhase::Began);
    application.Loop().Step(16ms);
    // The finger moves 30 to the right between two steps, and the square, which began at 0,
    // follows by the same distance.
    window->Touch(place + Vector2(30, 0), Window::FingerPhase::Moved);
    application.Loop().Step(16ms);
    EXPECT_EQ(30, square->Position().X);
}

TEST_F(EngineCanvasTest, ShowsEachKindOfFile) {
    using namespace GUI::SceneGraph;
    // Relative to the working directory. The art has to be built before this test can find its
    // files.
    const std::filesystem::path folder = "build/art/res/canvas";
    // How many nodes of the picture can be clicked.
    const struct {
        // The same card and the same toys are stored as XML and in binary form, and both forms
        // must give equal counts.
        const char* file;
        int things;
    } cases[] = {
        {"card.gui.xml", 7}, {"card.gui.bin", 7}, {"toys.xml", 5}, {"toys.bin", 5}, {"letter.xml", 1}};
    for (const auto& one : cases) {
        EngineCanvas canvas(application);
        DisplayRoot root(canvas);
        root.IsShowCrosshair = false;
        root.AddChild(ShowFile(folder / one.file));
        application.Loop().Step(16ms);
        int things = 0;
        root.ForEachChildren(
            [&](const Ref<DisplayNode>& node) {
                // Adds 1 for a node that has an interactive component and 0 for one without.
                things += node->GetComponentAs<InteractiveComponent>() != nullptr;
            },
            true);
        EXPECT_EQ(one.things, things) << one.file;
        EXPECT_GT(canvas.Picture().Layers.size(), 1u) << one.file;
    }
    EXPECT_THROW(ShowFile(folder / "nothing.xml"), Exception);
    // The tag is not closed, so the text cannot be read. Like a missing file, this must throw and
    // not give an empty node.
    const std::string broken = "<letter>";
    EXPECT_THROW(ShowFile("a.xml", BytesOf(broken)), Exception);
}

TEST_F(EngineCanvasTest, LinksAnswer) {
    using namespace GUI::SceneGraph;
    const std::string letter =
        "<letter size='20'>Here is what we ask of you <s link='map'>and here is the way</s></letter>";
    EngineCanvas canvas(application);
    DisplayRoot root(canvas);
    root.IsShowCrosshair = false;
    root.AddChild(ShowFile("letter.xml", BytesOf(letter)));
    // Clicks at the given distance from the middle, lets one step handle the click and draw, and
    // returns how many layers the new picture has.
    const auto layersAfterClick = [&](float x) {
        window->Click(canvas.Size() / 2 + Vector2(x, 0));
        application.Loop().Step(16ms);
        return canvas.Picture().Layers.size();
    };
    // A click beside the link gives the number to compare with. The click on the link adds layers
    // for the answer, and another one beside it has to bring the count back.
    const std::size_t beside = layersAfterClick(-300);
    EXPECT_GT(layersAfterClick(60), beside) << "it says where it leads";
    EXPECT_EQ(beside, layersAfterClick(-300));
}

}  // namespace
}  // namespace Varnis::Engine3D::Canvas
