#pragma once

#include <cstdint>
#include <deque>
#include <exception>
#include <functional>
#include <mutex>
#include <optional>
#include <span>
#include <utility>

#include "framework/core/base/Disposable.h"
#include "framework/core/pool/AllocWrap.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/net/wire/RecvMessage.h"

namespace Varnis::Wire {

// Cuts packages out of a stream of bytes that comes in pieces of any size:
//
//     MessagePool pool(codec);
//     ProtocolDecoding decoding(limit, [&] { return pool.AllocRecv(); }, OnPackage);
//     while (Receive(socket, bytes)) decoding.OnReceived(bytes);
//
// One thread at a time uses it.
class ProtocolDecoding : public Disposable {
public:
    using Alloc = std::function<AllocWrap<RecvMessage>()>;
    // Each package when it is whole, its heads read and `error` null. With an error, which may be one of this
    // callback, the decoder is out of step with its stream: close the connection.
    using Complete = std::function<void(RecvMessage& message, std::exception_ptr error)>;

    // A package whose PkgLength is not below `maxRequestLength` is an error.
    ProtocolDecoding(std::int32_t maxRequestLength, Alloc alloc, Complete complete)
        : maxRequestLength_(maxRequestLength), alloc_(std::move(alloc)), complete_(std::move(complete)) {}

    // After an error the rest of the bytes is dropped. The callback may dispose of the decoder.
    void OnReceived(std::span<const std::uint8_t> bytes);

protected:
    // Drops a package that is not whole.
    void Disposing() override { message_.reset(); }

private:
    const std::int32_t maxRequestLength_;
    const Alloc alloc_;
    const Complete complete_;
    std::optional<AllocWrap<RecvMessage>> message_;  // in progress
};

// The same for bytes that one thread receives and another one decodes.
class ProtocolDecodingQueue : public Disposable {
public:
    ProtocolDecodingQueue(std::int32_t maxRequestLength, ProtocolDecoding::Alloc alloc,
                          ProtocolDecoding::Complete complete)
        : decoding_(maxRequestLength, std::move(alloc), std::move(complete)) {}

    // Takes over all that the buffer holds, and disposes of it when it is decoded. Any thread.
    void Enqueue(Ref<IO::MemoryStream> buffer);
    // Decodes what is there. What the callback throws for an error reaches the caller; the next call goes on
    // behind that buffer.
    void DecodeQueue();

protected:
    void Disposing() override;

private:
    // Null when there is none.
    Ref<IO::MemoryStream> Dequeue();

    ProtocolDecoding decoding_;
    std::mutex lock_;
    std::deque<Ref<IO::MemoryStream>> buffers_;
};

}  // namespace Varnis::Wire
