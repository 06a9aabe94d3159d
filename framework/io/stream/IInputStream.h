#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

#include "framework/core/collections/AnyCollection.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/types/Value.h"
#include "framework/io/stream/DataType.h"
#include "framework/io/stream/EnumNumber.h"
#include "framework/io/stream/PrimitiveInput.h"
#include "framework/io/stream/TypeCodec.h"

namespace Varnis::IO {

class BinaryMessage;

// Reads what an IOutputStream has written, by operations of the same names in the same order. IOutputStream
// tells the format of each value.
//
// Damaged or hostile data raises an exception and does no harm: only objects whose types the factory knows,
// or that are described as data, are made, and only where they fit. Memory grows with the bytes that really
// arrive.
class IInputStream : public PrimitiveInput {
public:
    // ---- Values made of others

    // Raises ArgumentException outside the years 1 to 9999.
    virtual DateTime GetDateTime();
    // Raises OverflowException if TimeSpan cannot hold the value.
    TimeSpan GetTimeSpan();
    BigInteger GetBigInt();

    template <class T>
    T GetEnum() {
        return ToEnum<T>(GetS32());
    }
    template <class T>
    T GetEnum32() {
        return GetEnum<T>();
    }
    template <class T>
    T GetEnum8() {
        return ToEnum<T>(GetU8());
    }

    // Reads a bool, and calls read() if it is true.
    template <class Read>
    bool GetFlag(Read read) {
        const bool flag = GetBool();
        if (flag) read();
        return flag;
    }

    // ---- Objects. Null stays null.

    // An object that is no T raises InvalidCastException before it is made. An object whose type has only a
    // name, which the factory does not know, is read as the data class of that name; if there is none that is
    // a T, as a T.
    template <class T>
    Ref<T> GetObj() {
        return Cast<T>(GetObject(TypeOf<T>(), nullptr));
    }
    // Reads into `ret` if `ret` has the type of the object in the data; otherwise into a new object.
    template <class T>
    Ref<T> GetObj(const Ref<T>& ret) {
        return Cast<T>(GetObject(TypeOf<T>(), ret.template Cast<Object>()));
    }
    template <class T>
    Ref<T> GetObjAs() {
        return GetObj<T>();
    }
    // The same for objects that PutExt has written.
    template <class T>
    Ref<T> GetExt() {
        return GetObj<T>();
    }
    template <class T>
    Ref<T> GetExt(const Ref<T>& ret) {
        return GetObj(ret);
    }
    // GetObjAny reads an object of any type, GetExtAny one of any type that writes itself.
    Ref<Object> GetObjAny() { return GetObject(nullptr); }
    Ref<Object> GetExtAny() { return GetObject(&TypeOf<IExternalizable>()); }

    // Reads only the body, into an object that exists already.
    void DecodeExternalizable(IExternalizable& value);
    void DecodeSerializable(const TypeCodec& codec, Object& value);

    // A copy of `count` bytes of the stream, from `offset`. The position stays. Raises ArgumentException if
    // the bytes are not all inside the stream.
    BinaryMessage DecodeBinaryMessage(std::int32_t route, std::int64_t offset, std::int64_t count);

    // Null, or a T after decode(value, stream): a new one, or the given `value`, which does not change for
    // null.
    template <class T, class Read>
    Ref<T> Decode(Read decode) {
        Ref<T> value;
        GetFlag([&] { decode(*(value = MakeRef<T>()), *this); });
        return value;
    }
    template <class T, class Read>
    Ref<T> Decode(const Ref<T>& value, Read decode) {
        return GetFlag([&] { decode(*value, *this); }) ? value : nullptr;
    }
    // Null, or a T: a new one after read(stream, value), or the result of read(stream).
    template <class T, class Read>
    Ref<T> TryGetObj(Read read) {
        Ref<T> value;
        GetFlag([&] {
            if constexpr (std::is_invocable_v<Read&, IInputStream&, T&>) {
                read(*this, *(value = MakeRef<T>()));
            } else {
                value = read(*this);
            }
        });
        return value;
    }

    // ---- Values of any type

    // `kind` gets the DataType that stood before the value; an unknown one gives a null value and NA.
    // `expected` is the type of the place for the value. With it, type names in the data only matter where
    // that type leaves them open.
    Value GetRawData();
    Value GetRawData(DataType& kind);
    Value GetRawData(const TypeInfo* expected, DataType& kind);
    // The value for a place of type T. Raises InvalidCastException if it has another type.
    template <class T>
    T GetRawData() {
        DataType kind;
        return GetRawData(&PlaceOf<T>::Type(), kind).template As<T>();
    }

    // Read values without a DataType before them. `expected` may be null.
    Value GetEnumData(const TypeInfo* expected);
    Value GetArrayData(const TypeInfo* expected);
    Value GetListData(const TypeInfo* expected);
    Value GetMapData(const TypeInfo* expected);
    Value GetFieldsData(const TypeInfo* expected);
    // Reads only the fields, without the name of the type. Every object that travels by the names of its
    // fields is filled here.
    virtual void GetFields(const TypeInfo& type, void* object);

    // ---- Collections, by what action() gives for each element. Null stays null. More than ARRAY_LIMIT
    // elements raise IOException.

    template <class T, class GetData>
    Ref<ArrayList<T>> GetList(GetData action) {
        const std::int32_t count = GetCount();
        if (count < 0) return nullptr;
        auto list = MakeRef<ArrayList<T>>(RoomFor<T>(count));
        for (std::int32_t i = 0; i < count; ++i) list->Add(action());
        return list;
    }
    template <class T, class GetData>
    Ref<Array<T>> GetArray(GetData action) {
        const std::int32_t count = GetCount();
        if (count < 0) return nullptr;
        auto array = MakeRef<Array<T>>(RoomFor<T>(count));
        for (std::int32_t i = 0; i < count; ++i) {
            if (i == array->Count()) array = Grown(*array, count);
            (*array)[i] = action();
        }
        return array;
    }
    // If a key comes several times, its last value stays.
    template <class K, class V, class GetKey, class GetValue>
    Ref<HashMap<K, V>> GetMap(GetKey k_action, GetValue v_action) {
        const std::int32_t count = GetCount();
        if (count < 0) return nullptr;
        auto map = MakeRef<HashMap<K, V>>(RoomFor<std::pair<K, V>>(count));
        FillMap(count, k_action, v_action, *map);
        return map;
    }

    // Adds the elements to a given collection, and returns their number, or -1 for null.
    template <class GetData, class List>
    std::int32_t GetList(GetData action, List& src) {
        const std::int32_t count = GetAnyCount();
        for (std::int32_t i = 0; i < count; ++i) AddTo(src, action());
        return count;
    }
    template <class GetKey, class GetValue, class Map>
    std::int32_t GetMap(GetKey k_action, GetValue v_action, Map& src) {
        const std::int32_t count = GetAnyCount();
        FillMap(count, k_action, v_action, src);
        return count;
    }

    // Make a new collection of the class L or M.
    template <class L, class GetData>
    Ref<L> GetGenericList(GetData action) {
        auto list = MakeRef<L>();
        return GetList(action, *list) != -1 ? list : nullptr;
    }
    template <class M, class GetKey, class GetValue>
    Ref<M> GetGenericMap(GetKey k_action, GetValue v_action) {
        auto map = MakeRef<M>();
        return GetMap(k_action, v_action, *map) != -1 ? map : nullptr;
    }

    // Objects with heads, each cast to T.
    template <class T>
    Ref<ArrayList<Ref<T>>> GetListAny() {
        return GetList<Ref<T>>([&] { return GetAnyAs<T>(); });
    }
    template <class T, class List>
    std::int32_t GetListAny(List& src) {
        return GetList([&] { return GetAnyAs<T>(); }, src);
    }
    template <class L, class T>
    Ref<L> GetGenericListAny() {
        return GetGenericList<L>([&] { return GetAnyAs<T>(); });
    }

    // Bodies without heads: T is the type of an object, or a structure.
    template <class T>
    using Held = std::conditional_t<std::is_polymorphic_v<T>, Ref<T>, T>;
    template <class T>
    Ref<Array<Held<T>>> GetExtArrayNoHead() {
        return GetArray<Held<T>>([&] { return GetBody<Held<T>>(); });
    }
    template <class T>
    Ref<ArrayList<Held<T>>> GetExtListNoHead() {
        return GetList<Held<T>>([&] { return GetBody<Held<T>>(); });
    }
    template <class T, class List>
    std::int32_t GetExtListNoHead(List& src) {
        return GetList([&] { return GetBody<Held<T>>(); }, src);
    }
    template <class L, class T>
    Ref<L> GetGenericExtListNoHead() {
        return GetGenericList<L>([&] { return GetBody<Held<T>>(); });
    }

    template <class T>
    Ref<ArrayList<T>> GetStructList() {
        return GetList<T>([&] { return GetStruct<T>(); });
    }

    Ref<Array<Text>> GetUTFArray();
    Ref<ArrayList<Text>> GetUTFList();
    template <class List>
    std::int32_t GetUTFList(List& src) {
        return GetList([&] { return GetUTF(); }, src);
    }
    template <class L>
    Ref<L> GetGenericUTFList() {
        return GetGenericList<L>([&] { return GetUTF(); });
    }

    // Values of any type, each cast to T.
    template <class T>
    Ref<Array<T>> GetRawDataArray() {
        return GetArray<T>([&] { return GetRawAs<T>(); });
    }
    template <class T>
    Ref<ArrayList<T>> GetRawDataList() {
        return GetList<T>([&] { return GetRawAs<T>(); });
    }
    template <class T, class List>
    std::int32_t GetRawDataList(List& src) {
        return GetList([&] { return GetRawAs<T>(); }, src);
    }
    template <class K, class V>
    Ref<HashMap<K, V>> GetRawDataMap() {
        return GetMap<K, V>([&] { return GetRawAs<K>(); }, [&] { return GetRawAs<V>(); });
    }
    template <class K, class V, class Map>
    std::int32_t GetRawDataMap(Map& src) {
        return GetMap([&] { return GetRawAs<K>(); }, [&] { return GetRawAs<V>(); }, src);
    }

    // Elements read by Decode. create() is also called for null elements.
    template <class T, class Read>
    Ref<ArrayList<Ref<T>>> DecodeList(Read decode) {
        return GetList<Ref<T>>([&] { return Decode<T>(decode); });
    }
    template <class T, class Create, class Read>
    Ref<ArrayList<Ref<T>>> DecodeList(Create create, Read decode) {
        return GetList<Ref<T>>([&] { return Decode<T>(create(), decode); });
    }

private:
    // The number of elements that get room before they are read: no more than the remaining bytes could fill,
    // and never much, because nested lists may all announce the same bytes.
    template <class T>
    std::int32_t RoomFor(std::int32_t count) const {
        const std::size_t room = std::clamp(BytesAtHand(), kLeastRoom, kMostRoom) / sizeof(T);
        return static_cast<std::int32_t>(std::min(static_cast<std::size_t>(count), room));
    }
    static constexpr std::size_t kLeastRoom = 1024;
    static constexpr std::size_t kMostRoom = 65536;

    template <class T>
    static Ref<Array<T>> Grown(Array<T>& array, std::int32_t most) {
        auto larger = MakeRef<Array<T>>(array.Count() < most / 2 ? 2 * array.Count() + 1 : most);
        std::ranges::move(array, larger->begin());
        return larger;
    }
    template <class GetKey, class GetValue, class Map>
    void FillMap(std::int32_t count, GetKey& k_action, GetValue& v_action, Map& map) {
        for (std::int32_t i = 0; i < count; ++i) {
            auto key = k_action();
            map.Put(std::move(key), v_action());
        }
    }

    template <class T>
    static Ref<T> Cast(Ref<Object> object) {
        if (object == nullptr) return nullptr;
        T& value = CastTo<T>(*object);
        return std::shared_ptr<T>(std::move(object).Shared(), &value);
    }
    template <class T>
    Ref<T> GetAnyAs() {
        return Cast<T>(GetObject(&TypeOf<T>()));
    }
    template <class T>
    T GetRawAs() {
        return GetRawData().template As<T>();
    }
    template <class T>
    T GetBody();

    // Reads the value that follows a DataType. An unknown `kind` becomes NA.
    Value GetDataOf(DataType& kind, const TypeInfo* expected);
    // Reads the value of a field; false if it is null.
    bool GetField(const FieldInfo& field, void* object);

    // The number of elements, or -1 for null. GetCount raises IOException for other negative numbers.
    std::int32_t GetCount();
    std::int32_t GetAnyCount();

    // Reads the head of an object; false for null. For a type that the factory does not know, `codec` is null
    // and only `name` is set.
    bool ResolveHead(const TypeCodec*& codec, Text& name);
    // Reads an object for a place of this type. If its name is unknown, makes an object of the place's type.
    Ref<Object> GetObject(const TypeInfo& type, const Ref<Object>& instance);
    // Reads an object of any type; `expected` may be null. A name that the factory does not know must be that
    // of a described data class.
    Ref<Object> GetObject(const TypeInfo* expected);
    void ReadBody(const TypeCodec* codec, Object& object);
};

}  // namespace Varnis::IO

// Defines how the bodies of objects and structures are read.
#include "framework/io/stream/InputArchive.h"
