/*
 * Checks that positions are carried correctly between a window and a picture that keeps its shape
 * inside it, with bars where the shapes differ. Each case goes both ways: a pointer into the
 * picture, then a caret back into the window.
 */
#include <gtest/gtest.h>

#include "platform/desktop/window/PictureFit.h"

namespace Desktop {
namespace {

using Varnis::Geometry::Rectangle;
using Varnis::Geometry::Vector2;

// The sizes in a fit are the window in units, the window in pixels and the picture. In the last
// case 400 pixels grow threefold to 1200, which leaves (1600 - 1200) / 2 = 200 on each side. The
// pointer at (100, 600) units is pixel (200, 1200), the picture's lower left corner, and that is
// (0, 0) because the picture counts upwards.
TEST(PictureFitTest, FindsPlacesInBothWays) {
    const struct {
        const char* name;
        PictureFit fit;
        Rectangle place;  // of the picture, in pixels of the window
        Vector2 pointer;  // in units of the window, from the top left
        Vector2 inPicture;
    } cases[] = {
        {"plain", {{800, 600}, {800, 600}, {800, 600}}, {0, 0, 800, 600}, {100, 200}, {100, 400}},
        {"dense", {{800, 600}, {1600, 1200}, {1600, 1200}}, {0, 0, 1600, 1200}, {100, 200}, {200, 800}},
        {"bars above", {{800, 600}, {800, 600}, {1600, 900}}, {0, 75, 800, 450}, {100, 75}, {200, 900}},
        {"dense, bars beside",
         {{800, 600}, {1600, 1200}, {400, 400}},
         {200, 0, 1200, 1200},
         {100, 600},
         {0, 0}},
    };
    for (const auto& [name, fit, place, pointer, inPicture] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(fit.Place(), place);
        EXPECT_EQ(fit.ToPicture(pointer), inPicture);
        // A caret whose upper left corner is that point.
        const int height = fit.picture.Y / 10;
        // The picture counts upwards, so the caret starts one height below its upper edge. In the
        // window its location is the upper left corner.
        const Rectangle caret(static_cast<int>(inPicture.X), static_cast<int>(inPicture.Y) - height, 10,
                              height);
        const Rectangle inWindow = fit.ToWindow(caret);
        EXPECT_EQ(inWindow.Location().ToVector2(), pointer);
        EXPECT_EQ(fit.ToPicture({inWindow.x(), inWindow.y() + inWindow.height()}).Y, inPicture.Y - height);
    }
}

}  // namespace
}  // namespace Desktop
