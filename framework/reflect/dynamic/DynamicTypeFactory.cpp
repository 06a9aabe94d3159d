#include "framework/reflect/dynamic/DynamicTypeFactory.h"

#include <atomic>
#include <mutex>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/reflect/PropertyUtil.h"
#include "framework/reflect/dynamic/DefaultDynamicTypeFactory.h"

namespace Varnis {

namespace {

// Every factory that was current once. They are kept, because another thread may still be using one.
class Factories {
public:
    static Factories& Shared() {
        static auto& factories = *new Factories();
        return factories;
    }

    DynamicTypeFactory& Current() const { return *current_.load(std::memory_order_acquire); }

    void Add(Ref<DynamicTypeFactory> factory) {
        const std::scoped_lock guard(lock_);
        DynamicTypeFactory& added = *factory;
        all_.push_back(std::move(factory));
        current_.store(&added, std::memory_order_release);
    }

private:
    Factories() { Add(MakeRef<DefaultDynamicTypeFactory>()); }

    std::mutex lock_;
    std::vector<Ref<DynamicTypeFactory>> all_;
    std::atomic<DynamicTypeFactory*> current_{nullptr};
};

template <class M, class Accept, class Create>
DynamicTypeFactory::MemberMap<M> Describe(const TypeInfo& type, Accept accept, Create create) {
    DynamicTypeFactory::MemberMap<M> described;
    for (const MemberInfo* member : PropertyUtil::GetMembers(type)) {
        if (member->Kind != M::OwnKind || !accept(static_cast<const M&>(*member))) continue;
        const Ref<const IDynamicMemberOf<M>> info = create(static_cast<const M&>(*member));
        if (info != nullptr) described.Add(member->Name, info);
    }
    return described;
}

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
    return false;
}

bool DynamicTypeFactory::IsDynamicField(const FieldInfo& field) const {
    return !field.Has(FieldFlags::Private);
}

bool DynamicTypeFactory::IsDynamicProperty(const PropertyInfo& property) const {
    return HasMark<DynamicPropertyAttribute>(property);
}

bool DynamicTypeFactory::IsDynamicMethod(const MethodInfo& method) const {
    return method.CanRead() ? HasMark<DynamicGetMethodAttribute>(method)
                            : HasMark<DynamicSetMethodAttribute>(method);
}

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
DynamicTypeFactory::MemberMap<FieldInfo> DynamicTypeFactory::GetFields(
    const TypeInfo& type, const std::function<bool(const FieldInfo&)>& accept) const {
    return Describe<FieldInfo>(type, accept,
                               [this](const FieldInfo& field) { return CreateFieldInfo(field); });
}

DynamicTypeFactory::MemberMap<PropertyInfo> DynamicTypeFactory::GetProperties(const TypeInfo& type) const {
    return GetProperties(type, [this](const PropertyInfo& property) { return IsDynamicProperty(property); });
}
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
