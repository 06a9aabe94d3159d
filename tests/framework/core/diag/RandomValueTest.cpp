/*
 * Checks the generator of random values: plain types, the general Value type, collections with
 * their length limits, and classes whose fields are filled in turn. As the values are random, the
 * tests check patterns, the number of different results and bounds instead of exact values.
 */
#include <gtest/gtest.h>
#include <regex>
#include <set>

#include "framework/core/diag/Test.h"
#include "framework/core/types/ContainerTypes.h"
#include "tests/framework/core/diag/Samples.h"

using namespace Varnis;
using Varnis::Test::FillRandomValue;
using Varnis::Test::GetRandomValue;

TEST(RandomValue, PlainValues) {
    Random random(1);
    // Each case holds a type, a pattern for the text of its values and the least number of
    // different texts in 400 draws. For example, bool must give both of its values. The pattern
    // must match the whole text, so the empty one of Decimal accepts only an empty text.
    const std::tuple<const TypeInfo&, const char*, std::size_t> cases[] = {
        {TypeOf<Text>(), "[0-9]{1,10}", 100},
        {TypeOf<bool>(), "True|False", 2},
        {TypeOf<char16_t>(), "[0-9]", 10},
        {TypeOf<std::int8_t>(), "-?[0-9]{1,3}", 100},
        {TypeOf<std::uint16_t>(), "[0-9]{1,5}", 100},
        {TypeOf<std::int64_t>(), "[0-9]{1,10}", 100},
        {TypeOf<double>(), "0(\\..*)?|[1-9].*E-.*", 100},
        {TypeOf<TimeSpan>(), "[^-].*", 100},
        {TypeOf<Shop::Colour>(), "Red|Blue", 2},
        {TypeOf<Decimal>(), "", 1},
    };
    for (const auto& [type, pattern, variety] : cases) {
        std::set<std::string> drawn;
        for (int i = 0; i < 400; ++i) drawn.insert(GetRandomValue(random, type, 0, 0).ToString());
        EXPECT_GE(drawn.size(), variety) << type.FullName();
        for (const std::string& text : drawn)
            EXPECT_TRUE(std::regex_match(text, std::regex(pattern))) << type.FullName() << ' ' << text;
    }
}

TEST(RandomValue, TheGeneralTypeIsAnyPlainKind) {
    Random random(1);
    std::set<std::string> drawn;
    // The sets must be equal, so each of the 19 kinds has to turn up at least once; 1000 draws
    // leave about 50 for each if they are equally likely.
    for (int i = 0; i < 1000; ++i) {
        const Value value = GetRandomValue<Value>(random, 1, 3);
        drawn.insert(value.IsNull() ? "null" : value.Type().FullName());
    }
    EXPECT_EQ(drawn, (std::set<std::string>{"null", "object", "string", "bool", "byte", "char", "double",
                                            "short", "int", "long", "sbyte", "float", "ushort", "uint",
                                            "ulong", "byte[]", "DateTime", "TimeSpan", "BigInteger"}));
}

TEST(RandomValue, LengthsOfCollections) {
    Random random(1);
    const auto lengthOf = [&](int min, int max) {
        return GetRandomValue<Ref<Array<int>>>(random, min, max)->Count();
    };
    for (int i = 0; i < 50; ++i) {
        EXPECT_EQ(lengthOf(2, 2), 2);
        // A maximum below the minimum is ignored, and the minimum is the length.
        EXPECT_EQ(lengthOf(3, 1), 3);
        // The maximum itself is not reached: 4 to 5 gives 4 each time.
        EXPECT_EQ(lengthOf(4, 5), 4);
    }
    // The length applies to both dimensions, so there are 3 * 3 = 9 elements.
    EXPECT_EQ((GetRandomValue<Ref<Array2D<float>>>(random, 3, 3)->Count()), 9);
    EXPECT_EQ(GetRandomValue<Ref<ArrayList<Decimal>>>(random, 3, 3)->Count(), 3);
    // There are only ten different keys.
    EXPECT_EQ((GetRandomValue<Ref<HashMap<char16_t, int>>>(random, 200, 200)->Count()), 10);
    // A negative length gives no collection at all, not an empty one.
    EXPECT_EQ(GetRandomValue<Ref<Array<int>>>(random, -1, -1), nullptr);
    EXPECT_EQ(GetRandomValue<Ref<ArrayList<int>>>(random, -1, -1), nullptr);
}

TEST(RandomValue, AClassWithFieldsOfItsOwnKindEnds) {
    RegistSamples();
    Random random(1);
    auto sword = GetRandomValue<Ref<Shop::Item>>(random, 1, 1).Cast<Shop::Weapons_Sword>();
    int depth = 0;
    // Follows the swords nested in Sheath until there is none. Filling must go some levels deep
    // but has to stop by itself, so the depth is expected from 3 to 19.
    for (; sword; sword = sword->Sheath.Cast<Shop::Weapons_Sword>()) {
        ++depth;
        EXPECT_GT(sword->Length, 0);
        EXPECT_TRUE(sword->Paint == Shop::Colour::Red || sword->Paint == Shop::Colour::Blue);
        // This field is left out of the filling and keeps its null.
        EXPECT_TRUE(sword->secret.IsNull());
    }
    EXPECT_GE(depth, 3);
    EXPECT_LT(depth, 20);
    EXPECT_EQ(GetRandomValue<Ref<Shop::Plan>>(random, 1, 1), nullptr);
}

TEST(RandomValue, FillsAGivenObject) {
    Random random(1);
    const auto sword = MakeRef<Shop::Weapons_Sword>();
    // The given object is filled in place and returned, not replaced by a new one.
    EXPECT_EQ(FillRandomValue(random, sword, 2, 2), Value(sword));
    EXPECT_GT(sword->Length, 0);
    // The limits are passed on to nested collections: each value of the map is itself a collection
    // of 2.
    for (const auto& names : sword->Owners->Values()) EXPECT_EQ(names->Count(), 2);
    EXPECT_TRUE(FillRandomValue(random, Value(), 2, 2).IsNull());
}
