#include "framework/data/tables/LuaValues.h"

#include <cmath>

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Convert.h"
#include "framework/core/types/CreateInstance.h"
#include "framework/core/util/Format.h"
#include "framework/data/lua/ILuaTable.h"
#include "framework/data/tables/LuaTableMeta.h"
#include "framework/data/tables/TableNesting.h"
#include "framework/reflect/desc/DescQueries.h"
#include "framework/reflect/dynamic/DynamicTypeFactory.h"
#include "framework/reflect/text/Parser.h"

namespace Varnis {

namespace {

using Visit = ILuaTable::Visit;

bool IsObjectType(TypeKind kind) {
    return kind == TypeKind::Class || kind == TypeKind::Interface || kind == TypeKind::Array ||
           kind == TypeKind::List || kind == TypeKind::Map;
}

// Whole numbers get all their digits and no fraction, as in ids.
std::string TextOf(const Value& luaValue) {
    const auto* const number = std::get_if<double>(&luaValue.Get());
    const bool isWhole = number != nullptr && *number == std::trunc(*number) && std::abs(*number) < 0x1p63;
    return isWhole ? std::to_string(static_cast<std::int64_t>(*number)) : luaValue.ToString();
}

Value ToEnum(const Value& luaValue, const TypeInfo& type) {
    try {
        return PropertyUtil::GetEnumFromDescription(type, luaValue.ToString());
    } catch (const Exception&) {
        // The value is no caption and no name, so it is read as a number below.
    }
    const Value number = Convert(luaValue, type.Underlying());
    return type.MemberOf(*number.Integer()) != nullptr ? Value::OfEnum(type, *number.Integer()) : Value();
}

Value ToPrimitive(const Value& luaValue, const TypeInfo& type) {
    if (type.Kind() == TypeKind::Enum) {
        const Value member = ToEnum(luaValue, type);
        if (!member.IsNull()) return member;
    } else if (luaValue.Is<std::string>()) {
        const Text text = luaValue.As<Text>();
        if (text.IsNullOrEmpty() && IsObjectType(type.Kind())) return {};
        Value value;
        if (Parser::TryStringToObject(text, type, value)) return value;
    }
    return Convert(luaValue, type);
}

// One conversion of a value with everything in it.
class Conversion {
public:
    Value ToObject(const Value& luaValue, const TypeInfo& type) {
        if (luaValue.IsNull()) return {};
        if (type.Kind() == TypeKind::Text) return TextOf(luaValue);
        if (luaValue.AsObject() == nullptr) return ToPrimitive(luaValue, type);
        if (const auto table = ObjectOf<ILuaTable>(luaValue)) return FromTable(*table, type);
        if (const auto table = ObjectOf<LuaTableMeta::ValueTable>(luaValue)) {
            const int count = table->Values().Count();
            const auto forEach = [&](const Visit& visit) {
                for (const auto& [key, value] : table->Values()) visit(key, value);
            };
            if (type.Kind() == TypeKind::Array) return ToArray(count, forEach, type);
            if (type.Kind() == TypeKind::List) return ToList(count, forEach, type);
        }
        throw Exception("LuaLoader error:");
    }

    Value ToFieldValue(const Value& luaValue, const IDynamicMemberInfo& field) {
        if (luaValue.AsObject() != nullptr && field.IsDynamicFieldType())
            if (const auto table = ObjectOf<ILuaTable>(luaValue))
                return ToClass(*table, *field.DynamicType());
        return ToObject(luaValue, field.MemberType());
    }

    Value ToAny(const Value& luaValue) {
        if (luaValue.Is<bool>() || luaValue.Is<double>() || luaValue.Integer())
            return Convert(luaValue, TypeOf<Decimal>());
        const auto table = ObjectOf<ILuaTable>(luaValue);
        if (table == nullptr) return luaValue;
        const TableNesting::Level level(nesting_);
        const auto map = MakeRef<HashMap<Text, Value>>();
        table->ForEach([&](const Value& key, const Value& value) { map->Add(TextOf(key), ToAny(value)); });
        return map;
    }

private:
    static int IndexOf(const Value& key) { return LuaValueToObject<std::int32_t>(key) - 1; }

    // The length of a list, holes included. For a few keys like 1, 2, 4, 8 … Lua finds a length for which no
    // memory would be enough.
    static int PlacesIn(const ILuaTable& table) {
        const int length = table.Length();
        if (length > UnionValue::MaxConvertArraySize && std::ssize(table.Pairs()) < length / 2)
            throw Exception(Format("A list of {0} places is nearly empty", length));
        return length;
    }

    Value FromTable(const ILuaTable& table, const TypeInfo& type) {
        const auto forEach = [&](const Visit& visit) { table.ForEach(visit); };
        switch (type.Kind()) {
            case TypeKind::Array:
                return ToArray(PlacesIn(table), forEach, type);
            case TypeKind::List:
                return ToList(PlacesIn(table), forEach, type);
            case TypeKind::Map:
                return ToMap(table, type);
            case TypeKind::Class:
            case TypeKind::Interface:
                return ToClass(table, *DynamicTypeFactory::Instance().GetTypeInfo(type));
            case TypeKind::Any:
                return type.Create();  // an object without fields
            default:
                return ToPrimitive(table.First().second, type);
        }
    }

    Value ToClass(const ILuaTable& table, const IDynamicTypeInfo& type) {
        const TableNesting::Level level(nesting_);
        const Value object = type.CreateInstance();
        table.ForEach([&](const Value& key, const Value& value) {
            if (!key.Is<std::string>()) return;
            if (const auto field = type.GetField(std::get<std::string>(key.Get())))
                field->SetValue(object, ToFieldValue(value, *field));
        });
        return object;
    }

    Value ToElement(const Value& luaValue, const TypeInfo& type) {
        const Value element = ToObject(luaValue, type);
        return element.IsNull() ? type.Zero() : element;
    }

    template <class ForEach>
    Value ToArray(int length, const ForEach& forEach, const TypeInfo& type) {
        const TableNesting::Level level(nesting_);
        const Value array = ReflectionUtil::CreateInstance(type, {length});
        SetElements(array, forEach, type);
        return array;
    }

    template <class ForEach>
    Value ToList(int length, const ForEach& forEach, const TypeInfo& type) {
        const TableNesting::Level level(nesting_);
        const Value list = ReflectionUtil::CreateInstance(type);
        const TypeInfo& element = *type.Arguments()[0];
        // Holes keep the elements that are made here. If the type of the elements cannot be made, the list
        // begins empty.
        for (int i = 0; i < length; ++i) {
            if (IsObjectType(element.Kind()) && !element.CanCreate()) break;
            type.Container()->Add(list.Address(),
                                  IsObjectType(element.Kind()) ? element.Create() : element.Zero());
        }
        SetElements(list, forEach, type);
        return list;
    }

    template <class ForEach>
    void SetElements(const Value& list, const ForEach& forEach, const TypeInfo& type) {
        forEach([&](const Value& key, const Value& value) {
            type.Container()->SetAt(list.Address(), IndexOf(key), ToElement(value, *type.Arguments()[0]));
        });
    }

    Value ToMap(const ILuaTable& table, const TypeInfo& type) {
        const TableNesting::Level level(nesting_);
        const Value map = ReflectionUtil::CreateInstance(type);
        table.ForEach([&](const Value& key, const Value& value) {
            if (!key.Is<std::string>()) return;
            type.Container()->PutEntry(map.Address(),
                                       Parser::StringToObject(key.As<Text>(), *type.Arguments()[0]),
                                       ToElement(value, *type.Arguments()[1]));
        });
        return map;
    }

    TableNesting nesting_;
};

}  // namespace

Value LuaValueToObject(const Value& luaValue, const TypeInfo& type) {
    return Conversion().ToObject(luaValue, type);
}

Value LuaValueToFieldValue(const Value& luaValue, const IDynamicMemberInfo& field) {
    return Conversion().ToFieldValue(luaValue, field);
}

Value LuaValueToObject(const Value& luaValue) {
    return Conversion().ToAny(luaValue);
}

}  // namespace Varnis
