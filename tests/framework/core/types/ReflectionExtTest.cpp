/*
 * Checks the helpers that describe types at run time: their names, shapes, marks on fields, enum
 * texts and printed fields. An enum and a struct are described by hand through TypeEntry, and
 * TypeOf hands these descriptions to the helpers. The struct has one field with a working mark and
 * one whose mark throws, so the tests can show that lookups and diagnostics survive it. Helpers
 * with a result parameter clear it when they answer false.
 */
#include <gtest/gtest.h>

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/DescAttribute.h"
#include "framework/core/types/EnumText.h"
#include "framework/core/types/PropertyExt.h"
#include "framework/core/types/ReflectionExt.h"
#include "framework/core/types/ValueUtils.h"

namespace Varnis {

// The small underlying type matters: 128 does not fit it, which the test of enum texts relies on.
enum class Fruit : std::int8_t { Apple = 1, Pear = 2, Plum = 4 };

struct Basket {
    Text Owner;
    std::int32_t Count = 0;
    Fruit Best = Fruit::Pear;
};

template <>
struct TypeEntry<Fruit> {
    // A specialization like this has to be declared before the first use of TypeOf for the type,
    // or the program is ill-formed.
    static const TypeInfo& Get() {
        static constexpr EnumMember members[] = {{"Apple", 1}, {"Pear", 2}, {"Plum", 4}};
        // The object is never deleted, so references to it stay valid even while other static
        // objects are destroyed at exit.
        static const auto& type = *new TypeInfo({.Kind = TypeKind::Enum,
                                                 .FullName = "Varnis.Fruit",
                                                 .Members = members,
                                                 .Underlying = &TypeOf<std::int8_t>});
        return type;
    }
};

template <>
struct TypeEntry<Basket> {
    static const TypeInfo& Get() {
        // The list is built on the first call and then shared, so repeated lookups meet the same
        // mark objects.
        static constexpr auto caption = []() -> const AttributeList& {
            static const AttributeList list = {MakeRef<const DescAttribute>("how many")};
            return list;
        };
        // Fails on every call, as a mark does whose constructor throws.
        static constexpr auto broken = []() -> const AttributeList& {
            throw InvalidOperationException("A mark of the test cannot be made.");
        };
        // An entry gives the name, a function for access and the offset in the struct. The plus
        // sign turns a lambda without captures into a plain function pointer, as the entry needs
        // one.
        static constexpr FieldInfo fields[] = {
            {"Owner", &AccessTo<Text>, offsetof(Basket, Owner)},
            {"Count", &AccessTo<std::int32_t>, offsetof(Basket, Count), FieldFlags::None, +caption},
            {"Best", &AccessTo<Fruit>, offsetof(Basket, Best), FieldFlags::None, +broken}};
        static const auto& type =
            *new TypeInfo({.Kind = TypeKind::Struct, .FullName = "Varnis.Market+Basket", .Fields = fields});
        return type;
    }
};

namespace {

const TypeInfo& ListOfBaskets() {
    return TypeOf<ArrayList<Basket>>();
}

const TypeInfo& MapToLists() {
    return TypeOf<HashMap<Text, Ref<ArrayList<Basket>>>>();
}

TEST(ReflectionExtTest, NamesAsSourceCodeWritesThem) {
    using namespace ReflectionExt;
    // The short form drops namespaces at every level, and the full form keeps them except for
    // built-in names such as string. The Ref around the list does not appear.
    EXPECT_EQ(ToTypeDefineName(MapToLists()), "HashMap<string, ArrayList<Basket>>");
    EXPECT_EQ(ToTypeDefineFullName(MapToLists()),
              "Varnis.HashMap<string, Varnis.ArrayList<Varnis.Market.Basket>>");
    EXPECT_EQ(ToNoGenericName(MapToLists()), "HashMap");
    EXPECT_EQ(ToNoGenericFullName(MapToLists()), "Varnis.HashMap");
    EXPECT_EQ(ToPrimitiveName(TypeOf<std::uint16_t>()), "ushort");
    EXPECT_EQ(ToPrimitiveName(TypeOf<Value>()), "object");
    EXPECT_EQ(ToPrimitiveName(TypeOf<TimeSpan>()), "");
    // Given a text, the helper cuts it at the comma and so drops what follows the type name.
    EXPECT_EQ(ToTypeDefineFullName("Game.Core, Version=1.0"), "Game.Core");
}

TEST(ReflectionExtTest, Shapes) {
    using namespace ReflectionExt;
    const TypeInfo* key = nullptr;
    const TypeInfo* value = nullptr;
    EXPECT_TRUE(IsGenericMap(MapToLists(), key, value));
    // A type has one description, so types can be compared by address. The key declared as Text is
    // reported as the string type.
    EXPECT_EQ(key, &TypeOf<std::string>());
    EXPECT_EQ(value, &ListOfBaskets());
    EXPECT_TRUE(IsGenericList(ListOfBaskets(), value));
    EXPECT_EQ(value, &TypeOf<Basket>());
    EXPECT_FALSE(IsGenericList(MapToLists(), value));
    // The earlier call left a type in value, so this shows that a refusal clears it.
    EXPECT_EQ(value, nullptr);
    // The number after the backtick counts the type parameters.
    EXPECT_TRUE(IsGenericTypeOf(MapToLists(), "Varnis.HashMap`2"));
    EXPECT_TRUE(IsGenericArgumentsOf(ListOfBaskets(), {&TypeOf<Basket>()}));
    EXPECT_FALSE(IsGenericArgumentsOf(ListOfBaskets(), {&TypeOf<Fruit>()}));

    EXPECT_TRUE(IsPrimitiveData(TypeOf<Fruit>()));
    EXPECT_FALSE(IsPrimitiveData(TypeOf<Decimal>()));
    // The default of an enum is its first member, not the number 0, which Fruit does not have.
    EXPECT_EQ(ToDefaultValue(TypeOf<Fruit>()), Value(Fruit::Apple));
    EXPECT_EQ(ToDefaultValue(TypeOf<std::string>()), Value(""));
    EXPECT_GT(ToDefaultValue(TypeOf<DateTime>()).As<DateTime>().Year(), 2000);
}

TEST(PropertyExtTest, FindsMarks) {
    using namespace PropertyExt;
    const FieldInfo& count = *TypeOf<Basket>().Field("Count");
    EXPECT_EQ(GetAttribute<DescAttribute>(count, true)->Desc, "how many");
    // Both ways must find the very same object, not merely an equal one.
    EXPECT_EQ(GetAttributeByType(count, TypeOf<DescAttribute>(), false).Get(),
              GetAttributeByName(count, "DescAttribute", false).Get());
    EXPECT_EQ(GetAttributeByName(count, "Other", false), nullptr);
    std::vector<Ref<const DescAttribute>> found;
    EXPECT_FALSE(TryGetAttributes(TypeOf<Basket>(), found, true));
    // The mark of this field throws while it is made. The lookup answers null instead of passing
    // the exception on.
    EXPECT_EQ(GetAttribute<DescAttribute>(*TypeOf<Basket>().Field("Best"), true), nullptr);
}

TEST(PropertyExtTest, TextNumberAdd) {
    // 1000 + 1.5 is 1001.5, which rounds to the even 1002 for an integer. 0xFF is read with the
    // width of the target, so it is -1 in a signed byte. Brackets mean a negative number, an
    // unreadable text counts as 0, and a type that is no number gives null.
    const struct {
        const TypeInfo& type;
        const char* text;
        const char* add;
        Value sum;
    } cases[] = {
        {TypeOf<std::int32_t>(), "1,000", "1.5", 1002},
        {TypeOf<std::int8_t>(), "0xFF", "1", std::int8_t{0}},
        {TypeOf<double>(), "0.1", "0.2", 0.3},
        {TypeOf<Decimal>(), "(1.50)", "1", Decimal::Parse("-0.5")},
        {TypeOf<std::uint8_t>(), "many", "7", std::uint8_t{7}},
        {TypeOf<std::string>(), "1", "1", nullptr},
    };
    for (const auto& [type, text, add, sum] : cases) {
        EXPECT_EQ(PropertyExt::TextNumberAdd(type, text, Decimal::Parse(add)), sum) << text;
    }
    // Unreadable text is forgiven, but a sum outside the range of the type is not.
    EXPECT_THROW(PropertyExt::TextNumberAdd(TypeOf<std::uint8_t>(), "255", 1), OverflowException);
}

TEST(EnumTextTest, ReadsMembersAndNumbers) {
    const TypeInfo& type = TypeOf<Fruit>();
    EXPECT_EQ(ParseEnum(type, " Pear "), Value(Fruit::Pear));
    // Several names are combined by their bits: 1 and 4 give 5, although no member has that
    // number.
    EXPECT_EQ(ParseEnum(type, "apple, PLUM", true), Value::OfEnum(type, 5));
    // Numbers need not belong to a member; they need only fit the underlying type.
    EXPECT_EQ(ParseEnum(type, "-7"), Value::OfEnum(type, -7));
    for (const char* text : {"", "apple", "Pear,", "Pear|Plum", "1.5"}) {
        EXPECT_THROW(ParseEnum(type, text), ArgumentException) << text;
    }
    EXPECT_THROW(ParseEnum(type, "128"), OverflowException);

    // Starting with a value makes it visible that the failed attempt resets the result to null.
    Value result = 1;
    EXPECT_FALSE(CUtils::TryParseEnum(type, "128", result));
    EXPECT_TRUE(result.IsNull());
    EXPECT_TRUE(CUtils::TryParseEnum(type, "pear", true, result));
    EXPECT_EQ(result, Value(Fruit::Pear));
    // A type that is no enum is answered with false as well, not with an exception.
    EXPECT_FALSE(CUtils::TryParseEnum(TypeOf<Basket>(), "1", result));
}

TEST(ValueUtilsTest, TryConvertToAnswersInsteadOfFailing) {
    Value target;
    EXPECT_TRUE(CUtils::TryConvertTo("12", TypeOf<std::int32_t>(), target));
    EXPECT_EQ(target, Value(12));
    EXPECT_FALSE(CUtils::TryConvertTo("x", TypeOf<std::int32_t>(), target));
    EXPECT_TRUE(target.IsNull());
    // Null counts as not converted here, even for a text, where Convert itself would return null.
    EXPECT_FALSE(CUtils::TryConvertTo(nullptr, TypeOf<std::string>()));
}

TEST(ValueUtilsTest, Diagnostics) {
    const Basket basket{.Owner = "Ann", .Count = 3};
    // Fields come sorted by name, not in the order of the struct, and are padded to columns of 8.
    // The third column shows the mark of Count; that of Best throws and is left out without losing
    // the line.
    EXPECT_EQ(CUtils::GetObjectFieldsInfo(basket),
              "Best    Pear    \n"
              "Count   3       how many\n"
              "Owner   Ann     ");
    // The default Owner is empty, and a field without content gets no line.
    EXPECT_EQ(CUtils::GetObjectFieldsInfo(Basket()).find("Owner"), std::string::npos);
    EXPECT_EQ(CUtils::GetObjectFieldsInfo(nullptr), "");

    const std::string stack = CUtils::GetStackInfo();
    // The list starts with frame 0, a tab after its number.
    EXPECT_EQ(stack.substr(0, 2), "0\t");
    // The expected name is that of the built test program, so renaming the target breaks this
    // check.
    EXPECT_NE(stack.find("test_framework_core_types:0x"), std::string::npos) << stack;

    const std::array<std::uint8_t, 16> guid = {1, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    // The first byte is the lowest: 1 + 2 * 256 is 0x0201.
    EXPECT_EQ(CUtils::ToBigInteger(guid), 0x0201);
    EXPECT_EQ(CUtils::ToIntPtr(5), 0);
}

}  // namespace
}  // namespace Varnis
