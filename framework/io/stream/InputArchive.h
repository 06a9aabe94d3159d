/*
 * Fills the fields of data classes in place from an IInputStream. GetBody wraps the stream in an
 * archive and calls Body, which runs the class's io; io in turn calls an operation of the archive
 * for each field it reads. The calls must follow the order in which the values were written,
 * because the archive only takes the next value from the stream.
 */
#pragma once

#include <type_traits>
#include <vector>

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Wire.h"
#include "framework/io/stream/IInputStream.h"

namespace Varnis::IO {

// Reads data classes from a stream, see OutputArchive. Fields that are not written keep their values.
class InputArchive {
public:
    static constexpr bool IsWriting = false;

    explicit InputArchive(IInputStream& input) : input_(input) {}

// READS(U8, std::uint8_t) gives void U8(std::uint8_t& value), which assigns input_.GetU8().
#define READS(OPERATION, TYPE)           \
    void OPERATION(TYPE& value) {        \
        value = input_.Get##OPERATION(); \
    }
    READS(Bool, bool)
    READS(U8, std::uint8_t)
    READS(S8, std::int8_t)
    READS(U16, std::uint16_t)
    READS(S16, std::int16_t)
    READS(U32, std::uint32_t)
    READS(S32, std::int32_t)
    READS(U64, std::uint64_t)
    READS(S64, std::int64_t)
    READS(VU32, std::uint32_t)
    READS(VS32, std::int32_t)
    READS(VU64, std::uint64_t)
    READS(VS64, std::int64_t)
    READS(F32, float)
    READS(F64, double)
    READS(Unicode, char16_t)
    READS(DEC, Decimal)
    READS(UTF, Text)
    READS(Bytes, Ref<ByteArray>)
    READS(DateTime, Varnis::DateTime)
    READS(TimeSpan, Varnis::TimeSpan)
    READS(BigInt, BigInteger)
#undef READS

#define READS_ANY(OPERATION)                         \
    template <class T>                               \
    void OPERATION(T& value) {                       \
        value = input_.template Get##OPERATION<T>(); \
    }
    READS_ANY(Enum)
    READS_ANY(Enum8)
    READS_ANY(Enum32)
    READS_ANY(Struct)
    READS_ANY(RawData)
#undef READS_ANY

    template <class T>
    void Obj(Ref<T>& object) {
        object = input_.GetObj<T>();
    }
    template <class T>
    void Ext(Ref<T>& object) {
        object = input_.GetExt<T>();
    }
    // An object of another class is read, but gives null.
    template <class T>
    void ObjAny(Ref<T>& object) {
        object = input_.GetObjAny().template As<T>();
    }
    template <class T>
    void ExtAny(Ref<T>& object) {
        object = input_.GetExtAny().template As<T>();
    }

    // Reads into a new object, or into the given structure.
    template <class T>
    void Body(Ref<T>& object) {
        // Taken before the object is made, so a level beyond DEPTH_LIMIT raises IOException and
        // leaves `object` as it was.
        const IOStream::Nesting<IOException> nesting(input_);
        object = MakeRef<T>();
        Body(*object);
    }
    template <class T>
    void Body(T& value) {
        // A class with an io member reads its own fields, with ioBefore and ioAfter around it if
        // it has them. Other types are left to the stream.
        if constexpr (requires { value.io(*this); }) {
            if constexpr (requires { value.ioBefore(*this); }) value.ioBefore(*this);
            value.io(*this);
            if constexpr (requires { value.ioAfter(*this); }) value.ioAfter(*this);
        } else {
            input_.DecodeExternalizable(value);
        }
    }
    template <class T>
    void Optional(Ref<T>& object) {
        // `object` is otherwise replaced only inside the function, so without a body the old
        // object has to be dropped here.
        if (!input_.GetFlag([&] { Body(object); })) object = nullptr;
    }
    template <class T>
    void Fields(T& object) {
        input_.GetFields(object.GetType(), &object);
    }

    template <class T, class Each>
    void List(Ref<ArrayList<T>>& list, Each each) {
        list = input_.GetList<T>(Get<T>(each));
    }
    template <class T, class Each>
    void List(std::vector<T>& list, Each each) {
        // The elements go into the caller's own vector, so old ones are removed first; the
        // ArrayList overload replaces the whole list instead.
        list.clear();
        input_.GetList(Get<T>(each), list);
    }
    template <class T, class Each>
    void Array(Ref<ArrayND<T, 1>>& array, Each each) {
        array = input_.GetArray<T>(Get<T>(each));
    }
    template <class K, class V, class EachKey, class EachValue>
    void Map(Ref<HashMap<K, V>>& map, EachKey eachKey, EachValue eachValue) {
        map = input_.GetMap<K, V>(Get<K>(eachKey), Get<V>(eachValue));
    }

private:
    // Turns a function that reads into an element into one that returns an element.
    template <class T, class Each>
    static auto Get(Each& each) {
        // `each` is captured by reference, so the returned function must not outlive the caller's
        // parameter; the callers here pass it straight to a read.
        return [&each] {
            // Made anew for each call, so a field that `each` does not read has its initial value,
            // not that of the previous element.
            T element{};
            each(element);
            return element;
        };
    }

    IInputStream& input_;
};

template <class T>
T IInputStream::GetBody() {
    // For a Ref this starts as null and Body makes the object; for a structure Body fills this
    // one.
    T body{};
    InputArchive(*this).Body(body);
    return body;
}

}  // namespace Varnis::IO
