#include <atomic>
#include <gtest/gtest.h>
#include <list>
#include <queue>
#include <stack>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/CollectionsExt.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/collections/ListDictionary.h"

namespace Varnis {
namespace {

using namespace CollectionsExt;

TEST(CollectionsExt, TreatsMissingCollectionsAsEmpty) {
    EXPECT_TRUE(IsNullOrEmpty(Ref<ArrayList<int>>()));
    EXPECT_TRUE(IsNullOrEmpty(MakeRef<ArrayList<int>>()));
    EXPECT_TRUE(IsNotEmpty(MakeRef<ArrayList<int>>(ArrayList<int>{0})));
    EXPECT_TRUE(IsNotEmpty(std::vector<int>{0}));
    EXPECT_TRUE(IsNullOrEmpty(HashMap<int, int>()));
}

TEST(CollectionsExt, GivesTheFirstElement) {
    EXPECT_EQ(First(std::list<int>{4, 5}), 4);
    EXPECT_EQ(First(ArrayList<Text>()), nullptr);
    const HashMap<int, std::string> map{{1, "a"}, {2, "b"}};
    EXPECT_EQ(First(map.Values()), "a");
    EXPECT_EQ(First(map).first, 1);
}

TEST(CollectionsExt, CopiesIntoMaps) {
    const HashMap<int, int> source{{1, 1}, {2, 2}};
    ListDictionary<int, int> map{{2, 0}};
    PutAll(map, source);
    EXPECT_EQ(map[2], 2);
    EXPECT_THROW(AddAll(map, source), DuplicateKeyException);
    std::vector<int> keys;
    AddRange(keys, map.Keys());
    EXPECT_EQ(keys, (std::vector<int>{2, 1}));
}

TEST(CollectionsExt, TakesFromQueuesAndStacks) {
    Synchronized<std::queue<int>> queue;
    Synchronized<std::stack<int>> stack;
    for (const int item : {1, 2}) {
        queue.push(item);
        stack.push(item);
    }
    int item = 0;
    EXPECT_TRUE(SynchronizedTryDequeue(queue, item));
    EXPECT_EQ(item, 1);
    EXPECT_TRUE(SynchronizedTryPeek(stack, item));
    EXPECT_TRUE(SynchronizedTryTake(stack, item));
    EXPECT_EQ(item, 2);
    Clear(stack);
    EXPECT_FALSE(TryTake(stack, item));
    EXPECT_EQ(item, 0);
    EXPECT_TRUE(TryDequeue(queue, item));
    EXPECT_FALSE(TryDequeue(queue, item));
    EXPECT_EQ(item, 0);
}

struct Ranked {
    int rank;
    char name;
};
int CompareRanks(const Ranked& a, const Ranked& b) {
    return a.rank - b.rank;
}
std::string NamesOf(const std::list<Ranked>& list) {
    std::string names;
    for (const Ranked& item : list) names += item.name;
    return names;
}

TEST(CollectionsExt, InsertsByRankWithItsRulesForTies) {
    const struct {
        int rank;
        const char* expected;
    } cases[] = {{0, "xabcd"}, {1, "xabcd"}, {2, "axbcd"}, {3, "abcdx"}, {4, "abcdx"}};
    for (const auto& [rank, expected] : cases) {
        std::list<Ranked> list{{1, 'a'}, {2, 'b'}, {2, 'c'}, {3, 'd'}};
        SortedInsert(list, Ranked{rank, 'x'}, CompareRanks);
        EXPECT_EQ(NamesOf(list), expected) << rank;
    }
    std::list<int> numbers;
    for (const int number : {2, 1, 3}) SortedInsert(numbers, number);
    EXPECT_EQ(numbers, (std::list<int>{1, 2, 3}));
}

TEST(CollectionsExt, MovesNodesWithoutCopying) {
    std::list<Ranked> list{{1, 'a'}, {3, 'c'}};
    std::list<Ranked> node{{2, 'b'}};
    const auto handle = node.begin();
    SortedInsert(list, std::move(node), CompareRanks);
    EXPECT_EQ(NamesOf(list), "abc");
    EXPECT_EQ(std::next(list.begin()), handle);
    EXPECT_THROW(SortedInsert(list, std::list<Ranked>(), CompareRanks), InvalidOperationException);

    std::list<Ranked> unsorted{{3, 'a'}, {1, 'b'}, {3, 'c'}, {2, 'd'}};
    Sort(unsorted, CompareRanks);
    EXPECT_EQ(NamesOf(unsorted), "bdac");
}

TEST(CollectionsExt, VisitsACopy) {
    HashMap<int, int> map{{1, 10}, {2, 20}};
    int sum = 0;
    WritableForEachDictionary(map, [&](int key, int value) {
        map.Remove(key);
        sum += value;
    });
    EXPECT_EQ(sum, 30);
    EXPECT_EQ(map.Count(), 0);

    ArrayList<int> list{1, 2, 3};
    WritableForEach(list, [&](int item) { list.Add(item); });
    EXPECT_EQ(list.Count(), 6);
    EXPECT_EQ(WritableForEach(list, [](int item) { return item > 1; }), 2);
    EXPECT_EQ(WritableForEach(list, [](int item) { return item > 3; }), 0);
}

// Uses the map in its destructor.
struct Visitor {
    ~Visitor() {
        if (map != nullptr) map->ContainsKey(1);
    }
    ConcurrentHashMap<int, Ref<Visitor>>* map;
};

TEST(ConcurrentHashMap, ADyingValueMayAskTheMap) {
    ConcurrentHashMap<int, Ref<Visitor>> map;
    map.Put(1, MakeRef<Visitor>(Visitor{&map}));
    map.Put(1, nullptr);
    map.Put(1, MakeRef<Visitor>(Visitor{&map}));
    map.Put(2, nullptr);
    const auto visitor = [&] { return MakeRef<Visitor>(Visitor{&map}); };
    EXPECT_FALSE(map.TryAdd(2, visitor()));
    Ref<Visitor> held = visitor();
    EXPECT_TRUE(map.TryGetValue(2, held));
    held = visitor();
    EXPECT_TRUE(map.TryRemove(2, held));
    map.Clear();
    EXPECT_EQ(map.Count(), 0);
}

TEST(ConcurrentHashMapThreads, EveryCallerGetsTheOneStoredValue) {
    ConcurrentHashMap<std::string, Ref<int>> map;
    std::atomic<int> created{0};
    std::atomic<int> answeredFalse{0};
    std::vector<std::vector<Ref<int>>> seen(4);
    std::vector<std::thread> threads;
    for (auto& values : seen) {
        threads.emplace_back([&] {
            for (int i = 0; i < 500; ++i) {
                Ref<int> value;
                const bool present =
                    TryGetOrCreate(map, "key" + std::to_string(i), value, [&](const std::string&) {
                        ++created;
                        return MakeRef<int>(i);
                    });
                answeredFalse += !present;
                values.push_back(value);
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    for (const auto& values : seen) EXPECT_EQ(values, seen[0]);
    EXPECT_EQ(map.Count(), 500);
    EXPECT_EQ(created, answeredFalse);
    EXPECT_EQ(map.ToArray().size(), 500u);
}

}  // namespace
}  // namespace Varnis
