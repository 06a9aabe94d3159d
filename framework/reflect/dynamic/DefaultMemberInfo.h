#pragma once

#include <mutex>

#include "framework/reflect/dynamic/IDynamicTypeInfo.h"

namespace Varnis {

// The description of a type, made by the DynamicTypeFactory that is current at the first call of Get. Later
// factories do not change it.
class LazyDynamicType {
public:
    explicit LazyDynamicType(const TypeInfo& type);

    const TypeInfo& Type() const { return type_; }
    bool IsDynamic() const { return isDynamic_; }
    Ref<const IDynamicTypeInfo> Get() const;

private:
    const TypeInfo& type_;
    const bool isDynamic_;
    mutable std::mutex lock_;
    mutable bool isKnown_ = false;
    mutable Ref<const IDynamicTypeInfo> info_;
};

// A member that is read and written as its class describes it.
template <class M>
class DefaultMemberInfo : public IDynamicMemberOf<M> {
public:
    explicit DefaultMemberInfo(const M& member) : member_(member), type_(member.Type()) {}

    const MemberInfo& Member() const override { return member_; }
    const M& Field() const override { return member_; }
    std::string_view Name() const override { return member_.Name; }
    const TypeInfo& MemberType() const override { return type_.Type(); }

    bool IsDynamicFieldType() const override { return type_.IsDynamic(); }
    Ref<const IDynamicTypeInfo> DynamicType() const override { return type_.Get(); }

    bool CanRead() const override { return member_.CanRead(); }
    bool CanWrite() const override { return member_.CanWrite(); }
    Value GetValue(const Value& owner) const override {
        return CanRead() ? member_.Get(owner.Address()) : Value();
    }
    void SetValue(const Value& owner, const Value& value) const override {
        if (CanWrite()) member_.Set(owner.Address(), value);
    }

private:
    const M& member_;
    LazyDynamicType type_;
};

using DefaultFieldInfo = DefaultMemberInfo<FieldInfo>;
using DefaultPropertyInfo = DefaultMemberInfo<PropertyInfo>;
// For factories that let data call methods.
using DefaultMethodInfo = DefaultMemberInfo<MethodInfo>;

}  // namespace Varnis
