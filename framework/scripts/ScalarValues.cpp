#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

#include "base/geometry/numbers/Numbers.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextUtils.h"
#include "framework/data/value/FormulaHelper.h"
#include "framework/scripts/EventHost.h"
#include "framework/scripts/EventStringBuilder.h"
#include "framework/scripts/ScalarValues.schema.h"

namespace Varnis::EventTrigger::Data {

using FormulaHelper::Calculate;
using FormulaHelper::Compare;

namespace {

// Applies the operator to two operands. The first one is worked out first.
template <class T, class Operator>
auto Calculated(const EventRun& run, const Ref<TypedValue<T>>& a, Operator op, const Ref<TypedValue<T>>& b) {
    const T first = run.Get(a);
    return Calculate(first, op, run.Get(b));
}
template <class T, class Operator>
bool Compared(const EventRun& run, const Ref<TypedValue<T>>& a, Operator op, const Ref<TypedValue<T>>& b) {
    const T first = run.Get(a);
    return Compare(first, op, run.Get(b));
}

// Calls test(text, part) with the texts of two operands. A null text is an error.
template <class Test>
bool Tested(const EventRun& run, const Ref<TypedValue<Text>>& a, const Ref<TypedValue<Text>>& b, Test test) {
    const Text text = run.Get(a);
    const Text part = run.Get(b);
    if (text.IsNull() || part.IsNull()) throw ArgumentNullException();
    return test(text.View(), part.View());
}

template <class T>
T Parsed(const Text& text) {
    T number{};
    TryParseNumber(text, number);  // 0 when that fails
    return number;
}

// Gives the smaller or the larger one of two numbers; not-a-number when either is.
template <class Pick>
float Picked(float a, float b, Pick pick) {
    return std::isnan(a) || std::isnan(b) ? NAN : pick(a, b);
}

template <class Texts>
std::string Joined(const EventRun& run, const Texts& texts) {
    std::string result;
    for (const auto& text : texts) {
        result += run.Get(text).View();
        if (result.size() > LongestText) throw Exception("A text grows too long.");
    }
    return result;
}

template <class Texts>
std::string Formatted(const EventRun& run, const Text& format, const Texts& texts) {
    std::vector<Value> arguments;
    for (const auto& text : texts) arguments.emplace_back(run.Get(text));
    run.Count(format.Str().size());  // an argument may stand after every few letters
    return Format(format, arguments, LongestText);
}

// The format as it is, with the texts of its arguments in their places.
template <class Texts>
void ShowFormatted(EventStringBuilder& text, const Text& format, const Texts& texts) {
    std::vector<Value> arguments;
    for (const auto& one : texts) {
        EventStringBuilder inner;
        arguments.emplace_back("]]>" + inner.AppendValue(one).ToString() + "<![CDATA[");
    }
    const std::string markup = EventStringBuilder::Plain(format);
    try {
        text.Append(Format(markup, arguments, LongestText));
    } catch (const FormatException&) {  // as long as arguments are missing
        text.Append(markup);
    }
}

}  // namespace

// ---- Truth values

bool BooleanValue_ParseFromString::GetValue(const EventRun& run) const {
    const Text text = run.Get(Value);
    return std::ranges::equal(CUtils::Trim(text), std::string_view("true"), {},
                              [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; });
}

bool BooleanValue_RandomPercent::GetValue(const EventRun& run) const {
    const float percent = run.Get(Percent);
    return percent > 0 && run.Event().Host().RandomN().NextDouble() * 100 < percent;
}

bool BooleanValue_BooleanOperatorGroup::GetValue(const EventRun& run) const {
    bool result = false;
    for (int i = 0; i < Cases->Count(); ++i) {
        const bool next = run.Get((*Cases)[i]);
        result = i == 0 ? next : Calculate(result, Op, next);
    }
    return result;
}

void BooleanValue_BooleanOperatorGroup::GetText(EventStringBuilder& text) const {
    text.Append("布尔集合").AppendLine();
    text.Indent(1).Append("(").AppendLine();
    for (int i = 0; i < Cases->Count(); ++i) {
        if (i > 0) text.Append(" " + EventStringBuilder::Keyword(Varnis::Value(Op).ToString()) + " ");
        text.AppendLine((*Cases)[i]);
    }
    text.Indent(-1).Append(")");
}

bool BooleanValue_BooleanOperator::GetValue(const EventRun& run) const {
    return Calculate([&] { return run.Get(Condition1); }, Op, [&] { return run.Get(Condition2); });
}

bool BooleanValue_BooleanComparison::GetValue(const EventRun& run) const {
    return Compared(run, Condition1, Op, Condition2);
}

bool BooleanValue_StringComparison::GetValue(const EventRun& run) const {
    const Varnis::Value first = run.Get(String1);
    return Compare(first, Op, Varnis::Value(run.Get(String2)));
}

bool BooleanValue_StringContains::GetValue(const EventRun& run) const {
    return Tested(run, String, SubString, [](std::string_view text, std::string_view part) {
        // Unlike string_view::find, memmem is quick for every text.
        return memmem(text.data(), text.size(), part.data(), part.size()) != nullptr;
    });
}

bool BooleanValue_StringStartsWith::GetValue(const EventRun& run) const {
    return Tested(run, String, Prefix, [](auto text, auto part) { return text.starts_with(part); });
}

bool BooleanValue_StringEndsWith::GetValue(const EventRun& run) const {
    return Tested(run, String, Suffix, [](auto text, auto part) { return text.ends_with(part); });
}

bool BooleanValue_RealComparison::GetValue(const EventRun& run) const {
    return Compared(run, Value1, Op, Value2);
}

bool BooleanValue_IntegerComparison::GetValue(const EventRun& run) const {
    return Compared(run, Value1, Op, Value2);
}

bool BooleanValue_CurrentEventTriggerIsActive::GetValue(const EventRun& run) const {
    return run.Event().IsActive();
}

bool BooleanValue_SpecifyEventTriggerIsActive::GetValue(const EventRun& run) const {
    run.CountText(EventName);
    const auto event = run.Event().Host().GetEditEvent(EventName);
    return event != nullptr && event->IsActive();
}

// ---- Integers

std::int32_t IntegerValue_ParseFromString::GetValue(const EventRun& run) const {
    return Parsed<std::int32_t>(run.Get(Value));
}

std::int32_t IntegerValue_IntegerOP::GetValue(const EventRun& run) const {
    return Calculated(run, Value1, OP, Value2);
}

std::int32_t IntegerValue_MinFunction::GetValue(const EventRun& run) const {
    const std::int32_t first = run.Get(Value1);
    return std::min(first, run.Get(Value2));
}

std::int32_t IntegerValue_MaxFunction::GetValue(const EventRun& run) const {
    const std::int32_t first = run.Get(Value1);
    return std::max(first, run.Get(Value2));
}

std::int32_t IntegerValue_RandomInt::GetValue(const EventRun& run) const {
    const std::int32_t end = run.Get(Max);
    return run.Draw(run.Get(Min), end);
}

std::int32_t IntegerValue_ConvertFromReal::GetValue(const EventRun& run) const {
    return TruncateTo<std::int32_t>(run.Get(Value));
}

// ---- Numbers

float RealValue_RealOP::GetValue(const EventRun& run) const {
    return Calculated(run, Value1, OP, Value2);
}

float RealValue_MinFunction::GetValue(const EventRun& run) const {
    const float first = run.Get(Value1);
    return Picked(first, run.Get(Value2), [](float a, float b) { return std::min(a, b); });
}

float RealValue_MaxFunction::GetValue(const EventRun& run) const {
    const float first = run.Get(Value1);
    return Picked(first, run.Get(Value2), [](float a, float b) { return std::max(a, b); });
}

float RealValue_RandomReal::GetValue(const EventRun& run) const {
    return static_cast<float>(run.Event().Host().RandomN().NextDouble());
}

float RealValue_ParseFromString::GetValue(const EventRun& run) const {
    return Parsed<float>(run.Get(Value));
}

// ---- Texts

Text StringValue_IntegerToString::GetValue(const EventRun& run) const {
    return ToText(run.Get(Value));
}

Text StringValue_BooleanToString::GetValue(const EventRun& run) const {
    return ToText(run.Get(Value));
}

Text StringValue_RealToString::GetValue(const EventRun& run) const {
    return ToText(run.Get(Value));
}

Text StringValue_StringConcat::GetValue(const EventRun& run) const {
    return Joined(run, std::array{str0, str1, str2, str3});
}

Text StringValue_StringConcatArray::GetValue(const EventRun& run) const {
    return Joined(run, *array);
}

Text StringValue_StringFormat4::GetValue(const EventRun& run) const {
    return Formatted(run, FormatString, std::array{str0, str1, str2, str3});
}

void StringValue_StringFormat4::GetText(EventStringBuilder& text) const {
    ShowFormatted(text, FormatString, std::array{str0, str1, str2, str3});
}

Text StringValue_StringFormatArray::GetValue(const EventRun& run) const {
    return Formatted(run, FormatString, *array);
}

void StringValue_StringFormatArray::GetText(EventStringBuilder& text) const {
    ShowFormatted(text, FormatString, *array);
}

}  // namespace Varnis::EventTrigger::Data
