#pragma once

#include <concepts>
#include <cstdint>
#include <type_traits>

#include "framework/core/collections/AnyCollection.h"
#include "framework/core/collections/Elements.h"
#include "framework/core/types/Value.h"
#include "framework/io/stream/DataType.h"
#include "framework/io/stream/EnumNumber.h"
#include "framework/io/stream/PrimitiveOutput.h"
#include "framework/io/stream/TypeCodec.h"

namespace Varnis::IO {

class BinaryMessage;

// Writes values, objects and collections one after the other. IInputStream reads them by operations of the
// same names, in the same order.
//
// A value that cannot be written raises an exception, usually an IOException; the bytes of earlier values
// stay. More than DEPTH_LIMIT nested objects are an error, so a graph that leads back to itself ends in one.
class IOutputStream : public PrimitiveOutput {
public:
    // ---- Values made of others

    // VS64, see DateTime::ToBinary.
    virtual void PutDateTime(DateTime time);
    // VU64 of whole milliseconds. A negative span cannot be read back.
    void PutTimeSpan(TimeSpan span);
    // A block of bytes, see BigInteger::ToBytes.
    void PutBigInt(const BigInteger& number);

    // An S32 or a U8, whatever the width of the enumeration. OverflowException when the number does not fit.
    template <class T>
    requires std::is_enum_v<T>
    void PutEnum(T value) { PutS32(ToNumber<std::int32_t>(value)); }
    template <class T>
    requires std::is_enum_v<T>
    void PutEnum32(T value) { PutEnum(value); }
    template <class T>
    requires std::is_enum_v<T>
    void PutEnum8(T value) { PutU8(ToNumber<std::uint8_t>(value)); }
    // For a boxed enumeration, which must have exactly that width.
    void PutEnum32(const Value& value);
    void PutEnum8(const Value& value);

    // A bool; after true, the output of write().
    template <class Write>
    void PutFlag(bool flag, Write write) {
        PutBool(flag);
        if (flag) write();
    }

    // ---- Objects: a head, which is the S32 id of their type, and their body. For null the head is -1,
    // without a body. For a type without an id it is 0 and the type's full name.

    template <class T>
    void PutObj(const Ref<T>& object) {
        PutObj(AsObject(object));
    }
    void PutObj(Object* object);
    template <class T>
    void PutObjAs(const Ref<T>& object) {
        PutObj(object);
    }
    // Writes the same bytes as PutObj. An object that is no IExternalizable raises InvalidCastException.
    template <class T>
    void PutExt(const Ref<T>& object) {
        if constexpr (!std::derived_from<T, IExternalizable>) object.template Cast<IExternalizable>();
        PutObj(object);
    }

    // The body alone, and what IBeforeExternalizable and IAfterExternalizable add around it.
    void EncodeExternalizable(IExternalizable& value);
    void EncodeSerializable(const TypeCodec& codec, Object& value);

    // The bytes of the message alone, as a body.
    void EncodeBinaryMessage(const BinaryMessage& message);

    // A bool, which is false for null; after true, the output of the function.
    template <class T, class Write>
    void Encode(const T& value, Write encode) {
        PutFlag(!IsNull(value), [&] { encode(value, *this); });
    }
    template <class T, class Write>
    void TryPutObj(const T& value, Write write) {
        PutFlag(!IsNull(value), [&] { write(*this, value); });
    }

    // ---- Values of any type: a DataType, which is returned, and the value. Records without a codec travel
    // by the names of their public fields. Structures are not written: a single one becomes an empty value,
    // and fields that hold structures or collections of them are left out.

    DataType PutRawData(const Value& value);
    // For a value from a place of the given type. A null text, block of bytes or serialisable object is
    // written as a null of its kind; a null of most other types raises an exception.
    DataType PutRawData(const TypeInfo& type, const Value& value);

    // The value without the DataType before it.
    void PutEnumData(const Value& value);
    void PutRawDataArray(const TypeInfo& type, const Value& array);
    void PutRawDataList(const TypeInfo& type, const Value& list);
    void PutRawDataMap(const TypeInfo& type, const Value& map);
    void PutDataFields(const TypeInfo& type, const Value& object);
    // Only the fields, without the name of the type.
    void PutFields(const TypeInfo& type, const void* object);

    // ---- Collections: VS32 count, -1 for null, and the elements. More than ARRAY_LIMIT raise IOException,
    // and nothing is written. `list` is an ArrayList, an Array or any other collection, or a Ref to one; an
    // array and a list of the same elements have the same bytes.

    // action(element) writes each element.
    template <class List, class PutData>
    void PutList(List&& list, PutData action) {
        auto* const elements = Present(list);
        if (!PutCount(elements)) return;
        if constexpr (Indexed<std::remove_pointer_t<decltype(elements)>>) {
            for (int i = 0, count = CountOf(*elements); i < count; ++i) action((*elements)[i]);
        } else {
            for (auto&& element : *elements) action(element);
        }
    }
    template <class Array, class PutData>
    void PutArray(Array&& array, PutData action) {
        PutList(array, action);
    }
    template <class Map, class PutKey, class PutValue>
    void PutMap(Map&& map, PutKey k_action, PutValue v_action) {
        auto* const entries = Present(map);
        if (!PutCount(entries)) return;
        for (auto&& [key, value] : *entries) {
            k_action(key);
            v_action(value);
        }
    }

    // Objects, written by PutExt.
    template <class List>
    void PutListAny(const List& list) {
        PutList(list, [&](const auto& element) { PutExt(element); });
    }
    template <class Array>
    void PutArrayAny(const Array& array) {
        PutListAny(array);
    }
    // Bodies without heads, of objects or structures. All are of the type that the reader expects, and none
    // is null.
    template <class List>
    void PutExtListNoHead(const List& list);
    template <class Array>
    void PutExtArrayNoHead(const Array& array) {
        PutExtListNoHead(array);
    }
    template <class List>
    void PutStructList(const List& list) {
        PutList(list, [&](const auto& element) { PutStruct(element); });
    }
    template <class List>
    void PutUTFList(const List& list) {
        PutList(list, [&](const Text& text) { PutUTF(text); });
    }
    template <class Array>
    void PutUTFArray(const Array& array) {
        PutUTFList(array);
    }
    template <class List>
    void PutRawDataList(const List& list) {
        PutList(list, [&](const auto& element) { PutRawData(element); });
    }
    template <class Array>
    void PutRawDataArray(const Array& array) {
        PutRawDataList(array);
    }
    template <class Map>
    void PutRawDataMap(const Map& map) {
        const auto put = [&](const auto& part) { PutRawData(part); };
        PutMap(map, put, put);
    }
    template <class List, class Write>
    void EncodeList(const List& list, Write encode) {
        PutList(list, [&](const auto& element) { Encode(element, encode); });
    }

private:
    template <class T>
    static Object* AsObject(const Ref<T>& object) {
        if constexpr (std::convertible_to<T*, Object*>) {
            return object.Get();
        } else {
            return object.template Cast<Object>().Get();
        }
    }

    // False for null, which has no elements.
    template <class Collection>
    bool PutCount(const Collection* collection) {
        PutCount(collection != nullptr ? CountOf(*collection) : -1);
        return collection != nullptr;
    }
    void PutCount(std::int32_t count) {
        if (count > ARRAY_LIMIT) RefuseCount(count);
        PutVS32(count);
    }

    // Writes the head of an object; false for null. `codec` is null for a type that is written by its name.
    bool ResolveHead(const Object* value, const TypeCodec*& codec);

    // Writes an int, bool or text field without boxing its value. False, and nothing is written, for other
    // types.
    bool PutPlainField(const FieldInfo& field, const void* object);
};

}  // namespace Varnis::IO

// Defines how the bodies of objects and structures are written.
#include "framework/io/stream/OutputArchive.h"
