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

// Cuts packages out of a stream of bytes that arrives in pieces of any size:
//
//     MessagePool pool(codec);
//     ProtocolDecoding decoding(limit, [&] { return pool.AllocRecv(); }, OnPackage);
//     while (Receive(socket, bytes)) decoding.OnReceived(bytes);
//
// Only one thread may use it at a time.
class ProtocolDecoding : public Disposable {
public:
    using Alloc = std::function<AllocWrap<RecvMessage>()>;
    // Called for each complete package, after its heads were read, with `error` null. Called with an error if
    // a package cannot be read, or if this callback has thrown: the decoder has then lost its place in the
    // stream, so close the connection.
    using Complete = std::function<void(RecvMessage& message, std::exception_ptr error)>;

    // A package is an error if its PkgLength is `maxRequestLength` or more.
    ProtocolDecoding(std::int32_t maxRequestLength, Alloc alloc, Complete complete)
        : maxRequestLength_(maxRequestLength), alloc_(std::move(alloc)), complete_(std::move(complete)) {}

    // After an error, the remaining bytes are dropped. The callback may dispose the decoder.
    void OnReceived(std::span<const std::uint8_t> bytes);

protected:
    // Drops a package that is not complete.
    void Disposing() override { message_.reset(); }

private:
    const std::int32_t maxRequestLength_;
    const Alloc alloc_;
    const Complete complete_;
    std::optional<AllocWrap<RecvMessage>> message_;  // the package that is not complete yet
};

// As ProtocolDecoding, for bytes that one thread receives and another one decodes.
class ProtocolDecodingQueue : public Disposable {
public:
    ProtocolDecodingQueue(std::int32_t maxRequestLength, ProtocolDecoding::Alloc alloc,
                          ProtocolDecoding::Complete complete)
        : decoding_(maxRequestLength, std::move(alloc), std::move(complete)) {}

    // Takes over the buffer, and disposes it after decoding. Any thread may call this.
    void Enqueue(Ref<IO::MemoryStream> buffer);
    // Decodes all queued buffers. If the callback throws when it gets an error, the caller gets that
    // exception; the next call continues with the next buffer.
    void DecodeQueue();

protected:
    void Disposing() override;

private:
    // Null if the queue is empty.
    Ref<IO::MemoryStream> Dequeue();

    ProtocolDecoding decoding_;
    std::mutex lock_;
    std::deque<Ref<IO::MemoryStream>> buffers_;
};

}  // namespace Varnis::Wire
