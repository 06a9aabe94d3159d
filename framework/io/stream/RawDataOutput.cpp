#include <algorithm>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/ReflectionExt.h"
#include "framework/io/stream/IOutputStream.h"

namespace Varnis::IO {

namespace {

DataType KindOf(const TypeInfo& type) {
    switch (type.Kind()) {
        case TypeKind::Bool:
            return DataType::BOOL;
        case TypeKind::U8:
            return DataType::U8;
        case TypeKind::S8:
            return DataType::S8;
        case TypeKind::U16:
            return DataType::U16;
        case TypeKind::S16:
            return DataType::S16;
        case TypeKind::U32:
            return DataType::U32;
        case TypeKind::S32:
            return DataType::S32;
        case TypeKind::U64:
            return DataType::U64;
        case TypeKind::S64:
            return DataType::S64;
        case TypeKind::F32:
            return DataType::F32;
        case TypeKind::F64:
            return DataType::F64;
        case TypeKind::Char:
            return DataType::UC;
        case TypeKind::Decimal:
            return DataType::DEC;
        case TypeKind::Text:
            return DataType::UTF;
        case TypeKind::DateTime:
            return DataType::DATETIME;
        case TypeKind::TimeSpan:
            return DataType::TIMESPAN;
        case TypeKind::BigInteger:
            return DataType::BIGINT;
        case TypeKind::Enum:
            return DataType::ENUM;
        case TypeKind::Array:
            return type == TypeOf<ByteArray>() ? DataType::BIN : DataType::ARRAY;
        case TypeKind::List:
            return DataType::LIST;
        case TypeKind::Map:
            return DataType::MAP;
        case TypeKind::Void:
        case TypeKind::Struct:
            return DataType::NA;
        case TypeKind::Any:
        case TypeKind::Class:
        case TypeKind::Interface:
            break;
    }
    // An interface does not count as one of its own implementations, so a null from a place of type
    // ISerializable is written as NA.
    if (ReflectionExt::IsInterfaceOf(type, TypeOf<IExternalizable>())) return DataType::EXT;
    if (ReflectionExt::IsInterfaceOf(type, TypeOf<ISerializable>())) return DataType::SER;
    return type.Kind() == TypeKind::Interface ? DataType::NA : DataType::OBJ;
}

// False for structures and for collections of them, which a reader could not restore.
bool CanComeBack(const TypeInfo& type) {
    if (type.Container() == nullptr) return type.Kind() != TypeKind::Struct;
    return std::ranges::all_of(type.Arguments(), [](const TypeInfo* part) { return CanComeBack(*part); });
}

// The address of a collection, which must have exactly this type.
const void* AddressOf(const TypeInfo& type, const Value& collection) {
    if (collection.Type() != type) throw InvalidCastException();
    return collection.Address();
}

}  // namespace

DataType IOutputStream::PutRawData(const Value& value) {
    if (!value.IsNull()) return PutRawData(value.Type(), value);
    PutU8(static_cast<std::uint8_t>(DataType::NA));
    return DataType::NA;
}

DataType IOutputStream::PutRawData(const TypeInfo& place, const Value& value) {
    const TypeInfo& type = value.IsNull() ? place : value.Type();
    const DataType kind = KindOf(type);
    PutU8(static_cast<std::uint8_t>(kind));
    switch (kind) {
        case DataType::NA:
            break;
        case DataType::BOOL:
            PutBool(value.As<bool>());
            break;
        case DataType::U8:
            PutU8(value.As<std::uint8_t>());
            break;
        case DataType::S8:
            PutS8(value.As<std::int8_t>());
            break;
        case DataType::U16:
            PutU16(value.As<std::uint16_t>());
            break;
        case DataType::S16:
            PutS16(value.As<std::int16_t>());
            break;
        case DataType::U32:
            PutU32(value.As<std::uint32_t>());
            break;
        case DataType::S32:
            PutS32(value.As<std::int32_t>());
            break;
        case DataType::U64:
            PutU64(value.As<std::uint64_t>());
            break;
        case DataType::S64:
            PutS64(value.As<std::int64_t>());
            break;
        case DataType::F32:
            PutF32(value.As<float>());
            break;
        case DataType::F64:
            PutF64(value.As<double>());
            break;
        case DataType::DEC:
            PutDEC(value.As<Decimal>());
            break;
        case DataType::UC:
            PutUnicode(value.As<char16_t>());
            break;
        case DataType::UTF:
            PutUTF(value.As<Text>());
            break;
        case DataType::BIN:
            PutBytes(value.As<Ref<ByteArray>>());
            break;
        case DataType::DATETIME:
            PutDateTime(value.As<DateTime>());
            break;
        case DataType::TIMESPAN:
            PutTimeSpan(value.As<TimeSpan>());
            break;
        case DataType::BIGINT:
            PutBigInt(value.As<BigInteger>());
            break;
        case DataType::ENUM:
            PutEnumData(value);
            break;
        case DataType::EXT:
        case DataType::SER:
            PutObj(value.AsObject());
            break;
        case DataType::ARRAY:
            PutRawDataArray(type, value);
            break;
        case DataType::LIST:
            PutRawDataList(type, value);
            break;
        case DataType::MAP:
            PutRawDataMap(type, value);
            break;
        case DataType::OBJ:
            PutDataFields(type, value);
            break;
    }
    return kind;
}

void IOutputStream::PutEnumData(const Value& value) {
    const TypeInfo& type = value.Type();
    const EnumMember* const member = type.MemberOf(value.Integer().value());
    PutUTFView(type.FullName());
    member != nullptr ? PutUTFView(member->Name) : PutUTF(nullptr);
}

void IOutputStream::PutRawDataArray(const TypeInfo& type, const Value& array) {
    const Nesting<Exception> nesting(*this);
    const void* const elements = AddressOf(type, array);
    const ContainerAccess& access = *type.Container();
    const TypeInfo& elementType = *type.Arguments()[0];
    PutUTFView(type.FullName());
    PutUTFView(elementType.FullName());
    const std::int32_t count = access.Count(elements);
    PutVS32(count);
    PutArray(access.Lengths(elements), [this](std::int32_t length) { PutVS32(length); });
    for (std::int32_t i = 0; i < count; ++i) PutRawData(elementType, access.GetAt(elements, i));
}

void IOutputStream::PutRawDataList(const TypeInfo& type, const Value& list) {
    const Nesting<Exception> nesting(*this);
    const void* const elements = AddressOf(type, list);
    const ContainerAccess& access = *type.Container();
    const TypeInfo& elementType = *type.Arguments()[0];
    PutUTFView(type.FullName());
    PutUTFView(elementType.FullName());
    const std::int32_t count = access.Count(elements);
    PutVS32(count);
    for (std::int32_t i = 0; i < count; ++i) PutRawData(elementType, access.GetAt(elements, i));
}

void IOutputStream::PutRawDataMap(const TypeInfo& type, const Value& map) {
    const Nesting<Exception> nesting(*this);
    const void* const entries = AddressOf(type, map);
    const ContainerAccess& access = *type.Container();
    const TypeInfo& keyType = *type.Arguments()[0];
    const TypeInfo& valueType = *type.Arguments()[1];
    PutUTFView(type.FullName());
    PutUTFView(keyType.FullName());
    PutUTFView(valueType.FullName());
    PutVS32(access.Count(entries));
    access.ForEachEntry(entries, [&](const Value& key, const Value& value) {
        PutRawData(keyType, key);
        PutRawData(valueType, value);
        return false;
    });
}

void IOutputStream::PutDataFields(const TypeInfo& type, const Value& object) {
    const Nesting<Exception> nesting(*this);
    PutUTFView(type.FullName());
    PutFields(type, object.Address());
}

bool IOutputStream::PutPlainField(const FieldInfo& field, const void* object) {
    const auto putHead = [&](DataType kind) {
        PutUTFView(field.Name);
        PutU8(static_cast<std::uint8_t>(kind));
    };
    if (const auto* const number = PlaceIn<std::int32_t>(object, field)) {
        putHead(DataType::S32);
        PutS32(*number);
    } else if (const auto* const flag = PlaceIn<bool>(object, field)) {
        putHead(DataType::BOOL);
        PutBool(*flag);
    } else if (const auto* const text = PlaceIn<Text>(object, field)) {
        if (text->IsNull()) return true;
        putHead(DataType::UTF);
        PutUTF(*text);
    } else {
        return false;
    }
    return true;
}

void IOutputStream::PutFields(const TypeInfo& type, const void* object) {
    for (const FieldInfo* field : type.Fields()) {
        if (field->Has(FieldFlags::Private) || field->Has(FieldFlags::Local)) continue;
        if (object == nullptr) throw NullReferenceException();
        if (PutPlainField(*field, object)) continue;
        const Value value = field->Get(object);
        if (value.IsNull() || !CanComeBack(value.Type())) continue;
        PutUTFView(field->Name);
        PutRawData(value);
    }
    PutUTFView(".");
}

}  // namespace Varnis::IO
