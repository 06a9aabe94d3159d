/*
 * Checks what the root hands over for drawing: layers, points and whether something covers the
 * whole screen. The tests change nodes and call Picture on the root again, which builds the result
 * from their present state. Shapes come from the small drawings below, and a plain area or a
 * letter counts as four points.
 */
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Loader.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

constexpr const char* Square =
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="20" height="24" viewBox="0 0 20 24"
  data-corners="4 4 4 8" data-outside="0 0 0 4"><rect width="20" height="24" fill="#39A7FF"/></svg>)";
constexpr const char* Wall =
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="16" height="9" viewBox="0 0 16 9">
  <rect width="16" height="9" fill="#39A7FF"/></svg>)";
// Leaves the last of 16 columns empty, so it is like the wall except for transparent pixels at the
// right.
constexpr const char* Gap =
    R"(<svg xmlns="http://www.w3.org/2000/svg" width="16" height="9" viewBox="0 0 16 9">
  <rect width="15" height="9" fill="#39A7FF"/></svg>)";
constexpr const char* Row = R"(Kind: button
Size: 300 80
Children:
  face: image
    Picture: square
    Size: 300 80
  title: text
    At: 20 0
    Size: 260 80
    Text: Go
    Style: body
)";

class PictureTest : public UiTest {
protected:
    void SetUp() override {
        Load({{"square.svg", Square}, {"wall.svg", Wall}, {"gap.svg", Gap}, {"row.txt", Row}});
    }
};

TEST_F(PictureTest, WhatSharesAPictureIsDrawnTogether) {
    // The rows are 80 high and stand 100 apart, so none covers another and their order does not
    // matter for drawing.
    for (int i = 0; i < 10; ++i) Show("row")->SetPosition({0, static_cast<float>(100 * i)});
    // One layer for all faces, and one for all letters.
    EXPECT_EQ(root->Picture().Layers.size(), 2u);
    // A row that covers another one has to be drawn after its letters.
    root->ChildAt(9)->SetPosition({0, 820});
    // Faces and letters of the other rows, then the face and the letters of the moved one.
    EXPECT_EQ(root->Picture().Layers.size(), 4u);
    root->ChildAt(9)->SetVisible(false);
    EXPECT_EQ(root->Picture().Layers.size(), 2u);
}

TEST_F(PictureTest, NothingIsDrawnBehindWhatCoversTheScreen) {
    root->SetScreen({.size = {1280, 720}});
    Show("row");
    const Ref<Graph> cover = MakeRef<Graph>();
    cover->SetColour({0, 0, 255, 255});
    root->AddChild(cover);
    // Asks for a new picture at each call, so it sees changes made just before.
    const auto covers = [&] { return root->Picture().CoversScreen; };

    struct Case {
        const char* What;
        bool Covers;
        std::function<void()> Change;
    };
    // Except for the first, each case breaks one condition for covering: size, place, rotation,
    // alpha, colour, blur or visibility.
    const Case cases[] = {
        {"as large as the screen", true, [&] { cover->SetSize(root->Size()); }},
        {"too short", false, [&] { cover->SetSize(root->Size() - Vector2(0, 2)); }},
        {"moves away", false,
         [&] {
             cover->SetPosition({3, 0});
         }},
        {"turned", false, [&] { cover->SetRotation(10); }},
        {"fades", false, [&] { cover->SetAlpha(0.9f); }},
        {"glass", false,
         [&] {
             cover->SetColour({0, 0, 255, 250});
         }},
        {"blurred", false, [&] { cover->SetBlur(0.5f); }},
        {"hidden", false, [&] { cover->SetVisible(false); }},
    };
    for (const auto& [what, doesCover, change] : cases) {
        // Sets everything back that a case may have changed, so that the cases do not depend on
        // their order. A new case with another property needs a line here.
        cover->SetSize(root->Size());
        cover->SetPosition({});
        cover->SetRotation(0);
        cover->SetAlpha(1);
        cover->SetColour({0, 0, 255, 255});
        cover->SetBlur(0);
        cover->SetVisible(true);
        change();
        EXPECT_EQ(covers(), doesCover) << what;
        // The row below it is a picture and letters, which are left out.
        EXPECT_EQ(root->Picture().Points.size() == 4, doesCover) << what;
    }

    // A picture without transparent pixels covers the screen, too, in both ways to fill its area.
    root->RemoveChild(cover);
    const auto picture = MakeRef<Loader>();
    picture->SetSize(root->Size());
    root->AddChild(picture);
    // The screen of 1280 x 720 has the same shape as the pictures of 16 x 9, so both ways fill it
    // without a rest.
    for (const Fill fill : {Fill::Stretch, Fill::Cover}) {
        picture->SetFill(fill);
        picture->SetIcon("ui://Test/wall");
        EXPECT_TRUE(covers());
        picture->SetIcon("ui://Test/gap");
        EXPECT_FALSE(covers());
    }
}

TEST_F(PictureTest, CornersStayAndEdgesLieOutside) {
    const auto row = Show("row");
    // Without the title, the points are those of the face alone.
    row->Child("title")->SetVisible(false);
    const auto& points = root->Picture().Points;
    // Fixed corners cut the picture into 3 x 3 parts of four points each.
    ASSERT_EQ(points.size(), 36u);
    EXPECT_EQ(points.front().Place, Vector2(0, 0));
    EXPECT_EQ(points[2].Place, Vector2(4, 4));
    // This is the far corner of the last part. It lies at 80 + 4 because the picture has 4 units
    // outside the node at the bottom.
    EXPECT_EQ(points[34].Place, Vector2(300, 84));
    // The corner has the same size in the sheet, where a unit is two pixels.
    const auto& sheet = *row->Child<Image>("face")->Picture()->Sheet->Texture;
    // The corner is 4 units wide, so it takes 8 pixels in the sheet.
    EXPECT_NEAR((points[2].Texture.X - points[0].Texture.X) * static_cast<float>(sheet.Width()), 8, 0.01);
}

TEST_F(PictureTest, LettersFindRoomOnceOthersAreGone) {
    const auto show = [&](float size) {
        const auto field = MakeRef<TextField>();
        field->SetSize({9000, 500});
        field->SetStyle(std::make_shared<TextStyle>(TextStyle{.Name = "huge", .Size = size}));
        // These are 24 different letters, so each needs its own room, and again for every size.
        field->SetText("ABCDEFGHKLMNOPQRSTUVWXYZ");
        root->RemoveAllChildren(true);
        root->AddChild(field);
        // Draws several times before counting, because letters may need some frames until they
        // find room.
        for (int frame = 0; frame < 6; ++frame) root->Picture();
        return root->Picture().Points.size() / 4;
    };
    // All three sizes must show every letter, which works if the letters of the removed fields
    // give up their room.
    EXPECT_EQ(show(400), 24u);
    EXPECT_EQ(show(420), 24u);
    EXPECT_EQ(show(440), 24u);
}

TEST_F(PictureTest, MeasuresTextsAsItDrawsThem) {
    const auto field = MakeRef<TextField>();
    field->SetStyle("body");
    field->SetSize({100, 50});
    field->SetText("Go on");
    const float width = field->TextSize().X;
    EXPECT_GT(width, 80);
    field->SetSize({width * 0.75f, 50});
    // A field that is somewhat too narrow makes the text narrower, and the measured size has to
    // say so.
    EXPECT_NEAR(field->TextSize().X, width * 0.75f, 0.1);
    EXPECT_TRUE(field->Fits());
    field->SetSize({width * 0.3f, 50});
    // There is a limit to that: at 0.3 of the width the text no longer fits.
    EXPECT_FALSE(field->Fits());
}

}  // namespace
}  // namespace Kui
