#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>

#include "framework/core/types/TypeInfo.h"
#include "framework/io/stream/IExternalizable.h"

namespace Varnis::IO {

// How the objects of one type are written and read. All factories that know the type share this object, which
// never changes.
struct TypeCodec {
    // Read and write only the body, without the object's head. Reading fills an object that exists already.
    using ReadBody = std::function<void(IInputStream& input, Object& object)>;
    using WriteBody = std::function<void(IOutputStream& output, Object& object)>;

    TypeCodec(const TypeInfo& type, std::int32_t id, ReadBody read, WriteBody write)
        : MessageType(type),
          MessageID(id),
          DoRead(std::move(read)),
          DoWrite(std::move(write)),
          IsExternalizable(TypeOf<IExternalizable>().IsAssignableFrom(type)),
          HasHooks(TypeOf<IBeforeExternalizable>().IsAssignableFrom(type) ||
                   TypeOf<IAfterExternalizable>().IsAssignableFrom(type)) {}

    std::string ToString() const {
        return "TypeCodec : " + MessageType.FullName() + " (" + std::to_string(MessageID) + ")";
    }

    // The id that the class declares, or else the nearest of its bases that declares one; 0 if none does.
    static std::int32_t GetAttributeRoute(const TypeInfo& type) {
        const TypeInfo* declaring = &type;
        while (declaring->Id() == 0 && declaring->Base() != nullptr) declaring = declaring->Base();
        return declaring->Id();
    }

    const TypeInfo& MessageType;
    // IOStream::INVALID_MESSAGE_CODE for a type that is known by its name only.
    const std::int32_t MessageID;
    const ReadBody DoRead;
    const WriteBody DoWrite;

    // Found out once, so that streams need not ask each object.
    const bool IsExternalizable;
    const bool HasHooks;  // one of IBeforeExternalizable and IAfterExternalizable
};

}  // namespace Varnis::IO
