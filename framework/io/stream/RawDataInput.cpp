#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Format.h"
#include "framework/io/stream/IInputStream.h"

namespace Varnis::IO {

namespace {

const TypeInfo& Require(const TypeInfo* type, const Text& name) {
    if (type == nullptr) throw Exception("Can not resolve type : " + name.Str());
    return *type;
}

// True for a place that can hold any value. The data then tells the type.
bool IsOpen(const TypeInfo* expected) {
    return expected == nullptr || expected->Kind() == TypeKind::Any;
}

// The type of elements, keys or values: from the type of the collection if that is known, otherwise by its
// name.
const TypeInfo* ArgumentOf(const TypeInfo* collection, std::size_t index, const Text& name) {
    const bool isKnown = collection != nullptr && index < collection->Arguments().size();
    return isKnown ? collection->Arguments()[index] : ReflectionUtil::GetDataType(name);
}

// A record of a class derived from the expected one keeps its class. For any other name the expected type is
// taken.
const TypeInfo* RecordType(const TypeInfo* expected, const Text& name) {
    if (!IsOpen(expected) && expected->IsData() && expected->FullName() == name) return expected;
    const TypeInfo* const named = ReflectionUtil::GetDataType(name);
    if (IsOpen(expected) || (named != nullptr && expected->IsAssignableFrom(*named))) return named;
    return expected->IsData() ? expected : nullptr;
}

}  // namespace

Value IInputStream::GetRawData() {
    DataType kind;
    return GetRawData(kind);
}

Value IInputStream::GetRawData(DataType& kind) {
    return GetRawData(nullptr, kind);
}

Value IInputStream::GetRawData(const TypeInfo* expected, DataType& kind) {
    kind = static_cast<DataType>(GetU8());
    return GetDataOf(kind, expected);
}

Value IInputStream::GetDataOf(DataType& kind, const TypeInfo* expected) {
    switch (kind) {
        case DataType::NA:
            return nullptr;
        case DataType::BOOL:
            return GetBool();
        case DataType::U8:
            return GetU8();
        case DataType::S8:
            return GetS8();
        case DataType::U16:
            return GetU16();
        case DataType::S16:
            return GetS16();
        case DataType::U32:
            return GetU32();
        case DataType::S32:
            return GetS32();
        case DataType::U64:
            return GetU64();
        case DataType::S64:
            return GetS64();
        case DataType::F32:
            return GetF32();
        case DataType::F64:
            return GetF64();
        case DataType::DEC:
            return GetDEC();
        case DataType::UC:
            return GetUnicode();
        case DataType::UTF:
            return GetUTF();
        case DataType::BIN:
            return GetBytes();
        case DataType::DATETIME:
            return GetDateTime();
        case DataType::TIMESPAN:
            return GetTimeSpan();
        case DataType::BIGINT:
            return GetBigInt();
        case DataType::ENUM:
            return GetEnumData(expected);
        case DataType::EXT:
            return Value::OfObject(IsOpen(expected) ? GetExtAny() : GetObject(expected));
        case DataType::SER:
            return Value::OfObject(GetObject(expected));
        case DataType::ARRAY:
            return GetArrayData(expected);
        case DataType::LIST:
            return GetListData(expected);
        case DataType::MAP:
            return GetMapData(expected);
        case DataType::OBJ:
            return GetFieldsData(expected);
    }
    kind = DataType::NA;
    return nullptr;
}

Value IInputStream::GetEnumData(const TypeInfo* expected) {
    const Text typeName = GetUTF();
    const Text memberName = GetUTF();
    const TypeInfo& type =
        Require(IsOpen(expected) ? ReflectionUtil::GetDataType(typeName) : expected, typeName);
    const EnumMember* const member = type.MemberOf(memberName.View(), true);
    if (member == nullptr)
        throw ArgumentException("'" + memberName.Str() + "' is no member of " + type.FullName() + ".");
    return Value::OfEnum(type, member->Number);
}

Value IInputStream::GetArrayData(const TypeInfo* expected) {
    const Nesting<Exception> nesting(*this);
    const Text arrayName = GetUTF();
    const Text elementName = GetUTF();
    const TypeInfo& array =
        Require(expected != nullptr ? expected : ReflectionUtil::GetDataType(arrayName), arrayName);
    const TypeInfo& element = Require(ArgumentOf(&array, 0, elementName), elementName);
    const std::int32_t total = GetVS32();
    const Ref<Array<std::int32_t>> lengths = GetArray<std::int32_t>([this] { return GetVS32(); });
    if (CountOfElements(lengths->AsSpan()) != total)
        throw Exception("The lengths of an array do not make " + std::to_string(total) + " elements.");
    const bool isSame = array.Kind() == TypeKind::Array && array.Rank() == lengths->Count();
    const TypeInfo& type =
        isSame ? array : Require(ReflectionUtil::GetArrayType(element, lengths->Count()), arrayName);

    // The array is made when all elements are read, so that wrong lengths in the data cannot fill the memory.
    std::vector<Value> elements;
    DataType kind;
    for (std::int32_t i = 0; i < total; ++i) elements.push_back(GetRawData(&element, kind));
    Value result = type.Container()->New(type, lengths->AsSpan());
    for (std::int32_t i = 0; i < total; ++i)
        type.Container()->SetAt(result.Address(), i, elements[static_cast<std::size_t>(i)]);
    return result;
}

Value IInputStream::GetListData(const TypeInfo* expected) {
    const Nesting<Exception> nesting(*this);
    const Text listName = GetUTF();
    const Text elementName = GetUTF();
    const TypeInfo* const list = expected != nullptr ? expected : ReflectionUtil::GetDataType(listName);
    const TypeInfo& element =
        Require(ArgumentOf(list, 0, elementName), list != nullptr ? elementName : listName);
    const TypeInfo& type = Require(
        ReflectionUtil::GetGenericType(ContainerTypes::DefinitionOf(TypeKind::List), {&element}), listName);
    Value result = type.Create();
    DataType kind;
    for (std::int32_t count = GetVS32(); count > 0; --count)
        type.Container()->Add(result.Address(), GetRawData(&element, kind));
    return result;
}

Value IInputStream::GetMapData(const TypeInfo* expected) {
    const Nesting<Exception> nesting(*this);
    const Text mapName = GetUTF();
    const Text keyName = GetUTF();
    const Text valueName = GetUTF();
    const TypeInfo& map =
        Require(expected != nullptr ? expected : ReflectionUtil::GetDataType(mapName), mapName);
    const TypeInfo& key = Require(ArgumentOf(&map, 0, keyName), keyName);
    const TypeInfo& value = Require(ArgumentOf(&map, 1, valueName), valueName);
    const TypeInfo& type = Require(
        ReflectionUtil::GetGenericType(ContainerTypes::DefinitionOf(TypeKind::Map), {&key, &value}), mapName);
    Value result = type.Create();
    DataType kind;
    for (std::int32_t count = GetVS32(); count > 0; --count) {
        const Value entryKey = GetRawData(&key, kind);
        type.Container()->AddEntry(result.Address(), entryKey, GetRawData(&value, kind));
    }
    return result;
}

Value IInputStream::GetFieldsData(const TypeInfo* expected) {
    const Nesting<Exception> nesting(*this);
    const Text name = GetUTF();
    const TypeInfo& type = Require(RecordType(expected, name), name);
    if (type.Kind() < TypeKind::Struct && type.Kind() != TypeKind::Any)
        throw Exception("OBJ type is IsPrimitive : " + name.Str());
    const Value object = type.Create();
    GetFields(type, object.Address());
    return object;
}

void IInputStream::GetFields(const TypeInfo& type, void* object) {
    const std::vector<const FieldInfo*>& fields = type.Fields();
    auto next = fields.begin();
    for (Text name = GetUTF(); name != "."; name = GetUTF()) {
        // Fields mostly come in their declared order, without those that are null.
        next = std::find_if(next, fields.end(), [&](const FieldInfo* field) { return field->Name == name; });
        const FieldInfo* const field = next != fields.end() ? *next++ : type.Field(name);
        const bool isKnown =
            field != nullptr && !field->Has(FieldFlags::Private) && !field->Has(FieldFlags::Local);
        if (!isKnown || !GetField(*field, object))
            throw Exception(Format("Can not read field '{0}' in '{1}'", name, type.FullName()));
    }
}

bool IInputStream::GetField(const FieldInfo& field, void* object) {
    auto kind = static_cast<DataType>(GetU8());
    // The most common types are read without boxing the value.
    if (auto* const number = PlaceIn<std::int32_t>(object, field);
        number != nullptr && kind == DataType::S32) {
        *number = GetS32();
        return true;
    }
    if (auto* const flag = PlaceIn<bool>(object, field); flag != nullptr && kind == DataType::BOOL) {
        *flag = GetBool();
        return true;
    }
    if (auto* const text = PlaceIn<Text>(object, field); text != nullptr && kind == DataType::UTF) {
        *text = GetUTF();
        return !text->IsNull();
    }
    const Value value = GetDataOf(kind, &field.Type());
    if (!value.IsNull()) field.Set(object, value);
    return !value.IsNull();
}

}  // namespace Varnis::IO
