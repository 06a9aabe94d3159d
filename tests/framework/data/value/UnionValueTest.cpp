/*
 * Pins down how a value that can hold anything is built, converted, compared and turned from map
 * to array. Plain constructors widen numbers, while Create keeps the exact type, and many results
 * below depend on which of the two was used. Maps and arrays are shared between copies, so even a
 * const value can change its elements, and the helpers MapOf and ArrayOf rely on that. Conversions
 * either give a result, fall back to an empty value or throw, depending on the kind that is asked
 * for.
 */
#include <limits>

#include "framework/data/value/UnionValue.h"
#include "tests/framework/data/value/Crew.schema.h"

namespace Varnis {
namespace {

using Samples::Crew::Person;
using Samples::Crew::Rank;
using InnerType = UnionValue::InnerType;

// Sets the entries in the order given, which matters because DeepEquals and TryMapToArray look at
// the order. An entry with an empty value still takes a place in the count.
UnionValue MapOf(std::initializer_list<std::pair<UnionValue, UnionValue>> entries) {
    const UnionValue map = UnionValue::NewMap();
    for (const auto& [key, value] : entries) map.SetElement(key, value);
    return map;
}

// Adds straight to the list inside the value, so empty elements keep their places.
UnionValue ArrayOf(std::initializer_list<UnionValue> elements) {
    const UnionValue array = UnionValue::NewArray();
    for (const UnionValue& element : elements) array.Arr()->Add(element);
    return array;
}

TEST(UnionValue, KeepsWhatItGotAndWidensNumbers) {
    // In C++ a literal turns into a bool more readily than into a class, so the text could
    // silently become true.
    EXPECT_EQ(UnionValue("text").InnerTypeCode(), InnerType::String) << "a literal is no truth value";
    EXPECT_EQ(UnionValue(true).InnerTypeCode(), InnerType::Boolean);
    EXPECT_TRUE(UnionValue(Text(nullptr)).IsNull());
    EXPECT_TRUE(UnionValue(std::optional<int>()).IsNull());
    EXPECT_EQ(UnionValue(5), UnionValue(std::int64_t{5}));
    EXPECT_EQ(UnionValue(0.5f), UnionValue(0.5));
    EXPECT_NE(UnionValue(5), UnionValue(5.0));
    // The widened 5 is not equal to one that Create keeps as 32 bits, nor to one that carries a
    // description.
    EXPECT_NE(UnionValue(5), UnionValue::Create(std::int32_t{5}));
    EXPECT_NE(UnionValue(5), UnionValue::Create(std::int64_t{5}, "described"));

    // A decimal counts as an integer and as primitive, yet it is kept as an external object and
    // not as a native number.
    const UnionValue price = UnionValue::Create(Decimal(5));
    EXPECT_TRUE(price.IsInteger() && price.IsPrimitive() && !price.IsNative());
    EXPECT_EQ(price.InnerTypeCode(), InnerType::External);
    // ToUnionValue gives an empty value for an object, while Create wraps it.
    EXPECT_TRUE(UnionValue::ToUnionValue(MakeRef<Person>()).IsNull());
    EXPECT_TRUE(UnionValue::Create(MakeRef<Person>()).IsExternal());
    EXPECT_THROW(UnionValue::Create(u'x').InnerTypeCode(), Exception);
}

TEST(UnionValue, ReadsAsOtherKinds) {
    struct Case {
        UnionValue From;
        std::int64_t Integer;
        std::uint64_t Unsigned;
        double Number;
        const char* Text;
    };
    // The highest unsigned number has the same bits as -1, which is why -1 reads as large when
    // unsigned.
    constexpr std::uint64_t large = 0xFFFFFFFFFFFFFFFF;
    constexpr std::int64_t beyondFloat = 9007199254740993;
    // Signed reading rounds halves to the even neighbour: 2.5 gives 2 and 3.5 gives 4. Unsigned
    // reading cuts the fraction off, so 3.5 gives 3, and -1.9 becomes -1 and then wraps to large.
    const Case cases[] = {
        {{}, 0, 0, 0, "null"},
        {2.5, 2, 2, 2.5, "2.5"},
        {3.5, 4, 3, 3.5, "3.5"},
        {true, 1, 1, 1, "True"},
        {" 12 ", 12, 12, 12, " 12 "},
        {-1, -1, large, -1, "-1"},
        {-1.9, -2, large, -1.9, "-1.9"},
        {Rank::Captain, 9, 9, 9, "Captain"},
        {beyondFloat, beyondFloat, beyondFloat, 9007199254740992, "9007199254740993"},
        {"9007199254740993", beyondFloat, beyondFloat, 9007199254740992, "9007199254740993"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Text);
        EXPECT_EQ(test.From.ToInt64(), test.Integer);
        EXPECT_EQ(test.From.ToUInt64(), test.Unsigned);
        EXPECT_EQ(test.From.ToDouble(), test.Number);
        EXPECT_EQ(test.From.ToString(), test.Text);
    }
    EXPECT_EQ(UnionValue::Create(large).ToUInt64(), large);
    // 4294967297 is 2^32 + 1, and only the lower 32 bits remain.
    EXPECT_EQ(UnionValue(4294967297).ToInt32(), 1);

    // There is no truth value for numbers, not even for 1, and an empty value throws a different
    // exception than a wrong kind does.
    EXPECT_THROW(UnionValue().ToBoolean(), NullReferenceException);
    EXPECT_THROW(UnionValue(1).ToBoolean(), InvalidCastException);
    EXPECT_THROW(UnionValue(1).ToTimeSpan(), InvalidCastException);
    EXPECT_THROW(UnionValue("x").ToBinary(), InvalidCastException);
    EXPECT_THROW(UnionValue("x").ToInt64(), FormatException);
    EXPECT_THROW(UnionValue(1e30).ToInt64(), OverflowException);
    EXPECT_THROW(UnionValue("Captain").ToEnum(), InvalidCastException);
}

TEST(UnionValue, ReadsMapsAndTextsAsDates) {
    const DateTime day(2026, 12, 23, 0, 0, 0);
    EXPECT_EQ(MapOf({{"Year", 2026}, {"Month", 12}, {"Day", 23}}).ToDateTime(), day);
    EXPECT_EQ(UnionValue("2026-12-23").ToDateTime(), day);
    // A number gives the default date without an error, but a map that lacks the month and the day
    // throws.
    EXPECT_EQ(UnionValue(5).ToDateTime(), DateTime());
    EXPECT_THROW((MapOf({{"Year", 2026}}).ToDateTime()), ArgumentException);
}

TEST(UnionValue, CopiesShareTheirElements) {
    const UnionValue array = ArrayOf({1, 2});
    const UnionValue copy = array;
    // Writing past the end makes the array grow from 2 to 6 elements and leaves 2 to 4 empty. The
    // change shows in array, as both names share one list.
    copy.SetElement(5, "end");
    EXPECT_EQ(array.ElementCount(), 6);
    EXPECT_TRUE(array.GetElement(3).IsNull());
    EXPECT_EQ(array.GetElement(5), "end");
    EXPECT_EQ(array.GetElement(1.0, "none"), "none") << "only integers count elements";
    EXPECT_TRUE(array.ContainsValue(2));
    EXPECT_THROW(array.GetElement(-1), IndexOutOfRangeException);

    // The integer 1, the float 1.0 and the text "1" are three different keys. Key 2 counts as an
    // entry, but ContainsKey denies it because its value is empty.
    const UnionValue map = MapOf({{1, "a"}, {1.0, "b"}, {"1", "c"}, {2, {}}});
    EXPECT_EQ(map.ElementCount(), 4);
    EXPECT_EQ(map.GetElement(1.0), "b");
    EXPECT_FALSE(map.ContainsKey(2)) << "nothing is no element";
    // Setting an element on a number is ignored, it neither throws nor changes anything.
    UnionValue(5).SetElement(1, 1);
}

TEST(UnionValue, MapsBecomeArraysWhenTheirKeysCount) {
    struct Case {
        UnionValue Map;
        bool Force;
        UnionValue Expected;
    };
    // Without force the keys have to run 1, 2, 3 in that order, and floats will do if they are
    // whole. 4294967297 must not pass for 1 by losing its upper bits. With force, keys that do not
    // count are skipped and gaps stay empty, as for "x" between 1 and 3. An empty value at the end
    // is dropped.
    const Case cases[] = {
        {MapOf({{1, "a"}, {2, "b"}, {3, {}}}), false, ArrayOf({"a", "b"})},
        {MapOf({{1.0, "a"}, {2.0, "b"}}), false, ArrayOf({"a", "b"})},
        {MapOf({}), false, ArrayOf({})},
        {MapOf({{1, "a"}, {3, "b"}}), false, {}},
        {MapOf({{2, "a"}, {1, "b"}}), false, {}},
        {MapOf({{"x", "a"}}), false, {}},
        {MapOf({{4294967297, "a"}}), false, {}},
        {MapOf({{1e30, "a"}}), false, {}},
        {MapOf({{1, "a"}, {"x", "b"}, {3, "c"}}), true, ArrayOf({"a", {}, "c"})},
        {"no map", true, {}},
    };
    for (const Case& test : cases)
        EXPECT_TRUE(test.Map.TryMapToArray(test.Force, 1, true).DeepEquals(test.Expected)) << &test - cases;
    // With the last argument false the length does not follow the highest key, 9, but the limit,
    // less one because counting starts at 1.
    EXPECT_EQ(MapOf({{9, 9}, {1, 1}}).TryMapToArray(true, 1, false).ElementCount(),
              UnionValue::MaxConvertArraySize - 1);
    EXPECT_TRUE(ArrayOf({"a", "b"}).TryArrayToMap(1).DeepEquals(MapOf({{1, "a"}, {2, "b"}})));
}

TEST(UnionValue, FloatsThatAreNearlyWholeBecomeIntegers) {
    UnionValue whole;
    // Only a tiny excess away from zero is forgiven: 3.000001 gives 3, but 2.999999 fails.
    EXPECT_TRUE(UnionValue(3.000001).TryFloatToInt(whole));
    EXPECT_EQ(whole, 3);
    EXPECT_TRUE(UnionValue(-3.000001).TryFloatToInt(whole));
    EXPECT_EQ(whole, -3);
    // 2147483648.0 is one more than 32 bits hold, and 3 is an integer already. Failure also
    // empties the result, which still holds -3 before the first round.
    for (const UnionValue& other : {UnionValue(2.999999), UnionValue(2147483648.0), UnionValue(3)}) {
        EXPECT_FALSE(other.TryFloatToInt(whole));
        EXPECT_TRUE(whole.IsNull());
    }
}

TEST(UnionValue, ComparesByKind) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // Texts are compared character by character, so "10" comes before "9". As numbers, 10 comes
    // after 9.5.
    EXPECT_LT(UnionValue("10").CompareTo("9"), 0);
    EXPECT_GT(UnionValue(10).CompareTo(9.5), 0);
    EXPECT_LT(UnionValue(nan).CompareTo(-1e300), 0);
    EXPECT_EQ(UnionValue(nan).CompareTo(nan), 0);
    EXPECT_GT(UnionValue(Rank::Captain).CompareTo(Rank::Cook), 0);

    EXPECT_TRUE(ArrayOf({1, ArrayOf({2})}).DeepEquals(ArrayOf({1, ArrayOf({2})})));
    EXPECT_FALSE(MapOf({{1, 1}, {2, 2}}).DeepEquals(MapOf({{2, 2}, {1, 1}}))) << "the order counts";
    const UnionValue circle = ArrayOf({1});
    // The array becomes its own first element, so a comparison could go down forever. It has to
    // throw, and Clear opens the circle afterwards.
    circle.SetElement(0, circle);
    EXPECT_THROW(circle.DeepEquals(ArrayOf({circle})), InvalidOperationException);
    circle.Arr()->Clear();
}

}  // namespace
}  // namespace Varnis
