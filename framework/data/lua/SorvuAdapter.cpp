#include "framework/data/lua/SorvuAdapter.h"

#include <cmath>

#include "framework/data/lua/LuaSystem.h"
#include "framework/data/lua/ScriptLoader.h"

namespace Varnis {

namespace {

void RequirePlainKey(const Value& key) {
    if (!key.Is<std::int32_t>() && !key.Is<std::string>()) throw ArgumentException();
}

class SorvuTable final : public LuaTable {
public:
    using LuaTable::LuaTable;

    Value Get(const Value& key) const override {
        RequirePlainKey(key);
        return LuaTable::Get(key);
    }
    void Set(const Value& key, const Value& value) override {
        RequirePlainKey(key);
        LuaTable::Set(key, value);
    }
    UnionValue ToUnionValue() const override { return system_->InnerObjectToUnionValue(InnerTable()); }
    void Dispose() override { table_ = nullptr; }
};

class SorvuFunction final : public LuaFunction {
public:
    SorvuFunction(Ref<LuaSystem> system, Ref<LuaReference> function, ILuaAdapter::TextHandler errorHandler)
        : LuaFunction(std::move(system), std::move(function)), errorHandler_(std::move(errorHandler)) {}

    Value Call(const std::vector<Value>& arguments) override {
        try {
            return LuaFunction::Call(arguments);
        } catch (const LuaException& error) {
            if (errorHandler_) errorHandler_(error.FullText());
            throw Exception("lua call error", std::current_exception());
        }
    }
    void Dispose() override { function_ = nullptr; }

private:
    const ILuaAdapter::TextHandler errorHandler_;
};

// Converts the value for use in another state.
Value Moved(const Value& value, const Ref<LuaState>& target, NestedConversion<Value>& conversion);
Value Moved(const Value& value, const Ref<LuaState>& target) {
    NestedConversion<Value> conversion;
    return Moved(value, target, conversion);
}

// Makes a function for the state `caller` that calls `function` in its own state. It returns true and the
// result, or nothing when the result is null.
Ref<LuaHostFunction> Called(const Ref<LuaReference>& function, const Ref<LuaState>& caller) {
    // Only weak in this direction, because the caller's state keeps the function alive.
    return MakeRef<LuaHostFunction>([function, weakCaller = std::weak_ptr(caller.Shared())](
                                        const std::vector<Value>& arguments) -> std::vector<Value> {
        try {
            std::vector<Value> moved;
            for (const Value& argument : arguments) moved.push_back(Moved(argument, function->State()));
            const Value result = function->State()->Call(*function, moved);
            if (result.IsNull()) return {};
            return {true, Moved(result, Ref(weakCaller.lock()))};
        } catch (const std::exception&) {
            throw Exception("call error", std::current_exception());
        }
    });
}

Value Moved(const Value& value, const Ref<LuaState>& target, NestedConversion<Value>& conversion) {
    const auto reference = ObjectOf<LuaReference>(value);
    if (reference == nullptr || reference->State() == target) return value;
    if (reference->IsFunction()) return Called(reference, target);
    if (!reference->IsTable()) throw NotSupportedException();
    return conversion.Once(reference->Address(), [&] {
        const Ref<LuaReference> table = target->NewTable();
        for (const auto& [key, element] : reference->State()->Pairs(*reference)) {
            if (ObjectOf<LuaReference>(key) != nullptr) continue;
            const Value newKey = key.Is<bool>() ? Value(key.As<bool>() ? 1 : 0) : key;
            target->Set(*table, newKey, Moved(element, target, conversion));
        }
        return Value(table);
    });
}

class SorvuSystem final : public LuaSystem {
public:
    SorvuSystem(LuaState::Settings settings, ILuaAdapter::TextHandler errorHandler)
        : LuaSystem(std::move(settings)), errorHandler_(std::move(errorHandler)) {}

    Ref<ILuaTable> CastToLuaTable(const Value& object) override { return TableOf(object); }
    Ref<ILuaFunction> CastToLuaFunction(const Value& object) override {
        RequireOwn(object);
        return FunctionOf(object);
    }

    UnionValue InnerObjectToUnionValue(const Value& object) override {
        const auto table = ObjectOf<ILuaTable>(object);
        return LuaSystem::InnerObjectToUnionValue(table != nullptr ? table->InnerTable() : object);
    }
    Value ConvertToTargetInnerObject(const Value& object, ILuaSystem& target) override {
        auto* const system = dynamic_cast<SorvuSystem*>(&target);
        if (system == nullptr) throw NotSupportedException();
        return Moved(object, system->state_);
    }

    std::vector<Value> UnpackInnerArray(const Value& table) override {
        const auto reference = ObjectOf<LuaReference>(table);
        if (reference == nullptr || !reference->IsTable()) return {table};
        std::vector<Value> values;
        for (auto& [key, value] : state_->Pairs(*reference)) {
            if (key.Integer() != std::ssize(values) + 1) return {table};
            values.push_back(std::move(value));
        }
        return values;
    }

    Text FormatException(const std::exception&) const override { return nullptr; }
    void Dispose() override { state_->Close(); }

private:
    void RequireOwn(const Value& object) const {
        const auto reference = ObjectOf<LuaReference>(object);
        if (reference != nullptr && reference->State() != state_) throw NotSupportedException();
    }

    Ref<ILuaTable> WrapTable(const Ref<LuaReference>& table) override {
        return MakeRef<SorvuTable>(shared_from_this(), table);
    }
    Ref<ILuaFunction> WrapFunction(const Ref<LuaReference>& function) override {
        return MakeRef<SorvuFunction>(shared_from_this(), function, errorHandler_);
    }

    Value NativeToInner(const Value& value) override { return value; }
    UnionValue NativeToUnion(const Value& value) override {
        const UnionValue number = UnionValue::ToUnionValue(value);
        if (number.IsFloat() && std::isnan(number.ToDouble())) return {};
        UnionValue whole;
        return number.TryFloatToInt(whole) ? whole : number;
    }
    Value ObjectToInner(const Value& object) override {
        if (const auto table = ObjectOf<ILuaTable>(object))
            return UnionValueToInnerObject(table->ToUnionValue());
        const auto function = ObjectOf<ILuaFunction>(object);
        const Value inner = function != nullptr ? function->InnerFunction() : object;
        RequireOwn(inner);
        if (ObjectOf<LuaReference>(inner) == nullptr && ObjectOf<LuaHostFunction>(inner) == nullptr)
            throw NotSupportedException(object.Type().FullName());
        return inner;
    }

    const ILuaAdapter::TextHandler errorHandler_;
};

}  // namespace

Ref<ILuaSystem> SorvuAdapter::CreateLuaSystem(TextHandler logHandler, TextHandler errorHandler) {
    return MakeRef<SorvuSystem>(
        LuaState::Settings{.Print = std::move(logHandler), .KeepIntegers = true, .Budget = budget_},
        std::move(errorHandler));
}

void SorvuAdapter::ClearFileCache() {
    ScriptLoader::Reload();
}

void SorvuAdapter::RemoveFileCache(std::string_view file) {
    ScriptLoader::Reload(file);
}

std::optional<std::vector<std::uint8_t>> SorvuAdapter::GetOrLoadFileBytes(std::string_view file) {
    const std::shared_ptr<const std::string> content = ScriptLoader::LoadFile(file);
    if (content == nullptr) return std::nullopt;
    return std::vector<std::uint8_t>(content->begin(), content->end());
}

std::vector<const TypeInfo*> SorvuAdapter::GetInnerTypes() const {
    return {&TypeOf<LuaReference>()};
}

}  // namespace Varnis
