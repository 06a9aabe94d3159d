/*
 * Evaluates the comparison, logic and arithmetic operators of formulas. Each function is a switch
 * over its operator that returns from every named case, so the call to ThrowUnknown after it is
 * reached only by a number that was cast to the enum without being one of its members. Comparisons
 * of ordered types are reduced to a sign by the template in the header and decided in Holds. The
 * ToString overloads share CaptionOf.
 */
#include "framework/data/value/FormulaHelper.h"

#include "base/geometry/numbers/Numbers.h"
#include "framework/reflect/desc/DescQueries.h"

namespace Varnis::FormulaHelper {

namespace {

// An empty function is reported when it is asked, so an empty second operand goes unnoticed if AND
// or OR does not need it.
bool Ask(const std::function<bool()>& operand) {
    if (!operand) throw NullReferenceException();
    return operand();
}

}  // namespace

void Detail::ThrowUnknown(const Value& op) {
    throw Exception(std::string(op.Type().Name()) + "未识别的操作数: " + op.ToString());
}

// For 3 and 5 the order is -1: LESS_THAN, LESS_THAN_OR_EQUAL and NOT_EQUAL hold, the others do
// not.
bool Detail::Holds(int order, NumericComparisonOP op) {
    switch (op) {
        case NumericComparisonOP::EQUAL:
            return order == 0;
        case NumericComparisonOP::NOT_EQUAL:
            return order != 0;
        case NumericComparisonOP::LESS_THAN:
            return order < 0;
        case NumericComparisonOP::LESS_THAN_OR_EQUAL:
            return order <= 0;
        case NumericComparisonOP::GREATER_THAN:
            return order > 0;
        case NumericComparisonOP::GREATER_THAN_OR_EQUAL:
            return order >= 0;
    }
    ThrowUnknown(op);
}

bool Compare(const Value& a, ObjectComparisonOP op, const Value& b) {
    switch (op) {
        case ObjectComparisonOP::EQUAL:
            return a == b;
        case ObjectComparisonOP::NOT_EQUAL:
            return a != b;
    }
    Detail::ThrowUnknown(op);
}

bool Calculate(const std::function<bool()>& a, BooleanOP op, const std::function<bool()>& b) {
    switch (op) {
        case BooleanOP::EQUAL: {
            // The first operand gets its own statement because C++ does not fix the order in which
            // the two sides of == are evaluated.
            const bool first = Ask(a);
            return first == Ask(b);
        }
        case BooleanOP::NOT_EQUAL:
        case BooleanOP::XOR: {
            const bool first = Ask(a);
            return first != Ask(b);
        }
        case BooleanOP::AND:
            return Ask(a) && Ask(b);
        case BooleanOP::OR:
            return Ask(a) || Ask(b);
    }
    Detail::ThrowUnknown(op);
}

bool Calculate(bool a, BooleanOP op, bool b) {
    return Calculate([a] { return a; }, op, [b] { return b; });
}

std::int32_t Calculate(std::int32_t a, NumericOP op, std::int32_t b) {
    switch (op) {
        case NumericOP::ADD:
            return a + b;
        case NumericOP::SUB:
            return a - b;
        case NumericOP::MUL:
            return a * b;
        case NumericOP::DIV:
            // The built-in / and % are undefined for a divisor of 0 and for the smallest int with
            // -1, so both operations go through helpers.
            return Divide(a, b);
        case NumericOP::MOD:
            return Remainder(a, b);
    }
    Detail::ThrowUnknown(op);
}

float Calculate(float a, NumericOP op, float b) {
    switch (op) {
        case NumericOP::ADD:
            return a + b;
        case NumericOP::SUB:
            return a - b;
        case NumericOP::MUL:
            return a * b;
        case NumericOP::DIV:
            return a / b;
        case NumericOP::MOD:
            // The result takes the sign of the first operand: -7 and 3 give -1.
            return std::fmod(a, b);
    }
    Detail::ThrowUnknown(op);
}

std::string CaptionOf(const Value& op) {
    // The member is looked up first, so that a number without a name yields the placeholder and is
    // not passed on for a description.
    const bool hasName = op.Type().MemberOf(*op.Integer()) != nullptr;
    return hasName ? std::string(PropertyUtil::GetEnumDescriptionText(op)) : " nop ";
}

std::string ToString(NumericComparisonOP op) {
    return CaptionOf(op);
}
std::string ToString(ObjectComparisonOP op) {
    return CaptionOf(op);
}
std::string ToString(BooleanOP op) {
    return CaptionOf(op);
}
std::string ToString(NumericOP op) {
    return CaptionOf(op);
}

}  // namespace Varnis::FormulaHelper
