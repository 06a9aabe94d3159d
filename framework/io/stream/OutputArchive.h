#pragma once

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Wire.h"
#include "framework/io/stream/IOutputStream.h"

namespace Varnis::IO {

// Writes data classes to a stream. The io function of a data class calls the operations below; their names
// are those of the stream's operations.
//
//     OutputArchive(output).Body(*player);
class OutputArchive {
public:
    static constexpr bool IsWriting = true;

    explicit OutputArchive(IOutputStream& output) : output_(output) {}

#define WRITES(OPERATION, TYPE)         \
    void OPERATION(const TYPE& value) { \
        output_.Put##OPERATION(value);  \
    }
    WRITES(Bool, bool)
    WRITES(U8, std::uint8_t)
    WRITES(S8, std::int8_t)
    WRITES(U16, std::uint16_t)
    WRITES(S16, std::int16_t)
    WRITES(U32, std::uint32_t)
    WRITES(S32, std::int32_t)
    WRITES(U64, std::uint64_t)
    WRITES(S64, std::int64_t)
    WRITES(VU32, std::uint32_t)
    WRITES(VS32, std::int32_t)
    WRITES(VU64, std::uint64_t)
    WRITES(VS64, std::int64_t)
    WRITES(F32, float)
    WRITES(F64, double)
    WRITES(Unicode, char16_t)
    WRITES(DEC, Decimal)
    WRITES(UTF, Text)
    WRITES(Bytes, Ref<ByteArray>)
    WRITES(DateTime, Varnis::DateTime)
    WRITES(TimeSpan, Varnis::TimeSpan)
    WRITES(BigInt, BigInteger)
#undef WRITES

#define WRITES_ANY(OPERATION, BY)    \
    template <class T>               \
    void OPERATION(const T& value) { \
        output_.BY(value);           \
    }
    WRITES_ANY(Enum, PutEnum)
    WRITES_ANY(Enum8, PutEnum8)
    WRITES_ANY(Enum32, PutEnum32)
    WRITES_ANY(Struct, PutStruct)
    WRITES_ANY(RawData, PutRawData)
    WRITES_ANY(Obj, PutObj)
    WRITES_ANY(ObjAny, PutObj)
    WRITES_ANY(Ext, PutExt)
    WRITES_ANY(ExtAny, PutExt)
#undef WRITES_ANY

    // Writes only the body, without a head. A Ref must not be null.
    template <class T>
    void Body(Ref<T>& object) {
        const IOStream::Nesting<IOException> nesting(output_);
        Body(*object);
    }
    template <class T>
    void Body(T& value) {
        if constexpr (requires { value.io(*this); }) {
            if constexpr (requires { value.ioBefore(*this); }) value.ioBefore(*this);
            value.io(*this);
            if constexpr (requires { value.ioAfter(*this); }) value.ioAfter(*this);
        } else {
            output_.EncodeExternalizable(value);
        }
    }
    // A bool, which is false for null; after true, the body.
    template <class T>
    void Optional(Ref<T>& object) {
        output_.PutFlag(object != nullptr, [&] { Body(object); });
    }
    // Written by the names of its fields.
    template <class T>
    void Fields(T& object) {
        output_.PutFields(object.GetType(), &object);
    }

    template <class T, class Each>
    void List(T& list, Each each) {
        output_.PutList(list, each);
    }
    template <class T, class Each>
    void Array(T& array, Each each) {
        output_.PutArray(array, each);
    }
    template <class T, class EachKey, class EachValue>
    void Map(T& map, EachKey eachKey, EachValue eachValue) {
        output_.PutMap(map, eachKey, eachValue);
    }

private:
    IOutputStream& output_;
};

template <class List>
void IOutputStream::PutExtListNoHead(const List& list) {
    // Writing may change a structure, so a copy is written.
    PutList(list, [&](auto element) { OutputArchive(*this).Body(element); });
}

}  // namespace Varnis::IO
