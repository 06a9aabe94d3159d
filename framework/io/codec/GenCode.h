#pragma once

#include <cstdint>

#include "framework/core/types/TypeInfo.h"
#include "framework/io/stream/InputArchive.h"
#include "framework/io/stream/OutputArchive.h"

namespace Varnis::IO {

// How the objects of one type travel, as the generator writes it down for the types of a schema that have an
// id. MessageFactoryGenerator::RegistCodeGenFields takes such tables.
struct GenCode {
    std::int32_t MessageTypeID;
    TypeFunction MessageType;
    void (*Read)(IInputStream& input, Object& object);
    void (*Write)(IOutputStream& output, Object& object);
};

template <class T>
void ReadObject(IInputStream& input, Object& object) {
    InputArchive(input).Body(dynamic_cast<T&>(object));
}
template <class T>
void WriteObject(IOutputStream& output, Object& object) {
    OutputArchive(output).Body(dynamic_cast<T&>(object));
}
template <class T>
constexpr GenCode GenCodeOf(std::int32_t id) {
    return {id, &TypeOf<T>, &ReadObject<T>, &WriteObject<T>};
}

}  // namespace Varnis::IO
