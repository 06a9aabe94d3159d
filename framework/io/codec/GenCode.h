#pragma once

#include <cstdint>

#include "framework/core/types/TypeInfo.h"
#include "framework/io/stream/InputArchive.h"
#include "framework/io/stream/OutputArchive.h"

namespace Varnis::IO {

// How objects of one type are read and written. The build makes a table of these for the schema's types that
// have an id, and MessageFactoryGenerator::RegistCodeGenFields takes it.
struct GenCode {
    std::int32_t MessageTypeID;
    TypeFunction MessageType;
    void (*Read)(IInputStream& input, Object& object);
    void (*Write)(IOutputStream& output, Object& object);
};

template <class T>
void ReadObject(IInputStream& input, Object& object) {
    InputArchive(input).Body(CastTo<T>(object));
}
template <class T>
void WriteObject(IOutputStream& output, Object& object) {
    OutputArchive(output).Body(CastTo<T>(object));
}
template <class T>
constexpr GenCode GenCodeOf(std::int32_t id) {
    return {id, &TypeOf<T>, &ReadObject<T>, &WriteObject<T>};
}

}  // namespace Varnis::IO
