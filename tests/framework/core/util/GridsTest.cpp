#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/util/Grids.h"

namespace Varnis {
namespace {

using namespace CUtils;

std::string At(int x, int y) {
    return std::to_string(x) + std::to_string(y) + " ";
}

Array2D<std::string> Named(int w, int h) {
    Array2D<std::string> grid(w, h);
    InitArray2D(grid, At);
    return grid;
}

TEST(Grids, WalkTheLastIndexInnermost) {
    std::string seen;
    const auto see = [&](int x, int y) { seen += At(x, y); };
    ForEach2D(2, 2, see);
    EXPECT_EQ(seen, "00 01 10 11 ");
    seen.clear();
    ForEach2D(0, 0, 4, 1, 2, 1, see);
    EXPECT_EQ(seen, "00 20 ");

    seen.clear();
    EXPECT_TRUE(ForEachArray2D(Named(2, 2), [&](const std::string& value, int x, int y) {
        seen += value;
        return x == 0 && y == 1;
    }));
    EXPECT_EQ(seen, "00 01 ");
    EXPECT_FALSE(ForEachArray2D(Ref<Array2D<int>>(), [](int, int, int) { return true; }));
}

TEST(Grids, WalkThreeDimensions) {
    Array3D<int> cube(2, 3, 4);
    InitArray3D(cube, [](int x, int y, int z) { return (x * 3 + y) * 4 + z; });
    int expected = 0;
    for (const int value : cube.AsSpan()) EXPECT_EQ(value, expected++);
    int sum = 0;
    ForEachArray3D(cube, 0, 1, 1, 2, 3, 4, 1, 1, 2, [&](int value, int, int, int) { sum += value; });
    EXPECT_EQ(sum, 5 + 7 + 9 + 11 + 17 + 19 + 21 + 23);

    std::string blocks;
    int cells = 0;
    SliceArray3D(cube, 2, [&](int x0, int y0, int z0) {
        blocks += std::to_string(x0) + std::to_string(y0) + std::to_string(z0) + " ";
        return [&](int, int, int, int) { ++cells; };
    });
    EXPECT_EQ(blocks, "000 002 020 022 ");
    EXPECT_EQ(cells, 24);
}

TEST(Grids, SliceIntoBlocks) {
    std::string blocks;
    std::string cells;
    SliceArray2D(
        Named(5, 3), 2, [&](int x0, int y0) { blocks += At(x0, y0); },
        [&](const std::string& value, int, int) { cells += value; }, [&](int, int) { cells += "|"; });
    EXPECT_EQ(blocks, "00 02 20 22 40 42 ");
    EXPECT_EQ(cells, "00 01 10 11 |02 12 |20 21 30 31 |22 32 |40 41 |42 |");
}

TEST(Grids, CopyAndConvert) {
    Array2D<std::string> target(2, 2);
    ArrayCopy2D(Named(4, 4), 1, 2, target, 0, 1, 2, 1);
    EXPECT_EQ(target(0, 1) + target(1, 1) + target(0, 0), "12 22 ");
    EXPECT_THROW(ArrayCopy2D(Named(4, 4), 3, 0, target, 0, 0, 2, 1), IndexOutOfRangeException);
    const Array2D<int> sums = Convert2D(target, [](int x, int y, const std::string&) { return x + y; });
    EXPECT_EQ(sums(1, 1), 2);
}

TEST(Grids, FlatIndicesOfEveryRank) {
    const struct {
        std::vector<int> ranks;
        int flat;
        std::vector<int> indices;
    } cases[] = {
        {{7}, 5, {5}},
        {{2, 3}, 5, {1, 2}},
        {{2, 3, 4}, 23, {1, 2, 3}},
        {{2, 3, 4, 5}, 67, {1, 0, 1, 2}},
        {{1, 1, 1, 2, 3}, 5, {0, 0, 0, 1, 2}},
        // Indices are not checked for up to four dimensions.
        {{2, 3}, 7, {2, 1}},
    };
    for (const auto& [ranks, flat, indices] : cases) {
        EXPECT_EQ(GetArrayRankIndex(ranks, flat), indices) << flat;
        EXPECT_EQ(GetArrayTotalIndex(ranks, indices), flat);
    }
    try {
        GetArrayRankIndex(cases[4].ranks, 6);
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), " Array Out of index 6");
    }
    EXPECT_THROW(GetArrayRankIndex(std::vector{2, 0}, 1), DivideByZeroException);
}

}  // namespace
}  // namespace Varnis
