#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "framework/core/collections/CollectionsUtil.h"
#include "framework/core/collections/Comparers.h"
#include "framework/core/collections/DelegateMap.h"
#include "framework/core/collections/ListDictionary.h"

namespace Varnis {
namespace {

using namespace CollectionsUtil;

TEST(CollectionsUtil, CreatesMissingValuesInEveryMap) {
    HashMap<std::string, Ref<std::string>> map;
    const Ref<std::string> made = GetOrNew(map, "a");
    *made = "text";
    EXPECT_EQ(GetOrNew(map, "a"), made);
    ListDictionary<std::string, int> sizes;
    EXPECT_EQ(GetOrAdd(sizes, "four", [](const std::string& key) { return static_cast<int>(key.size()); }),
              4);
    EXPECT_EQ(GetOrAdd(sizes, "four", [](const std::string&) { return 0; }), 4);
}

TEST(CollectionsUtil, ConvertsMaps) {
    const HashMap<int, int> map{{2, 20}, {1, 10}, {3, 30}};
    const auto text = [](int number) { return std::to_string(number); };
    const HashMap<std::string, std::string> converted = ConvertAll(map, text, text);
    EXPECT_EQ(converted["2"], "20");
    EXPECT_EQ(*converted.Keys().begin(), "2");
    EXPECT_THROW(ConvertAll(
                     map, [](int) { return 1; }, text),
                 DuplicateKeyException);
}

TEST(CollectionsUtil, SortsCopiesByKey) {
    const HashMap<std::string, int> map{{"Zulu", 1}, {"alpha", 2}, {"Alpha", 3}};
    const auto keysOf = [](const auto& sorted) {
        std::string keys;
        for (const auto& [key, value] : sorted) keys += key + " ";
        return keys;
    };
    EXPECT_EQ(keysOf(ToSorted(map)), "alpha Alpha Zulu ");
    EXPECT_EQ(keysOf(ToSorted(map, std::greater<>())), "alpha Zulu Alpha ");
    const auto byLength = [](const std::string& a, const std::string& b) {
        return static_cast<int>(a.size()) - static_cast<int>(b.size());
    };
    EXPECT_THROW(ToSorted(map, byLength), DuplicateKeyException);
}

TEST(CollectionsUtil, ClearsOnlyAfterEveryActionHasRun) {
    ArrayList<int> list{1, 2, 3};
    int sum = 0;
    EXPECT_THROW(RunAndClear(list, [](int) { throw FormatException(); }), FormatException);
    EXPECT_EQ(list.Count(), 3);
    RunAndClear(list, [&](int item) { sum += item; });
    EXPECT_EQ(sum, 6);
    EXPECT_EQ(list.Count(), 0);
}

TEST(Comparers, OrderNamesAsPeopleReadThem) {
    static const TypeInfo zulu({.FullName = "a.Zulu"});
    static const TypeInfo alpha({.FullName = "z.Alpha"});
    ArrayList<const TypeInfo*> types{&alpha, &zulu};
    types.Sort(TypeComparer());
    EXPECT_EQ(types[0], &zulu);
    EXPECT_THROW(TypeComparer().Compare(&zulu, nullptr), NullReferenceException);

    const FieldInfo lower{"name", nullptr, 0};
    const FieldInfo upper{"Name", nullptr, 8};
    EXPECT_LT(FieldComparer().Compare(&lower, &upper), 0);
    EXPECT_EQ(FieldComparer().Compare(&lower, &lower), 0);

    EXPECT_GT(ToStringComparer<int>().Compare(9, 10), 0);
    EXPECT_LT(ToStringComparer<>().Compare(true, "Zulu"), 0);
    EXPECT_THROW(ToStringComparer<>().Compare(nullptr, 1), NullReferenceException);
    EXPECT_LT(ValueComparer<int>([](int a, int b) { return a - b; }).CompareBoxed(1, 2), 0);
    EXPECT_THROW(ValueComparer<int>(std::less<>()).CompareBoxed(1, "2"), InvalidCastException);
}

TEST(DelegateMap, GivesTheListenerThatStandsForAnother) {
    DelegateMap map;
    int calls = 0;
    const Listener<int> listener = [&](int amount) { calls += amount; };
    const Listener<> other = [] {};
    Event<int> event;
    event.Add(map.AddWrap(listener));
    map.Add(other, other);
    EXPECT_THROW(map.AddWrap(listener), DuplicateKeyException);
    event(2);
    event.Remove(map.Remove(listener));
    event(2);
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(map.Remove(listener), nullptr);
    EXPECT_THROW(map.AddWrap(Listener<int>()), ArgumentNullException);
    map.Dispose();
    EXPECT_EQ(map.Remove(other), nullptr);
}

}  // namespace
}  // namespace Varnis
