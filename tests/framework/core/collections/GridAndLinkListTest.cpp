#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "framework/core/collections/FastLinkList.h"
#include "framework/core/collections/List2D.h"

namespace Varnis {
namespace {

TEST(List2D, GrowsByTheDimensionThatOverflows) {
    List2D<int> grid;
    grid.Add(0, 0, 1);
    EXPECT_EQ(grid.XCapacity(), 10);
    grid.Add(10, 0, 2);
    EXPECT_EQ(grid.XCapacity(), 16);
    EXPECT_EQ(grid.YCapacity(), 10);
    EXPECT_EQ(grid.XCount(), 11);
    EXPECT_EQ(grid.YCount(), 1);
    EXPECT_EQ(grid(0, 0), 1);
    EXPECT_EQ(grid(10, 0), 2);
    EXPECT_EQ(grid(9, 0), 0);
}

TEST(List2D, KeepsCellsWhileItIsSmaller) {
    List2D<int> grid;
    for (int i = 0; i < 9; ++i) grid.Add(i / 3, i % 3, i + 1);
    grid.SetSize(2, 2);
    int cell = 7;
    EXPECT_FALSE(grid.TryGet(2, 2, cell));
    EXPECT_EQ(cell, 0);
    EXPECT_FALSE(grid.TrySet(2, 0, 1));
    grid.SetSize(3, 3);
    EXPECT_EQ(grid.Get(2, 2), 9);

    grid.SetYCount(2);
    grid.TrimExcess();
    EXPECT_EQ(grid.XCapacity(), 3);
    EXPECT_EQ(grid.YCapacity(), 2);
    std::string cells;
    EXPECT_FALSE(grid.ForEach([&](int, int, int value) { cells += std::to_string(value); }));
    EXPECT_EQ(cells, "124578");
    EXPECT_TRUE(grid.ForEach([&](int x, int y, int value) { return x == 2 && y == 0 && value == 7; }));
}

TEST(List2D, MayGrowDuringAWalk) {
    List2D<std::string> grid(1);
    grid.Add(0, 0, "a text that is too long to lie in the cell itself");
    std::string seen;
    grid.ForEach([&](int x, int, const std::string& text) {
        if (x < 2) grid.Add(x + 1, 0, std::to_string(x));
        seen += text + ";";
    });
    EXPECT_EQ(seen, "a text that is too long to lie in the cell itself;0;1;");
}

TEST(List2D, NamesTheCellThatIsNotThere) {
    List2D<int> grid;
    grid.SetSize(3, 3);
    try {
        grid.Get(5, 5);
        FAIL();
    } catch (const IndexOutOfRangeException& error) {
        EXPECT_EQ(error.Message(), "x=5 y=5 xcount=3 ycount=3");
    }
    grid.SetSize(0, 0);
    EXPECT_THROW(grid.Add(-1, 0, 1), IndexOutOfRangeException);
    EXPECT_EQ(grid.YCount(), 1);
}

struct Letter : FastLinkNode {
    explicit Letter(char letter) : letter(letter) {}
    char letter;
};

std::string TextOf(const FastLinkList<Letter>& list) {
    std::string text;
    for (const Letter* node : list) text += node->letter;
    return text;
}

TEST(FastLinkList, LinksAndUnlinksItsNodes) {
    Letter a('a'), b('b'), c('c');
    FastLinkList<Letter> list;
    FastLinkList<Letter> other;
    for (Letter* node : {&a, &b, &c}) list.Add(*node);
    EXPECT_EQ(TextOf(list), "abc");
    EXPECT_THROW(other.Add(a), Exception);
    EXPECT_THROW(other.Remove(a), Exception);

    list.Remove(b);
    other.Add(b);
    EXPECT_EQ(TextOf(list), "ac");
    EXPECT_EQ(c.Prev(), &a);
    list.Remove(a);
    list.Remove(c);
    EXPECT_EQ(list.Head(), nullptr);
    EXPECT_EQ(list.Last(), nullptr);

    other.Add(a);
    other.Clear();
    EXPECT_EQ(a.Prev(), nullptr);
    EXPECT_EQ(b.Next(), nullptr);
    list.Add(a);
    {
        Letter d('d');
        list.Add(d);
        list.Add(b);
    }
    EXPECT_EQ(TextOf(list), "ab");
}

TEST(FastLinkList, MayChangeWhileItIsWalked) {
    Letter a('a'), b('b'), c('c');
    FastLinkList<Letter> list;
    list.Add(a);
    list.Add(b);
    std::string seen;
    for (const Letter* node : list) {
        seen += node->letter;
        if (node == &a) list.Add(c);
        if (node == &b) list.Remove(b);
    }
    EXPECT_EQ(seen, "ab");

    auto enumerator = list.GetEnumerator();
    while (enumerator.MoveNext()) {
    }
    EXPECT_TRUE(enumerator.MoveNext());
    EXPECT_EQ(enumerator.Current(), &a);
}

}  // namespace
}  // namespace Varnis
