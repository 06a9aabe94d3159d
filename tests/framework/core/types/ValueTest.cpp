#include <cmath>
#include <gtest/gtest.h>
#include <limits>

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/DescAttribute.h"
#include "framework/core/types/Value.h"

namespace Varnis {

template <>
struct TypeEntry<DayOfWeek> {
    static const TypeInfo& Get() {
        static const auto& type = *new TypeInfo(
            {.Kind = TypeKind::Enum, .FullName = "Varnis.DayOfWeek", .Underlying = &TypeOf<std::int32_t>});
        return type;
    }
};

namespace {

// The number 1 in each type, as closely as the type allows.
const Value Ones[] = {true,
                      u'\1',
                      std::uint8_t{1},
                      std::int8_t{1},
                      std::uint16_t{1},
                      std::int16_t{1},
                      std::uint32_t{1},
                      std::int32_t{1},
                      std::uint64_t{1},
                      std::int64_t{1},
                      1.0F,
                      1.0,
                      Decimal(1),
                      "1",
                      DateTime(1),
                      TimeSpan(1),
                      BigInteger(1),
                      DayOfWeek::Monday,
                      nullptr};

TEST(ValueTest, KeepsTheExactType) {
    for (const Value& one : Ones) {
        for (const Value& other : Ones) EXPECT_EQ(one == other, &one == &other) << one.ToString();
        const Value copy = one;
        EXPECT_EQ(copy, one);
        EXPECT_EQ(copy.Hash(), one.Hash());
    }
    EXPECT_TRUE(Value(1).Is<std::int32_t>());
    EXPECT_FALSE(Value(1).Is<float>());
    EXPECT_THROW(Value(1).As<std::int64_t>(), InvalidCastException);
}

TEST(ValueTest, NotANumberEqualsItself) {
    const Value one = std::numeric_limits<double>::quiet_NaN();
    const Value other = -std::numeric_limits<double>::quiet_NaN();
    EXPECT_EQ(one, other);
    EXPECT_EQ(one.Hash(), other.Hash());
    EXPECT_NE(one, Value(0.0));
    EXPECT_EQ(Value(std::nanf("")), Value(std::nanf("")));
}

// Null converts to references and texts. It is the only value without a type.
TEST(ValueTest, Null) {
    EXPECT_TRUE(Value(Text()).IsNull());
    EXPECT_TRUE(Value(Ref<DescAttribute>()).IsNull());
    EXPECT_TRUE(Value(Ref<ArrayList<int>>()).IsNull());
    EXPECT_FALSE(Value("").IsNull());
    EXPECT_TRUE(Value().As<Text>().IsNull());
    EXPECT_EQ(Value().As<Ref<DescAttribute>>(), nullptr);
    EXPECT_THROW(Value().As<int>(), InvalidCastException);
    EXPECT_THROW(Value().Type(), NullReferenceException);
}

// Objects and containers are shared, not copied. A value has the type of the object itself, not of the
// reference.
TEST(ValueTest, References) {
    const Ref<Attribute> mark = MakeRef<DescAttribute>("caption");
    const Value boxed = mark;
    EXPECT_EQ(boxed.Type(), TypeOf<DescAttribute>());
    EXPECT_EQ(boxed.As<Ref<DescAttribute>>(), mark);
    EXPECT_EQ(boxed, Value(mark));
    EXPECT_NE(boxed, Value(MakeRef<DescAttribute>("caption")));

    const auto list = MakeRef<ArrayList<int>>();
    const Value numbers = list;
    numbers.As<Ref<ArrayList<int>>>()->Add(5);
    EXPECT_EQ(list->Count(), 1);
    EXPECT_THROW(numbers.As<Ref<ArrayList<float>>>(), InvalidCastException);
    EXPECT_EQ(Value(MakeRef<Array<std::uint8_t>>(2)).Type().FullName(), "byte[]");
}

}  // namespace
}  // namespace Varnis
