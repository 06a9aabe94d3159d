#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>

#include "framework/core/types/TypeInfo.h"

namespace Varnis::IO {

class IInputStream;
class IOutputStream;

// How the objects of one type are written and read. Shared by all factories that know the type, and never
// changed.
struct TypeCodec {
    // Reads a body into an object that exists already; writes one. Neither touches the object's head.
    using ReadBody = std::function<void(IInputStream& input, Object& object)>;
    using WriteBody = std::function<void(IOutputStream& output, Object& object)>;

    TypeCodec(const TypeInfo& type, std::int32_t id, ReadBody read, WriteBody write)
        : MessageType(type), MessageID(id), DoRead(std::move(read)), DoWrite(std::move(write)) {}

    std::string ToString() const {
        return "TypeCodec : " + MessageType.FullName() + " (" + std::to_string(MessageID) + ")";
    }

    const TypeInfo& MessageType;
    // IOStream::INVALID_MESSAGE_CODE for a type that is known by its name only.
    const std::int32_t MessageID;
    const ReadBody DoRead;
    const WriteBody DoWrite;
};

}  // namespace Varnis::IO
