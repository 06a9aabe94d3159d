#include <gtest/gtest.h>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/collections/IHashMap.h"
#include "framework/core/collections/ListDictionary.h"
#include "framework/core/collections/ValueSortedCollection.h"
#include "framework/core/collections/ValueSortedMap.h"

namespace Varnis {
namespace {

static_assert(IHashMap<ListDictionary<Text, int>>);
static_assert(IHashMap<ValueSortedMap<Text, int>>);

using Names = ListDictionary<std::string, int>;

std::string Joined(const Names& map) {
    std::string text;
    for (const auto& [key, value] : map) text += key + "=" + std::to_string(value) + " ";
    return text;
}

TEST(ListDictionary, KeepsTheOrderOfAdding) {
    Names map{{"b", 1}, {"a", 2}, {"c", 3}};
    map.Put("a", 4);
    EXPECT_EQ(Joined(map), "b=1 a=4 c=3 ");
    EXPECT_EQ(map.RemoveByKey("a"), 4);
    EXPECT_TRUE(map.TryAdd("a", 5));
    EXPECT_FALSE(map.TryAdd("a", 6));
    map.Put("d", 6);
    EXPECT_EQ(Joined(map), "b=1 c=3 a=5 d=6 ");

    EXPECT_THROW(map.Add("c", 0), DuplicateKeyException);
    EXPECT_TRUE(map.Remove({"c", 99}));
    EXPECT_FALSE(map.Remove("c"));
    map.Remove(map.Keys()[0]);
    EXPECT_EQ(Joined(map), "a=5 d=6 ");
    EXPECT_EQ(map.Keys().ToArray(), (std::vector<std::string>{"a", "d"}));
    EXPECT_EQ(map.Values().ToArray(), (std::vector<int>{5, 6}));
}

TEST(ListDictionary, RemovesByAKeyThatDiesWithTheEntry) {
    ListDictionary<std::string, std::string> map{{"a", "b"}, {"b", "b"}, {"c", "c"}};
    EXPECT_TRUE(map.Remove(map["b"]));
    EXPECT_TRUE(map.Remove(map.Keys()[1]));
    EXPECT_FALSE(map.Remove(map["a"]));
    EXPECT_EQ(map.Keys().ToArray(), std::vector<std::string>{"a"});
}

TEST(ListDictionary, AFactoryMayAddOtherKeys) {
    Names map;
    int value = 0;
    const auto create = [&](const std::string& key) {
        map.Add(key + "0", 1);
        return 2;
    };
    EXPECT_FALSE(map.TryGetOrCreate("a", value, create));
    EXPECT_TRUE(map.TryGetOrCreate("a", value, create));
    EXPECT_EQ(Joined(map), "a0=1 a=2 ");
}

TEST(ListDictionary, PutAllRefusesPresentKeys) {
    Names map{{"b", 1}};
    const Names source{{"a", 2}, {"b", 3}, {"c", 4}};
    EXPECT_THROW(map.PutAll(source), DuplicateKeyException);
    EXPECT_EQ(Joined(map), "b=1 a=2 ");
}

TEST(ListDictionary, MayChangeWhileItIsWalked) {
    Names map{{"b", 1}, {"a", 2}, {"c", 3}};
    std::string seen;
    for (const auto& [key, value] : map) {
        seen += key;
        map.Clear();
        map.Add("z", 1);
    }
    EXPECT_EQ(seen, "bac");
}

TEST(ListDictionary, CopiesWhatFits) {
    const Names map{{"b", 1}, {"a", 2}};
    std::vector<std::pair<std::string, int>> array(2);
    EXPECT_THROW(map.CopyTo(array, 1), IndexOutOfRangeException);
    EXPECT_EQ(array[1].first, "b");
}

// A value whose rank can change while it is in the map.
struct Hero {
    std::string name;
    int rank;
};

std::string NamesOf(const ValueSortedMap<int, Ref<Hero>>& map) {
    std::string names;
    map.ForEachSorted([&](const Ref<Hero>& hero) { names += hero->name; });
    return names;
}

TEST(ValueSortedMap, SortsAtTheNextReadAfterAChange) {
    ValueSortedMap<int, Ref<Hero>> map(
        [](const Ref<Hero>& a, const Ref<Hero>& b) { return a->rank - b->rank; });
    EXPECT_EQ(map.First(), nullptr);
    map.Add(1, MakeRef<Hero>(Hero{"c", 3}));
    map.Add(2, MakeRef<Hero>(Hero{"a", 1}));
    map.Add(3, MakeRef<Hero>(Hero{"b", 2}));
    EXPECT_EQ(NamesOf(map), "abc");
    EXPECT_FALSE(map.SortRefresh());

    map[2]->rank = 9;
    EXPECT_EQ(NamesOf(map), "abc");
    map.MarkSort();
    EXPECT_EQ(NamesOf(map), "bca");
    EXPECT_EQ(map.Last()->name, "a");

    // Every kind of change leads to a new order.
    map.Remove(2);
    EXPECT_EQ(NamesOf(map), "bc");
    map.Put(4, MakeRef<Hero>(Hero{"x", 0}));
    EXPECT_EQ(NamesOf(map), "xbc");
    Ref<Hero> hero;
    map.TryGetOrCreate(5, hero, [](int) { return MakeRef<Hero>(Hero{"y", 1}); });
    EXPECT_EQ(NamesOf(map), "xybc");
    map.TryRemove(4, hero);
    EXPECT_EQ(NamesOf(map), "ybc");
    map.Clear();
    EXPECT_EQ(NamesOf(map), "");
}

TEST(ValueSortedMap, ReadsInBothDirections) {
    ValueSortedMap<int, int> map(std::less<>{});
    map.PutAll(HashMap<int, int>{{1, 3}, {2, 1}, {3, 2}});
    ArrayList<int> list{7};
    map.GetSortedList(list);
    EXPECT_EQ(list.ToArray(), (std::vector<int>{7, 1, 2, 3}));
    std::vector<int> seen;
    map.ForEachSortedReverse([&](int value) {
        seen.push_back(value);
        map.Clear();
    });
    EXPECT_EQ(seen, (std::vector<int>{3, 2, 1}));
    EXPECT_THROW((ValueSortedMap<int, int>(nullptr).First()), ArgumentNullException);
}

TEST(ValueSortedMap, ServesCodeThatDoesNotKnowItsTypes) {
    ValueSortedMap<int, Text> map([](const Text& a, const Text& b) { return a < b; });
    map.AddBoxed(1, "b");
    map.PutBoxed(2, "a");
    EXPECT_EQ(map.First(), "a");
    EXPECT_EQ(map.GetBoxed(1), Value("b"));
    EXPECT_TRUE(map.GetBoxed("1").IsNull());
    EXPECT_FALSE(map.ContainsBoxed(1.0));
    EXPECT_THROW(map.PutBoxed(1, 1), ArgumentException);
    EXPECT_THROW(map.AddBoxed("1", "c"), ArgumentException);
    map.RemoveBoxed("1");
    map.RemoveBoxed(1);
    EXPECT_EQ(map.Count(), 1);
}

TEST(ValueSortedCollection, GivesItsItemsInOrder) {
    ValueSortedCollection<int> items([](int a, int b) { return b - a; });
    for (const int item : {2, 1, 3, 2}) items.Add(item);
    EXPECT_TRUE(items.Remove(2));
    EXPECT_FALSE(items.Remove(9));
    std::vector<int> array(4);
    items.CopyTo(array, 1);
    EXPECT_EQ(array, (std::vector<int>{0, 3, 2, 1}));
}

}  // namespace
}  // namespace Varnis
