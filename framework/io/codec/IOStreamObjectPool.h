#pragma once

#include <cstdint>
#include <span>
#include <utility>

#include "framework/core/pool/StreamPools.h"
#include "framework/io/codec/PooledStream.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"

// Readers and writers over memory, for any thread and any factory. They are reused only if ObjectPools is set
// to do so; at first each one is new.
namespace Varnis::IO::IOStreamObjectPool {

using In = PooledStream<MemoryInputStream>;
using Out = PooledStream<MemoryOutputStream>;

// Over `stream`, which is disposed with them if `autoReleaseStream` is true. Without a stream, over a buffer
// from a pool.
AllocWrap<In> AllocInputAutoRelease(Ref<const IExternalizableFactory> factory);
AllocWrap<Out> AllocOutputAutoRelease(Ref<const IExternalizableFactory> factory);
AllocWrap<In> AllocInputAutoRelease(Ref<const IExternalizableFactory> factory, Ref<MemoryStream> stream,
                                    bool autoReleaseStream);
AllocWrap<Out> AllocOutputAutoRelease(Ref<const IExternalizableFactory> factory, Ref<MemoryStream> stream,
                                      bool autoReleaseStream);

// A buffer with a reader and a writer, which share its position.
class AutoStream {
public:
    AutoStream(const Ref<const IExternalizableFactory>& factory, AllocWrap<PooledMemoryStream> buffer)
        : buffer_(std::move(buffer)),
          input_(AllocInputAutoRelease(factory, buffer_.Value(), false)),
          output_(AllocOutputAutoRelease(factory, buffer_.Value(), false)) {}

    PooledMemoryStream& Buffer() const { return *buffer_; }
    In& Input() const { return *input_; }
    Out& Output() const { return *output_; }

    // Back to the start, to read what was written.
    void Flip() const { buffer_->SetPosition(0); }

private:
    AllocWrap<PooledMemoryStream> buffer_;
    AllocWrap<In> input_;
    AllocWrap<Out> output_;
};

AutoStream AllocAutoRelease(const Ref<const IExternalizableFactory>& factory);
// Holds a copy of the bytes and stands at their start.
AutoStream AllocAutoRelease(const Ref<const IExternalizableFactory>& factory,
                            std::span<const std::uint8_t> data);

}  // namespace Varnis::IO::IOStreamObjectPool
