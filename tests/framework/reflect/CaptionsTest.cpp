/*
 * Tests the queries built on marks: conditions between fields, element types of lists, categories,
 * captions of classes, members and enumerations, and maps that read and write members by name. The
 * fixture registers the sample classes and holds the type descriptions of Truck and Car, and the
 * tests hand these to the queries or wrap them in query objects. Many results are compared as
 * exact text, order or address, so changing a sample class, a mark or an error message changes
 * what is expected here.
 */
#include <gtest/gtest.h>

#include "framework/core/types/ContainerTypes.h"
#include "framework/reflect/desc/Catgorys.h"
#include "framework/reflect/desc/DescQueries.h"
#include "framework/reflect/desc/FieldsMap.h"
#include "framework/reflect/marks/DependOnPropertyAttribute.h"
#include "framework/reflect/marks/EditorAttributes.h"
#include "tests/framework/reflect/Samples.h"

namespace Varnis {
namespace {

using namespace Samples::Garage;
using Samples::Engine;

class CaptionsTest : public testing::Test {
protected:
    // The initialisers of truck_ and car_ run before this body, so both references are taken
    // before RegistSamples() is called here. gtest builds a new fixture for every test, so the
    // call is repeated and has to tolerate that.
    CaptionsTest() { RegistSamples(); }

    const TypeInfo& truck_ = TypeOf<Truck>();
    const TypeInfo& car_ = TypeOf<Car>();
};

TEST_F(CaptionsTest, Conditions) {
    const auto truck = MakeRef<Truck>();
    // Captures the object by reference, so each call judges its current state. The expectations
    // below therefore depend on the order of the assignments between them.
    const auto holds = [&](const char* field) {
        return DependOnPropertyAttribute::IsDepend(*truck_.Field(field), truck);
    };
    EXPECT_TRUE(holds("Cargo"));
    EXPECT_TRUE(holds("HasLoad"));  // depends on Wheels being false; a number counts as false
    EXPECT_FALSE(holds("Load"));
    // HasLoad alone is not enough for Load. The condition holds after Wheels is set to 6 as well.
    truck->HasLoad = true;
    EXPECT_FALSE(holds("Load"));
    truck->Wheels = 6;
    EXPECT_TRUE(holds("Load"));
}

TEST_F(CaptionsTest, ChainsOfConditions) {
    const MemberInfo& load = *truck_.Field("Load");
    // The vectors hold pointers, so this checks order and identity: the result must contain the
    // very FieldInfo objects that Field() returns, HasLoad first.
    EXPECT_EQ(DependOnPropertyAttribute::ListDependFields(truck_, load),
              (std::vector{truck_.Field("HasLoad"), truck_.Field("Wheels")}));

    const FieldInfo* found = nullptr;
    const auto isFound = [&](const MemberInfo* member, const char* name) {
        return DependOnPropertyAttribute::TryFindInDepend(truck_, member, name, found);
    };
    EXPECT_TRUE(isFound(&load, "Wheels"));
    EXPECT_EQ(found, truck_.Field("Wheels"));
    EXPECT_FALSE(isFound(&load, "Cargo"));
    // The successful search above left Wheels in found, so null here proves that a failed search
    // resets the out parameter.
    EXPECT_EQ(found, nullptr);
    EXPECT_FALSE(isFound(nullptr, "Wheels"));

    // Returns the message of the exception, or empty text if none was thrown, so a missing
    // exception fails the comparison.
    const auto errorOf = [&](const char* member, const char* name) -> std::string {
        try {
            isFound(truck_.Field(member), name);
        } catch (const Exception& error) {
            return error.Message();
        }
        return "";
    };
    // IsHeavy is a property. Searching for it raises an error, while the field Cargo, which Load
    // does not depend on, just gives false.
    EXPECT_EQ(errorOf("Load", "IsHeavy"), "Depend filed is not FieldInfo 'Load' @Samples.Garage.Truck");
    // The condition on Prices names a member that Truck lacks. The error appears although the
    // search was for Wheels, which exists.
    EXPECT_EQ(errorOf("Prices", "Wheels"),
              "Can not find MemberName 'Nothing' in 'Prices' @Samples.Garage.Truck");
}

TEST_F(CaptionsTest, ElementsOfLists) {
    const std::vector<const TypeInfo*> vehicles = {&truck_, &TypeOf<Bike>(), &car_};
    // Car is passed, yet the mark on Cargo yields three classes, so the argument does not narrow
    // its list. The mark built without arguments gets the same three, in the same order, from
    // Vehicle.
    EXPECT_EQ(PropertyUtil::GetListDesc(*truck_.Field("Cargo"))->GetElementTypes(car_), vehicles);
    EXPECT_EQ(ListDescAttribute().GetElementTypes(TypeOf<Vehicle>()), vehicles);
    // Vehicle includes Car, so Car is named twice. Such an attribute is ignored.
    EXPECT_EQ(PropertyUtil::GetListDesc(*car_.Field("Twice")), nullptr);
}

TEST_F(CaptionsTest, ClassesByCategory) {
    const Catgorys& vehicles = Catgorys::GetCatgory(TypeOf<Vehicle>());
    // Compares addresses: a second request must return the same object, not an equal one.
    EXPECT_EQ(&vehicles, &Catgorys::GetCatgory(TypeOf<Vehicle>()));
    // Bike has no caption of its own, so it has the category of Vehicle.
    EXPECT_EQ(vehicles.CatgoryNames(), (std::vector<std::string>{"work", "road", "private"}));
    EXPECT_EQ(vehicles.GetCatgoryTypes("road")->at(0).DataType(), TypeOf<Bike>());
    // An unknown category gives a null pointer instead of an empty list, so callers must check
    // before using the result.
    EXPECT_EQ(vehicles.GetCatgoryTypes("water"), nullptr);
    EXPECT_EQ(vehicles.GetTypeDescAttribute(car_)->ToString(), "car");
    EXPECT_EQ(vehicles.GetTypeDescAttribute(TypeOf<Engine>()), nullptr);
    EXPECT_TRUE(Catgorys(TypeOf<Samples::Machine>()).CatgoryNames().empty());

    const auto sorted = ReflectionUtil::GetNoneVirtualSubDescTypes(TypeOf<Vehicle>(), true);
    // Joining the texts checks three captions and their alphabetical order at once. The index
    // operator does not check bounds, so the query must return at least three entries.
    EXPECT_EQ(sorted[0].ToString() + sorted[1].ToString() + sorted[2].ToString(), "cartruckvehicle");
    // Without a caption the text falls back to the class name, but the category stays empty.
    EXPECT_EQ(TypeDescAttribute(TypeOf<Engine>()).ToString(), "Engine");
    EXPECT_EQ(TypeDescAttribute::GetCatgoryName(TypeOf<Engine>()), "");
}

TEST_F(CaptionsTest, MembersOfEnumerations) {
    using namespace PropertyUtil;
    // The text is the caption if there is one, then the name of the member, and for a number
    // without a member the number itself.
    EXPECT_EQ(GetEnumDescriptionText(Fuel::Petrol), "from oil");
    EXPECT_EQ(GetEnumDescriptionText(Fuel::Wind), "Wind");
    EXPECT_EQ(GetEnumDescriptionText(static_cast<Fuel>(99)), "99");

    // Two have this caption; the smaller number counts.
    EXPECT_EQ(GetEnumFromDescription(TypeOf<Fuel>(), "from oil"), Value(Fuel::Diesel));
    // With a runtime type, the member name is accepted too and its case is ignored: "WIND" finds
    // Wind.
    EXPECT_EQ(GetEnumFromDescription(TypeOf<Fuel>(), "WIND"), Value(Fuel::Wind));
    EXPECT_THROW(GetEnumFromDescription(TypeOf<Fuel>(), "Coal"), ArgumentException);
    EXPECT_EQ(GetEnumFromDescription<Fuel>("from oil"), Fuel::Diesel);
    try {
        // The template form matches captions and not member names. Wind has no caption, so it
        // throws here.
        GetEnumFromDescription<Fuel>("Wind");
        ADD_FAILURE();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "Can Not Found Enum With Desc:\"Wind\"");
    }
}

TEST_F(CaptionsTest, TextsOfMembers) {
    const auto textOf = [](const TypeInfo& type, const MemberInfo& member) {
        return MemberDescAttribute(type, member).ToString();
    };
    // The text starts with Vehicle, the class that declares Name, although Truck is passed as the
    // type.
    EXPECT_EQ(textOf(truck_, *truck_.Field("Name")), "Vehicle -> Name;  - what it is called");
    EXPECT_EQ(textOf(TypeOf<Engine>(), TypeOf<Engine>().OwnMethods()[0]), "Engine -> Cylinders(); ");
    EXPECT_EQ(DescAttribute::GetDesc(*truck_.Field("Name")), "what it is called");
    // Cargo has no description, so its name is returned instead.
    EXPECT_EQ(DescAttribute::GetDesc(*truck_.Field("Cargo")), "Cargo");
}

TEST_F(CaptionsTest, ValuesOfOneType) {
    const TypeInfo& engineType = TypeOf<Engine>();
    const TypeInfo& number = TypeOf<std::int32_t>();
    // Collects the members of type int32, plus those of the extra type float. This is how Speed
    // gets in, while the text field Maker stays out.
    const auto numbers = MakeRef<const FieldsMap>(engineType, number, std::vector{&TypeOf<float>()});
    std::string names;
    for (const auto& field : numbers->ListFields()) names += std::string(field->Name()) + ' ';
    // The names come out sorted. Cylinders appears twice because a property and a method share it.
    EXPECT_EQ(names, "Cylinders Cylinders Power Serial Speed ");

    const auto engine = MakeRef<Engine>(250, "Ann");
    // Of two members with this name, the property fails, so the method is used.
    EXPECT_EQ(numbers->GetValueAs<std::int32_t>(engine, "Cylinders"), 6);
    // The 64-bit 5 is converted and stored. The next two writes change nothing and raise no error:
    // "many" is no number, and Maker is not in this map.
    numbers->SetValue(engine, "Power", std::int64_t{5});
    numbers->SetValue(engine, "Power", "many");
    numbers->SetValue(engine, "Maker", "Bob");
    EXPECT_EQ(engine->Power, 5);
    EXPECT_EQ(engine->Maker, "Ann");
    numbers->SetValue(engine, "Speed", "2.5");
    EXPECT_EQ(engine->Speed(), 2.5F);
    // Without an object of the right class there is no field to read or write.
    for (const Value& owner : {Value(), Value(MakeRef<Truck>())}) {
        numbers->SetValue(owner, "Power", 5);
        EXPECT_TRUE(numbers->GetValue(owner, "Power").IsNull());
    }

    // Starts with a value that is not null, so the check below shows that a failed read clears it.
    Value value = 1;
    EXPECT_FALSE(numbers->TryGetValue(engine, "Maker", value));
    EXPECT_TRUE(value.IsNull());
    bool isFast = false;
    // The read converts: a speed of 2.5 becomes true. That true is still in isFast when the next
    // read fails, which proves the reset to false.
    EXPECT_TRUE(numbers->TryGetValueAs(engine, "Speed", isFast));
    EXPECT_TRUE(isFast);
    EXPECT_FALSE(
        FieldsMap(engineType, TypeOf<std::string>()).TryGetValueAs(MakeRef<Engine>(), "Maker", isFast));
    EXPECT_FALSE(isFast);

    FieldManager manager;
    manager.AddFieldsType(FieldsType(engineType, {numbers}));
    EXPECT_EQ(manager.GetFields(engineType, number), numbers);
    // The map also covers float members, but the manager files it under its main type, int32, so a
    // lookup by float finds nothing.
    EXPECT_EQ(manager.GetFields(engineType, TypeOf<float>()), nullptr);
    EXPECT_EQ(manager.GetFields(truck_, number), nullptr);
    // A class can be added once. A second entry is refused even if its list of maps is empty.
    EXPECT_THROW(manager.AddFieldsType(FieldsType(engineType, {})), DuplicateKeyException);
    EXPECT_THROW(FieldsType(engineType, {numbers, numbers}), DuplicateKeyException);
}

}  // namespace
}  // namespace Varnis
