#include "framework/reflect/dynamic/DefaultDynamicTypeFactory.h"

#include <algorithm>
#include <mutex>

#include "framework/core/base/Exceptions.h"
#include "framework/reflect/ReflectionUtil.h"
#include "framework/reflect/dynamic/DefaultMemberInfo.h"

namespace Varnis {

namespace {

// The dynamic members of one kind, in order and by name.
template <class M>
struct Members {
    DynamicTypeFactory::MemberMap<M> map;
    DynamicMembers<M> list;

    explicit Members(DynamicTypeFactory::MemberMap<M> members) : map(std::move(members)) {
        for (const auto& [name, member] : map) list.push_back(member);
    }
};

class DefaultDynamicTypeInfo : public IDynamicTypeInfo {
public:
    explicit DefaultDynamicTypeInfo(const TypeInfo& type) : type_(type) {}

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
    const TypeInfo& type_;
    // By the choice of the factory that is current, which may be another one than the maker of this.
    const Members<FieldInfo> fields_{DynamicTypeFactory::Instance().GetFields(type_)};
    const Members<PropertyInfo> properties_{DynamicTypeFactory::Instance().GetProperties(type_)};
    const Members<MethodInfo> methods_{DynamicTypeFactory::Instance().GetMethods(type_)};
};

class ArrayDynamicTypeInfo : public IDynamicTypeInfo {
public:
    explicit ArrayDynamicTypeInfo(const TypeInfo& type) : type_(type) {}

    const TypeInfo& DataType() const override { return type_; }
    Value CreateInstance(const std::vector<Value>& arguments) const override {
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

}  // namespace

Ref<const IDynamicTypeInfo> DefaultDynamicTypeFactory::GetTypeInfo(const TypeInfo& type) const {
    const std::scoped_lock guard(lock_);
    if (const auto known = types_.Get(&type)) return known;
    if (IsDynamicType(type)) {
        const Ref<const IDynamicTypeInfo> info = MakeRef<DefaultDynamicTypeInfo>(type);
        types_.Add(&type, info);
        return info;
    }
    return type.Kind() == TypeKind::Array ? MakeRef<ArrayDynamicTypeInfo>(type) : nullptr;
}

Ref<const IDynamicFieldInfo> DefaultDynamicTypeFactory::CreateFieldInfo(const FieldInfo& field) const {
    return MakeRef<DefaultFieldInfo>(field);
}

Ref<const IDynamicPropertyInfo> DefaultDynamicTypeFactory::CreatePropertyInfo(
    const PropertyInfo& property) const {
    return MakeRef<DefaultPropertyInfo>(property);
}

Ref<const IDynamicMethodInfo> DefaultDynamicTypeFactory::CreateMethodInfo(const MethodInfo&) const {
    return nullptr;
}

}  // namespace Varnis
