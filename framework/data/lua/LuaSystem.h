#pragma once

#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "framework/core/base/DepthLimit.h"
#include "framework/data/lua/ILuaSystem.h"
#include "framework/data/lua/LuaState.h"

namespace Varnis {

class LuaSystem;

// Converts tables, or maps and arrays, that contain each other. A container that stands in several places is
// converted once, and all places share the result. More than DepthLimit levels raise an Exception, so a
// container that contains itself does, too.
template <class Result>
class NestedConversion {
public:
    template <class Convert>
    Result Once(const void* container, const Convert& convert) {
        const auto found = results_.find(container);
        if (found != results_.end()) return found->second;
        if (depth_ == DepthLimit) throw Exception(NestingOverflow());
        ++depth_;
        const Result result = convert();
        --depth_;
        results_.emplace(container, result);
        return result;
    }

private:
    std::map<const void*, Result> results_;
    int depth_ = 0;
};

// What all adapters share: the interfaces ILuaTable, ILuaFunction and ILuaSystem on top of a LuaState. Each
// adapter derives from these three classes and adds what it does differently.
class LuaTable : public ILuaTable {
public:
    LuaTable(Ref<LuaSystem> system, Ref<LuaReference> table)
        : system_(std::move(system)), table_(std::move(table)) {}

    Value Get(const Value& key) const override;
    void Set(const Value& key, const Value& value) override { table_->State()->Set(*table_, key, value); }
    int Length() const override { return table_->State()->Length(*table_); }
    std::vector<Pair> Pairs() const override;
    Pair First() const override;
    Value InnerTable() const override { return table_; }
    Ref<ILuaSystem> System() const override;

protected:
    const Ref<LuaSystem> system_;
    Ref<LuaReference> table_;
};

class LuaFunction : public ILuaFunction {
public:
    LuaFunction(Ref<LuaSystem> system, Ref<LuaReference> function)
        : system_(std::move(system)), function_(std::move(function)) {}

    Value Call(const std::vector<Value>& arguments) override {
        return function_->State()->Call(*function_, arguments);
    }
    Value InnerFunction() const override { return function_; }
    Ref<ILuaSystem> System() const override;

protected:
    const Ref<LuaSystem> system_;
    Ref<LuaReference> function_;
};

class LuaSystem : public ILuaSystem, public std::enable_shared_from_this<LuaSystem> {
public:
    explicit LuaSystem(LuaState::Settings settings) : state_(MakeRef<LuaState>(std::move(settings))) {}

    // Inner tables and functions become wrappers; every other value stays as it is.
    Value Wrapped(const Value& inner);

    Value DoString(std::string_view code) override { return state_->Run(code); }
    Value DoFile(std::string_view file) override { return state_->RunFile(file); }
    Ref<ILuaTable> CreateTable() override { return WrapTable(state_->NewTable()); }
    void SetGlobalValue(std::string_view key, const Value& value) override { state_->SetGlobal(key, value); }
    Value GetGlobalValue(std::string_view key) override { return Wrapped(state_->GetGlobal(key)); }
    Value UnionValueToInnerObject(const UnionValue& value) override;
    UnionValue InnerObjectToUnionValue(const Value& object) override;
    void Update() override { state_->Collect(); }

protected:
    // Gives wrappers back as they are, and makes new ones for inner objects. Null for everything else.
    Ref<ILuaTable> TableOf(const Value& object);
    Ref<ILuaFunction> FunctionOf(const Value& object);

    const Ref<LuaState> state_;

private:
    virtual Ref<ILuaTable> WrapTable(const Ref<LuaReference>& table) = 0;
    virtual Ref<ILuaFunction> WrapFunction(const Ref<LuaReference>& function) = 0;

    Value ToInner(const UnionValue& value, NestedConversion<Value>& conversion);
    UnionValue ToUnion(const Value& object, NestedConversion<UnionValue>& conversion);

    // Convert single values, neither containers nor objects.
    virtual Value NativeToInner(const Value& value) = 0;
    virtual UnionValue NativeToUnion(const Value& value) = 0;
    // Converts an object that is neither a map nor an array of union values.
    virtual Value ObjectToInner(const Value& object) = 0;
};

}  // namespace Varnis
