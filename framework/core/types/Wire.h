#pragma once

// How an archive treats the elements of a collection: archive.List(ids, Wire::VS32{archive}).
//
// These are types of their own, not lambdas, so that all lists with the same kind of elements share one piece
// of code.
namespace Varnis::Wire {

#define WIRE_ELEMENT(OPERATION)             \
    template <class Archive>                \
    struct OPERATION {                      \
        Archive& archive;                   \
        template <class T>                  \
        void operator()(T& element) const { \
            archive.OPERATION(element);     \
        }                                   \
    };                                      \
    template <class Archive>                \
    OPERATION(Archive&)->OPERATION<Archive>

WIRE_ELEMENT(Bool);
WIRE_ELEMENT(U8);
WIRE_ELEMENT(S8);
WIRE_ELEMENT(U16);
WIRE_ELEMENT(S16);
WIRE_ELEMENT(U32);
WIRE_ELEMENT(S32);
WIRE_ELEMENT(U64);
WIRE_ELEMENT(S64);
WIRE_ELEMENT(VU32);
WIRE_ELEMENT(VS32);
WIRE_ELEMENT(VU64);
WIRE_ELEMENT(VS64);
WIRE_ELEMENT(F32);
WIRE_ELEMENT(F64);
WIRE_ELEMENT(Unicode);
WIRE_ELEMENT(DEC);
WIRE_ELEMENT(UTF);
WIRE_ELEMENT(Bytes);
WIRE_ELEMENT(DateTime);
WIRE_ELEMENT(TimeSpan);
WIRE_ELEMENT(BigInt);
WIRE_ELEMENT(Enum);
WIRE_ELEMENT(Enum8);
WIRE_ELEMENT(Enum32);
WIRE_ELEMENT(RawData);
WIRE_ELEMENT(Struct);
WIRE_ELEMENT(Body);
WIRE_ELEMENT(Optional);
WIRE_ELEMENT(Obj);
WIRE_ELEMENT(ObjAny);
WIRE_ELEMENT(Ext);
WIRE_ELEMENT(ExtAny);

#undef WIRE_ELEMENT

// Collections of collections.
template <class Archive, class Element>
struct List {
    Archive& archive;
    Element element;
    template <class T>
    void operator()(T& list) const {
        archive.List(list, element);
    }
};
template <class Archive, class Element>
List(Archive&, Element) -> List<Archive, Element>;

template <class Archive, class Element>
struct Array {
    Archive& archive;
    Element element;
    template <class T>
    void operator()(T& array) const {
        archive.Array(array, element);
    }
};
template <class Archive, class Element>
Array(Archive&, Element) -> Array<Archive, Element>;

template <class Archive, class Key, class Element>
struct Map {
    Archive& archive;
    Key key;
    Element element;
    template <class T>
    void operator()(T& map) const {
        archive.Map(map, key, element);
    }
};
template <class Archive, class Key, class Element>
Map(Archive&, Key, Element) -> Map<Archive, Key, Element>;

// Reads or writes the part of a base class that is written by hand, if the base has such a function.
template <class Base, class Archive>
void io(Base& base, Archive& archive) {
    if constexpr (requires { base.io(archive); }) base.io(archive);
}
template <class Base, class Archive>
void ioBefore(Base& base, Archive& archive) {
    if constexpr (requires { base.ioBefore(archive); }) base.ioBefore(archive);
}
template <class Base, class Archive>
void ioAfter(Base& base, Archive& archive) {
    if constexpr (requires { base.ioAfter(archive); }) base.ioAfter(archive);
}

}  // namespace Varnis::Wire
