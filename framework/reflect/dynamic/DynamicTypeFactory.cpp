/*
 * Turns the type information of classes into descriptions through which data can fill objects, and
 * holds the factory that is current for the whole process. GetTypeInfo looks a class up by the
 * address of its TypeInfo and builds a ClassTypeInfo on the first request. That object asks the
 * current factory for its members, and those calls end in Describe, which filters members with one
 * function and wraps the accepted ones with another. The default filters and the Create functions
 * are virtual, so a derived factory changes the result without touching the walk. Each factory
 * locks its own cache of types; replacing the current factory has a separate lock.
 */
#include "framework/reflect/dynamic/DynamicTypeFactory.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/reflect/PropertyUtil.h"
#include "framework/reflect/ReflectionUtil.h"
#include "framework/reflect/dynamic/DefaultMemberInfo.h"

namespace Varnis {

namespace {

// Every factory that was ever current. They are kept, because another thread may still be using one.
class Factories {
public:
    static Factories& Shared() {
        // Never deleted, so the factories stay usable while other static objects are being
        // destroyed.
        static auto& factories = *new Factories();
        return factories;
    }

    // Takes no lock. The acquire load pairs with the release store in Add, so a thread that sees a
    // new pointer also sees the finished factory behind it.
    DynamicTypeFactory& Current() const { return *current_.load(std::memory_order_acquire); }

    void Add(Ref<DynamicTypeFactory> factory) {
        const std::scoped_lock guard(lock_);
        // The address is taken before the reference is moved into the list. The factory must not
        // be null.
        DynamicTypeFactory& added = *factory;
        all_.push_back(std::move(factory));
        // Published last, when the list already owns the factory, so no reader gets a pointer that
        // nothing keeps alive.
        current_.store(&added, std::memory_order_release);
    }

private:
    // Puts a default factory in place at once, so Current never meets the null that current_
    // starts with.
    Factories() { Add(MakeRef<DynamicTypeFactory>()); }

    std::mutex lock_;
    std::vector<Ref<DynamicTypeFactory>> all_;
    std::atomic<DynamicTypeFactory*> current_{nullptr};
};

template <class M, class Accept, class Create>
DynamicTypeFactory::MemberMap<M> Describe(const TypeInfo& type, Accept accept, Create create) {
    DynamicTypeFactory::MemberMap<M> described;
    for (const MemberInfo* member : PropertyUtil::GetMembers(type)) {
        // The kind is compared first, because the casts to M are valid only for a member of that
        // kind.
        if (member->Kind != M::OwnKind || !accept(static_cast<const M&>(*member))) continue;
        const Ref<const IDynamicMemberOf<M>> info = create(static_cast<const M&>(*member));
        // A null description leaves the member out. The key is only a view, so the text of the
        // name must outlive the map.
        if (info != nullptr) described.Add(member->Name, info);
    }
    return described;
}

// The dynamic members of one kind, in order and by name.
template <class M>
struct Members {
    DynamicTypeFactory::MemberMap<M> map;
    DynamicMembers<M> list;

    // The list is filled from the map, so both share the same descriptions, and the list has the
    // order in which the map iterates.
    explicit Members(DynamicTypeFactory::MemberMap<M> members) : map(std::move(members)) {
        for (const auto& [name, member] : map) list.push_back(member);
    }
};

// Collects all members while it is constructed and does not change them afterwards, so lookups
// need no lock.
class ClassTypeInfo : public IDynamicTypeInfo {
public:
    explicit ClassTypeInfo(const TypeInfo& type) : type_(type) {}

    const TypeInfo& DataType() const override { return type_; }
    Value CreateInstance(const std::vector<Value>& arguments) const override {
        return ReflectionUtil::CreateInstance(type_, arguments);
    }

    const DynamicMembers<FieldInfo>& GetFields() const override { return fields_.list; }
    const DynamicMembers<PropertyInfo>& GetProperties() const override { return properties_.list; }
    const DynamicMembers<MethodInfo>& GetMethods() const override { return methods_.list; }

    Ref<const IDynamicFieldInfo> GetField(std::string_view name) const override {
        return fields_.map.Get(name);
    }
    Ref<const IDynamicPropertyInfo> GetProperty(std::string_view name) const override {
        return properties_.map.Get(name);
    }
    Ref<const IDynamicMethodInfo> GetMethod(std::string_view name) const override {
        return methods_.map.Get(name);
    }

private:
    // Must stay ahead of the three fields below: they are initialised in the order of declaration
    // and read it.
    const TypeInfo& type_;
    // Chosen by the current factory, which may be another one than the factory that made this object.
    const Members<FieldInfo> fields_{DynamicTypeFactory::Instance().GetFields(type_)};
    const Members<PropertyInfo> properties_{DynamicTypeFactory::Instance().GetProperties(type_)};
    const Members<MethodInfo> methods_{DynamicTypeFactory::Instance().GetMethods(type_)};
};

class ArrayTypeInfo : public IDynamicTypeInfo {
public:
    explicit ArrayTypeInfo(const TypeInfo& type) : type_(type) {}

    const TypeInfo& DataType() const override { return type_; }
    Value CreateInstance(const std::vector<Value>& arguments) const override {
        // The number of lengths decides the rank, and no lengths count as rank 1. If type_ has
        // rank 1, the arguments (2, 3) ask for the array type of rank 2 with the same elements,
        // while a single argument keeps type_ itself.
        const auto rank = static_cast<std::int32_t>(std::max<std::size_t>(arguments.size(), 1));
        const TypeInfo* const type =
            rank == type_.Rank() ? &type_ : ReflectionUtil::GetArrayType(*type_.Arguments()[0], rank);
        if (type == nullptr) throw NotSupportedException("No array has so many dimensions.");
        return ReflectionUtil::CreateInstance(*type, arguments);
    }

    const DynamicMembers<FieldInfo>& GetFields() const override { throw NotSupportedException(); }
    const DynamicMembers<PropertyInfo>& GetProperties() const override { throw NotSupportedException(); }
    const DynamicMembers<MethodInfo>& GetMethods() const override { throw NotSupportedException(); }
    Ref<const IDynamicFieldInfo> GetField(std::string_view) const override { throw NotSupportedException(); }
    Ref<const IDynamicPropertyInfo> GetProperty(std::string_view) const override {
        throw NotSupportedException();
    }
    Ref<const IDynamicMethodInfo> GetMethod(std::string_view) const override {
        throw NotSupportedException();
    }

private:
    const TypeInfo& type_;
};

template <class A>
bool HasMark(const MemberInfo& member) {
    return PropertyUtil::GetAttribute<A>(member, true) != nullptr;
}

}  // namespace

DynamicTypeFactory& DynamicTypeFactory::Instance() {
    return Factories::Shared().Current();
}

void DynamicTypeFactory::SetInstance(Ref<DynamicTypeFactory> factory) {
    Factories::Shared().Add(std::move(factory));
}

bool DynamicTypeFactory::IsDynamicType(const TypeInfo& type) const {
    return type.Kind() == TypeKind::Class;
}

bool DynamicTypeFactory::IsDynamicMember(const MemberInfo* member) const {
    if (member == nullptr) return false;
    switch (member->Kind) {
        case MemberKind::Field:
            return IsDynamicField(static_cast<const FieldInfo&>(*member));
        case MemberKind::Property:
            return IsDynamicProperty(static_cast<const PropertyInfo&>(*member));
        case MemberKind::Method:
            return IsDynamicMethod(static_cast<const MethodInfo&>(*member));
    }
    // Reached by a kind without a case above, which counts as not dynamic.
    return false;
}

// Needs no mark: it is enough that the private flag is absent.
bool DynamicTypeFactory::IsDynamicField(const FieldInfo& field) const {
    return !field.Has(FieldFlags::Private);
}

bool DynamicTypeFactory::IsDynamicProperty(const PropertyInfo& property) const {
    return HasMark<DynamicPropertyAttribute>(property);
}

// CanRead picks the mark that counts. A method that can be read needs the get mark, and a set mark
// alone does not make it dynamic.
bool DynamicTypeFactory::IsDynamicMethod(const MethodInfo& method) const {
    return method.CanRead() ? HasMark<DynamicGetMethodAttribute>(method)
                            : HasMark<DynamicSetMethodAttribute>(method);
}

// The lock is held from the lookup to Add, so threads that ask for the same class share one
// description. If collecting the members throws, nothing has been stored and the next call tries
// again.
Ref<const IDynamicTypeInfo> DynamicTypeFactory::GetTypeInfo(const TypeInfo& type) const {
    const std::scoped_lock guard(lock_);
    if (const auto known = types_.Get(&type)) return known;
    if (IsDynamicType(type)) {
        // The members are collected here, under the lock. Overrides that run meanwhile must not
        // wait for a thread that needs this factory.
        const Ref<const IDynamicTypeInfo> info = MakeRef<ClassTypeInfo>(type);
        types_.Add(&type, info);
        return info;
    }
    // Array descriptions are not kept. Each call makes a new one, so compare DataType() and not
    // the references.
    return type.Kind() == TypeKind::Array ? MakeRef<ArrayTypeInfo>(type) : nullptr;
}

Ref<const IDynamicFieldInfo> DynamicTypeFactory::CreateFieldInfo(const FieldInfo& field) const {
    return MakeRef<DefaultFieldInfo>(field);
}

Ref<const IDynamicPropertyInfo> DynamicTypeFactory::CreatePropertyInfo(const PropertyInfo& property) const {
    return MakeRef<DefaultPropertyInfo>(property);
}

// Null makes Describe skip the method, so GetMethods stays empty, even for marked methods, until a
// derived factory overrides this.
Ref<const IDynamicMethodInfo> DynamicTypeFactory::CreateMethodInfo(const MethodInfo&) const {
    return nullptr;
}

// Does not ask whether the member is dynamic; IsDynamicMember answers that separately.
Ref<const IDynamicMemberInfo> DynamicTypeFactory::CreateMemberInfo(const MemberInfo& member) const {
    switch (member.Kind) {
        case MemberKind::Field:
            return CreateFieldInfo(static_cast<const FieldInfo&>(member));
        case MemberKind::Property:
            return CreatePropertyInfo(static_cast<const PropertyInfo&>(member));
        case MemberKind::Method:
            return CreateMethodInfo(static_cast<const MethodInfo&>(member));
    }
    return nullptr;
}

DynamicTypeFactory::MemberMap<FieldInfo> DynamicTypeFactory::GetFields(const TypeInfo& type) const {
    return GetFields(type, [this](const FieldInfo& field) { return IsDynamicField(field); });
}
// Here `accept` replaces IsDynamicField, so a caller can also get fields which that function would
// refuse.
DynamicTypeFactory::MemberMap<FieldInfo> DynamicTypeFactory::GetFields(
    const TypeInfo& type, const std::function<bool(const FieldInfo&)>& accept) const {
    return Describe<FieldInfo>(type, accept,
                               [this](const FieldInfo& field) { return CreateFieldInfo(field); });
}

DynamicTypeFactory::MemberMap<PropertyInfo> DynamicTypeFactory::GetProperties(const TypeInfo& type) const {
    return GetProperties(type, [this](const PropertyInfo& property) { return IsDynamicProperty(property); });
}
// An unmarked property can pass here, since only `accept` decides.
DynamicTypeFactory::MemberMap<PropertyInfo> DynamicTypeFactory::GetProperties(
    const TypeInfo& type, const std::function<bool(const PropertyInfo&)>& accept) const {
    return Describe<PropertyInfo>(
        type, accept, [this](const PropertyInfo& property) { return CreatePropertyInfo(property); });
}

DynamicTypeFactory::MemberMap<MethodInfo> DynamicTypeFactory::GetMethods(const TypeInfo& type) const {
    return GetMethods(type, [this](const MethodInfo& method) { return IsDynamicMethod(method); });
}
DynamicTypeFactory::MemberMap<MethodInfo> DynamicTypeFactory::GetMethods(
    const TypeInfo& type, const std::function<bool(const MethodInfo&)>& accept) const {
    return Describe<MethodInfo>(type, accept,
                                [this](const MethodInfo& method) { return CreateMethodInfo(method); });
}

}  // namespace Varnis
