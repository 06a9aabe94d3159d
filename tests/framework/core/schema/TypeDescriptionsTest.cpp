/*
 * Looks up the sample types by name and works on their objects through type descriptions instead
 * of C++ members. A test takes a TypeInfo, creates a Value or fetches one from a field, and passes
 * its Address() to the field, property or container access of that type. Results are then often
 * compared with the C++ view of the same object, so both routes have to agree. The lookups depend
 * on the samples being registered first, which the fixture does before each test.
 */
#include <gtest/gtest.h>

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/DescAttribute.h"
#include "framework/core/types/PropertyExt.h"
#include "tests/framework/core/schema/Samples.h"
#include "tests/framework/core/schema/TemplateIDAttribute.h"

namespace Varnis {
namespace {

// GoogleTest constructs the fixture anew for each test, so the same assembly is registered several
// times in one process. Registration therefore has to accept an assembly it already knows.
class TypeDescriptionsTest : public testing::Test {
protected:
    TypeDescriptionsTest() { RegistSamples(); }
};

// Keeps the order of the list and puts a space after each name, the last one included, which is
// why the expected texts end with a space. An empty list gives an empty text.
std::string NamesOf(const std::vector<const FieldInfo*>& fields) {
    std::string names;
    for (const FieldInfo* field : fields) names += std::string(field->Name) + ' ';
    return names;
}

TEST_F(TypeDescriptionsTest, FindsCreatesAndFills) {
    // The nested type is written with a plus sign in its registered name, while C++ calls it
    // Lobby_EnterResponse. Both have to lead to the same TypeInfo object, so addresses are
    // compared.
    const TypeInfo& type = *ReflectionUtil::GetType("Samples.Protocol.Lobby+EnterResponse");
    EXPECT_EQ(&type, &TypeOf<Samples::Protocol::Lobby_EnterResponse>());
    EXPECT_EQ(type.Id(), 0x7f0002);
    EXPECT_EQ(type.Base()->Name(), "Response");

    const Value made = type.Create();
    EXPECT_EQ(made.Type(), type);
    // The field belongs to the base class Response, yet the derived type finds it by name and
    // reads it at the address of the derived object.
    const FieldInfo& code = *type.Field("s2c_code");
    EXPECT_EQ(code.Get(made.Address()), Value(200));
    // A float is refused for an integer, even if the value fits.
    EXPECT_THROW(code.Set(made.Address(), 7.0F), InvalidCastException);
    code.Set(made.Address(), 7);
    EXPECT_EQ(made.As<Ref<Samples::Protocol::Response>>()->s2c_code, 7);

    // A field with the type of an interface takes every class that implements it, and no other.
    const FieldInfo& content = *type.Field("content");
    content.Set(made.Address(), TypeOf<Samples::Protocol::Player>().Create());
    EXPECT_EQ(content.Get(made.Address()).Type().Name(), "Player");
    EXPECT_THROW(content.Set(made.Address(), TypeOf<Samples::Zone::FuncTable>().Create()),
                 InvalidCastException);

    // The lookup of this base type succeeds, and only creating an object of it is refused. An
    // unknown name is no error: it gives nullptr, so callers have to check before they
    // dereference.
    EXPECT_THROW(ReflectionUtil::GetType("Samples.Protocol.Response")->Create(), NotSupportedException);
    EXPECT_EQ(ReflectionUtil::GetType("Samples.Protocol.Nobody"), nullptr);
}

TEST_F(TypeDescriptionsTest, ThreeOrdersOfFields) {
    const TypeInfo& type = TypeOf<Samples::Protocol::Lobby_EnterResponse>();
    // The fields of the class itself come first here and those of its base last. FieldsRootFirst
    // swaps the two groups, but keeps the order within each.
    EXPECT_EQ(NamesOf(type.Fields()),
              "Lobby friends token queueTime content s2c_code s2c_msg InnerResponse ");
    EXPECT_EQ(NamesOf(type.FieldsRootFirst()),
              "s2c_code s2c_msg InnerResponse Lobby friends token queueTime content ");
    // The order by name ignores letter case: InnerResponse stands between friends and Lobby. A
    // plain comparison of characters would put both capitalized names before content.
    EXPECT_EQ(NamesOf(type.FieldsByName()),
              "content friends InnerResponse Lobby queueTime s2c_code s2c_msg token ");
}

TEST_F(TypeDescriptionsTest, PropertiesAreNoFields) {
    const TypeInfo& node = TypeOf<Samples::Events::Node>();
    EXPECT_TRUE(node.Fields().empty());
    const Value sum = TypeOf<Samples::Events::IntegerValue_Sum>().Create();
    // The property is described by Node but applied to an object of a derived class. The C++
    // member Comment then shows the new text, so the setter reached the object itself.
    node.OwnProperties()[0].Set(sum.Address(), "why");
    EXPECT_EQ(sum.As<Ref<Samples::Events::Node>>()->Comment, "why");

    // This property is computed from BodyHeight and has no setter: a height of 2 makes it true,
    // and an attempt to set it throws.
    const PropertyInfo& isTall = TypeOf<Samples::Zone::UnitInfo>().OwnProperties()[0];
    const auto unit = MakeRef<Samples::Zone::UnitInfo>();
    unit->BodyHeight = 2;
    EXPECT_EQ(isTall.Get(Value(unit).Address()), Value(true));
    EXPECT_THROW(isTall.Set(Value(unit).Address(), true), NotSupportedException);
    EXPECT_EQ(PropertyExt::GetAttribute<DescAttribute>(isTall, true)->Desc, "taller than a man");
}

TEST_F(TypeDescriptionsTest, SubTypes) {
    // Joins the short names in the order in which the registry returns them, so the expected texts
    // fix that order too. With abstractToo false, types that cannot be created are left out.
    const auto names = [](const TypeInfo& base, bool abstractToo) {
        std::string text;
        for (const TypeInfo* type :
             abstractToo ? ReflectionUtil::GetSubTypes(base) : ReflectionUtil::GetNoneVirtualSubTypes(base))
            text += std::string(type->Name()) + ' ';
        return text;
    };
    EXPECT_EQ(names(TypeOf<Samples::Protocol::ISerializable>(), true), "EnterResponse Player ");
    // The base type is not part of its own list. The name of a generic type includes its
    // arguments, hence ArrayIndex`1[[int]].
    EXPECT_EQ(names(TypeOf<Samples::Events::AbstractValue<std::int32_t>>(), false),
              "VALUE Sum INDEX ArrayIndex`1[[int]] ");
}

TEST_F(TypeDescriptionsTest, ConstantsWithCaptions) {
    const auto constants = TypeOf<Samples::Protocol::Response>().Constants();
    ASSERT_EQ(constants.size(), 2U);
    EXPECT_EQ(constants[1].Number, Samples::Protocol::Response::CODE_ERROR);
    EXPECT_EQ(constants[1].Caption, "unknown error {0}");
    EXPECT_EQ(constants[1].Fields[0], "s2c_msg");
    // Constants are listed only for the class that declares them: the derived response has none,
    // although its base has two.
    EXPECT_TRUE(TypeOf<Samples::Protocol::Lobby_EnterResponse>().Constants().empty());
}

TEST_F(TypeDescriptionsTest, Marks) {
    const TypeInfo& unit = TypeOf<Samples::Zone::UnitInfo>();
    // Accepts types, fields and enumeration members alike. The text is description, slash,
    // category, so a mark without a category ends in a slash, and a member without the mark gives
    // "none".
    const auto captionOf = [](const auto& member) {
        const auto desc = PropertyExt::GetAttribute<DescAttribute>(member, true);
        return desc != nullptr ? desc->Desc.Str() + '/' + desc->Category.Str() : "none";
    };
    EXPECT_EQ(captionOf(unit), "unit template/");
    EXPECT_EQ(captionOf(*unit.Field("BodyHeight")), "height/1.body");
    EXPECT_EQ(captionOf(*unit.Field("FuncID")), "function/9.functions");
    EXPECT_EQ(captionOf(*unit.Field("Events")), "none");
    EXPECT_EQ(captionOf(*TypeOf<Samples::Zone::UnitType>().MemberOf(100)), "vehicle/");
    const auto id =
        PropertyExt::GetAttribute<Samples::Zone::TemplateIDAttribute>(*unit.Field("Events"), true);
    // The attribute keeps a reference to a TypeInfo, so equal addresses show that it names this
    // very type and not a copy of its description.
    EXPECT_EQ(&id->TemplateType, &unit);
    EXPECT_TRUE(unit.Field("Cache")->Has(FieldFlags::Private));
}

TEST_F(TypeDescriptionsTest, ContainersByName) {
    // Finds the same types that C++ code names.
    EXPECT_EQ(ReflectionUtil::GetType("Varnis.ArrayList`1[[int]]"), &TypeOf<ArrayList<std::int32_t>>());
    // Names leave out the Ref wrappers: the C++ field holds Ref objects at each level, but the
    // text names only the map, the list and Player.
    EXPECT_EQ(
        ReflectionUtil::GetType("Varnis.HashMap`2[[string],[Varnis.ArrayList`1[[Samples.Protocol.Player]]]]"),
        &TypeOf<Samples::Protocol::Lobby_EnterResponse>().Field("friends")->Type());
    EXPECT_EQ(ReflectionUtil::GetType("int[,]"), &TypeOf<Array2D<std::int32_t>>());

    // Names may contain the names of modules, in any letter case, as other programs write them.
    EXPECT_EQ(ReflectionUtil::GetType("samples.protocol.lobby+ENTERRESPONSE, Samples, Version=1.0"),
              &TypeOf<Samples::Protocol::Lobby_EnterResponse>());
    EXPECT_EQ(ReflectionUtil::GetType("Samples.Events.AbstractValue`1[[int, Core]], Samples"),
              &TypeOf<Samples::Events::AbstractValue<std::int32_t>>());
    EXPECT_EQ(ReflectionUtil::GetType("Varnis.HashMap`2[[string, Core],[Varnis.ArrayList`1[["
                                      "Samples.Protocol.Player, Samples]], Core]], Core"),
              &TypeOf<Samples::Protocol::Lobby_EnterResponse>().Field("friends")->Type());

    // Wrong names must give nullptr instead of an exception. Besides broken brackets, the list has
    // unknown types, a wrong number of arguments and a float as key. A list of FuncTable can be
    // found by name, as the next test shows, but a list of such lists cannot.
    for (const char* name :
         {"Varnis.ArrayList`1[[Samples.Nobody]]", "Varnis.ArrayList`1[[]]", "Varnis.ArrayList`1]]", "[]",
          "int]", "]", "int[,,,,,,,]", "Varnis.HashMap`2[[int]]", "Varnis.HashMap`2[[float],[int]]",
          "Varnis.Other`1[[int]]", "Samples.Zone.FuncTable[][]",
          "Varnis.ArrayList`1[[Varnis.ArrayList`1[[Samples.Zone.FuncTable]]]]", "Varnis.ArrayList`1[int]"}) {
        EXPECT_EQ(ReflectionUtil::GetType(name), nullptr) << name;
    }
}

// No C++ code names the type of this list, so it can only be filled through its type description.
TEST_F(TypeDescriptionsTest, ContainersThatNoCodeNames) {
    const Value table = TypeOf<Samples::Zone::FuncTable>().Create();

    const TypeInfo& listType = *ReflectionUtil::GetType("Varnis.ArrayList`1[[Samples.Zone.FuncTable]]");
    // The full name of a type built on demand leads back to the same object, so it is not built a
    // second time.
    EXPECT_EQ(ReflectionUtil::GetType(listType.FullName()), &listType);
    const Value list = listType.Create();
    listType.Container()->Add(list.Address(), table);
    // Null is a valid element where the element type is a class. The refused number after it must
    // leave the list unchanged, so the count stays 2.
    listType.Container()->Add(list.Address(), nullptr);
    EXPECT_THROW(listType.Container()->Add(list.Address(), 1), InvalidCastException);
    EXPECT_EQ(listType.Container()->Count(list.Address()), 2);
    EXPECT_EQ(listType.Container()->GetAt(list.Address(), 0), table);

    const TypeInfo& gridType = *ReflectionUtil::GetType("double[,]");
    // Two rows of three make six cells, addressed by one flat index from 0 to 5. Index 5 is the
    // last cell and starts as 0.0, and 6 is outside. Null is refused because a double cannot hold
    // it.
    const std::vector<std::int32_t> lengths = {2, 3};
    const Value grid = gridType.Container()->New(gridType, lengths);
    EXPECT_EQ(gridType.Container()->GetAt(grid.Address(), 5), Value(0.0));
    EXPECT_THROW(gridType.Container()->SetAt(grid.Address(), 5, nullptr), InvalidCastException);
    EXPECT_THROW(gridType.Container()->GetAt(grid.Address(), 6), IndexOutOfRangeException);
    // A grid made by Create, without lengths, still has two dimensions, both of length 0.
    EXPECT_EQ(gridType.Container()->Lengths(gridType.Create().Address()), std::vector<std::int32_t>(2));

    const TypeInfo& mapType = *ReflectionUtil::GetType("Varnis.HashMap`2[[short],[Samples.Zone.FuncTable]]");
    const Value map = mapType.Create();
    // Keys are not converted: the map takes a short, so the int 1 is refused although its value
    // would fit. AddEntry throws on a key that is present, while PutEntry replaces its value, here
    // with null.
    mapType.Container()->AddEntry(map.Address(), std::int16_t{1}, table);
    EXPECT_THROW(mapType.Container()->AddEntry(map.Address(), 1, table), InvalidCastException);
    EXPECT_THROW(mapType.Container()->AddEntry(map.Address(), std::int16_t{1}, table), DuplicateKeyException);
    mapType.Container()->PutEntry(map.Address(), std::int16_t{1}, nullptr);
}

// The same for containers that have a type in C++.
TEST_F(TypeDescriptionsTest, ContainersOfFields) {
    const Value room = TypeOf<Samples::Tables::Room>().Create();
    // The Value refers to the map that the room owns, not to a copy. An entry added through it is
    // therefore visible in the C++ member below.
    const Value members = room.Type().Field("Members")->Get(room.Address());
    const ContainerAccess& map = *members.Type().Container();
    map.AddEntry(members.Address(), 3, TypeOf<Samples::Tables::Member>().Create());
    EXPECT_THROW(map.AddEntry(members.Address(), "3", nullptr), InvalidCastException);
    EXPECT_NE(room.As<Ref<Samples::Tables::Room>>()->Members->Get(3), nullptr);

    const FieldInfo& grid = *TypeOf<Samples::Protocol::Player>().Field("grid");
    const std::vector<std::int32_t> lengths = {2, 2};
    const Value cells = grid.Type().Container()->New(grid.Type(), lengths);
    // The flat index runs row by row: in a grid of 2 by 2, index 2 is row 1, column 0, since 1 * 2
    // + 0 = 2. Reading the cell in C++ confirms it.
    grid.Type().Container()->SetAt(cells.Address(), 2, 7);
    EXPECT_EQ((*cells.As<Ref<Array2D<std::int32_t>>>())(1, 0), 7);
    EXPECT_THROW(grid.Type().Container()->GetAt(cells.Address(), 4), IndexOutOfRangeException);
}

}  // namespace
}  // namespace Varnis
