#include "framework/core/types/PropertyExt.h"

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/types/Convert.h"
#include "framework/core/types/NumberKinds.h"
#include "framework/core/util/NumberText.h"

namespace Varnis::PropertyExt {

namespace {

template <class MakeList>
AttributeList Reported(MakeList make) {
    try {
        return make();
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error);
        return {};
    }
}

template <class Member>
AttributeList OwnAttributes(const Member& member) {
    return member.Attributes != nullptr ? Reported([&] { return member.Attributes(); }) : AttributeList();
}

}  // namespace

AttributeList AttributesOf(const TypeInfo& type, bool inherit) {
    return Reported([&] { return type.Attributes(inherit); });
}

AttributeList AttributesOf(const MemberInfo& member, bool) {
    return OwnAttributes(member);
}

AttributeList AttributesOf(const EnumMember& member, bool) {
    return OwnAttributes(member);
}

bool IsNumberType(const TypeInfo& type) {
    return VisitNumberKind(type.Kind(), [](auto) {});
}

Value TextNumberAdd(const TypeInfo& type, std::string_view textValue, const Decimal& add) {
    Value sum;
    VisitNumberKind(type.Kind(), [&](auto number) {
        ReadTableNumber(textValue, number);
        sum = Convert(Decimal(number) + add, type);
    });
    return sum;
}

}  // namespace Varnis::PropertyExt
