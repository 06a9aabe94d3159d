/*
 * Lends memory streams and string writers that go back to their pool when the holder's wrapper
 * ends. Requests for memory streams, from the shared pool or from one that belongs to a single
 * thread, end in the same Alloc helpers, which take a stream, make room and fill it. Buffers are
 * emptied on release and not on request, so the helpers count on a stream of length 0 at position
 * 0.
 */
#include "framework/core/pool/StreamPools.h"

#include <algorithm>

#include "framework/core/pool/ConcurrentObjectPool.h"
#include "framework/core/pool/SingleThreadObjectPool.h"

namespace Varnis {

namespace {

using StreamPool = Ref<ObjectPool<PooledMemoryStream>>;

// Runs as the release callback. The capacity stays, so the next holder reuses the memory. Both
// calls raise on a closed stream, which is why the pooled class must ignore disposal.
void EmptyStream(ObjectPool<PooledMemoryStream>&, const Ref<PooledMemoryStream>& stream) {
    stream->SetPosition(0);
    stream->SetLength(0);
}

AllocWrap<PooledMemoryStream> Alloc(const StreamPool& pool) {
    return {pool->Get(), pool};
}

AllocWrap<PooledMemoryStream> Alloc(const StreamPool& pool, std::int64_t capacity) {
    auto stream = Alloc(pool);
    // Never shrinks a reused stream: one that has 4096 bytes keeps them when 100 are requested,
    // and grows to 5000 when 5000 are.
    stream->SetCapacity(std::max(capacity, stream->Capacity()));
    return stream;
}

AllocWrap<PooledMemoryStream> Alloc(const StreamPool& pool, std::span<const std::uint8_t> bytes,
                                    std::int64_t offset, std::int64_t length) {
    const auto size = static_cast<std::int64_t>(bytes.size());
    // Checked before a stream is taken. Subtracting avoids an overflow of offset + length: with 10
    // bytes and length 4 the last valid offset is 6, and length 12 gives -2, which refuses every
    // offset.
    if (offset < 0 || length < 0 || offset > size - length) throw IndexOutOfRangeException();
    auto stream = Alloc(pool, size);
    stream->Write(bytes.subspan(offset, length));
    // Writing left the position behind the copied bytes.
    stream->SetPosition(0);
    return stream;
}

AllocWrap<PooledMemoryStream> Alloc(const StreamPool& pool, std::span<const std::uint8_t> bytes) {
    return Alloc(pool, bytes, 0, static_cast<std::int64_t>(bytes.size()));
}

}  // namespace

AllocWrap<IO::StringWriter> StringBuilderObjectPool::AllocAutoRelease() {
    using Pool = ObjectPool<IO::StringWriter>;
    // Created at the first call and never destroyed, so writers can still be given back while the
    // process shuts down.
    static const auto& pool = *new Ref<Pool>(MakeRef<ConcurrentObjectPool<IO::StringWriter>>(
        nullptr, nullptr, [](Pool&, const Ref<IO::StringWriter>& writer) { writer->Output().clear(); }));
    return {pool->Get(), pool};
}

namespace MemoryStreamObjectPool {

namespace {

const StreamPool& Shared() {
    static const auto& pool =
        *new StreamPool(MakeRef<ConcurrentObjectPool<PooledMemoryStream>>(nullptr, nullptr, EmptyStream));
    return pool;
}

}  // namespace

AllocWrap<PooledMemoryStream> AllocAutoRelease() {
    return Alloc(Shared());
}
AllocWrap<PooledMemoryStream> AllocAutoRelease(std::int64_t capacity) {
    return Alloc(Shared(), capacity);
}
AllocWrap<PooledMemoryStream> AllocAutoRelease(std::span<const std::uint8_t> bytes) {
    return Alloc(Shared(), bytes);
}
AllocWrap<PooledMemoryStream> AllocAutoRelease(std::span<const std::uint8_t> bytes, std::int64_t offset,
                                               std::int64_t length) {
    return Alloc(Shared(), bytes, offset, length);
}

}  // namespace MemoryStreamObjectPool

using SingleThreadPool = SingleThreadMemoryStreamObjectPool;

SingleThreadPool::SingleThreadMemoryStreamObjectPool()
    : pool_(MakeRef<SingleThreadObjectPool<PooledMemoryStream>>(nullptr, nullptr, EmptyStream)) {}

AllocWrap<PooledMemoryStream> SingleThreadPool::AllocAutoRelease() {
    return Alloc(pool_);
}
AllocWrap<PooledMemoryStream> SingleThreadPool::AllocAutoRelease(std::int64_t capacity) {
    return Alloc(pool_, capacity);
}
AllocWrap<PooledMemoryStream> SingleThreadPool::AllocAutoRelease(std::span<const std::uint8_t> bytes) {
    return Alloc(pool_, bytes);
}
AllocWrap<PooledMemoryStream> SingleThreadPool::AllocAutoRelease(std::span<const std::uint8_t> bytes,
                                                                 std::int64_t offset, std::int64_t length) {
    return Alloc(pool_, bytes, offset, length);
}

void SingleThreadPool::Dispose() {
    // Only idle streams go. The pool itself stays usable, and a stream still lent out joins it
    // again on release.
    pool_->Clear();
}

}  // namespace Varnis
