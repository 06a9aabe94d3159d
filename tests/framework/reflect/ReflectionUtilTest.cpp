/*
 * Checks how types are found by name, how objects, arrays and generic containers are made from
 * them, and how static routines are called from text. The fixture registers the sample types, and
 * the tests then work by name through ReflectionUtil, mostly comparing results with TypeOf, which
 * leads to the same descriptions. The registered assemblies are shared by all tests of the
 * program, so a refused assembly must leave no trace in them. The last test looks types up from
 * several threads at once.
 */
#include <gtest/gtest.h>
#include <thread>

#include "framework/core/collections/ConvertUntyped.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/reflect/ReflectionUtil.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/reflect/Samples.h"

namespace Varnis {
namespace {

using namespace ReflectionUtil;
using Samples::Engine;

// The constructor runs again for each test, but RegistSamples passes the same Assembly object
// every time, so registering it repeatedly has to be accepted.
class ReflectionUtilTest : public testing::Test {
protected:
    ReflectionUtilTest() { RegistSamples(); }
};

TEST_F(ReflectionUtilTest, CreatesObjectsByName) {
    EXPECT_EQ(CreateInterface<Engine>("samples.engine")->Power, 1);
    // The two arguments select the constructor with int and Text. The new Engine is then handed
    // out as its base class Machine.
    const auto engine = CreateInterface<Samples::Machine>("Samples.Engine", {250, "Ann"});
    EXPECT_EQ(engine->Power, 250);
    EXPECT_THROW(CreateInterface<Samples::Garage::Vehicle>("Samples.Engine"), InvalidCastException);

    EXPECT_EQ(ErrorOf([] { CreateInstance("Samples.Ship"); }), "Can not find type : Samples.Ship");
    // The number of arguments fits, but 3 is not taken as a Text, so no constructor is left.
    EXPECT_EQ(ErrorOf([] {
                  CreateInstance("Samples.Engine", {250, 3});
              }),
              "No constructor takes these arguments. : Samples.Engine");
    EXPECT_EQ(ErrorOf([] { CreateInstance(TypeOf<Samples::Garage::Vehicle>()); }),
              "Cannot create an instance of Samples.Garage.Vehicle. : Samples.Garage.Vehicle");
}

TEST_F(ReflectionUtilTest, OnlyDataComesFromOutside) {
    // A list of Engine gets the same answer from both functions, although Engine itself is refused
    // as data below.
    for (const char* name : {"Samples.Garage.Car", "int", "Varnis.ArrayList`1[[Samples.Engine]]"})
        EXPECT_EQ(GetDataType(name), GetType(name)) << name;
    EXPECT_NE(GetType("Samples.Engine"), nullptr);
    EXPECT_EQ(GetDataType("Samples.Engine"), nullptr);
}

TEST_F(ReflectionUtilTest, CreatesArrays) {
    // A length that is not given counts as 0, and surplus arguments are ignored: {3} makes 3 by 0,
    // and {2, 4, 9} makes 2 by 4.
    const struct {
        const char* type;
        std::vector<Value> arguments;
        std::vector<int> lengths;
    } cases[] = {{"int[]", {}, {0}},
                 {"int[,]", {3}, {3, 0}},
                 {"int[,]", {2, 4, 9}, {2, 4}},
                 {"Samples.Engine[,,]", {1, 2, 3}, {1, 2, 3}}};
    for (const auto& [type, arguments, lengths] : cases) {
        const Value array = CreateInstance(type, arguments);
        EXPECT_EQ(array.Type().Container()->Lengths(array.Address()), lengths) << type;
    }
    EXPECT_EQ(ErrorOf([] { CreateInstance("int[]", {"3"}); }), "Specified cast is not valid. : int[]");
    EXPECT_NE(ErrorOf([] { CreateInstance("int[]", {-1}); }), "no error");
    // More elements than fit into memory. In both cases the product of the lengths overflows to 0.
    EXPECT_NE(ErrorOf([] { CreateInstance("byte[,]", {65536, 65536}); }), "no error");
    EXPECT_NE(ErrorOf([] { CreateInstance("Samples.Engine[,]", {65536, 65536}); }), "no error");
}

TEST_F(ReflectionUtilTest, CreatesGenericObjects) {
    const Value list = CreateGenericArrayList(TypeOf<Engine>());
    list.Type().Container()->Add(list.Address(), CreateInstance("Samples.Engine"));
    EXPECT_EQ(CountOf(list), 1);
    const Value map = CreateGenericHashMap(TypeOf<std::string>(), TypeOf<std::int32_t>());
    // The key type was given as std::string, yet the map is the one with Text keys. The extra
    // parentheses keep the comma between the template arguments from splitting the macro's
    // arguments.
    EXPECT_EQ(map.Type(), (TypeOf<HashMap<Text, std::int32_t>>()));
    EXPECT_EQ(ErrorOf([] { CreateGenericInstance("Samples.Pair`1", {&TypeOf<bool>()}); }),
              "Can not find type : Samples.Pair`1[[bool]]");
}

TEST_F(ReflectionUtilTest, DefaultObjectsForPlaces) {
    const auto nameOf = [](const TypeInfo& type) {
        const Value made = CreateDefaultInstance(type);
        return made.IsNull() ? "null" : std::string(made.Type().Name());
    };
    EXPECT_EQ(nameOf(TypeOf<Samples::Garage::IParked>()), "Truck");
    EXPECT_EQ(nameOf(TypeOf<Samples::Garage::Bike>()), "Bike");
    EXPECT_EQ(nameOf(TypeOf<Samples::Garage::ISunk>()), "null");
    EXPECT_EQ(nameOf(TypeOf<std::string>()), "null");
    // A place that can hold any value gets a plain object, while a string and an interface without
    // a usable class stay null.
    EXPECT_EQ(nameOf(TypeOf<Value>()), "object");
}

TEST_F(ReflectionUtilTest, CallsRoutinesByText) {
    // Without a parameter list the name gives the Add of two ints, which stands first among the
    // routines of Engine. The list in the next call is needed to reach the one for strings.
    EXPECT_EQ(CallStaticMethod<int>("Samples.Engine;Add", {1, 2}), 3);
    EXPECT_EQ(CallStaticMethod("Samples.Engine;Add(string,string)", {"a", "b"}), Value("ab"));
    EXPECT_EQ(GetStaticMethod("Samples.Engine;Add(string,string)")->Parameters.size(), 2U);
    EXPECT_THROW(CallStaticMethod("Samples.Engine;Fail", {}), InvalidOperationException);
    // The arguments do not lead to another overload: a wrong type fails in the cast, a wrong count
    // as an argument error.
    EXPECT_THROW(CallStaticMethod("Samples.Engine;Add", {1, "2"}), InvalidCastException);
    EXPECT_THROW(CallStaticMethod("Samples.Engine;Add", {1}), ArgumentException);
    // A text that names no routine is no error. Both functions answer null, whether the type, the
    // name or the parameter list is at fault.
    for (const char* text :
         {"", ";", ";Add", "Samples.Engine", "Samples.Engine;", "Samples.Engine;Sub", "Samples.Ship;Add",
          "Samples.Engine;Add(", "Samples.Engine;Add(int,float)", "Samples.Engine;Add(int,Samples.Ship)"}) {
        EXPECT_EQ(GetStaticMethod(text), nullptr) << text;
        EXPECT_TRUE(CallStaticMethod(text, {}).IsNull()) << text;
    }
}

TEST_F(ReflectionUtilTest, TypesOfAssemblies) {
    // Relies on the samples being the assembly registered last.
    const Assembly& samples = *CurrentAssembies().back();
    const TypeInfo& vehicle = TypeOf<Samples::Garage::Vehicle>();
    EXPECT_EQ(FindTypeFromAssembly(samples, vehicle), &vehicle);
    EXPECT_EQ(FindTypesFromAssembly(samples, vehicle), GetSubTypes(vehicle));
    EXPECT_EQ(GetNoneVirtualSubTypes(samples, vehicle, true).front()->Name(), "Bike");
    EXPECT_EQ(FindTypeFromAssembly(*CurrentAssembies().front(), vehicle), nullptr);
}

const TypeInfo& NewType() {
    static const TypeInfo type({.FullName = "Samples.New"});
    return type;
}
const TypeInfo& SecondEngine() {
    static const TypeInfo type({.FullName = "Samples.ENGINE"});
    return type;
}

// NewType alone would be acceptable and comes first. SecondEngine differs from Samples.Engine only
// in case, which counts as the same name, so all names must be checked before the first is
// entered.
TEST_F(ReflectionUtilTest, AnAssemblyWithATakenNameIsRefusedWhole) {
    static constexpr TypeFunction types[] = {&NewType, &SecondEngine};
    const Assembly assembly("wrong", {types});
    EXPECT_THROW(RegistAssembly(assembly), DuplicateKeyException);
    EXPECT_EQ(GetType("Samples.New"), nullptr);
}

TEST(ReflectionUtilThreads, LookUpTypesWhileOthersAreMade) {
    RegistSamples();
    const char* const names[] = {"Varnis.ArrayList`1[[Samples.Garage.Car]]", "Samples.Garage.Bike[,]",
                                 "Varnis.HashMap`2[[int],[Samples.Garage.Truck]]", "SAMPLES.garage.CAR"};
    // Sized before the threads start, so the references to its elements stay valid and each thread
    // writes only to its own vector.
    std::vector<std::vector<const TypeInfo*>> found(4);
    {
        // The threads are joined when this vector goes out of scope, so the results are read only
        // after all of them have finished.
        std::vector<std::jthread> threads;
        for (auto& types : found) {
            threads.emplace_back([&] {
                for (const char* name : names) types.push_back(GetType(name));
                types.push_back(
                    &GetSubTypes(TypeOf<Samples::Garage::IParked>()).back()->Fields().back()->Type());
            });
        }
    }
    // Compares addresses, so a type that two threads had made twice would be noticed.
    for (const auto& types : found) EXPECT_EQ(types, found[0]);
    EXPECT_EQ(found[0][3], &TypeOf<Samples::Garage::Car>());
}

}  // namespace
}  // namespace Varnis
