#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "framework/core/base/Disposable.h"
#include "framework/core/pool/ObjectPool.h"
#include "framework/core/pool/StreamPools.h"
#include "framework/io/codec/CloneUtils.h"
#include "framework/io/codec/PooledStream.h"
#include "framework/io/stream/BinaryMessage.h"
#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/OutputStream.h"

namespace Varnis::IO {

// Turns messages into bytes and back, with the types of one factory. Keeps its streams for the next message.
class IOStreamPool : public Disposable {
public:
    using WrapperIn = PooledStream<InputStream>;
    using WrapperOut = PooledStream<OutputStream>;

    // A pool for a single thread takes no lock and always reuses its streams. A pool for several threads
    // reuses them only if ObjectPools is set to do so.
    IOStreamPool(Ref<const IExternalizableFactory> factory, bool singleThread);

    const Ref<const IExternalizableFactory>& Factory() const noexcept { return factory_; }
    bool IsSingleThread() const noexcept { return ownStreams_.has_value(); }

    // ---- Streams, which go back at the end of their holder's scope

    // Empty, or with a copy of the bytes and at their start.
    AllocWrap<PooledMemoryStream> AllocStream();
    AllocWrap<PooledMemoryStream> AllocStream(std::span<const std::uint8_t> init);

    // Over `stream`, which is disposed with the result if `autoReleaseStream` is true.
    AllocWrap<WrapperIn> AllocInputAutoRelease(Ref<Stream> stream, bool autoReleaseStream);
    AllocWrap<WrapperOut> AllocOutputAutoRelease(Ref<Stream> stream, bool autoReleaseStream);

    // ---- Messages: the id of their type and their body

    BinaryMessage EncodeBinary(Object& message, const TypeCodec& codec);
    // False, and an empty `binary`, if the factory does not know the type.
    bool TryEncodeBinary(Object& message, BinaryMessage& binary);
    BinaryMessage ToBinary(Object& msg);

    Ref<Object> DecodeBinary(std::span<const std::uint8_t> input, const TypeCodec& codec);
    Ref<Object> DecodeBinary(const BinaryMessage& bin, const TypeCodec& codec) {
        return DecodeBinary(bin.DataSegment(), codec);
    }
    // Null when the factory does not know the route. A message that is no T raises InvalidCastException.
    Ref<Object> DecodeBinary(const BinaryMessage& bin) { return Decode(bin, nullptr); }
    template <class T>
    Ref<T> DecodeBinary(const BinaryMessage& bin) {
        return Decode(bin, &TypeOf<T>()).template Cast<T>();
    }
    // False when the factory does not know the route.
    template <class T>
    bool TryDecodeBinary(const BinaryMessage& input, Ref<T>& message) {
        message = DecodeBinary<T>(input);
        return message != nullptr;
    }
    Ref<Object> ToSerializable(const BinaryMessage& bin) { return DecodeBinary(bin); }
    template <class T>
    Ref<T> ToSerializable(const BinaryMessage& bin) {
        return DecodeBinary<T>(bin);
    }

    // A copy made by writing and reading. Objects marked IRpcNoneSerializable are returned themselves.
    template <class T>
    Ref<T> CloneSerializable(const Ref<T>& msg) {
        return msg.template As<IRpcNoneSerializable>() != nullptr ? msg : CloneUtils::Clone(factory_, msg);
    }

    // ---- Objects of any type, with a head in place of a route

    std::vector<std::uint8_t> ToBinaryNoHead(Object* msg);
    Ref<Object> FromBinaryNoHead(std::span<const std::uint8_t> bin);

protected:
    // Make a new stream for the pool, bound to the factory.
    virtual Ref<WrapperIn> CreateWrapperIn();
    virtual Ref<WrapperOut> CreateWrapperOut();

    void Disposing() override;

private:
    Ref<Object> Decode(const BinaryMessage& bin, const TypeInfo* expected);

    const Ref<const IExternalizableFactory> factory_;
    // Only in a pool for a single thread.
    std::optional<SingleThreadMemoryStreamObjectPool> ownStreams_;
    Ref<ObjectPool<WrapperIn>> inputs_;
    Ref<ObjectPool<WrapperOut>> outputs_;
};

}  // namespace Varnis::IO
