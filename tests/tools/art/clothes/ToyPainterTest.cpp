#include <gtest/gtest.h>

#include "tools/art/clothes/ToyPainter.h"
#include "tools/art/solids/Mesher.h"

namespace {

using namespace Art;
using Engine::Colour;

constexpr int Side = 96;

int Brightness(const Colour& colour) {
    return colour.R + colour.G + colour.B;
}

class ToyPainterTest : public testing::Test {
protected:
    // The colour at a place, counted from the left and from the top.
    Colour At(int x, int y) const { return picture->Pixel(x, Side - 1 - y); }
    void Paint(const Shape& shape) { picture = PaintToy(*MakeMesh(shape), Side, palette); }

    const Palette palette{"art/palette.txt"};
    std::shared_ptr<Engine::Texture> picture;
};

TEST_F(ToyPainterTest, ABallFillsItsPictureWithAnOutlineAroundIt) {
    Shape ball(0.05f);
    ball.In({palette["Coral"]}).Ball({3, 1, 2}, Vector3(0.5f));
    Paint(ball);
    const Colour ink = palette["Ink"];
    for (const int corner : {0, Side - 1}) EXPECT_EQ(At(corner, corner).A, 0);
    for (const auto& [x, y] : {std::pair(2, 48), {93, 48}, {48, 2}, {48, 93}})
        EXPECT_EQ(At(x, y), ink) << x << ' ' << y;
    EXPECT_EQ(At(48, 48).A, 255);
    EXPECT_GT(At(48, 48).R, At(48, 48).G + 50);
    EXPECT_GT(Brightness(At(32, 24)), Brightness(At(64, 76))) << "light comes from above, from the left";
}

TEST_F(ToyPainterTest, WhatIsNearerHidesTheRestAndHasALineAroundIt) {
    Shape shape(0.05f);
    shape.In({palette["Sky"]}).Ball({}, Vector3(0.5f));
    shape.In({palette["Sun"]}).Ball({0, 0, 0.8f}, Vector3(0.2f));
    Paint(shape);
    int sun = 0, line = 0;
    // Both balls are in the middle of the height, so a line from edge to edge crosses the small ball and its
    // outline.
    for (int x = 8; x < Side - 8; ++x) {
        const Colour colour = At(x, 48);
        sun += colour.R > colour.B + 60;
        line += Brightness(colour) < 250;
    }
    EXPECT_NEAR(sun, 34, 8);
    EXPECT_GE(line, 2);
}

}  // namespace
