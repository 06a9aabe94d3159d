/*
 * Follows objects on their way into plain values, on into bytes, and back. Serialize turns a
 * Person into a map with one element for each field it writes, and Deserialize builds a new Person
 * from such a map, converting what does not quite fit. WriteToStream and ReadFromStream carry only
 * the values, so an object has to be serialized before it can travel. Data that contains itself is
 * tested at each stage, since it would otherwise lead to endless recursion.
 */
#include "framework/core/types/TypeRegistry.h"
#include "framework/data/value/UnionValueSerializer.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"
#include "tests/framework/data/value/Crew.schema.h"

namespace Varnis {
namespace {

using Samples::Crew::Person;
using Samples::Crew::Rank;
using UnionValueSerializer::Deserialize;
using UnionValueSerializer::Serialize;

// Builds a person with the cases that are easily lost: a number that needs all 64 bits, a list
// with both an object and a null, and an array inside a map whose first number stays 0.
Ref<Person> Anna() {
    const auto anna = MakeRef<Person>();
    anna->Name = "Anna";
    anna->Role = Rank::Captain;
    anna->Coins = 0xFFFFFFFFFFFFFFFF;
    anna->Home = {1, 2};
    anna->Friends = MakeRef<ArrayList<Ref<Person>>>();
    anna->Friends->Add(MakeRef<Person>());
    anna->Friends->Add(nullptr);
    anna->Marks = MakeRef<HashMap<Text, Ref<Array<std::int32_t>>>>();
    const auto jumps = MakeRef<Array<std::int32_t>>(2);
    (*jumps)[1] = 4;
    anna->Marks->Put("jumps", jumps);
    return anna;
}

TEST(UnionValueSerializer, TakesObjectsApartAndMakesThemAgain) {
    const UnionValue value = Serialize(Anna());
    EXPECT_EQ(value.GetElement("Name"), "Anna");
    EXPECT_FALSE(value.ContainsKey("secret"));
    // Create keeps the float as a float, where the plain constructor would widen it to a double
    // and the two would not be equal.
    EXPECT_EQ(value.GetElement("Home").GetElement("Y"), UnionValue::Create(2.0f))
        << "numbers keep their type";
    EXPECT_EQ(value.GetElement("Friends").ElementCount(), 2);

    const Ref<Person> again = Deserialize<Ref<Person>>(value);
    EXPECT_EQ(again->Role, Rank::Captain);
    EXPECT_EQ(again->Coins, 0xFFFFFFFFFFFFFFFF);
    EXPECT_EQ(again->Home.Y, 2);
    // Nobody set the age of this friend, so 30 is what a new Person starts with.
    EXPECT_EQ((*again->Friends)[0]->Age, 30);
    EXPECT_EQ((*again->Friends)[1], nullptr);
    EXPECT_EQ((**again->Marks->Find("jumps"))[1], 4);
    EXPECT_TRUE(Serialize(again).DeepEquals(value));
}

TEST(UnionValueSerializer, KeepsObjectsOfGivenTypes) {
    const Ref<Person> anna = Anna();
    // Objects of the types in this set are not taken apart. The value holds the object itself, and
    // reading it with the same set gives back the same reference, not a copy.
    const UnionValueSerializer::KeepTypes kept{&TypeOf<Person>()};
    EXPECT_EQ(Serialize(anna, kept).Value(), Value(anna));
    EXPECT_EQ(Deserialize<Ref<Person>>(Serialize(anna, kept), kept), anna);
    // An object that refers to itself ends at the limit of depth, with a reference to the object itself.
    anna->Friends->Add(anna);
    EXPECT_TRUE(Serialize(anna).IsMap());
    // Breaks the circle in which anna is held by her own list.
    anna->Friends->Clear();
}

TEST(UnionValueSerializer, ConvertsWhatScriptsGive) {
    // Each element has a type other than its field: a number for a text, a text for a number, a
    // name for an enum and a map for a date. "not a place" cannot become a place, so Home keeps
    // its zeros and the other fields are still read.
    const UnionValue script = UnionValue::NewMap();
    script.SetElement("Name", 12.0);
    script.SetElement("Age", "41");
    script.SetElement("Role", "Captain");
    script.SetElement("Home", "not a place");
    const UnionValue born = UnionValue::NewMap();
    for (const char* part : {"Year", "Month", "Day"}) born.SetElement(part, 12);
    script.SetElement("Born", born);
    const Ref<Person> person = Deserialize<Ref<Person>>(script);
    EXPECT_EQ(person->Name, "12");
    EXPECT_EQ(person->Age, 41);
    EXPECT_EQ(person->Role, Rank::Captain);
    EXPECT_EQ(person->Born, DateTime(12, 12, 12, 0, 0, 0));
    EXPECT_EQ(person->Home.X, 0);

    EXPECT_EQ(Deserialize<std::int32_t>(2.5), 2);
    // A number in place of an object gives null, but a map in place of a list, or an array in
    // place of a map, throws.
    EXPECT_TRUE(Deserialize(UnionValue(5), TypeOf<Person>()).IsNull());
    EXPECT_THROW(Deserialize(UnionValue::NewMap(), TypeOf<ArrayList<Text>>()), InvalidCastException);
    EXPECT_THROW(Deserialize(UnionValue::NewArray(), TypeOf<HashMap<Text, Text>>()), InvalidCastException);
}

TEST(UnionValueSerializer, ValuesInThemselvesAreAnError) {
    // The map holds the list and the list holds the map. Building objects and writing bytes fail
    // with different exceptions, and Clear then opens the circle.
    const UnionValue circle = UnionValue::NewMap();
    const UnionValue friends = UnionValue::NewArray();
    circle.SetElement("Friends", friends);
    friends.SetElement(0, circle);
    EXPECT_THROW(Deserialize<Ref<Person>>(circle), InvalidOperationException);
    IO::MemoryOutputStream output;
    EXPECT_THROW(UnionValueSerializer::WriteToStream(output, circle), IOException);
    friends.Arr()->Clear();
}

std::vector<std::uint8_t> Written(const UnionValue& value) {
    IO::MemoryOutputStream output;
    UnionValueSerializer::WriteToStream(output, value);
    return output.Buffer()->ToArray();
}

// Fills the buffer of the stream with the bytes and calls Reset before the value is read from it.
UnionValue Read(const std::vector<std::uint8_t>& bytes) {
    IO::MemoryInputStream input;
    input.Buffer()->Write(bytes);
    input.Reset();
    return UnionValueSerializer::ReadFromStream(input);
}

TEST(UnionValueSerializer, TravelsInStreams) {
    // Static, so that the assembly outlives the test, whatever the registry keeps of it.
    static const Assembly crew("crew", {CrewTypes()});
    ReflectionUtil::RegistAssembly(crew);

    const std::vector<std::uint8_t> null = Written({});
    EXPECT_EQ(null.back(), 0);
    // An object wrapped as it is writes the same bytes as null, without an error.
    EXPECT_EQ(Written(UnionValue::Create(Anna())), null) << "objects do not travel";
    EXPECT_TRUE(Read(null).IsNull());

    const UnionValue value = Serialize(Anna());
    // The key loses its fraction on the way: written as 1.5 milliseconds, it is found under 1
    // afterwards.
    value.SetElement(TimeSpan::FromMilliseconds(1.5), UnionValue::NewArray());
    const UnionValue again = Read(Written(value));
    EXPECT_EQ(again.ElementCount(), value.ElementCount());
    EXPECT_TRUE(again.GetElement(TimeSpan::FromMilliseconds(1)).IsArray()) << "spans travel in milliseconds";
    EXPECT_TRUE(again.GetElement("Friends").DeepEquals(value.GetElement("Friends")));

    // Arrays inside each other, which take only four bytes for each level.
    std::vector<std::uint8_t> deep;
    // The same four bytes open one more array each time, 400000 bytes in all. The reader has to
    // give up with an exception before such depth exhausts the stack.
    for (int level = 0; level < 100000; ++level) deep.insert(deep.end(), {1, 0, 0, 0});
    EXPECT_THROW(Read(deep), IOException);
}

}  // namespace
}  // namespace Varnis
