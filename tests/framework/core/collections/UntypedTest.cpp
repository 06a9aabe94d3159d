#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/collections/CollectionsExt.h"
#include "framework/core/collections/ConvertUntyped.h"
#include "framework/core/util/Grids.h"
#include "framework/core/util/TextJoin.h"

// A list and a map of any values, each with a type description of its own.
namespace Varnis::Samples {
struct AnyList {
    std::vector<Value> items;
};
struct AnyMap {
    HashMap<Value, Value> entries;
};
}  // namespace Varnis::Samples
DESCRIBE_TYPE(Varnis::Samples::AnyList);
DESCRIBE_TYPE(Varnis::Samples::AnyMap);

namespace Varnis {

using namespace Samples;

const TypeInfo& TypeEntry<AnyList>::Get() {
    static const ContainerAccess access{
        .Count = [](const void* list) { return CountOf(static_cast<const AnyList*>(list)->items); },
        .GetAt = [](const void* list,
                    std::int32_t index) { return static_cast<const AnyList*>(list)->items[index]; },
        .SetAt = nullptr,
        .Add = nullptr,
        .ForEachEntry = nullptr,
        .AddEntry = nullptr,
        .PutEntry = nullptr,
        .Lengths =
            [](const void* list) { return std::vector{CountOf(static_cast<const AnyList*>(list)->items)}; },
    };
    static const TypeInfo type({.Kind = TypeKind::List, .FullName = "Samples.AnyList", .Container = &access});
    return type;
}
const TypeInfo& TypeEntry<AnyMap>::Get() {
    static const ContainerAccess access{
        .Count = [](const void* map) { return static_cast<const AnyMap*>(map)->entries.Count(); },
        .GetAt = nullptr,
        .SetAt = nullptr,
        .Add = nullptr,
        .ForEachEntry =
            [](const void* map, const std::function<bool(const Value&, const Value&)>& visit) {
                for (const auto& [key, value] : static_cast<const AnyMap*>(map)->entries)
                    if (visit(key, value)) return true;
                return false;
            },
        .AddEntry = nullptr,
        .PutEntry = nullptr,
        .Lengths = nullptr,
    };
    static const TypeInfo type({.Kind = TypeKind::Map, .FullName = "Samples.AnyMap", .Container = &access});
    return type;
}

namespace {

using namespace CollectionsExt;
using namespace CollectionsUtil;

Value ListOf(std::vector<Value> items) {
    return Value::OfBox(TypeOf<AnyList>(), std::make_shared<AnyList>(AnyList{std::move(items)}));
}
Value MapOf(std::initializer_list<std::pair<Value, Value>> entries) {
    return Value::OfBox(TypeOf<AnyMap>(), std::make_shared<AnyMap>(AnyMap{entries}));
}

TEST(Untyped, ListsBecomeTyped) {
    const Value list = ListOf({"a", nullptr, "b"});
    EXPECT_EQ(ToGenericList<Text>(list).ToArray(), (std::vector<Text>{"a", nullptr, "b"}));
    EXPECT_EQ(CUtils::ToArray<Text>(list).size(), 3u);
    EXPECT_EQ(CUtils::ToArray(list, TypeOf<std::string>()).size(), 3u);
    EXPECT_THROW(CUtils::ToArray(list, TypeOf<int>()), InvalidCastException);
    EXPECT_THROW(ToGenericList<Text>(ListOf({"a", 1})), InvalidCastException);
    EXPECT_THROW(ToGenericList<Text>(Value()), NullReferenceException);
    EXPECT_THROW(ToGenericList<Text>(1), InvalidCastException);
    EXPECT_EQ(First(list), Value("a"));
    EXPECT_TRUE(First(ListOf({})).IsNull());
    EXPECT_TRUE(IsNotEmpty(list));
    EXPECT_EQ(CUtils::GetArrayRanges(list), std::vector{3});
    Random random(1);
    EXPECT_EQ(CUtils::GetRandomInArray(random, ListOf({5})), Value(5));
    EXPECT_TRUE(IsNullOrEmpty(Value()));
}

TEST(Untyped, MapsBecomeTyped) {
    const Value source = MapOf({{"a", 1}, {"b", 2}});
    HashMap<Text, int> map = ToGenericMap<Text, int>(source);
    EXPECT_EQ(map["b"], 2);
    EXPECT_THROW(ConvertAddAll(map, source), DuplicateKeyException);
    map.Put("a", 7);
    ConvertPutAll(map, source);
    EXPECT_EQ(map["a"], 1);
    EXPECT_THROW((ToGenericMap<Text, Text>(source)), InvalidCastException);

    HashMap<int, std::string> sizes;
    ConvertAddAll<Text, int>(
        sizes, source, [](const Text& key) { return key.Str()[0] - 'a'; },
        [](int value) { return std::to_string(value); });
    EXPECT_EQ(sizes[1], "2");
}

TEST(Untyped, JoinsAsText) {
    EXPECT_EQ(CUtils::ListToString(ListOf({"a", nullptr, 5}), "|"), "a||5");
    EXPECT_EQ(CUtils::MapToString(MapOf({{"a", 1}, {"b", nullptr}}), ":", ";"), "a:1;b:");
    EXPECT_EQ(CUtils::ArrayToString(Value()) + CUtils::MapToString(Value()), "");
}

TEST(Untyped, VisitsMayWorkOnACopy) {
    const Value source = MapOf({{"a", 1}, {"b", 2}});
    auto& entries = static_cast<AnyMap*>(source.Address())->entries;
    EXPECT_THROW(ForEachDictionary(source, [&](const Value& key, const Value&) { entries.Remove(key); }),
                 InvalidOperationException);
    WritableForEachDictionary(source, [&](const Value& key, const Value&) { entries.Remove(key); });
    EXPECT_EQ(CountOf(source), 0);
}

}  // namespace
}  // namespace Varnis
