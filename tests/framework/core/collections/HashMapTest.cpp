#include <cctype>
#include <gtest/gtest.h>
#include <optional>
#include <random>
#include <set>
#include <string>
#include <vector>

#include "base/events/Event.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/collections/IHashMap.h"

namespace Varnis {
namespace {

static_assert(IHashMap<HashMap<Text, Ref<int>>>);

template <class Map>
std::string Joined(const Map& map) {
    std::string text;
    for (const auto& [key, value] : map) text += std::string(key) + "=" + std::to_string(value) + " ";
    return text;
}

// A simple model of the order in which a map enumerates its entries. A new entry takes the place that was
// freed last. Files and messages rely on this order.
struct OrderModel {
    struct Pair {
        std::string key;
        int value;
    };
    std::vector<std::optional<Pair>> places;
    std::vector<std::size_t> free;

    std::optional<Pair>* Find(const std::string& key) {
        for (auto& place : places)
            if (place && place->key == key) return &place;
        return nullptr;
    }
    void Put(const std::string& key, int value) {
        if (auto* place = Find(key)) {
            (*place)->value = value;
        } else if (!free.empty()) {
            places[free.back()] = Pair{key, value};
            free.pop_back();
        } else {
            places.push_back(Pair{key, value});
        }
    }
    bool Remove(const std::string& key) {
        auto* place = Find(key);
        if (place == nullptr) return false;
        place->reset();
        free.push_back(place - places.data());
        return true;
    }
    std::string Joined() const {
        std::string text;
        for (const auto& place : places)
            if (place) text += place->key + "=" + std::to_string(place->value) + " ";
        return text;
    }
};

TEST(HashMap, KeepsItsOrderThroughManyChanges) {
    std::mt19937 random(3);
    HashMap<std::string, int> map;
    OrderModel model;
    for (int step = 0; step < 20000; ++step) {
        const std::string key = "key" + std::to_string(random() % 200);
        if (step % 5000 == 4999) {
            map.Clear();
            model = OrderModel();
        } else if (random() % 2 == 0) {
            EXPECT_EQ(map.TryAddOrUpdate(key, step), model.Find(key) == nullptr);
            model.Put(key, step);
        } else {
            EXPECT_EQ(map.Remove(key), model.Remove(key));
        }
        const auto* place = model.Find(key);
        ASSERT_EQ(map.Get(key), place != nullptr ? (*place)->value : 0);
        if (step % 100 != 0) continue;
        ASSERT_EQ(Joined(map), model.Joined()) << "step " << step;
    }
}

TEST(HashMap, ReadsAnAbsentKeyAsDefault) {
    HashMap<int, Ref<int>> objects;
    EXPECT_EQ(objects.Get(1), nullptr);
    HashMap<int, bool> flags;
    flags.Put(1, false);
    bool flag = true;
    EXPECT_TRUE(flags.TryGetValue(1, flag));
    EXPECT_FALSE(flags.TryGetValue(2, flag));
    EXPECT_FALSE(flag);
    EXPECT_THROW(flags[2], KeyNotFoundException);
    EXPECT_EQ(flags.Find(2), nullptr);
}

TEST(HashMap, WritesSayWhatTheyDid) {
    HashMap<std::string, int> map{{"k", 1}};
    EXPECT_FALSE(map.TryAdd("k", 2));
    EXPECT_EQ(map["k"], 1);
    EXPECT_FALSE(map.TryAddOrUpdate("k", 3));
    EXPECT_EQ(map["k"], 3);
    EXPECT_THROW(map.Add("k", 4), DuplicateKeyException);
    EXPECT_TRUE(map.TryAdd("l", 5));
    EXPECT_TRUE(map.TryAddOrUpdate("m", 6));
    EXPECT_EQ(map.RemoveByKey("l"), 5);
    EXPECT_EQ(map.RemoveByKey("l"), 0);
    int value = 1;
    EXPECT_FALSE(map.TryRemove("l", value));
    EXPECT_EQ(value, 0);
    EXPECT_TRUE(map.TryRemove("m", value));
    EXPECT_EQ(value, 6);
    EXPECT_FALSE(map.Remove({"k", 1}));
    EXPECT_TRUE(map.Remove({"k", 3}));
    EXPECT_EQ(map.Count(), 0);
}

TEST(HashMap, CopiesWholeDictionaries) {
    const HashMap<std::string, int> source{{"b", 2}, {"k", 3}, {"c", 4}};
    HashMap<std::string, int> target{{"a", 1}, {"k", 1}};
    EXPECT_THROW(target.AddAll(source), DuplicateKeyException);
    EXPECT_EQ(Joined(target), "a=1 k=1 b=2 ");
    target.PutAll(source);
    EXPECT_EQ(Joined(target), "a=1 k=3 b=2 c=4 ");
}

TEST(HashMap, ACopyIsClosedUp) {
    HashMap<std::string, int> map{{"a", 1}, {"b", 2}, {"c", 3}};
    map.Remove("b");
    HashMap<std::string, int> copy = map;
    copy.Add("d", 4);
    map.Add("d", 4);
    EXPECT_EQ(Joined(copy), "a=1 c=3 d=4 ");
    EXPECT_EQ(Joined(map), "a=1 d=4 c=3 ");

    HashMap<std::string, int> moved = std::move(map);
    EXPECT_EQ(Joined(moved), "a=1 d=4 c=3 ");
    map.Add("e", 5);
    EXPECT_EQ(Joined(map), "e=5 ");
}

struct Folder {
    HashMap<std::string, Folder> folders;
};

TEST(HashMap, AClassMayHoldMapsOfItself) {
    Folder root;
    root.folders.Put("a", Folder());
    const Folder copy = root;
    root.folders.Find("a")->folders.Put("b", Folder());
    EXPECT_EQ(copy.folders["a"].folders.Count(), 0);
}

TEST(HashMap, CreatesAnAbsentValueOnce) {
    HashMap<std::string, int> map;
    int value = 0;
    int calls = 0;
    const auto create = [&](const std::string& key) {
        ++calls;
        // Enough entries to make the map grow during the call.
        for (int i = 0; i < 100; ++i) map.Put(key + std::to_string(i), i);
        return 7;
    };
    EXPECT_FALSE(map.TryGetOrCreate("key", value, create));
    EXPECT_EQ(value, 7);
    EXPECT_TRUE(map.TryGetOrCreate("key", value, create));
    EXPECT_EQ(value, 7);
    EXPECT_EQ(calls, 1);

    const auto storesItself = [&](const std::string& key) {
        map.Put(key, 1);
        return 2;
    };
    EXPECT_THROW(map.TryGetOrCreate("other", value, storesItself), DuplicateKeyException);
    EXPECT_EQ(value, 2);
    EXPECT_EQ(map["other"], 1);
}

struct Animal {
    virtual ~Animal() = default;
    virtual std::string Name() const { return "animal"; }
};
struct Dog : Animal {
    std::string Name() const override { return "dog"; }
};

TEST(HashMap, CreatesAnObjectOfASubtype) {
    HashMap<int, Ref<Animal>> map;
    Ref<Animal> animal;
    EXPECT_FALSE(map.TryGetOrCreate<Dog>(1, animal));
    EXPECT_EQ(animal->Name(), "dog");
    EXPECT_EQ(map.Get(1), animal);
}

template <class K>
void ExpectNullRefused(K present) {
    HashMap<K, int> map{{present, 1}};
    const K null = nullptr;
    int value = 0;
    EXPECT_THROW(map.Get(null), ArgumentNullException);
    EXPECT_THROW(map.Put(null, 1), ArgumentNullException);
    EXPECT_THROW(map.TryAdd(null, 1), ArgumentNullException);
    EXPECT_THROW(map.TryGetOrCreate(null, value, [](const K&) { return 1; }), ArgumentNullException);
    EXPECT_THROW(map.Remove(null), ArgumentNullException);
    EXPECT_THROW(map.TryRemove(null, value), ArgumentNullException);
    EXPECT_EQ(map.Count(), 1);
}

TEST(HashMap, RefusesNullKeys) {
    ExpectNullRefused<Text>("k");
    ExpectNullRefused<const char*>("k");
    ExpectNullRefused<Ref<int>>(MakeRef<int>(1));
    ExpectNullRefused<Listener<int>>([](int) {});
    const HashMap<std::string, int> map;
    EXPECT_THROW(map.Get(Text()), ArgumentNullException);
}

TEST(HashMap, FindsTextKeysByEveryKindOfText) {
    HashMap<Text, int> map{{"name", 1}, {"", 2}};
    const std::string longer = "name and more";
    EXPECT_EQ(map.Get(std::string_view(longer).substr(0, 4)), 1);
    EXPECT_EQ(map.Get(std::string("name")), 1);
    EXPECT_EQ(map.Get(Text("name")), 1);
    EXPECT_EQ(map.Get("Name"), 0);
    EXPECT_EQ(map.Get(""), 2);
}

struct IgnoreCase : EqualityComparer<std::string> {
    static std::string Lower(std::string_view text) {
        std::string lower(text);
        for (char& letter : lower) letter = static_cast<char>(std::tolower(letter));
        return lower;
    }
    bool Equals(std::string_view a, std::string_view b) const override { return Lower(a) == Lower(b); }
    std::size_t Hash(std::string_view key) const override { return std::hash<std::string>()(Lower(key)); }
};

TEST(HashMap, ComparesKeysWithItsComparer) {
    HashMap<std::string, int> map(MakeRef<IgnoreCase>());
    map.Add("Key", 1);
    EXPECT_EQ(map.Get("kEY"), 1);
    EXPECT_FALSE(map.TryAddOrUpdate("KEY", 2));
    EXPECT_EQ(Joined(map), "Key=2 ");
    EXPECT_EQ(HashMap(map).Get("key"), 2);

    const HashMap<std::string, int> exact{{"a", 1}, {"A", 2}};
    EXPECT_THROW((HashMap<std::string, int>(exact, MakeRef<IgnoreCase>())), DuplicateKeyException);
}

TEST(HashMap, AWalkWritesValuesAndEndsAfterAStructuralChange) {
    HashMap<int, int> map{{1, 1}, {2, 2}, {3, 3}};
    for (auto [key, value] : map) {
        value *= 10;
        map.Put(key, value + 1);
    }
    EXPECT_EQ(map[3], 31);
    for (int& value : map.Values()) ++value;
    EXPECT_EQ(map[3], 32);

    const std::vector<std::function<void()>> changes = {
        [&] { map.Add(100, 1); },
        [&] { map.Remove(100); },
        [&] {
            map = HashMap<int, int>{{1, 1}, {2, 2}, {3, 3}};
        },
        [&] { map.Clear(); },
    };
    for (const auto& change : changes) {
        int steps = 0;
        const auto walk = [&] {
            for (const int key : map.Keys()) {
                steps += key > 0;
                change();
            }
        };
        EXPECT_THROW(walk(), InvalidOperationException);
        EXPECT_EQ(steps, 1);
    }
}

// Changes the map in its destructor, as an object does that unregisters itself.
struct Visitor {
    explicit Visitor(HashMap<int, Ref<Visitor>>& map) : map(&map) {}
    ~Visitor() {
        map->Remove(2);
        map->Put(3, nullptr);
    }
    HashMap<int, Ref<Visitor>>* map;
};

TEST(HashMap, ADyingValueMayChangeTheMap) {
    HashMap<int, Ref<Visitor>> map;
    map.Put(1, MakeRef<Visitor>(map));
    map.Put(2, MakeRef<Visitor>(map));
    map.Put(1, nullptr);
    EXPECT_EQ(map.Count(), 2);
    map.Put(1, MakeRef<Visitor>(map));
    map.Remove(1);
    EXPECT_EQ(map.Count(), 1);
    map.Put(1, MakeRef<Visitor>(map));
    map.Clear();
    EXPECT_EQ(map.Count(), 1);
    EXPECT_TRUE(map.ContainsKey(3));
}

// A number that counts comparisons.
struct Counted {
    std::uint64_t number = 0;
    bool operator==(const Counted& other) const { return ++Compared, number == other.number; }
    inline static int Compared = 0;
};

}  // namespace
}  // namespace Varnis

template <>
struct std::hash<Varnis::Counted> {
    std::size_t operator()(const Varnis::Counted& key) const { return key.number; }
};

namespace Varnis {
namespace {

// The sender of a map can choose its keys, and must not be able to make it slow.
TEST(HashMap, ChosenKeysDoNotMeet) {
    // The usual hash multiplies by a constant. These keys are multiples of its inverse, so their products are
    // 0, 1, 2 …, and the upper halves of the products are equal.
    constexpr std::uint64_t kInverse = 0xF1DE83E19937733D;
    static_assert(kInverse * 0x9E3779B97F4A7C15 == 1);
    HashMap<Counted, int> map;
    for (std::uint64_t i = 0; i < 1000; ++i) map.Put({i * kInverse}, 1);
    EXPECT_LT(Counted::Compared, 10);
}

TEST(HashMap, EveryLetterOfATextCounts) {
    std::set<std::uint64_t> hashes;
    std::size_t texts = 0;
    for (std::size_t size = 0; size <= 40; ++size) {
        for (std::size_t changed = 0; changed <= size; ++changed, ++texts) {
            std::string text(size, 'a');
            if (changed < size) text[changed] = 'b';
            hashes.insert(KeyHash::OfText(text));
        }
    }
    EXPECT_EQ(hashes.size(), texts);
}

}  // namespace
}  // namespace Varnis
