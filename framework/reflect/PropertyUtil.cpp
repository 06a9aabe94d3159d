#include "framework/reflect/PropertyUtil.h"

#include <algorithm>
#include <exception>
#include <iterator>
#include <span>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/Comparers.h"
#include "framework/core/log/LazyLogger.h"

namespace Varnis::PropertyUtil {

namespace {

// The function of TypeInfo that lists the members which a class declares itself.
template <class M>
using Declared = std::span<const M> (TypeInfo::*)() const;

bool IsWanted(const MemberInfo& member, BindingFlags flags) {
    const auto wanted = member.Has(FieldFlags::Private) ? BindingFlags::NonPublic : BindingFlags::Public;
    return (static_cast<int>(flags) & static_cast<int>(wanted)) != 0;
}

template <class M>
std::vector<const M*> List(const TypeInfo& type, BindingFlags flags, bool recursionBase,
                           Declared<M> declared) {
    std::vector<const TypeInfo*> classes;
    for (const TypeInfo* one = &type; one != nullptr; one = one->Base()) classes.push_back(one);
    if (recursionBase) std::reverse(classes.begin(), classes.end());
    std::vector<const M*> list;
    for (const TypeInfo* one : classes) {
        for (const M& member : (one->*declared)()) {
            if (!IsWanted(member, flags)) continue;
            const auto hasItsName = [&](const M* known) { return known->Name == member.Name; };
            const bool isHidden = recursionBase ? std::any_of(list.begin(), list.end(), hasItsName)
                                                : one != &type && member.Has(FieldFlags::Private);
            if (!isHidden) list.push_back(&member);
        }
    }
    return list;
}

template <class M>
const M* Find(const TypeInfo& type, std::string_view name, BindingFlags flags, bool recursionBase,
              Declared<M> declared) {
    for (const TypeInfo* one = &type; one != nullptr; one = one->Base()) {
        for (const M& member : (one->*declared)()) {
            const bool isHidden = !recursionBase && one != &type && member.Has(FieldFlags::Private);
            if (member.Name == name && !isHidden && IsWanted(member, flags)) return &member;
        }
    }
    return nullptr;
}

template <class M>
std::vector<const M*> Sort(std::vector<const M*> members) {
    const FieldComparer byName;
    std::sort(members.begin(), members.end(), Before(byName));
    return members;
}

// False if there is no such member, or if it fails, which is logged.
bool TryRead(const MemberInfo* member, const Value& object, Value& value) {
    if (member == nullptr) return false;
    try {
        value = member->Get(object.Address());
        return true;
    } catch (const std::exception& error) {
        Log().Error(error.what(), error);
        return false;
    }
}

// A field, or a public property.
bool HasValue(const MemberInfo* member) {
    return member != nullptr && (member->Kind == MemberKind::Field ||
                                 (member->Kind == MemberKind::Property && !member->Has(FieldFlags::Private)));
}

// False if both are the same object, so that there is nothing to copy. Two types raise an Exception.
bool AreTwoOfOneType(const Value& source, const Value& destination) {
    if (source.Address() == destination.Address()) return false;
    if (source.Type() != destination.Type()) throw Exception("Type not same !!!");
    return true;
}

}  // namespace

std::vector<const FieldInfo*> GetFields(const TypeInfo& type, BindingFlags flags, bool recursionBase) {
    return List(type, flags, recursionBase, &TypeInfo::OwnFields);
}

std::vector<const PropertyInfo*> GetProperties(const TypeInfo& type, BindingFlags flags, bool recursionBase) {
    return List(type, flags, recursionBase, &TypeInfo::OwnProperties);
}

const FieldInfo* GetField(const TypeInfo& type, std::string_view name, BindingFlags flags,
                          bool recursionBase) {
    return Find(type, name, flags, recursionBase, &TypeInfo::OwnFields);
}

const PropertyInfo* GetProperty(const TypeInfo& type, std::string_view name, BindingFlags flags,
                                bool recursionBase) {
    return Find(type, name, flags, recursionBase, &TypeInfo::OwnProperties);
}

std::vector<const FieldInfo*> SortFields(std::vector<const FieldInfo*> fields) {
    return Sort(std::move(fields));
}

std::vector<const PropertyInfo*> SortProperties(std::vector<const PropertyInfo*> properties) {
    return Sort(std::move(properties));
}

std::vector<const MemberInfo*> GetMembers(const TypeInfo& type) {
    std::vector<const MemberInfo*> members;
    const auto add = [&](const auto& declared) {
        for (const MemberInfo& member : declared)
            if (!member.Has(FieldFlags::Private)) members.push_back(&member);
    };
    for (const TypeInfo* one = &type; one != nullptr; one = one->Base()) {
        add(one->OwnFields());
        add(one->OwnProperties());
        add(one->OwnMethods());
    }
    return members;
}

Value GetFieldOrPropertyOrMethodValue(const Value& object, std::string_view name) {
    const TypeInfo& type = object.Type();
    Value value;
    const bool isRead =
        TryRead(Find(type, name, BindingFlags::Public, true, &TypeInfo::OwnFields), object, value) ||
        TryRead(Find(type, name, BindingFlags::Public, true, &TypeInfo::OwnProperties), object, value) ||
        TryRead(Find(type, name, BindingFlags::Public, true, &TypeInfo::OwnMethods), object, value);
    return isRead ? value : Value();
}

Value GetMemberValue(const MemberInfo* member, const Value& object) {
    return HasValue(member) && member->CanRead() ? member->Get(object.Address()) : Value();
}

void SetMemberValue(const MemberInfo* member, const Value& object, const Value& value) {
    if (HasValue(member) && member->CanWrite()) member->Set(object.Address(), value);
}

void CopyFieldsTo(const Value& source, const Value& destination) {
    if (!AreTwoOfOneType(source, destination)) return;
    for (const FieldInfo* field : source.Type().Fields()) {
        if (!field->Has(FieldFlags::Private)) field->Set(destination.Address(), field->Get(source.Address()));
    }
}

void CopyFieldTo(std::string_view fieldName, const Value& source, const Value& destination) {
    if (!AreTwoOfOneType(source, destination)) return;
    const FieldInfo* const field = source.Type().Field(fieldName);
    if (field != nullptr && !field->Has(FieldFlags::Private))
        field->Set(destination.Address(), field->Get(source.Address()));
}

Log::Logger& Log() {
    static auto& log = *new Log::LazyLogger("PropertyUtil");
    return log;
}

}  // namespace Varnis::PropertyUtil
