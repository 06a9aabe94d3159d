#include "framework/data/lua/LuaSystem.h"

namespace Varnis {

Value LuaTable::Get(const Value& key) const {
    return system_->Wrapped(system_->State().Get(*table_, key));
}

void LuaTable::Set(const Value& key, const Value& value) {
    system_->State().Set(*table_, key, value);
}

int LuaTable::Length() const {
    return system_->State().Length(*table_);
}

std::vector<ILuaTable::Pair> LuaTable::Pairs() const {
    std::vector<Pair> pairs = system_->State().Pairs(*table_);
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

Value LuaFunction::Call(const std::vector<Value>& arguments) {
    return system_->State().Call(*function_, arguments);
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
    if (object.Is<Ref<ILuaTable>>()) return object.As<Ref<ILuaTable>>();
    if (!object.Is<Ref<LuaReference>>()) return nullptr;
    const auto reference = object.As<Ref<LuaReference>>();
    return reference->IsTable() ? Wrap(reference) : nullptr;
}

Ref<ILuaFunction> LuaSystem::FunctionOf(const Value& object) {
    if (object.Is<Ref<ILuaFunction>>()) return object.As<Ref<ILuaFunction>>();
    if (!object.Is<Ref<LuaReference>>()) return nullptr;
    const auto reference = object.As<Ref<LuaReference>>();
    return reference->IsFunction() ? WrapFunction(reference) : nullptr;
}

}  // namespace Varnis
