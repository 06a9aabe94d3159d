#pragma once

#include <algorithm>

#include "framework/core/types/TypeRegistry.h"
#include "framework/core/types/Value.h"

// Makes an object of a type in which every field differs from that of a new object, if that is possible. All
// objects of the same type are equal.
class Filled {
public:
    static Varnis::Value Make(const Varnis::TypeInfo& type, int depth = 0) {
        using namespace Varnis;
        Value object = type.Create();
        for (const FieldInfo* field : type.Fields())
            if (!field->Has(FieldFlags::Private) && !field->Has(FieldFlags::Local))
                field->Set(object.Address(), Other(field->Type(), field->Get(object.Address()), depth));
        return object;
    }

private:
    // Another value for a place of that type.
    static Varnis::Value Other(const Varnis::TypeInfo& type, const Varnis::Value& former, int depth) {
        using namespace Varnis;
        const auto changed = [&]<class T>(T) { return Value(static_cast<T>(former.As<T>() + T{3})); };
        switch (type.Kind()) {
            case TypeKind::Any:
                return "anything";
            case TypeKind::Bool:
                return !former.As<bool>();
            case TypeKind::U8:
                return changed(std::uint8_t{});
            case TypeKind::S32:
                return changed(std::int32_t{});
            case TypeKind::U32:
                return changed(std::uint32_t{});
            case TypeKind::S64:
                return changed(std::int64_t{});
            case TypeKind::U64:
                return changed(std::uint64_t{});
            case TypeKind::F32:
                return former.As<float>() == 0.25F ? 1.5F : 0.25F;
            case TypeKind::Text:
                return "<some> text";
            case TypeKind::Enum: {
                const auto isOther = [&](const EnumMember& one) { return one.Number != former.Integer(); };
                return Value::OfEnum(type, std::ranges::find_if(type.Members(), isOther)->Number);
            }
            case TypeKind::Struct: {
                Value value = type.Create();
                for (const FieldInfo* field : type.Fields())
                    field->Set(value.Address(), Other(field->Type(), field->Get(value.Address()), depth));
                return value;
            }
            case TypeKind::Class:
            case TypeKind::Interface: {
                // Records may hold records of their own kind, so the depth is limited.
                const auto types = ReflectionUtil::GetNoneVirtualSubTypes(type, true);
                if (types.empty() || depth > 2) return former;
                return Make(former.IsNull() ? *types.back() : former.Type(), depth + 1);
            }
            case TypeKind::Array: {
                const Value element = Element(type, 0, depth);
                const std::vector<std::int32_t> lengths(static_cast<std::size_t>(type.Rank()),
                                                        element.IsNull() ? 0 : 2);
                Value array = type.Container()->New(type, lengths);
                for (std::int32_t i = 0; i < type.Container()->Count(array.Address()); ++i)
                    type.Container()->SetAt(array.Address(), i, element);
                return array;
            }
            case TypeKind::List: {
                Value list = type.Create();
                if (const Value element = Element(type, 0, depth); !element.IsNull())
                    type.Container()->Add(list.Address(), element);
                return list;
            }
            case TypeKind::Map: {
                Value map = type.Create();
                if (const Value value = Element(type, 1, depth); !value.IsNull())
                    type.Container()->AddEntry(map.Address(), Element(type, 0, depth), value);
                return map;
            }
            default:
                throw NotSupportedException(type.FullName());
        }
    }
    static Varnis::Value Element(const Varnis::TypeInfo& container, std::size_t argument, int depth) {
        const Varnis::TypeInfo& type = *container.Arguments()[argument];
        return Other(type, type.Zero(), depth);
    }
};
