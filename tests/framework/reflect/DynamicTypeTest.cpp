/*
 * Tests the factory that decides which classes data may fill and describes them. A description
 * creates objects, and its members read and write values on them and lead on to the descriptions
 * of nested types. The current factory is shared by the whole process, so the test that replaces
 * it puts a plain one back before checking its results. The last test lets several threads ask for
 * the same nested description.
 */
#include <gtest/gtest.h>
#include <thread>

#include "framework/core/types/ContainerTypes.h"
#include "framework/reflect/dynamic/DefaultMemberInfo.h"
#include "framework/reflect/dynamic/DynamicTypeFactory.h"
#include "tests/framework/reflect/Samples.h"

namespace Varnis {
namespace {

using namespace Samples::Garage;
using Samples::Engine;

// Keeps the order of the members and puts a space after every name, so the expected texts end with
// a space.
template <class M>
std::string NamesOf(const DynamicMembers<M>& members) {
    std::string names;
    for (const auto& member : members) names += std::string(member->Name()) + ' ';
    return names;
}

TEST(DynamicTypeTest, WhatDataMayFill) {
    const DynamicTypeFactory& factory = DynamicTypeFactory::Instance();
    EXPECT_TRUE(factory.IsDynamicType(TypeOf<Vehicle>()));
    for (const TypeInfo* type : {&TypeOf<std::string>(), &TypeOf<std::int32_t>(), &TypeOf<IParked>(),
                                 &TypeOf<ArrayList<std::int32_t>>(), &TypeOf<Value>()}) {
        EXPECT_FALSE(factory.IsDynamicType(*type)) << type->FullName();
        // For a type that data may not fill, the result is null and not an exception.
        EXPECT_EQ(factory.GetTypeInfo(*type), nullptr) << type->FullName();
    }

    const auto truck = factory.GetTypeInfo(TypeOf<Truck>());
    // Asking twice gives the same description, so callers may compare descriptions by identity.
    EXPECT_EQ(truck, factory.GetTypeInfo(TypeOf<Truck>()));
    // Truck's own fields come before the inherited Name and Wheels. The field secret is missing
    // because it is not public.
    EXPECT_EQ(NamesOf(truck->GetFields()), "Cargo Load HasLoad Slots Prices Trailer Name Wheels ");
    EXPECT_EQ(NamesOf(truck->GetProperties()), "Comment ");
    EXPECT_EQ(truck->GetField("secret"), nullptr);
    EXPECT_EQ(truck->GetProperty("IsHeavy"), nullptr);
    EXPECT_TRUE(factory.GetTypeInfo(TypeOf<Engine>())->GetMethods().empty());
}

TEST(DynamicTypeTest, FillsAnObject) {
    const auto type = DynamicTypeFactory::Instance().GetTypeInfo(TypeOf<Truck>());
    const Value truck = type->CreateInstance();
    const auto trailer = type->GetField("Trailer");
    EXPECT_TRUE(trailer->IsDynamicFieldType());
    // Trailer is itself a Truck, so its description is the one it was reached from. A class that
    // refers to itself needs no second description.
    EXPECT_EQ(trailer->DynamicType(), type);
    trailer->SetValue(truck, trailer->DynamicType()->CreateInstance());
    // Reading Trailer gives access to the same object that was stored, not a copy, so the 2
    // written here shows up in filled->Trailer below.
    type->GetField("Wheels")->SetValue(trailer->GetValue(truck), 2);
    type->GetProperty("Comment")->SetValue(truck, "new");
    const auto filled = truck.As<Ref<Truck>>();
    EXPECT_EQ(filled->Trailer->Wheels, 2);
    EXPECT_EQ(filled->Comment, "new");
    // A text that is no number throws here, whereas FieldsMap::SetValue ignores such a value.
    EXPECT_THROW(type->GetField("Wheels")->SetValue(truck, "two"), InvalidCastException);

    EXPECT_FALSE(type->GetField("Cargo")->IsDynamicFieldType());
    EXPECT_EQ(type->GetField("Cargo")->DynamicType(), nullptr);
}

TEST(DynamicTypeTest, Arrays) {
    const auto slots = DynamicTypeFactory::Instance().GetTypeInfo(TypeOf<Truck>())->GetField("Slots");
    // An array field does not count as a dynamic field, yet it has a description. The list field
    // Cargo has neither.
    EXPECT_FALSE(slots->IsDynamicFieldType());
    const auto type = slots->DynamicType();
    EXPECT_EQ(type->DataType(), slots->MemberType());
    // The number of lengths picks the kind of array: {2, 3} makes a two-dimensional one, {4} a
    // plain one with 4 elements, and no lengths an empty plain one.
    EXPECT_EQ(type->CreateInstance({2, 3}).As<Ref<Array2D<std::uint8_t>>>()->Lengths(), (std::array{2, 3}));
    EXPECT_EQ(type->CreateInstance({4}).As<Ref<Array<std::uint8_t>>>()->Count(), 4);
    EXPECT_EQ(type->CreateInstance().As<Ref<Array<std::uint8_t>>>()->Count(), 0);
    EXPECT_THROW(type->GetFields(), NotSupportedException);
}

// Allows data to call all methods, but hides the field "Maker".
class Calls : public DynamicTypeFactory {
public:
    // These overrides work together: the first two decide which members get into a description,
    // and CreateMethodInfo supplies the object for each method let in.
    bool IsDynamicField(const FieldInfo& field) const override { return field.Name != "Maker"; }
    bool IsDynamicMethod(const MethodInfo&) const override { return true; }
    Ref<const IDynamicMethodInfo> CreateMethodInfo(const MethodInfo& method) const override {
        return MakeRef<DefaultMethodInfo>(method);
    }
};

TEST(DynamicTypeTest, AnotherFactoryDecidesAnew) {
    const auto before = DynamicTypeFactory::Instance().GetTypeInfo(TypeOf<Engine>());
    DynamicTypeFactory::SetInstance(MakeRef<Calls>());
    const auto type = DynamicTypeFactory::Instance().GetTypeInfo(TypeOf<Engine>());
    // Restored before the checks, because other tests in this process also use Instance(). The
    // descriptions taken earlier remain usable after the change.
    DynamicTypeFactory::SetInstance(MakeRef<DynamicTypeFactory>());

    EXPECT_NE(before->GetField("Maker"), nullptr);
    EXPECT_EQ(type->GetField("Maker"), nullptr);
    const auto engine = MakeRef<Engine>();
    // Setting a value on a method calls it with that value: Push(20) raises Power from 1 to 21.
    // Getting a value from Push gives null, while Cylinders returns its result.
    type->GetMethod("Push")->SetValue(engine, 20);
    EXPECT_EQ(engine->Power, 21);
    EXPECT_TRUE(type->GetMethod("Push")->GetValue(engine).IsNull());
    EXPECT_EQ(type->GetMethod("Cylinders")->GetValue(engine), Value(6));
    // Null is refused, and the next line shows that the plain factory is still in place: it lets
    // no methods in.
    EXPECT_THROW(DynamicTypeFactory::SetInstance(nullptr), NullReferenceException);
    EXPECT_TRUE(DynamicTypeFactory::Instance().GetTypeInfo(TypeOf<Engine>())->GetMethods().empty());
}

TEST(DynamicTypeThreads, EveryThreadGetsTheDescriptionOfANestedType) {
    for (int round = 0; round < 50; ++round) {
        // A new factory per round gives the threads a description that no earlier round has used.
        const DynamicTypeFactory factory;
        const auto trailer = factory.GetTypeInfo(TypeOf<Truck>())->GetField("Trailer");
        // Sized in advance, so the elements do not move while the threads hold references to them,
        // and no two threads write to the same element.
        std::vector<Ref<const IDynamicTypeInfo>> found(4);
        {
            // The destructor of jthread joins, so leaving this block guarantees that all results
            // are written before they are read below.
            std::vector<std::jthread> threads;
            for (auto& one : found) threads.emplace_back([&] { one = trailer->DynamicType(); });
        }
        for (const auto& one : found) {
            ASSERT_NE(one, nullptr);
            EXPECT_EQ(one, found[0]);
        }
    }
}

}  // namespace
}  // namespace Varnis
