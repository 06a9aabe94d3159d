#include "framework/reflect/desc/MemberDescAttribute.h"

#include <algorithm>
#include <exception>

#include "framework/core/util/TextOrder.h"
#include "framework/reflect/PropertyUtil.h"
#include "framework/reflect/dynamic/DynamicTypeFactory.h"

namespace Varnis {

namespace {

bool Declares(const TypeInfo& type, const MemberInfo& member) {
    const auto isIn = [&](const auto& own) {
        return std::any_of(own.begin(), own.end(), [&](const MemberInfo& one) { return &one == &member; });
    };
    return isIn(type.OwnFields()) || isIn(type.OwnProperties()) || isIn(type.OwnMethods());
}

const TypeInfo& DeclaringTypeOf(const MemberInfo& member, const TypeInfo& type) {
    for (const TypeInfo* one = &type; one != nullptr; one = one->Base())
        if (Declares(*one, member)) return *one;
    return type;
}

}  // namespace

MemberDescAttribute::MemberDescAttribute(const TypeInfo& type, const MemberInfo& member)
    : declaringType_(DeclaringTypeOf(member, type)),
      member_(member),
      desc_(PropertyUtil::GetAttribute<DescAttribute>(member, true)),
      dynamicField_(DynamicTypeFactory::Instance().CreateMemberInfo(member)) {}

void MemberDescAttribute::Check(const Value& owner) const {
    if (!declaringType_.IsAssignableFrom(owner.Type())) throw InvalidCastException();
}

Value MemberDescAttribute::GetValue(const Value& owner) const {
    try {
        Check(owner);
        return dynamicField_ != nullptr ? dynamicField_->GetValue(owner) : member_.Get(owner.Address());
    } catch (const std::exception& error) {
        PropertyUtil::Log().Error(error.what(), error);
        return nullptr;
    }
}

void MemberDescAttribute::SetValue(const Value& owner, const Value& value) const {
    try {
        Check(owner);
        if (dynamicField_ != nullptr) {
            dynamicField_->SetValue(owner, value);
        } else {
            member_.Set(owner.Address(), value);
        }
    } catch (const std::exception& error) {
        PropertyUtil::Log().Error(error.what(), error);
    }
}

std::string MemberDescAttribute::ToString() const {
    std::string text(declaringType_.Name());
    text += " -> ";
    text += member_.Name;
    text += member_.Kind == MemberKind::Method ? "(); " : "; ";
    return desc_ != nullptr ? text + " - " + desc_->Desc.Str() : text;
}

int MemberDescAttribute::CompareTo(const MemberDescAttribute& other) const {
    return CompareText(Name(), other.Name());
}

}  // namespace Varnis
