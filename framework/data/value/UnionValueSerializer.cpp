/*
 * Turns reflected objects into trees of union values, builds objects from such trees, and moves
 * the trees through streams. On the way in, Take decides whether an object is held whole, and
 * TakeApart splits it and calls Take for the parts. On the way back, a Maker goes by the wanted
 * type: Make converts simple values itself and leaves containers and objects with members to Fill,
 * which calls Make again. Beyond DepthLimit, Serialize holds objects whole, while Deserialize
 * raises an error.
 */
#include "framework/data/value/UnionValueSerializer.h"

#include <algorithm>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/types/CreateInstance.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"
#include "framework/reflect/PropertyUtil.h"

namespace Varnis::UnionValueSerializer {

namespace {

bool Keeps(const KeepTypes& keepTypes, const TypeInfo& type) {
    return std::ranges::any_of(keepTypes, [&](const TypeInfo* kept) { return kept->IsAssignableFrom(type); });
}

UnionValue Take(const Value& object, const KeepTypes& keepTypes, int depth);

UnionValue TakeApart(const Value& object, const KeepTypes& keepTypes, int depth) {
    const auto take = [&](const Value& part) { return Take(part, keepTypes, depth + 1); };
    const void* const address = object.Address();
    const ContainerAccess* const container = object.Type().Container();
    if (container != nullptr && container->GetAt != nullptr) {
        const UnionValue array = UnionValue::NewArray();
        const Ref<UnionValueArray> elements = array.Arr();
        for (std::int32_t i = 0; i < container->Count(address); ++i)
            elements->Add(take(container->GetAt(address, i)));
        return array;
    }
    const UnionValue map = UnionValue::NewMap();
    // A container without GetAt has no positions, so its entries go into a map. Their keys are
    // taken apart like their values.
    if (container != nullptr) {
        container->ForEachEntry(address, [&](const Value& key, const Value& value) {
            map.SetElement(take(key), take(value));
            return false;
        });
    } else {
        for (const FieldInfo* field :
             PropertyUtil::GetFields(object.Type(), PropertyUtil::BindingFlags::Public, false))
            map.SetElement(field->Name, take(field->Get(address)));
    }
    return map;
}

UnionValue Take(const Value& object, const KeepTypes& keepTypes, int depth) {
    if (object.Is<UnionValue>()) return object.As<UnionValue>();
    // Null is native, so it is settled before its type is looked at. Serialize starts at depth 1:
    // levels 1 to DepthLimit are taken apart, and an object one level deeper is held as it is.
    if (UnionValue::IsNativeObj(object) || depth > DepthLimit || Keeps(keepTypes, object.Type()))
        return UnionValue::Create(object);
    // Nested objects pass through this handler in their own call of Take. One that fails deep
    // inside is therefore held whole in its place, while the objects around it are still taken
    // apart.
    try {
        return TakeApart(object, keepTypes, depth);
    } catch (const std::exception&) {
        return UnionValue::Create(object);
    }
}

class Maker {
public:
    explicit Maker(const KeepTypes& keepTypes) : keepTypes_(keepTypes) {}

    // A null result means that nothing could be made. MakeElement then puts in the zero of the
    // type, and SetMembers leaves the member alone.
    Value Make(const UnionValue& value, const TypeInfo& type) {
        if (type == TypeOf<UnionValue>()) return value;
        if (!value.IsNull() && type.IsAssignableFrom(value.Value().Type())) return value.Value();
        if (UnionValue::IsNativeType(type)) {
            // DateTime is let through because a time can also be read from a map with its parts.
            if (!value.IsNative() && type.Kind() != TypeKind::DateTime) return {};
            return value.ToType(type);
        }
        if (Keeps(keepTypes_, type)) return value.Value();
        if (!value.IsArray() && !value.IsMap()) return {};

        // `depth_` counts the open calls of Fill, so DepthLimit of them may nest. An exception
        // leaves the count raised, but it also ends the Maker, which serves a single call of
        // Deserialize.
        if (depth_ == DepthLimit) throw InvalidOperationException(NestingOverflow());
        ++depth_;
        Value made = Fill(value, type);
        --depth_;
        return made;
    }

private:
    Value Fill(const UnionValue& value, const TypeInfo& type) {
        const bool isMap = type.Kind() == TypeKind::Map;
        if (type.Container() != nullptr && isMap != value.IsMap()) throw InvalidCastException();
        // An array needs its length when it is created: for three elements, `lengths` is {3}. For
        // other types it stays empty.
        const std::vector<Value> lengths(type.Kind() == TypeKind::Array ? 1 : 0, Value(value.ElementCount()));
        const Value made = ReflectionUtil::CreateInstance(type, lengths);
        if (type.Container() == nullptr) {
            SetMembers(value, made);
        } else if (isMap) {
            value.ForEachElement([&](const UnionValue& key, const UnionValue& element) {
                type.Container()->AddEntry(made.Address(), Make(key, *type.Arguments()[0]),
                                           MakeElement(element, *type.Arguments()[1]));
            });
        } else {
            const ContainerAccess& list = *type.Container();
            value.ForEachElement([&](const UnionValue& index, const UnionValue& element) {
                const Value part = MakeElement(element, *type.Arguments()[0]);
                if (list.Add != nullptr) {
                    list.Add(made.Address(), part);
                } else {
                    // Without Add the container cannot grow. The index runs from 0 and stays below
                    // the length given at creation.
                    list.SetAt(made.Address(), index.ToInt32(), part);
                }
            });
        }
        return made;
    }

    // A value that does not convert becomes the zero of the type, as in a new container.
    Value MakeElement(const UnionValue& value, const TypeInfo& type) {
        const Value made = Make(value, type);
        return made.IsNull() ? type.Zero() : made;
    }

    void SetMembers(const UnionValue& value, const Value& object) {
        for (const MemberInfo* member : PropertyUtil::GetMembers(object.Type())) {
            if (member->Kind == MemberKind::Method || !member->CanWrite()) continue;
            const UnionValue found = value.GetElement(member->Name);
            // A field that was serialized as null also ends here, and comes back with its default.
            if (found.IsNull()) continue;
            const Value made = Make(found, member->Type());
            if (!made.IsNull()) member->Set(object.Address(), made);
        }
    }

    const KeepTypes& keepTypes_;
    int depth_ = 0;
};

}  // namespace

UnionValue Serialize(const Value& object, const KeepTypes& keepTypes) {
    return Take(object, keepTypes, 1);
}

Value Deserialize(const UnionValue& value, const TypeInfo& type, const KeepTypes& keepTypes) {
    return Maker(keepTypes).Make(value, type);
}

void WriteToStream(IO::IOutputStream& output, const UnionValue& value) {
    const IO::IOStream::Nesting<IOException> nesting(output);
    const auto write = [&](const UnionValue& part) { WriteToStream(output, part); };
    // A value is put as three sections in a fixed order: list, map, raw data. At most one has
    // content. The description is not among them, so it is lost.
    output.PutList(value.Arr(), write);
    const auto writeKey = [&](const UnionValue& key) {
        // An external object would be written as null, which a map does not accept as a key.
        if (key.IsExternal()) throw IOException("Can Not Encode Key : " + key.Value().Type().FullName());
        write(key);
    };
    output.PutMap(value.Map(), writeKey, write);
    output.PutRawData(value.IsNative() ? value.Value() : Value());
}

UnionValue ReadFromStream(IO::IInputStream& input) {
    const IO::IOStream::Nesting<IOException> nesting(input);
    const auto read = [&] { return ReadFromStream(input); };
    const Ref<UnionValueArray> array = input.GetList<UnionValue>(read);
    const Ref<UnionValueMap> map = input.GetMap<UnionValue, UnionValue>(read, read);
    // Read even after an array or a map, because WriteToStream puts all three sections. Otherwise
    // the next value would start at the wrong place.
    const Value native = input.GetRawData();
    return UnionValue::Create(array ? Value(array) : map ? Value(map) : native);
}

}  // namespace Varnis::UnionValueSerializer
