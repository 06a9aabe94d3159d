/*
 * Checks how GridMatrix walks a ray through cells in the plane and in space: which cells the
 * callback gets, in which order, what the walk returns, and that it ends for NaN, infinite and
 * huge arguments. In the plane, Offered runs the form with two points and the form with angle and
 * length on the same ray and compares them. In space, the constructor of Cast performs the walk
 * and keeps the offered cells, the touch value and the result for the assertions. Cells are
 * written as digits, so the expected values read as coordinates.
 */
#include <gtest/gtest.h>
#include <limits>
#include <string>
#include <vector>

#include "framework/core/util/Grids.h"
#include "framework/spatial/space/GridMatrix.h"

namespace Varnis::Space {
namespace {

using Geometry::Location3D;
using Geometry::RayCast;
using Geometry::Vector2;
using Geometry::Vector3;

constexpr float Nan = std::numeric_limits<float>::quiet_NaN();
constexpr float Infinite = std::numeric_limits<float>::infinity();

std::string NameOf(int x, int y) {
    return std::to_string(x) + std::to_string(y) + " ";
}

// Returns the cells that a ray visits, such as "22 33 23 32 ". Both forms of the function have to agree.
std::string Offered(int width, int height, const Vector2& from, const Vector2& to, bool breakOutBounds) {
    const Array2D<int> cells(width, height);
    std::string straight;
    // The callback returns nothing and so accepts no cell. The walk has to run to its end and
    // return nullptr.
    EXPECT_EQ(GridMatrix::ForEachCellsRayStepPloar(
                  cells, 1, from, to, [&](int, int x, int y, Vector2) { straight += NameOf(x, y); },
                  breakOutBounds),
              nullptr);
    std::string polar;
    // If both points are equal, the way is zero and its angle says nothing. The form with the
    // angle must still offer the starting cell.
    const Vector2 way = to - from;
    EXPECT_EQ(GridMatrix::ForEachCellsRayStepPloar(
                  cells, from.X, from.Y, CMath::GetDegree(way.X, way.Y), way.Length(), 1,
                  [&](int, int x, int y, float, float) { polar += NameOf(x, y); }, breakOutBounds),
              nullptr);
    EXPECT_EQ(straight, polar);
    return straight;
}

TEST(GridMatrix, OffersTheCellsOnTheWayOfARay) {
    EXPECT_EQ(Offered(5, 5, {2.5F, 2.5F}, {2.5F, 2.5F}, true), "22 ");
    // A cell can be offered more than once, so a callback must not count cells by its calls.
    EXPECT_EQ(Offered(5, 5, {2.5F, 2.5F}, {3.2F, 2.5F}, true), "22 32 22 32 ");
    // If the ray passes a corner, the cells beside the corner follow.
    EXPECT_EQ(Offered(5, 5, {2.8F, 2.8F}, {3.1F, 3.1F}, true), "22 33 23 32 ");
    // A ray may begin outside the grid, but ends when it leaves the grid.
    EXPECT_EQ(Offered(2, 2, {-1.5F, 0.5F}, {0.5F, 0.5F}, false), "00 ");
    // With breakOutBounds the walk stops at the first cell outside. Here that is the start at x =
    // -0.5, so cell 00 is not reached.
    EXPECT_EQ(Offered(2, 2, {-0.5F, 0.5F}, {0.5F, 0.5F}, true), "");
    EXPECT_EQ(Offered(2, 2, {1.5F, 0.5F}, {9.5F, 0.5F}, false), "10 ");
    // In a grid with one column, each cell takes two steps. The limit for the number of steps has to allow
    // that.
    EXPECT_EQ(Offered(1, 4, {0.5F, 0.5F}, {0.5F, 3.5F}, true), "00 01 01 00 02 02 01 03 03 02 ");
}

TEST(GridMatrix, GivesTheAcceptedCellAndSkipsMissingOnes) {
    int values[] = {0, 1, 2};
    // Cells 0 and 3 are given no pointer. The ray begins in cell 0 (5 / 10), and the callback
    // dereferences what it gets, so a null cell must be skipped before the call.
    Array2D<int*> cells(4, 1);
    cells(1, 0) = &values[1];
    cells(2, 0) = &values[2];
    std::vector<int> seen;
    int** const found = GridMatrix::ForEachCellsRayStepPloar(
        cells, 10, {5, 5}, {35, 5},
        [&](int* cell, int, int, Vector2) {
            seen.push_back(*cell);
            return *cell == 2;
        },
        true);
    // The result is the address of the slot in the grid, not the pointer stored in it.
    EXPECT_EQ(found, &cells(2, 0));
    // Value 2 comes once because accepting it ends the walk at that moment.
    EXPECT_EQ(seen, (std::vector{1, 1, 2}));
}

TEST(GridMatrix, WalksEndForAnyRay) {
    const Array2D<int> cells(3, 3);
    int offered = 0;
    const auto count = [&](auto&&...) { ++offered; };
    for (const float odd : {Nan, Infinite, -Infinite, 3e38F, -3e38F}) {
        GridMatrix::ForEachCellsRayStepPloar(cells, 1, {odd, 1}, {1, 1}, count, false);
        GridMatrix::ForEachCellsRayStepPloar(cells, odd, odd, 0, 1, 1, count, false);
        EXPECT_EQ(offered, 0) << odd;
        // From here on the start is usable and only the end, the cell size, or the angle and
        // length are odd. These calls just have to return; how many cells they offer is left open,
        // so the count is reset afterwards.
        GridMatrix::ForEachCellsRayStepPloar(cells, 1, {1, 1}, {odd, 1}, count, false);
        GridMatrix::ForEachCellsRayStepPloar(cells, odd, {1, 1}, {2, 1}, count, false);
        GridMatrix::ForEachCellsRayStepPloar(cells, 1, 1, odd, odd, 1, count, false);
        offered = 0;
    }
    // A length of NaN acts like a length of 0: the starting cell is offered once.
    GridMatrix::ForEachCellsRayStepPloar(cells, 1, 1, 0, Nan, 1, count, false);
    EXPECT_EQ(offered, 1);
    GridMatrix::ForEachCellsRayStepPloar(cells, 0, {1, 1}, {2, 1}, count, false);
}

// The cells that a ray in space visits, in a grid with the cells 0 to 8 on each axis.
struct Cast {
    // The default for the wanted cell lies outside the grid, so no cell of the grid matches and
    // the walk shows its whole course.
    explicit Cast(const RayCast& ray, const Vector3& gridSize = Vector3::One,
                  Location3D wanted = {-1, 0, 0}) {
        const auto lookup = [](int x, int y, int z, int& data) {
            // Cell (1, 2, 0) becomes 120. Leading zeros vanish, so 22 is the cell (0, 2, 2).
            data = x * 100 + y * 10 + z;
            return std::min({x, y, z}) >= 0 && std::max({x, y, z}) <= 8;
        };
        const auto accept = [&](int data, const Location3D& cell, const Vector3&) {
            EXPECT_EQ(data, cell.X * 100 + cell.Y * 10 + cell.Z);
            offered.push_back(data);
            return cell == wanted;
        };
        found = GridMatrix::TryRayCast3D(lookup, gridSize, ray, accept, touch);
    }

    std::vector<int> offered;
    // A value that no walk is expected to give. A miss must overwrite it with 0.
    int touch = 77;
    bool found = false;
};

TEST(GridMatrix, CastsOfferCutCellsFromNearToFar) {
    const Vector3 start{0.5F, 0.5F, 0.5F};
    EXPECT_EQ(Cast({start, Vector3::UnitX, 0}).offered, (std::vector{0}));
    // Only the first cell is visited twice.
    EXPECT_EQ(Cast({start, Vector3::UnitX, 2}).offered, (std::vector{0, 0, 100, 200}));
    // The ray meets the edge shared by four cells exactly. Both side cells, 10 and 100, come
    // before the one behind the edge, 110.
    EXPECT_EQ(Cast({start, {1, 1, 0}, 1}).offered, (std::vector{0, 0, 10, 100, 110}));
    // Through a corner of eight cells, those that differ in one axis come first, then those that
    // differ in two, then 111.
    EXPECT_EQ(Cast({start, Vector3::One, 1}).offered, (std::vector{0, 1, 10, 100, 11, 101, 110, 111}));
    EXPECT_EQ(Cast({{5, 2, 2.2F}, {0, 0, -3}, 9}, {10, 1, 1}).offered, (std::vector{22, 22, 21, 20}));

    const Cast hit({start, {2, 0, 0}, 100}, Vector3::One, {3, 0, 0});
    EXPECT_TRUE(hit.found);
    EXPECT_EQ(hit.touch, 300);
    const Cast miss({start, Vector3::UnitX, 100}, Vector3::One, {3, 1, 0});
    EXPECT_FALSE(miss.found);
    EXPECT_EQ(miss.touch, 0);
}

TEST(GridMatrix, CastsEndForAnyRay) {
    const Vector3 start{0.5F, 0.5F, 0.5F};
    // At this distance, half a cell is less than the gap between two floats.
    const Vector3 far(16'777'000, 0, 0);
    // A step below the gap between floats can round back to the same position, so neither progress
    // nor the infinite distance can be relied on to end the walk.
    EXPECT_FALSE(Cast({far, Vector3::UnitX, Infinite}).found);
    EXPECT_FALSE(Cast({far, Vector3::UnitX, 3e38F}).found);
    EXPECT_FALSE(Cast({start, Vector3::UnitX, Infinite}, Vector3::Zero).found);
    // Without a direction only the starting cell is offered, and only once.
    EXPECT_EQ(Cast({start, Vector3::Zero, 5}).offered, (std::vector{0}));
    for (const float odd : {Nan, Infinite, -Infinite}) {
        EXPECT_TRUE(Cast({Vector3(odd), Vector3::UnitX, 5}).offered.empty());
        EXPECT_FALSE(Cast({start, Vector3(odd), 5}).found);
        EXPECT_FALSE(Cast({start, Vector3::UnitX, 5}, Vector3(odd)).found);
    }
    EXPECT_EQ(Cast({start, Vector3::UnitX, Nan}).offered, (std::vector{0}));
}

}  // namespace
}  // namespace Varnis::Space
