#include "framework/data/lua/LumoraLuaAdapter.h"

#include "framework/data/lua/LuaSystem.h"
#include "framework/data/lua/ScriptLoader.h"

namespace Varnis {

namespace {

class LumoraLuaTable final : public LuaTable {
public:
    using LuaTable::LuaTable;

    UnionValue ToUnionValue() const override { throw NotSupportedException(); }
    void Dispose() override { table_->State()->Clear(*table_); }
};

class LumoraLuaFunction final : public LuaFunction {
public:
    using LuaFunction::LuaFunction;

    void Dispose() override {}
};

class LumoraLuaSystem final : public LuaSystem {
public:
    using LuaSystem::LuaSystem;

    Ref<ILuaTable> CastToLuaTable(const Value& object) override { return Required(object, TableOf(object)); }
    Ref<ILuaFunction> CastToLuaFunction(const Value& object) override {
        return Required(object, FunctionOf(object));
    }

    Value ConvertToTargetInnerObject(const Value&, ILuaSystem&) override { throw NotSupportedException(); }

    std::vector<Value> UnpackInnerArray(const Value& table) override {
        const auto reference = ObjectOf<LuaReference>(table);
        if (reference == nullptr || !reference->IsTable()) return {table};
        std::vector<Value> values;
        for (auto& [key, value] : state_->Pairs(*reference)) {
            if (!key.Is<double>()) return {table};
            // Holes are filled with nulls, unless a far key would need too many of them.
            const double holes = key.As<double>() - 1 - static_cast<double>(values.size());
            if (holes > UnionValue::MaxConvertArraySize) return {table};
            if (holes > 0) values.resize(values.size() + static_cast<std::size_t>(holes));
            values.push_back(std::move(value));
        }
        return values;
    }

    Text FormatException(const std::exception& error) const override {
        const auto* const failure = dynamic_cast<const LuaException*>(&error);
        return failure != nullptr ? Text(failure->FullText()) : nullptr;
    }

    void Dispose() override {}

private:
    template <class T>
    static Ref<T> Required(const Value& object, Ref<T> result) {
        if (result == nullptr && !object.IsNull()) throw InvalidCastException();
        return result;
    }

    Ref<ILuaTable> WrapTable(const Ref<LuaReference>& table) override {
        return MakeRef<LumoraLuaTable>(shared_from_this(), table);
    }
    Ref<ILuaFunction> WrapFunction(const Ref<LuaReference>& function) override {
        return MakeRef<LumoraLuaFunction>(shared_from_this(), function);
    }

    Value NativeToInner(const Value& value) override { return state_->PassThrough(value); }
    UnionValue NativeToUnion(const Value& value) override { return UnionValue::ToUnionValue(value); }
    Value ObjectToInner(const Value& object) override {
        if (const Ref<ILuaTable> table = TableOf(object)) return table->InnerTable();
        if (const Ref<ILuaFunction> function = FunctionOf(object)) return function->InnerFunction();
        return state_->NewTable();
    }
};

}  // namespace

Ref<ILuaSystem> LumoraLuaAdapter::CreateLuaSystem(TextHandler logHandler, TextHandler) {
    return MakeRef<LumoraLuaSystem>(LuaState::Settings{.Print = std::move(logHandler), .Budget = budget_});
}

void LumoraLuaAdapter::ClearFileCache() {
    ScriptLoader::Reload();
}

void LumoraLuaAdapter::RemoveFileCache(std::string_view file) {
    ScriptLoader::Reload(file);
}

}  // namespace Varnis
