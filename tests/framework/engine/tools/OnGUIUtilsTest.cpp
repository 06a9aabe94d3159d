/*
 * Checks how DrawGrid splits an area into cells and hands each one to an action. It goes column by
 * column, top to bottom, and returns the area covered.
 */
#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "framework/engine/tools/OnGUIUtils.h"

namespace Varnis::Engine3D::OnGUI::OnGUIUtils {
namespace {

TEST(OnGUIUtilsTest, CellsGoWhereTheirSizeLeads) {
    std::vector<RectangleF> cells;
    const auto keep = [&](const RectangleF& rect) { cells.push_back(rect); };
    EXPECT_EQ(DrawGrid({100, 50}, {-10, 20}, 3, 2, keep), RectangleF(100, 50, 30, 40));
    ASSERT_EQ(cells.size(), 6u);
    // A negative width lets columns grow to the left. The first cell spans 100 to 90 and is given
    // with a positive size, so its x is 90; the third column begins at 100 - 30 = 70.
    EXPECT_EQ(cells[0], RectangleF(90, 50, 10, 20));
    EXPECT_EQ(cells[1], RectangleF(90, 70, 10, 20));
    EXPECT_EQ(cells[4], RectangleF(70, 50, 10, 20));
    // Without columns no action is called, yet the height of 3 × 20 still counts.
    EXPECT_EQ(DrawGrid({1, 2}, {10, 20}, 0, 3, keep), RectangleF(1, 2, 0, 60));
    EXPECT_EQ(cells.size(), 6u);
}

TEST(OnGUIUtilsTest, EachCellCanHaveItsOwnAction) {
    using Action = std::function<void(int, int, const RectangleF&)>;
    std::string drawn;
    const Action write = [&](int column, int row, const RectangleF&) {
        drawn += std::to_string(column) + std::to_string(row) + " ";
    };
    const std::vector<Action> four(4, write);
    // Six cells but four actions: the list is used up in drawing order, and the third column stays
    // empty without an error.
    DrawGrid<Action>({}, {1, 1}, 3, 2, four);
    EXPECT_EQ(drawn, "00 01 10 11 ");

    drawn.clear();
    Array2D<Action> all(2, 1);
    all(0, 0) = all(1, 0) = write;
    EXPECT_EQ(DrawGrid({}, {1, 1}, all), RectangleF(0, 0, 2, 1));
    EXPECT_EQ(drawn, "00 10 ");
}

}  // namespace
}  // namespace Varnis::Engine3D::OnGUI::OnGUIUtils
