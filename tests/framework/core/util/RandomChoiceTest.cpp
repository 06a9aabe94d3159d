/*
 * Tests weighted drawing from lists, small random helpers, and the groups of equal rank at both
 * ends of a sorted map. The generators have fixed seeds, so their draws repeat from run to run.
 * Colour has a hand-written type description with the values 3 and 8, so a helper that returned a
 * member's index instead of its value would be noticed.
 */
#include <algorithm>
#include <gtest/gtest.h>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/TieGroups.h"
#include "framework/core/util/RandomChoice.h"

namespace Varnis::Samples {
enum class Colour { Red = 3, Blue = 8 };
}
DESCRIBE_TYPE(Varnis::Samples::Colour);

namespace Varnis {

const TypeInfo& TypeEntry<Samples::Colour>::Get() {
    static const EnumMember members[] = {{"Red", 3}, {"Blue", 8}};
    static const TypeInfo type({.Kind = TypeKind::Enum, .FullName = "Samples.Colour", .Members = members});
    return type;
}

namespace {

using namespace CUtils;

TEST(RandomChoice, FollowsTheWeights) {
    Random random(1);
    const ArrayList<int> list{0, 1, 2};
    const std::vector<int> middle{0, 5, 0};
    for (const int chosen : GetRandomInList(list, 50, &middle, &random)) EXPECT_EQ(chosen, 1);

    // The weights add up to 4, so the first element is expected in 4000 * 1 / 4 = 1000 draws. The
    // standard deviation is about 27, which makes 150 a wide margin. The elements equal their
    // positions and can index the counts.
    const std::vector<int> uneven{1, 0, 3};
    std::vector<int> counts(3);
    for (const int chosen : GetRandomInList(list, 4000, &uneven, &random)) ++counts[chosen];
    EXPECT_NEAR(counts[0], 1000, 150);
    EXPECT_EQ(counts[1], 0);

    // If the weights cannot be used, every element can be drawn.
    for (const std::vector<int>& weights : {std::vector<int>{0, 5}, std::vector<int>{0, 0, 0}}) {
        std::vector<int> drawn = GetRandomInList(list, 200, &weights, &random);
        std::sort(drawn.begin(), drawn.end());
        // unique only merges neighbours, hence the sort; 3 distinct values mean that each element
        // came up.
        EXPECT_EQ(std::unique(drawn.begin(), drawn.end()) - drawn.begin(), 3);
    }
    EXPECT_TRUE(GetRandomInList(ArrayList<int>(), 3).empty());
    EXPECT_EQ(GetRandomInList(ArrayList<int>{7}), 7);
}

TEST(RandomChoice, StaysWithinItsBounds) {
    Random random(2);
    std::vector<int> list{1, 2, 3, 4, 5};
    for (int i = 0; i < 1000; ++i) {
        const float factor = RandomFactor(random, 100, 0.2f);
        EXPECT_GE(factor, 110);
        EXPECT_LE(factor, 130);
        const auto colour = RandomEnumValue<Samples::Colour>(random);
        EXPECT_TRUE(colour == Samples::Colour::Red || colour == Samples::Colour::Blue);
        // At 0 and 100 the outcome must not depend on the draw.
        EXPECT_FALSE(RandomPercent(random, 0));
        EXPECT_TRUE(RandomPercent(random, 100));
    }
    RandomList(random, list);
    EXPECT_TRUE(std::is_permutation(list.begin(), list.end(), std::vector{1, 2, 3, 4, 5}.begin()));
    EXPECT_EQ(GetRandomInArray(random, std::vector<int>()), 0);
}

TEST(TieGroups, ReadBothEnds) {
    // Sorts by the tens, so that values of the same rank are still different numbers.
    ValueSortedMap<int, int> map([](int a, int b) { return a / 10 - b / 10; });
    Random random(3);
    int value = 5;
    EXPECT_FALSE(CollectionsUtil::TryGetRandomFirst(map, random, value));
    // A failed call overwrites the 5 with 0.
    EXPECT_EQ(value, 0);
    for (const int number : {21, 10, 22, 11}) map.Add(number, number);
    // The 7 shows that tied entries are appended to what the list holds.
    ArrayList<int> tied{7};
    EXPECT_TRUE(CollectionsUtil::TryGetFirstList(map, tied));
    EXPECT_TRUE(CollectionsUtil::TryGetLastList(map, tied));
    // The first group is read forwards, 10 then 11 as they were added, and the last group from the
    // end backwards, 22 before 21.
    EXPECT_EQ(tied.ToArray(), (std::vector<int>{7, 10, 11, 22, 21}));
    EXPECT_TRUE(CollectionsUtil::TryGetRandomLast(map, random, value));
    EXPECT_EQ(value / 10, 2);
}

}  // namespace
}  // namespace Varnis
