/*
 * Tests the helpers that list, find, read, write and copy members by reflection, and the walks
 * that follow field values through lists, maps and nested objects. The member tests work on a
 * single Engine, Truck or Car. The walk tests start from the object graph that Load builds, and
 * compare the order of the visited values or the objects collected. Some of them tie the graph
 * into a ring and undo it at the end.
 */
#include <gtest/gtest.h>

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/DescAttribute.h"
#include "framework/reflect/ObjectWalks.h"
#include "framework/reflect/marks/ListDescAttribute.h"
#include "tests/framework/reflect/Samples.h"

namespace Varnis {
namespace {

using namespace PropertyUtil;
using namespace Samples::Garage;
using Samples::Engine;

// Puts spaces between the names and none at the end, so an empty list gives empty text.
template <class M>
std::string NamesOf(const std::vector<const M*>& members) {
    std::string names;
    for (const M* member : members) {
        if (!names.empty()) names += ' ';
        names += member->Name;
    }
    return names;
}

TEST(PropertyUtilTest, ListsMembers) {
    const TypeInfo& engine = TypeOf<Engine>();
    const TypeInfo& truck = TypeOf<Truck>();
    // With recursionBase, fields of the base class come first and its non-public ones are
    // included. Without it, the class's own fields lead and just the public inherited ones follow,
    // so secret disappears.
    const struct {
        const TypeInfo& type;
        BindingFlags flags;
        bool recursionBase;
        const char* names;
    } cases[] = {
        {truck, BindingFlags::All, true, "Name secret Wheels Cargo Load HasLoad Slots Prices Trailer"},
        {truck, BindingFlags::All, false, "Cargo Load HasLoad Slots Prices Trailer Name Wheels"},
        {truck, BindingFlags::NonPublic, true, "secret"},
        {truck, BindingFlags::NonPublic, false, ""},
        // Both classes have a field "Serial". That of the base class wins if base classes are included.
        {engine, BindingFlags::All, true, "Serial Power Maker"},
        {engine, BindingFlags::Public, true, "Power Serial Maker"},
        {engine, BindingFlags::All, false, "Serial Maker Power"},
    };
    for (const auto& [type, flags, recursionBase, names] : cases)
        EXPECT_EQ(NamesOf(GetFields(type, flags, recursionBase)), names);
    // The name cannot tell the two Serial fields apart, so the address shows that the one from
    // Machine was listed.
    EXPECT_EQ(GetFields(engine, BindingFlags::All, true)[0], &TypeOf<Samples::Machine>().OwnFields()[0]);

    // Sorting ignores case: secret stands between Prices and Slots, where a comparison of bytes
    // would put it last.
    EXPECT_EQ(NamesOf(SortFields(GetFields(truck, BindingFlags::All, true))),
              "Cargo HasLoad Load Name Prices secret Slots Trailer Wheels");
    EXPECT_EQ(NamesOf(SortProperties(GetProperties(truck, BindingFlags::All, true))), "Comment IsHeavy");
}

TEST(PropertyUtilTest, FindsMembers) {
    const TypeInfo& truck = TypeOf<Truck>();
    // The non-public field secret belongs to Vehicle. It is found from Truck when both the flags
    // and recursionBase allow it.
    EXPECT_EQ(GetField(truck, "secret", BindingFlags::All, false), nullptr);
    EXPECT_EQ(GetField(truck, "secret", BindingFlags::Public, true), nullptr);
    EXPECT_EQ(GetField(truck, "secret", BindingFlags::All, true), &TypeOf<Vehicle>().OwnFields()[1]);
    // Looking up by name prefers the field of Engine itself, unlike GetFields with the same flags,
    // which lists the one from Machine.
    EXPECT_EQ(GetField(TypeOf<Engine>(), "Serial", BindingFlags::All, true),
              &TypeOf<Engine>().OwnFields()[0]);
    EXPECT_EQ(GetProperty(truck, "Comment", BindingFlags::Public, false)->Name, "Comment");
    // Name exists, but as a field, so the search for a property does not return it.
    EXPECT_EQ(GetProperty(truck, "Name", BindingFlags::All, true), nullptr);
}

TEST(PropertyUtilTest, MembersWithMarks) {
    // Car gets this mark through Name, which it inherits from Vehicle. Each result pairs a member
    // with its mark.
    const auto fields = GetFieldsWithAttribute<DescAttribute>(TypeOf<Car>());
    ASSERT_EQ(fields.size(), 1U);
    EXPECT_EQ(fields[0].first->Name, "Name");
    EXPECT_EQ(fields[0].second->Desc, "what it is called");
    // The extra parentheses are needed: without them the preprocessor would split the macro
    // argument at the comma between the template arguments.
    EXPECT_EQ((GetMembersWithAttribute<MemberInfo, Attribute>(TypeOf<Vehicle>()).size()), 2U);
    EXPECT_EQ((GetMembersWithAttribute<PropertyInfo, Attribute>(TypeOf<Vehicle>()))[0].first->Name,
              "Comment");

    EXPECT_EQ(GetEnumAttribute<DescAttribute>(Fuel::Diesel)->Desc, "from oil");
    // A member without the mark and a number without a member both give null, so callers cannot
    // tell the two cases apart.
    EXPECT_EQ(GetEnumAttribute<DescAttribute>(Fuel::Wind), nullptr);
    EXPECT_EQ(GetEnumAttribute<DescAttribute>(static_cast<Fuel>(99)), nullptr);
}

TEST(PropertyUtilTest, ValuesByName) {
    const auto engine = MakeRef<Engine>(250, "Ann");
    engine->SetSpeed(2.5F);
    EXPECT_EQ(GetFieldOrPropertyOrMethodValue(engine, "Maker"), Value("Ann"));
    EXPECT_EQ(GetFieldOrPropertyOrMethodValue(engine, "Speed"), Value(2.5F));
    // The property with this name fails, but the method works.
    EXPECT_EQ(GetFieldOrPropertyOrMethodValue(engine, "Cylinders"), Value(6));
    // A method that yields no value and a name that does not exist both read as null, without an
    // exception.
    EXPECT_TRUE(GetFieldOrPropertyOrMethodValue(engine, "Push").IsNull());
    EXPECT_TRUE(GetFieldOrPropertyOrMethodValue(engine, "Colour").IsNull());
    // Asking for a bool from the integer field Power gives false instead of throwing.
    EXPECT_FALSE(GetFieldOrPropertyOrMethodValue<bool>(engine, "Power"));
}

TEST(PropertyUtilTest, WritesMembers) {
    const auto engine = MakeRef<Engine>(250, "Ann");
    const auto set = [&](const MemberInfo& member, const Value& value) {
        SetMemberValue(&member, engine, value);
    };
    set(TypeOf<Engine>().OwnProperties()[0], 2.5F);
    EXPECT_EQ(engine->Speed(), 2.5F);
    set(*TypeOf<Engine>().Field("Power"), nullptr);
    // Writing null to a number stores 0 and does not fail.
    EXPECT_EQ(engine->Power, 0);
    // A property without a setter, and a method, cannot be written.
    set(TypeOf<Engine>().OwnProperties()[1], 3);
    set(TypeOf<Engine>().OwnMethods()[1], 3);
    EXPECT_EQ(engine->Power, 0);
    // GetMemberValue does not call methods. Reading Cylinders by name in the test above did call
    // it and returned 6.
    EXPECT_TRUE(GetMemberValue(&TypeOf<Engine>().OwnMethods()[0], engine).IsNull());
    EXPECT_TRUE(GetMemberValue(nullptr, engine).IsNull());
    // A missing member reads as null, but a missing owner is an error.
    EXPECT_THROW(GetMemberValue(TypeOf<Engine>().Field("Power"), nullptr), NullReferenceException);

    // Works on a copy, so changing the flags below leaves the registered description of Engine
    // untouched.
    PropertyInfo speed = TypeOf<Engine>().OwnProperties()[0];
    EXPECT_EQ(GetMemberValue(&speed, engine), Value(2.5F));
    speed.Flags = FieldFlags::Private;
    // Once the property is marked private, writes are dropped and reads give null, so the speed
    // remains 2.5 instead of becoming 3.
    SetMemberValue(&speed, engine, 3.0F);
    EXPECT_TRUE(GetMemberValue(&speed, engine).IsNull());
    EXPECT_EQ(engine->Speed(), 2.5F);
}

TEST(PropertyUtilTest, CopiesPublicFields) {
    const auto source = MakeRef<Truck>();
    source->Name = "Bert";
    source->secret = 9;
    source->Comment = "old";
    source->Trailer = MakeRef<Truck>();
    const auto copy = MakeRef<Truck>();
    CopyFieldTo("Name", source, copy);
    // Naming a non-public field copies nothing and raises no error. The copy keeps its initial 3,
    // not the 9 set above.
    CopyFieldTo("secret", source, copy);
    EXPECT_EQ(copy->Name, "Bert");
    EXPECT_EQ(copy->Trailer, nullptr);
    CopyFieldsTo(source, copy);
    // The reference is copied and not the object behind it, so both trucks now share one trailer.
    EXPECT_EQ(copy->Trailer, source->Trailer);
    EXPECT_EQ(copy->secret, 3);
    // Comment is a property, and just fields are copied.
    EXPECT_TRUE(copy->Comment.IsNull());
    // Copying an object onto itself is allowed.
    CopyFieldsTo(source, source);
    // Both classes are vehicles, but a Truck cannot be copied to a Car.
    EXPECT_THROW(CopyFieldsTo(source, MakeRef<Car>()), Exception);
}

// A truck that carries a car and another truck. The second truck has a trailer, and a map with a bike.
struct Load {
    Ref<Truck> truck = MakeRef<Truck>();
    Ref<Car> car = MakeRef<Car>();
    Ref<Truck> second = MakeRef<Truck>();
    Ref<Truck> trailer = MakeRef<Truck>();
    Ref<Bike> bike = MakeRef<Bike>();

    Load() {
        truck->Cargo = MakeRef<ArrayList<Ref<Vehicle>>>();
        truck->Cargo->Add(car);
        // The empty slot at index 1 tests that walks step over null elements while later ones keep
        // their index.
        truck->Cargo->Add(nullptr);
        truck->Cargo->Add(second);
        second->Trailer = trailer;
        second->Prices = MakeRef<HashMap<Text, Ref<Vehicle>>>();
        second->Prices->Add("cheap", bike);
    }
};

TEST(ObjectWalksTest, TellsWhereEachValueStands) {
    const Load load;
    // The const on load fixes which objects its references name. The objects themselves can still
    // be changed.
    load.second->Slots = MakeRef<Array2D<std::uint8_t>>(1, 2);
    std::string steps;
    CollectFieldValues(load.truck, [&](const Value& owner, const MemberKey& key, const Value& value) {
        // Leaves nulls and int32 values out of the text but returns false, so the walk goes on
        // past them.
        if (value.IsNull() || value.Type() == TypeOf<std::int32_t>()) return false;
        // For a field, key.Member is set. For an element it is null, and key.Key holds the index
        // in a list or the key in a map.
        steps += key.Member != nullptr ? std::string(key.Member->Name) : '[' + key.Key.ToString() + ']';
        steps += ' ';
        // Ends the walk through the second truck at "Slots", so its later fields are skipped.
        return owner == Value(load.second) && key.Member->Name == "Slots";
    });
    // Cargo leads to [0], the car with its Fuel, then past the null to [2], the second truck,
    // where the walk stops at Slots. The last HasLoad belongs to the first truck, whose walk
    // continues.
    EXPECT_EQ(steps, "Cargo [0] Fuel [2] HasLoad Slots HasLoad ");

    steps.clear();
    // With Slots cleared and no Cargo in the second truck, the one key without a member comes from
    // the map Prices.
    load.second->Slots = nullptr;
    CollectFieldValues(load.second, [&](const Value&, const MemberKey& key, const Value&) {
        if (key.Member == nullptr) steps += key.Key.ToString() + ' ';
        return key.Member == nullptr;  // has no effect inside a map
    });
    EXPECT_EQ(steps, "cheap ");
}

TEST(ObjectWalksTest, CollectsObjectsOfAType) {
    const Load load;
    std::vector<Ref<Vehicle>> vehicles;
    // The start object is collected too. Each object is followed to its end before the next: the
    // bike comes before the trailer because Prices is visited before Trailer.
    CollectFieldTypeValues(load.truck, vehicles);
    EXPECT_EQ(vehicles,
              (std::vector<Ref<Vehicle>>{load.truck, load.car, load.second, load.bike, load.trailer}));
    std::vector<Ref<Car>> cars;
    // A walk may start at a list. The trucks in it are not collected, as they are not cars.
    CollectFieldTypeValues(load.truck->Cargo, cars);
    EXPECT_EQ(cars, std::vector{load.car});
}

TEST(ObjectWalksTest, CollectsMarkedFields) {
    const Load load;
    load.car->Name = "Carla";
    load.trailer->Name = "Tim";
    // Starting at the second truck, the walk cannot reach the car, so "Carla" is missing and "Tim"
    // is the one result.
    const auto names = CollectFieldAttributeValues<DescAttribute, Text>(load.second);
    ASSERT_EQ(names.size(), 1U);
    EXPECT_EQ(names[0].FieldValue, "Tim");
    // The result remembers its owner and field, so setting it changes the trailer itself.
    names[0].SetValue("Tom");
    EXPECT_EQ(load.trailer->Name, "Tom");

    // The second truck, which stands in the marked field, has a marked field itself. The walk does not enter
    // it.
    load.second->Cargo = load.truck->Cargo;
    const auto cargo = CollectFieldAttributeValues<ListDescAttribute>(load.truck);
    ASSERT_EQ(cargo.size(), 1U);
    EXPECT_EQ(cargo[0].FieldOwner, Value(load.truck));
    // Undoes the ring in which the second truck holds the list that contains it, so the objects
    // stop holding each other.
    load.second->Cargo = nullptr;
}

TEST(ObjectWalksTest, AGraphThatLeadsBackToItselfEndsInAnError) {
    const Load load;
    std::vector<Ref<Vehicle>> vehicles;
    // Closes a ring: the second truck has the trailer, which now has the second truck. The walk
    // must end with an exception instead of running forever.
    load.trailer->Trailer = load.second;
    EXPECT_THROW(CollectFieldTypeValues(load.truck, vehicles), Exception);
    // Opens the ring again, so that the objects do not go on holding each other after the test.
    load.trailer->Trailer = nullptr;
}

}  // namespace
}  // namespace Varnis
