#include <gtest/gtest.h>

#include "framework/gui/gemo/MathVector.h"
#include "framework/gui/gemo/Rectangle2D.h"

namespace Varnis::GUI::Gemo {
namespace {

TEST(Rectangle2DTest, HoldsAndMeets) {
    const Rectangle2D box(0, 0, 10, 10);
    EXPECT_TRUE(box.contains(0, 0));
    EXPECT_FALSE(box.contains(10, 5));
    EXPECT_TRUE(TRectangle2D(0, 0, -5, 10).contains(700, 5));
    EXPECT_TRUE(box.contains(2, 2, 8, 8));
    EXPECT_FALSE(box.contains(2, 2, 9, 8));
    EXPECT_FALSE(box.contains(2, 2, 0, 0));
    EXPECT_FALSE(box.floatersects({10, 0, 5, 5}));
    EXPECT_TRUE(box.floatersects({9, 9, 5, 5}));
    EXPECT_TRUE(Rectangle2D::IntersectRectWH(0, 0, 10, 10, 10, 0, 5, 5));
    EXPECT_TRUE(Rectangle2D::IncludeRectPointWH(0, 0, 10, 10, 10, 10));
    EXPECT_FALSE(Rectangle2D::IncludeRectPointWH(0, 0, 10, 10, 10, 11));
}

TEST(Rectangle2DTest, MakesOneOfTwo) {
    const TRectangle2D apart = TRectangle2D(1, 1).floatersection({5, 5, 1, 1});
    EXPECT_EQ(apart, TRectangle2D(5, 5, -4, -4));
    EXPECT_TRUE(apart.isEmpty());
    EXPECT_EQ(TRectangle2D(1, 1).createUnion({5, 6, 1, 1}), TRectangle2D(0, 0, 6, 7));
    EXPECT_EQ(Rectangle2D(Geometry::Rectangle(1, 2, 3, 4)).ToString(), "Rectangle[x=1,y=2,width=3,height=4]");
}

TEST(MathVectorTest, MovesAndTurns) {
    Point2D point;
    EXPECT_FALSE(MathVector::moveTo(point, 0.5f, 3, 1));
    EXPECT_FLOAT_EQ(point.Length(), 1);
    EXPECT_TRUE(MathVector::moveTo(point, 0.5f, 1.5f, 1));
    EXPECT_EQ(point, Point2D(0.5f, 1.5f));
    EXPECT_FALSE(MathVector::moveToX(point, -4, 1));
    EXPECT_TRUE(MathVector::moveToY(point, 2, 1));
    EXPECT_EQ(point, Point2D(-0.5f, 2));

    point = {1, 0};
    MathVector::rotate(point, 1.5707964f);
    EXPECT_NEAR(point.x, 0, 1e-6);
    EXPECT_FLOAT_EQ(point.y, 1);
    EXPECT_EQ(MathVector::vectorAdd(Point2D(3, 4), 5), Point2D(6, 8));
    EXPECT_EQ(TPoint2D::Distance({1, 2}, {4, 6}), 5);
    point = {1, 2};
    point.swap();
    point.flip();
    EXPECT_EQ(point, Point2D(-2, -1));
}

}  // namespace
}  // namespace Varnis::GUI::Gemo
