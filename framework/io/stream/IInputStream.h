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

// Reads what an IOutputStream has written, by operations of the same names in the same order; there stands
// how each value travels.
//
// Data that is damaged or hostile raises an exception and does no harm: only objects are made whose types the
// factory knows or that are described as data, only where they fit, and memory grows with the bytes that are
// really there.
class IInputStream : public PrimitiveInput {
public:
    // ---- Values made of others

    // ArgumentException outside the years 1 to 9999.
    virtual DateTime GetDateTime();
    // OverflowException for what no span can hold.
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

    // Calls read() behind true.
    template <class Read>
    bool GetFlag(Read read) {
        const bool flag = GetBool();
        if (flag) read();
        return flag;
    }

    // ---- Objects. Null stays null.

    // An object that is no T raises InvalidCastException before it is made. One that has only a name, which
    // the factory does not know, is read as the data class of that name, or as a T when that is none.
    template <class T>
    Ref<T> GetObj() {
        return Cast<T>(GetObject(TypeOf<T>(), nullptr));
    }
    // Reads into `ret` when it has the type that travelled.
    template <class T>
    Ref<T> GetObj(const Ref<T>& ret) {
        return Cast<T>(GetObject(TypeOf<T>(), ret.template Cast<Object>()));
    }
    template <class T>
    Ref<T> GetObjAs() {
        return GetObj<T>();
    }
    // The same for what PutExt has written.
    template <class T>
    Ref<T> GetExt() {
        return GetObj<T>();
    }
    template <class T>
    Ref<T> GetExt(const Ref<T>& ret) {
        return GetObj(ret);
    }
    // Of any type; of any type that writes itself.
    Ref<Object> GetObjAny() { return GetObject(nullptr); }
    Ref<Object> GetExtAny() { return GetObject(&TypeOf<IExternalizable>()); }

    // The body alone, into an object that exists already.
    void DecodeExternalizable(IExternalizable& value);
    void DecodeSerializable(const TypeCodec& codec, Object& value);

    // A copy of `count` bytes of the stream, from `offset`. The position stays. ArgumentException when they
    // are not all inside the stream.
    BinaryMessage DecodeBinaryMessage(std::int32_t route, std::int64_t offset, std::int64_t count);

    // Null, or a new T, or the given value, after decode(value, stream). The given one is not touched for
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
    // Null, or a new T after read(stream, value), or what read(stream) gives.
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

    // `kind` is what stood before the value; an unknown one gives null and NA. With the type of the place
    // where the value goes, the types that the data names count only where that one leaves them open.
    Value GetRawData();
    Value GetRawData(DataType& kind);
    Value GetRawData(const TypeInfo* expected, DataType& kind);
    // As a place of type T holds it; InvalidCastException for another type.
    template <class T>
    T GetRawData() {
        DataType kind;
        return GetRawData(&PlaceOf<T>::Type(), kind).template As<T>();
    }

    // The same without the DataType. `expected` may be null.
    Value GetEnumData(const TypeInfo* expected);
    Value GetArrayData(const TypeInfo* expected);
    Value GetListData(const TypeInfo* expected);
    Value GetMapData(const TypeInfo* expected);
    Value GetFieldsData(const TypeInfo* expected);
    // Without the name of the type, too. Every such object is filled here, whatever it stands in.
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
    // Of several entries with one key the last one stays.
    template <class K, class V, class GetKey, class GetValue>
    Ref<HashMap<K, V>> GetMap(GetKey k_action, GetValue v_action) {
        const std::int32_t count = GetCount();
        if (count < 0) return nullptr;
        auto map = MakeRef<HashMap<K, V>>(RoomFor<std::pair<K, V>>(count));
        FillMap(count, k_action, v_action, *map);
        return map;
    }

    // Adds to a collection of any kind and returns how many elements came, or -1 for null.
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

    // A new collection of the given class.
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

    // Objects behind heads, each cast to T.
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

    // By Decode. create() is called for null elements, too.
    template <class T, class Read>
    Ref<ArrayList<Ref<T>>> DecodeList(Read decode) {
        return GetList<Ref<T>>([&] { return Decode<T>(decode); });
    }
    template <class T, class Create, class Read>
    Ref<ArrayList<Ref<T>>> DecodeList(Create create, Read decode) {
        return GetList<Ref<T>>([&] { return Decode<T>(create(), decode); });
    }

private:
    // How many elements get room before they are read: no more than the bytes left could fill, and never
    // much, because lists inside each other may all announce the same bytes.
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

    // What stands behind a DataType. An unknown one becomes NA.
    Value GetDataOf(DataType& kind, const TypeInfo* expected);
    // False for null.
    bool GetField(const FieldInfo& field, void* object);

    // -1 for null; below that a list without a name for it raises IOException.
    std::int32_t GetCount();
    std::int32_t GetAnyCount();

    // False for null. A type that the factory does not know has no codec, only a name.
    bool ResolveHead(const TypeCodec*& codec, Text& name);
    // For a place of that type, which is also made for an unknown name.
    Ref<Object> GetObject(const TypeInfo& type, const Ref<Object>& instance);
    // For any place when `expected` is null. An unknown name is that of a described type.
    Ref<Object> GetObject(const TypeInfo* expected);
    void ReadBody(const TypeCodec* codec, Object& object);
};

}  // namespace Varnis::IO

// Has the bodies of objects and structures.
#include "framework/io/stream/InputArchive.h"
