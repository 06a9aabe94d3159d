#include "framework/data/lua/LuaSystem.h"

#include <cmath>

namespace Varnis {

Value LuaTable::Get(const Value& key) const {
    return system_->Wrapped(table_->State()->Get(*table_, key));
}

std::vector<ILuaTable::Pair> LuaTable::Pairs() const {
    std::vector<Pair> pairs = table_->State()->Pairs(*table_);
    for (Pair& pair : pairs) pair.second = system_->Wrapped(pair.second);
    return pairs;
}

ILuaTable::Pair LuaTable::First() const {
    std::vector<Pair> pairs = Pairs();
    return pairs.empty() ? Pair() : std::move(pairs.front());
}

Ref<ILuaSystem> LuaTable::System() const {
    return system_;
}

Ref<ILuaSystem> LuaFunction::System() const {
    return system_;
}

Value LuaSystem::Wrapped(const Value& inner) {
    if (const Ref<ILuaTable> table = TableOf(inner)) return table;
    if (const Ref<ILuaFunction> function = FunctionOf(inner)) return function;
    return inner;
}

Ref<ILuaTable> LuaSystem::TableOf(const Value& object) {
    const auto reference = ObjectOf<LuaReference>(object);
    if (reference != nullptr && reference->IsTable()) return WrapTable(reference);
    return ObjectOf<ILuaTable>(object);
}

Ref<ILuaFunction> LuaSystem::FunctionOf(const Value& object) {
    const auto reference = ObjectOf<LuaReference>(object);
    if (reference != nullptr && reference->IsFunction()) return WrapFunction(reference);
    return ObjectOf<ILuaFunction>(object);
}

Value LuaSystem::UnionValueToInnerObject(const UnionValue& value) {
    NestedConversion<Value> conversion;
    return value.IsNative() ? NativeToInner(value.Value()) : ToInner(value, conversion);
}

Value LuaSystem::ToInner(const UnionValue& value, NestedConversion<Value>& conversion) {
    if (value.IsNative()) return value.Value();
    if (value.IsExternal()) return ObjectToInner(value.Value());
    return conversion.Once(value.Value().Address(), [&] {
        const Ref<LuaReference> table = state_->NewTable();
        value.ForEachElement([&](const UnionValue& key, const UnionValue& element) {
            Value innerKey;
            if (value.IsArray())
                innerKey = key.ToInt64() + 1;
            else if (key.IsString() || key.IsFloat())
                innerKey = key.Value();
            else if (key.IsPrimitive())
                innerKey = key.ToInt64();
            else
                throw ArgumentException();
            state_->Set(*table, innerKey, ToInner(element, conversion));
        });
        return Value(table);
    });
}

UnionValue LuaSystem::InnerObjectToUnionValue(const Value& object) {
    NestedConversion<UnionValue> conversion;
    return ToUnion(object, conversion);
}

UnionValue LuaSystem::ToUnion(const Value& object, NestedConversion<UnionValue>& conversion) {
    if (UnionValue::IsNativeObj(object)) return NativeToUnion(object);
    const auto reference = ObjectOf<LuaReference>(object);
    if (reference == nullptr || !reference->IsTable()) {
        const Ref<ILuaFunction> function = FunctionOf(object);
        return UnionValue::Create(function != nullptr ? function : object);
    }
    return conversion.Once(reference->Address(), [&] {
        const UnionValue map = UnionValue::NewMap();
        std::int64_t length = 0;  // how many keys follow each other from 1 on
        for (const auto& [innerKey, element] : reference->State()->Pairs(*reference)) {
            UnionValue key = ToUnion(innerKey, conversion);
            const double number = key.IsFloat() ? key.ToDouble() : 0.5;
            if (number == std::trunc(number) && std::abs(number) < 0x1p63)
                key = static_cast<std::int64_t>(number);
            if (key == length + 1) ++length;
            map.SetElement(key, ToUnion(element, conversion));
        }
        const bool isList = length == map.ElementCount() && length < UnionValue::MaxConvertArraySize;
        return isList ? map.TryMapToArray(false, 1, true) : map;
    });
}

}  // namespace Varnis
