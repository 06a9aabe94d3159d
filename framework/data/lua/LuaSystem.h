#pragma once

#include <memory>
#include <vector>

#include "framework/data/lua/ILuaSystem.h"
#include "framework/data/lua/LuaState.h"

namespace Varnis {

class LuaSystem;

// What the adapters share: the interfaces over a LuaState and its references. Each adapter derives from these
// three and adds what it does in its own way.
class LuaTable : public ILuaTable {
public:
    LuaTable(Ref<LuaSystem> system, Ref<LuaReference> table)
        : system_(std::move(system)), table_(std::move(table)) {}

    Value Get(const Value& key) const override;
    void Set(const Value& key, const Value& value) override;
    int Length() const override;
    std::vector<Pair> Pairs() const override;
    Pair First() const override;
    Value InnerTable() const override { return table_; }
    Ref<ILuaSystem> System() const override;

protected:
    Ref<LuaSystem> system_;
    Ref<LuaReference> table_;
};

class LuaFunction : public ILuaFunction {
public:
    LuaFunction(Ref<LuaSystem> system, Ref<LuaReference> function)
        : system_(std::move(system)), function_(std::move(function)) {}

    Value Call(const std::vector<Value>& arguments) override;
    Value InnerFunction() const override { return function_; }
    Ref<ILuaSystem> System() const override;

protected:
    Ref<LuaSystem> system_;
    Ref<LuaReference> function_;
};

class LuaSystem : public ILuaSystem, public std::enable_shared_from_this<LuaSystem> {
public:
    explicit LuaSystem(LuaState::Settings settings) : state_(MakeRef<LuaState>(std::move(settings))) {}

    LuaState& State() const { return *state_; }
    // Inner tables and functions become wrappers; every other value stays as it is.
    Value Wrapped(const Value& inner);

    Value DoString(std::string_view code) override { return state_->Run(code); }
    Value DoFile(std::string_view file) override { return state_->RunFile(file); }
    Ref<ILuaTable> CreateTable() override { return Wrap(state_->NewTable()); }
    void SetGlobalValue(std::string_view key, const Value& value) override { state_->SetGlobal(key, value); }
    Value GetGlobalValue(std::string_view key) override { return Wrapped(state_->GetGlobal(key)); }
    void Update() override { state_->Collect(); }

protected:
    // A wrapper as it is, or a new one of an inner object; null for everything else.
    Ref<ILuaTable> TableOf(const Value& object);
    Ref<ILuaFunction> FunctionOf(const Value& object);

private:
    virtual Ref<ILuaTable> Wrap(const Ref<LuaReference>& table) = 0;
    virtual Ref<ILuaFunction> WrapFunction(const Ref<LuaReference>& function) = 0;

    const Ref<LuaState> state_;
};

}  // namespace Varnis
