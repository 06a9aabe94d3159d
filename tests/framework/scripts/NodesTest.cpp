/*
 * Computes single nodes of scripts and compares their values, their random draws, their errors and
 * their texts. An event that does nothing serves as the place where nodes are computed, so hardly
 * anything has to run. Tests of random nodes ask a second generator with the seed of the host and
 * must draw from it in step with the nodes. The last tests go through reflection and the text
 * builder, and need the types to be registered first.
 */
#include <gtest/gtest.h>
#include <limits>

#include "framework/scripts/ArrayValues.schema.h"
#include "framework/scripts/EventStringBuilder.h"
#include "framework/scripts/ScriptsAssembly.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/scripts/Scripted.h"
#include "tests/zone/data/Filled.h"
#include "zone/data/ZoneDataFactory.h"

namespace Varnis::EventTrigger::Data {
namespace {

using namespace Formula;

constexpr std::int32_t Lowest = std::numeric_limits<std::int32_t>::min();
constexpr std::int32_t Highest = std::numeric_limits<std::int32_t>::max();

// Computes the values of nodes, in an event that does nothing.
class NodesTest : public testing::Test {
protected:
    NodesTest() {
        Orbel::Data::ZoneDataFactory::Factory();  // makes the types known
        host.Bind(std::vector{Event("idle", {}, {}, {})});
    }

    // Looks the event up by name in each call, so "idle" must stay bound. Events that a test adds
    // to the host do not disturb it.
    Varnis::Value ValueOf(const Ref<AbstractValue>& node) const {
        return node->GetEnvValue(*host.GetEditEvent("idle"));
    }

    // DrawInTheirOrder repeats this seed. A number drawn while the fixture is set up would shift
    // all its expected values.
    Scripted host{7};
};

template <class T>
Ref<TypedArray<T>> Array(std::initializer_list<Ref<TypedValue<T>>> values) {
    const auto node = MakeRef<ArrayValue<T>>();
    // The array gets its full size at once, since `copy` only assigns to places that exist.
    node->Values = MakeRef<ArrayND<Ref<TypedValue<T>>, 1>>(static_cast<int>(values.size()));
    std::ranges::copy(values, node->Values->begin());
    return node;
}

TEST_F(NodesTest, GiveTheirValues) {
    // Stored as an integer. Read as a real number it gives 0, as the type must match and nothing
    // is converted.
    host.SetEnvironmentVar("Hens", 4);
    const auto null = New<StringValue_NULL>();
    // Unlike in C++, NaN counts as equal to itself here, both in the comparison node and in
    // Varnis::Value. Otherwise the row that expects `nan` could not pass.
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // The second element has no node, but it still counts for the length of 2. Reading it gives 0,
    // and so does index 2, which is past the end.
    const auto hens = Array<std::int32_t>({New<IntegerValue_VALUE>(5), nullptr});
    // Values that do not fit give a result, not an error. "2147483648" is one more than the
    // highest integer and is read as 0, while the real number 1e20 becomes the highest integer.
    // Lowest / -1 has no positive counterpart in 32 bits and stays Lowest. In the format
    // "{{{1}}}{0}", doubled braces stand for single ones, so "a" and "b" give "{b}a".
    const struct {
        Ref<AbstractValue> Node;
        Varnis::Value Expected;
    } cases[] = {
        {New<BooleanValue_ParseFromString>(), false},
        {New<BooleanValue_ParseFromString>(" TRUE "), true},
        {New<BooleanValue_RandomPercent>(100.0F), true},
        {New<BooleanValue_BooleanOperatorGroup>(BooleanOP::XOR), false},
        {New<BooleanValue_BooleanOperatorGroup>(BooleanOP::XOR, true), true},
        {New<BooleanValue_BooleanOperatorGroup>(BooleanOP::XOR, true, true, true), true},
        {New<BooleanValue_StringComparison>(null, ObjectComparisonOP::EQUAL, null), true},
        {New<BooleanValue_StringComparison>(null, ObjectComparisonOP::NOT_EQUAL, ""), true},
        {New<BooleanValue_StringContains>("hen house", ""), true},
        {New<BooleanValue_StringStartsWith>("hen house", "hen"), true},
        {New<BooleanValue_StringEndsWith>("hen house", "Hen house"), false},
        {New<BooleanValue_RealComparison>(nan, NumericComparisonOP::EQUAL, nan), true},
        {New<BooleanValue_SpecifyEventTriggerIsActive>("idle"), true},
        {New<BooleanValue_SpecifyEventTriggerIsActive>("nobody"), false},
        {New<IntegerValue_ParseFromString>(" -12 "), -12},
        {New<IntegerValue_ParseFromString>("2147483648"), 0},
        {New<IntegerValue_IntegerOP>(Lowest, NumericOP::DIV, -1), Lowest},
        {New<IntegerValue_ConvertFromReal>(-2.9F), -2},
        {New<IntegerValue_ConvertFromReal>(1e20F), Highest},
        {New<RealValue_MinFunction>(1.0F, nan), nan},
        {New<RealValue_ParseFromString>("1,024.5e1"), 10245.0F},
        {New<StringValue_RealToString>(0.1F), "0.1"},
        {New<StringValue_StringConcat>(null, null, null, null), ""},
        {New<StringValue_StringConcatArray>("a", null, "b"), "ab"},
        {New<StringValue_StringFormat4>("{{{1}}}{0}", "a", "b"), "{b}a"},
        {New<ArrayLength>(New<ArrayValue<float>>()), 0},
        {New<ArrayLength>(hens), 2},
        {New<ArrayIndexValue<std::int32_t>>(0, hens), 5},
        {New<ArrayIndexValue<std::int32_t>>(1, hens), 0},
        {New<ArrayIndexValue<std::int32_t>>(2, hens), 0},
        {New<GetEnvironmentAsInteger>("Hens"), 4},
        {New<GetEnvironmentAsReal>("Hens"), 0.0F},
        {New<GetEnvironmentAsIntegerSV>("Hens"), 4},
    };
    for (const auto& [node, expected] : cases) EXPECT_EQ(ValueOf(node), expected) << node->ToString();
}

TEST_F(NodesTest, DrawInTheirOrder) {
    // This one node is used in several places below. It draws a new number each time it is
    // computed.
    const auto draw = New<IntegerValue_RandomInt>(0, 1000);
    const auto text = New<StringValue_IntegerToString>(draw);
    Random same(7);
    const auto next = [&] { return same.Next(1000); };

    // Random numbers are drawn for the end of a range before its begin, and for the value of a variable
    // before its name.
    const std::int32_t end = next() + 1000;
    // The two draws are separate statements because C++ leaves the order of arguments in a call
    // open. With 1000 added, `end` cannot fall below `begin`, so the range is valid for any seed.
    const std::int32_t begin = next();
    const auto end1000 = New<IntegerValue_IntegerOP>(draw, NumericOP::ADD, 1000);
    EXPECT_EQ(ValueOf(New<IntegerValue_RandomInt>(draw, end1000)), same.Next(begin, end));

    host.Bind(std::vector{Event("write", {}, {}, {New<SetEnvironmentIntegerSV>(text, draw)})});
    host.GetEditEvent("write")->TestAndDoAction(MakeRef<EventArguments>());
    // The run has drawn twice, first the value and then the name, so `next` must be called in that
    // order too.
    const std::int32_t value = next();
    EXPECT_EQ(host.GetEnvironmentVar(std::to_string(next())), value);

    // If a random value cannot change the result, it is not drawn.
    ValueOf(New<BooleanValue_RandomPercent>(0.0F));
    ValueOf(New<BooleanValue_BooleanOperator>(false, BooleanOP::AND, New<BooleanValue_RandomPercent>(50.0F)));
    // If one of the two nodes above had drawn a number, the host would be ahead of `same` here.
    EXPECT_EQ(ValueOf(draw), next());
}

// A value that is an object, here an event.
class TheHost : public AbstractValue {
public:
    Varnis::Value GetBoxed(const EventRun&) const override { return unit_; }

private:
    Ref<Orbel::Data::ZoneEditor::ZoneEvent> unit_ = Event("Ann", {}, {}, {}, 7);
};
template <class Base>
class FieldOfHost : public Base {
public:
    explicit FieldOfHost(const char* name) {
        // The base class depends on a template parameter, so its members are only found through
        // `this->`.
        this->FieldName = name;
        this->Object = MakeRef<TheHost>();
    }
};

TEST_F(NodesTest, ReadFieldsOfRegisteredClasses) {
    const auto delay = MakeRef<FieldOfHost<ObjectFieldIntegerValue>>("DelayTimeMS");
    // Until its class is registered, a field reads as 0 and does not fail.
    EXPECT_EQ(ValueOf(delay), 0);
    // Registering the base class is enough to read the fields of a ZoneEvent.
    host.NameSpace.RegistFields(std::array{&TypeOf<IEventDataNode>()});
    EXPECT_FALSE(ValueNameSpace::IsAssignableType(TypeOf<IntegerValue_VALUE>(), TypeOf<IntegerValue>()));
    EXPECT_EQ(ValueOf(delay), 7);
    EXPECT_EQ(ValueOf(MakeRef<FieldOfHost<ObjectFieldStringValue>>("Name")), "Ann");
    EXPECT_EQ(ValueOf(MakeRef<FieldOfHost<ObjectFieldBoolValue>>("Active")), true);
    // The field holds "Ann", which is no real number, so the result is 0.
    EXPECT_EQ(ValueOf(MakeRef<FieldOfHost<ObjectFieldRealValue>>("Name")), 0.0F);
}

TEST_F(NodesTest, ArraysGiveTheirElementsAsAnotherType) {
    // Array nodes are computed for a run, so one is made by hand without starting the event.
    const EventRun run(host.GetEditEvent("idle"), MakeRef<EventArguments>());
    const auto hens = Array<std::int32_t>({New<IntegerValue_VALUE>(5), nullptr});
    const auto boxed = hens->GetArrayValueAs<Varnis::Value>(run);
    EXPECT_EQ((*boxed)[0], 5);
    EXPECT_EQ((*boxed)[1], 0);
    EXPECT_THROW(hens->GetArrayValueAs<Text>(run), InvalidCastException);
    // If `Values` was never set, there is no array at all, which is not the same as an empty one.
    EXPECT_EQ(New<ArrayValue<std::int32_t>>()->GetArrayValueAs<std::int32_t>(run), nullptr);
}

TEST_F(NodesTest, BelongToFamilies) {
    const ValueNameSpace& families = host.NameSpace;
    EXPECT_EQ(families.DescTypes().size(), 8u);
    const auto* const integers = families.GetBaseValueType(TypeOf<ArrayLength>());
    ASSERT_NE(integers, nullptr);
    // A default is made for the type of the data. The integer family yields a node that is worth
    // 10.
    EXPECT_EQ(ValueOf(families.MakeDefault(integers->BaseType.DataType())), 10);
    EXPECT_EQ(families.GetBaseValueType(TypeOf<DoNoting>()), nullptr);
    // IntegerValue is the type of a node and not of data, so there is no default for it.
    EXPECT_EQ(families.MakeDefault(TypeOf<IntegerValue>()), nullptr);
}

// Files contain these names, so they must not change.
TEST_F(NodesTest, KeepTheirNames) {
    EXPECT_EQ(TypeOf<BooleanOP>().FullName(), "Varnis.Formula.BooleanOP");
    // Where the C++ name has an underscore, the stored name has a plus sign.
    EXPECT_EQ(TypeOf<StringValue_NULL>().FullName(), "Varnis.EventTrigger.Data.StringValue+NULL");
    EXPECT_EQ(TypeOf<SwitchCaseString_CaseActionString>().FullName(),
              "Varnis.EventTrigger.Data.SwitchCaseString+CaseActionString");
}

TEST_F(NodesTest, FailWithAnError) {
    const auto null = New<StringValue_NULL>();
    // One half is within the limit, but two together exceed it by one or two characters.
    const std::string half(LongestText / 2 + 1, 'a');
    // Among these are a range whose end lies before its begin, a missing operand, a place {4}
    // where only 0 to 3 exist, a width of two billion characters, a choice from an empty array,
    // and the current element where no loop runs.
    const Ref<AbstractValue> cases[] = {
        New<IntegerValue_RandomInt>(5, 4),
        New<IntegerValue_IntegerOP>(1, static_cast<NumericOP>(9), 1),
        New<IntegerValue_IntegerOP>(nullptr),
        New<BooleanValue_StringContains>("a", null),
        New<StringValue_StringFormat4>("{4}"),
        New<StringValue_StringFormat4>("{0,2000000000}"),
        New<StringValue_StringConcat>(half, half),
        New<ArrayRandomValue<std::int32_t>>(Array<std::int32_t>({})),
        New<ArrayIteratingValue<std::int32_t>>(),
    };
    for (const auto& node : cases) EXPECT_THROW(ValueOf(node), Exception) << node->ToString();
}

TEST_F(NodesTest, AllShowThemselves) {
    const auto types =
        ReflectionUtil::GetNoneVirtualSubTypes(ScriptsAssembly(), TypeOf<EventExternalizable>());
    // Without this an empty list of types would pass, as the loop below would check nothing.
    EXPECT_GE(types.size(), 115u);
    for (const TypeInfo* const type : types) {
        // First the node as a designer gets it, then with characters that have a meaning in XML.
        for (const Varnis::Value& node : {type->Create(), Filled::Make(*type)}) {
            const auto text = EventStringBuilder::FunctionDocument(*node.As<Ref<EventExternalizable>>());
            // Only types with at most one field may have an empty text.
            EXPECT_FALSE(text->document_element().first_child().empty() && type->Fields().size() > 1)
                << type->FullName();
        }
    }
}

TEST_F(NodesTest, ReadLikeSentences) {
    const auto sum = New<IntegerValue_IntegerOP>(1, NumericOP::ADD, New<GetLocalAsInteger>("<b>"));
    EXPECT_EQ(sum->ToString(), "(1) + (获取临时变量\"<b>\")");
    // "]]>" would end a CDATA section in XML, so it has to come through unchanged. The doubled
    // brace becomes a single one.
    EXPECT_EQ(New<StringValue_StringFormat4>("{0} ]]> & {{", "me", "", "", "")->ToString(), "me ]]> & {");
    EXPECT_EQ(New<EventBeginInvoke>()->ToString(), "NULL将执行");
    EXPECT_EQ(New<LocalVarInteger>(10)->ToString(), "VAR LocalVarName = 10");
    // Spaces between two colours are only kept in the text of a whole event.
    EXPECT_EQ(New<DoAction2>(New<CommentAction>("a"), New<CommentAction>("b"))->ToString(), "# a# b");

    const auto text = [](const IEventDataNode& event) {
        return XmlUtil::GetXmlNodeText(*EventStringBuilder::FunctionDocument(event));
    };
    EXPECT_EQ(text(*Event("", {}, {}, {})), "(无起因)(无条件)(无动作)");
    // Used for both branches below, so its line is expected twice.
    const auto say = New<SetLocalInteger>("A", 1);
    const auto event =
        Event("", {New<TimePeriodic>(0.5F), New<TimeElapsed>()}, {}, {New<ConditionAction>(true, say, say)});
    // TimeElapsed was made without a value and shows its default of 5 seconds. The raw string
    // starts and ends with a line break, and both belong to the expected text.
    EXPECT_EQ(text(*event), R"(
    # 事件起因：
    每隔0.5秒
    OR 当5秒之后
(无条件)
    # 执行动作：
    IF (True) THEN
    {
        设置临时变量"A"=1
    }
    ELSE
    {
        设置临时变量"A"=1
    }
)");
}

}  // namespace
}  // namespace Varnis::EventTrigger::Data
