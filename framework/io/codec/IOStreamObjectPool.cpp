/*
 * Lends readers and writers from one shared pool for each stream type. Lend gives a pooled stream
 * its factory and buffer, and the release callback takes both away again. The buffer is the
 * caller's or comes from the pool of memory streams.
 */
#include "framework/io/codec/IOStreamObjectPool.h"

#include <memory>

#include "framework/core/pool/ConcurrentObjectPool.h"

namespace Varnis::IO::IOStreamObjectPool {

namespace {

template <class T>
AllocWrap<T> Lend(Ref<const IExternalizableFactory> factory, Ref<MemoryStream> stream,
                  bool autoReleaseStream) {
    static const auto& pool = *new Ref<ObjectPool<T>>(
        MakeRef<ConcurrentObjectPool<T>>(nullptr, nullptr, [](ObjectPool<T>&, const Ref<T>& released) {
            // Runs on release, so that an idle stream keeps neither its last buffer nor its last
            // factory.
            released->Unbind();
            released->SetFactory(nullptr);
        }));
    AllocWrap<T> wrapper(pool->Get(), pool);
    wrapper->SetFactory(std::move(factory));
    wrapper->Bind(std::move(stream), autoReleaseStream);
    return wrapper;
}

// A buffer that goes back to its pool with the last reference.
Ref<MemoryStream> PooledBuffer() {
    const auto buffer =
        std::make_shared<AllocWrap<PooledMemoryStream>>(MemoryStreamObjectPool::AllocAutoRelease());
    // Points to the stream but shares the count of the AllocWrap, so the wrapper dies, and returns
    // the buffer, only when the last reference is gone.
    return std::shared_ptr<MemoryStream>(buffer, buffer->Value().Get());
}

}  // namespace

AllocWrap<In> AllocInputAutoRelease(Ref<const IExternalizableFactory> factory) {
    // False, since the buffer goes back through its own count and must not be disposed with the
    // reader.
    return Lend<In>(std::move(factory), PooledBuffer(), false);
}

AllocWrap<Out> AllocOutputAutoRelease(Ref<const IExternalizableFactory> factory) {
    return Lend<Out>(std::move(factory), PooledBuffer(), false);
}

AllocWrap<In> AllocInputAutoRelease(Ref<const IExternalizableFactory> factory, Ref<MemoryStream> stream,
                                    bool autoReleaseStream) {
    return Lend<In>(std::move(factory), std::move(stream), autoReleaseStream);
}

AllocWrap<Out> AllocOutputAutoRelease(Ref<const IExternalizableFactory> factory, Ref<MemoryStream> stream,
                                      bool autoReleaseStream) {
    return Lend<Out>(std::move(factory), std::move(stream), autoReleaseStream);
}

AutoStream AllocAutoRelease(const Ref<const IExternalizableFactory>& factory) {
    return {factory, MemoryStreamObjectPool::AllocAutoRelease()};
}

AutoStream AllocAutoRelease(const Ref<const IExternalizableFactory>& factory,
                            std::span<const std::uint8_t> data) {
    return {factory, MemoryStreamObjectPool::AllocAutoRelease(data)};
}

}  // namespace Varnis::IO::IOStreamObjectPool
