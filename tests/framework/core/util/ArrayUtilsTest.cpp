#include <forward_list>
#include <gtest/gtest.h>
#include <list>
#include <queue>
#include <set>
#include <string>
#include <vector>

#include "framework/core/util/ArrayUtils.h"

namespace Varnis {
namespace {

using namespace CUtils;

using Numbers = std::vector<int>;
using Arrays = std::vector<Ref<Numbers>>;

TEST(ArrayUtils, LinksArraysOfWhichSomeAreMissing) {
    const Ref<Numbers> missing;
    const auto two = MakeRef<Numbers>(Numbers{1, 2});
    EXPECT_EQ(ArrayLink(missing, Numbers{3}), Numbers{3});
    EXPECT_EQ(ArrayLink(two, missing), *two);
    EXPECT_EQ(ArrayLink(two, Arrays{missing, two, two}), (Numbers{1, 2, 1, 2, 1, 2}));
    EXPECT_EQ(ArrayTotalLength(missing, Arrays{missing, two, two}), 4);
    EXPECT_THROW(ArrayAppend(two, missing), NullReferenceException);

    EXPECT_TRUE(ArraysEqual(missing, Ref<Numbers>()));
    EXPECT_FALSE(ArraysEqual(missing, MakeRef<Numbers>()));
    EXPECT_TRUE(ArraysEqual(two, ArrayList<int>{1, 2}));
    EXPECT_FALSE(ArraysEqual(two, Numbers{1, 2, 3}));
}

TEST(ArrayUtils, CutsArraysUp) {
    const ArrayList<int> five{1, 2, 3, 4, 5};
    EXPECT_EQ(SplitArray(five, 2), (std::vector<Numbers>{{1, 2}, {3, 4}, {5}}));
    EXPECT_EQ(SplitList(five, 5).size(), 1u);
    EXPECT_TRUE(SplitArray(five, 0).empty());
    EXPECT_EQ(SubArray(five, 3), (Numbers{4, 5}));
    EXPECT_EQ(GetRange(five, 1, 2), (Numbers{2, 3}));
    EXPECT_THROW(SubArray(five, 4, 2), IndexOutOfRangeException);
    EXPECT_THROW(SubArray(five, 6), IndexOutOfRangeException);
    EXPECT_EQ(GetMinOrMax(five, 9) + GetMinOrMax(five, -9), 6);
    EXPECT_EQ(GetMinOrMax(Numbers(), 0), 0);
}

TEST(ArrayUtils, ConvertsIntoTheMatchingKind) {
    const HashMap<int, int> map{{1, 10}, {2, 20}};
    const auto swapped = ConvertAll(
        map, [](const std::pair<int, int>& entry) { return std::pair(entry.second, entry.first); });
    EXPECT_EQ(swapped[20], 2);
    EXPECT_THROW(ConvertAll(map, [](const std::pair<int, int>& entry) { return std::pair(0, entry.second); }),
                 DuplicateKeyException);
    EXPECT_EQ(ConvertAll(map, [](const std::pair<int, int>& entry) { return entry.second; }),
              (Numbers{10, 20}));
    // In an array of pairs, the first member may repeat, unlike the keys of a map.
    using Pairs = std::vector<std::pair<int, int>>;
    const auto same = [](const std::pair<int, int>& pair) { return pair; };
    EXPECT_EQ(ConvertAll(Pairs{{1, 2}, {1, 3}}, same), (Pairs{{1, 2}, {1, 3}}));
    const ArrayList<int> list = ConvertAll(std::forward_list<int>{1, 2}, [](int number) { return -number; });
    EXPECT_EQ(list.ToArray(), (Numbers{-1, -2}));
    EXPECT_EQ(Convert1D(map.Keys(), [](int index, int key) { return index * 10 + key; }), (Numbers{1, 12}));
    std::queue<int> queue;
    ArrayCopy(Numbers{1, 2}, queue);
    EXPECT_EQ(queue.back(), 2);
    const Numbers array{1};
    EXPECT_EQ(&ToArray(array), &array);
    EXPECT_EQ(ToArray(map.Values()), (Numbers{10, 20}));
}

struct Piece : Object {
    explicit Piece(int size = 0) : size(size) {}
    const TypeInfo& GetType() const override { throw NotSupportedException(); }
    int size;
};
struct Copyable : Piece, ICloneable {
    using Piece::Piece;
    Ref<Object> Clone() const override { return MakeRef<Copyable>(*this); }
};

TEST(ArrayUtils, ClonesTheElements) {
    const auto piece = MakeRef<Copyable>(3);
    const std::vector<Ref<Piece>> clones = CloneArray(std::vector<Ref<Piece>>{piece, nullptr});
    EXPECT_NE(clones[0], piece);
    EXPECT_EQ(clones[0]->size, 3);
    EXPECT_EQ(clones[1], nullptr);
    const auto list = MakeRef<ArrayList<Ref<Copyable>>>(ArrayList<Ref<Copyable>>{piece});
    EXPECT_EQ((*CloneList(list))[0]->size, 3);
    EXPECT_EQ(CloneList(Ref<ArrayList<int>>()), nullptr);
    EXPECT_NE((CloneMap(HashMap<int, Ref<Piece>>{{1, piece}})[1]), piece);
    EXPECT_THROW(CloneArray(std::vector<Ref<Piece>>{MakeRef<Piece>()}), InvalidCastException);
}

TEST(ArrayUtils, AddsAndResizes) {
    ArrayList<Ref<Copyable>> narrow;
    const std::vector<Ref<Piece>> pieces{MakeRef<Copyable>(), nullptr};
    AddRange(narrow, pieces);
    EXPECT_EQ(narrow.Count(), 2);
    EXPECT_THROW(AddRange(narrow, std::vector<Ref<Piece>>{MakeRef<Piece>()}), InvalidCastException);
    AddRangeNotNull(narrow, pieces);
    AddRangeNotNull(narrow, Ref<ArrayList<Ref<Copyable>>>());
    EXPECT_EQ(ArrayExcludeNull(narrow).size(), 2u);

    HashMap<int, int> map{{1, 1}};
    EXPECT_THROW(AddRange(map, HashMap<int, int>{{2, 2}, {1, 0}}), DuplicateKeyException);
    EXPECT_EQ(map.Count(), 2);

    Numbers numbers{0, 0};
    EXPECT_EQ(AddRange(numbers, ArrayList<int>{1, 2, 3}, 1, 5), 2);
    SetListSize(numbers, 6, [](int count) { return count; });
    EXPECT_EQ(numbers, (Numbers{0, 0, 2, 3, 4, 5}));
    SetListSize(numbers, 1);
    SetListLength(numbers, 2);
    EXPECT_EQ(numbers, (Numbers{0, 0}));
    EXPECT_THROW(RemoveRange(numbers, 1, 2), IndexOutOfRangeException);
    EXPECT_THROW(SwapInList(numbers, 0, 2), IndexOutOfRangeException);
    EXPECT_THROW(AddRange(numbers, Numbers{1}, -1, 1), IndexOutOfRangeException);
}

// Cards with the same number are equal; their names tell them apart.
struct Card {
    int number;
    char name;
    bool operator==(const Card& other) const { return number == other.number; }
};

TEST(ArrayUtils, RemovesByValueButNodesThemselves) {
    const auto namesOf = [](const auto& cards) {
        std::string names;
        for (const Card& card : cards) names += card.name;
        return names;
    };
    const auto isC = [](const Card& card) { return card.name == 'c'; };
    ArrayList<Card> list{{1, 'a'}, {2, 'b'}, {1, 'c'}};
    RemoveAll(list, isC);
    EXPECT_EQ(namesOf(list), "bc");
    std::list<Card> nodes{{1, 'a'}, {2, 'b'}, {1, 'c'}};
    RemoveAll(nodes, isC);
    EXPECT_EQ(namesOf(nodes), "ab");

    std::set<int> numbers{1, 2, 3, 4};
    RemoveAll(numbers, [](int number) { return number % 2 == 0; });
    EXPECT_EQ(numbers, (std::set<int>{1, 3}));
    Numbers array{1, 2, 1, 3};
    EXPECT_EQ(RemoveAll(array, numbers), Numbers{2});
}

TEST(ArrayUtils, BringsAListIntoLine) {
    ArrayList<std::string> dst{"b", "c"};
    SyncToDstList(std::vector<std::string>{"a", "b", "b"}, dst);
    EXPECT_EQ(dst.ToArray(), (std::vector<std::string>{"b", "a", "b"}));

    std::string calls;
    SyncToDstList(
        Numbers{3, 4}, dst, [](int s, const std::string& d) { return d == "a" && s == 4; },
        [&](auto&, int s) { calls += "+" + std::to_string(s); },
        [&](auto&, const std::string& d) { calls += "-" + d; });
    EXPECT_EQ(calls, "-b-b+3");
}

TEST(ArrayUtils, Searches) {
    const Numbers numbers{5, 6, 5, 7};
    int index = 0;
    EXPECT_TRUE(TryIndexOf(numbers, 5, index, 1));
    EXPECT_EQ(index, 2);
    EXPECT_FALSE(TryIndexOf(numbers, 7, index, 1, 2));
    EXPECT_EQ(index, -1);
    EXPECT_TRUE(TryLastIndexOf(numbers, 5, index));
    EXPECT_EQ(index, 2);
    EXPECT_TRUE(TryLastIndexOf(numbers, 5, index, 1));
    EXPECT_EQ(index, 0);
    EXPECT_FALSE(TryLastIndexOf(numbers, 5, index, 1, 1));
    EXPECT_FALSE(TryLastIndexOf(Numbers(), 5, index));
    EXPECT_THROW(TryIndexOf(numbers, 5, index, 3, 2), IndexOutOfRangeException);

    int value = 1;
    EXPECT_TRUE(TryFindIndex(
        numbers, [](int number) { return number > 5; }, value, index));
    EXPECT_EQ(value + index, 7);
    EXPECT_FALSE(TryFindIndex(
        numbers, [](int number) { return number > 9; }, value, index));
    EXPECT_EQ(value + index, -1);

    const auto copyable = MakeRef<Copyable>(1);
    const ArrayList<Ref<Piece>> pieces{nullptr, MakeRef<Piece>(1), copyable, MakeRef<Copyable>(2)};
    Ref<Piece> piece = copyable;
    EXPECT_TRUE(TryFind(
        pieces, [](const Ref<Piece>& each) { return each == nullptr; }, piece));
    EXPECT_EQ(piece, nullptr);
    const auto isSmall = [](const Ref<Copyable>& each) { return each->size < 2; };
    Ref<Copyable> found;
    EXPECT_TRUE(TryFindAs<Copyable>(pieces, isSmall, found));
    EXPECT_EQ(found, copyable);
    ArrayList<Ref<Copyable>> all;
    EXPECT_TRUE(TryFindTypes<Copyable>(pieces, isSmall, all));
    EXPECT_EQ(all.Count(), 1);
}

TEST(ArrayUtils, MarksTheLastStep) {
    std::string seen;
    const auto join = [&](int, const std::string& text, bool last) { seen += text + (last ? "." : ", "); };
    ForEachLast(std::vector<std::string>{"a", "b"}, join);
    ForEachLast(Ref<ArrayList<std::string>>(), join);
    ForEachLast(1, [&](int index, bool last) { seen += std::to_string(index + last); });
    EXPECT_EQ(seen, "a, b.1");
}

}  // namespace
}  // namespace Varnis
