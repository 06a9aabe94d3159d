/*
 * Encodes and decodes messages over pooled streams. Each call takes a memory stream, puts a pooled
 * writer or reader on it, and gives both back when their holders end. For messages, a codec found
 * by type or by route handles the body; the NoHead pair writes and reads whole objects instead.
 * Whether ownStreams_ has a value decides between the pool's own buffers and the shared ones.
 */
#include "framework/io/codec/IOStreamPool.h"

#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/pool/ConcurrentObjectPool.h"
#include "framework/core/pool/SingleThreadObjectPool.h"

namespace Varnis::IO {

namespace {

template <class Wrapper, class Create>
Ref<ObjectPool<Wrapper>> MakePool(bool singleThread, Create create) {
    const auto onCreate = [create](ObjectPool<Wrapper>&) { return create(); };
    // A released wrapper lets go of its stream but keeps the factory, which is the same for every
    // use of this pool.
    const auto onRelease = [](ObjectPool<Wrapper>&, const Ref<Wrapper>& wrapper) { wrapper->Unbind(); };
    if (singleThread) return MakeRef<SingleThreadObjectPool<Wrapper>>(onCreate, nullptr, onRelease);
    return MakeRef<ConcurrentObjectPool<Wrapper>>(onCreate, nullptr, onRelease);
}

template <class Wrapper>
AllocWrap<Wrapper> Lend(const Ref<ObjectPool<Wrapper>>& pool, Ref<Stream> stream, bool autoReleaseStream) {
    AllocWrap<Wrapper> wrapper(pool->Get(), pool);
    wrapper->Bind(std::move(stream), autoReleaseStream);
    return wrapper;
}

}  // namespace

// The lambdas hold `this` and call virtual methods, so a derived class can supply its own streams.
// They read factory_, which is declared before the pools and therefore set first.
IOStreamPool::IOStreamPool(Ref<const IExternalizableFactory> factory, bool singleThread)
    : factory_(std::move(factory)),
      inputs_(MakePool<WrapperIn>(singleThread, [this] { return CreateWrapperIn(); })),
      outputs_(MakePool<WrapperOut>(singleThread, [this] { return CreateWrapperOut(); })) {
    if (singleThread) {
        ownStreams_.emplace();
    } else {
        AsSynchronizedDisposing();
    }
}

Ref<IOStreamPool::WrapperIn> IOStreamPool::CreateWrapperIn() {
    return MakeRef<WrapperIn>(factory_);
}

Ref<IOStreamPool::WrapperOut> IOStreamPool::CreateWrapperOut() {
    return MakeRef<WrapperOut>(factory_);
}

void IOStreamPool::Disposing() {
    // A pool for several threads clears nothing here. Otherwise the wrappers go before the
    // buffers.
    if (!ownStreams_) return;
    inputs_->Clear();
    outputs_->Clear();
    ownStreams_->Dispose();
}

AllocWrap<PooledMemoryStream> IOStreamPool::AllocStream() {
    return ownStreams_ ? ownStreams_->AllocAutoRelease() : MemoryStreamObjectPool::AllocAutoRelease();
}

AllocWrap<PooledMemoryStream> IOStreamPool::AllocStream(std::span<const std::uint8_t> init) {
    return ownStreams_ ? ownStreams_->AllocAutoRelease(init) : MemoryStreamObjectPool::AllocAutoRelease(init);
}

AllocWrap<IOStreamPool::WrapperIn> IOStreamPool::AllocInputAutoRelease(Ref<Stream> stream,
                                                                       bool autoReleaseStream) {
    return Lend(inputs_, std::move(stream), autoReleaseStream);
}

AllocWrap<IOStreamPool::WrapperOut> IOStreamPool::AllocOutputAutoRelease(Ref<Stream> stream,
                                                                         bool autoReleaseStream) {
    return Lend(outputs_, std::move(stream), autoReleaseStream);
}

BinaryMessage IOStreamPool::EncodeBinary(Object& message, const TypeCodec& codec) {
    const auto stream = AllocStream();
    // The writer is a temporary, released at the end of this statement; `false` keeps the stream
    // open, so that the next line can take its bytes.
    AllocOutputAutoRelease(stream.Value(), false)->EncodeSerializable(codec, message);
    return BinaryMessage::FromBuffer(codec.MessageID, *stream);
}

bool IOStreamPool::TryEncodeBinary(Object& message, BinaryMessage& binary) {
    const TypeCodec* const codec = factory_->GetCodec(message.GetType());
    binary = codec != nullptr ? EncodeBinary(message, *codec) : BinaryMessage();
    return codec != nullptr;
}

// The result of the attempt is dropped: an unknown type shows only as an empty message.
BinaryMessage IOStreamPool::ToBinary(Object& msg) {
    BinaryMessage binary;
    TryEncodeBinary(msg, binary);
    return binary;
}

Ref<Object> IOStreamPool::DecodeBinary(std::span<const std::uint8_t> input, const TypeCodec& codec) {
    const auto stream = AllocStream(input);
    // The object is made first, since the codec fills an existing one.
    Ref<Object> message = codec.MessageType.Create().As<Ref<Object>>();
    AllocInputAutoRelease(stream.Value(), false)->DecodeSerializable(codec, *message);
    return message;
}

Ref<Object> IOStreamPool::Decode(const BinaryMessage& bin, const TypeInfo* expected) {
    const TypeCodec* const codec = factory_->GetCodec(bin.Route());
    if (codec == nullptr) return nullptr;
    // Checked before the body is read. A type derived from `expected` passes, and a null
    // `expected`, as from the untyped DecodeBinary, accepts any type.
    if (expected != nullptr && !expected->IsAssignableFrom(codec->MessageType)) throw InvalidCastException();
    return DecodeBinary(bin, *codec);
}

std::vector<std::uint8_t> IOStreamPool::ToBinaryNoHead(Object* msg) {
    const auto stream = AllocStream();
    AllocOutputAutoRelease(stream.Value(), false)->PutObj(msg);
    return stream->ToArray();
}

Ref<Object> IOStreamPool::FromBinaryNoHead(std::span<const std::uint8_t> bin) {
    const auto stream = AllocStream(bin);
    return AllocInputAutoRelease(stream.Value(), false)->GetObjAny();
}

}  // namespace Varnis::IO
