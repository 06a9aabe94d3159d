#pragma once

#include <cstdint>
#include <span>

#include "framework/core/pool/AllocWrap.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/stream/StringWriter.h"

namespace Varnis {

// Reusable buffers for text and bytes. A buffer is empty when it is handed out, goes back at the end of the
// holder's scope and keeps its memory.
//
//     const auto text = StringBuilderObjectPool::AllocAutoRelease();
//     text->Write("...");
//     return text->ToString();

// For any thread. Obeys the settings of ObjectPools, so at first each writer is a new one.
namespace StringBuilderObjectPool {

AllocWrap<IO::StringWriter> AllocAutoRelease();

}

// A memory stream that stays open when it is disposed, so that it can be used again.
class PooledMemoryStream : public IO::MemoryStream {
protected:
    void Disposing() override {}
};

// For any thread. Obeys the settings of ObjectPools, so at first each stream is a new one.
namespace MemoryStreamObjectPool {

AllocWrap<PooledMemoryStream> AllocAutoRelease();
// With room for at least so many bytes.
AllocWrap<PooledMemoryStream> AllocAutoRelease(std::int64_t capacity);
// Holds a copy of the bytes and stands at its start.
AllocWrap<PooledMemoryStream> AllocAutoRelease(std::span<const std::uint8_t> bytes);
// Holds a copy of `length` bytes from `offset`, with room for all bytes.
AllocWrap<PooledMemoryStream> AllocAutoRelease(std::span<const std::uint8_t> bytes, std::int64_t offset,
                                               std::int64_t length);

}  // namespace MemoryStreamObjectPool

// Like MemoryStreamObjectPool, but for one thread only; always hands out the stream released last. Streams
// may be given back after the pool is gone.
class SingleThreadMemoryStreamObjectPool {
public:
    SingleThreadMemoryStreamObjectPool();

    AllocWrap<PooledMemoryStream> AllocAutoRelease();
    AllocWrap<PooledMemoryStream> AllocAutoRelease(std::int64_t capacity);
    AllocWrap<PooledMemoryStream> AllocAutoRelease(std::span<const std::uint8_t> bytes);
    AllocWrap<PooledMemoryStream> AllocAutoRelease(std::span<const std::uint8_t> bytes, std::int64_t offset,
                                                   std::int64_t length);

    // Drops the idle streams.
    void Dispose();

private:
    Ref<ObjectPool<PooledMemoryStream>> pool_;
};

}  // namespace Varnis
