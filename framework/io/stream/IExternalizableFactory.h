#pragma once

#include <cstdint>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/io/stream/TypeCodec.h"

namespace Varnis::IO {

// Knows the types that can travel, each by its id and by its full name (Namespace.Outer+Inner). A type
// without an id is found by its name only. An instance of a generic type is found by the type's definition.
//
// An unknown type gives null, never an error; a null name raises ArgumentNullException. The factory is filled
// when it is made and only read afterwards, so any number of threads may use it at once. Codecs live as long
// as the factory.
class ISerializerFactory {
public:
    virtual ~ISerializerFactory() = default;

    virtual std::vector<Ref<const TypeCodec>> AllTypes() const = 0;

    virtual const TypeCodec* GetCodec(std::int32_t id) const = 0;
    virtual const TypeCodec* GetCodec(const TypeInfo& type) const = 0;
    virtual const TypeCodec* GetCodecByName(const Text& name) const = 0;
};

// Also has settings for streams: IOStream::SetFactory copies the first three.
class IExternalizableFactory : public ISerializerFactory {
public:
    // The largest number of elements of a collection, and the largest length of a block of bytes.
    virtual std::int32_t ArrayLimit() const = 0;
    virtual std::int32_t BytesLimit() const = 0;
    // Whether small numbers take fewer bytes, see IOStream::USE_VLQ.
    virtual bool UseVLQ() const = 0;

    // 0 for a type without an id.
    virtual std::int32_t GetTypeID(const TypeInfo& type) const = 0;
    virtual const TypeInfo* GetType(std::int32_t id) const = 0;
    virtual const TypeInfo* GetTypeByName(const Text& name) const = 0;
};

}  // namespace Varnis::IO
