/*
 * Puts packages together from pieces of a byte stream and hands each one to a callback. The
 * decoder keeps the unfinished package from one call to the next. The queue stores buffers under
 * its lock but decodes them outside it, so the callback may enqueue more.
 */
#include "framework/net/wire/ProtocolDecoding.h"

namespace Varnis::Wire {

void ProtocolDecoding::OnReceived(std::span<const std::uint8_t> bytes) {
    while (!bytes.empty() && !IsDisposed()) {
        if (!message_) message_ = alloc_();
        std::exception_ptr error;
        try {
            // Fill moves `bytes` forward. False means that they are used up and the package waits
            // in message_ for the next call.
            if (!(*message_)->Fill(bytes, maxRequestLength_)) return;
            (*message_)->BeginBody();
        } catch (...) {
            error = std::current_exception();
        }
        // Taken out of message_ first: the callback may dispose the decoder, which resets message_
        // while the package is still in use.
        const AllocWrap<RecvMessage> message = std::move(*message_);
        message_.reset();
        try {
            complete_(*message, error);
        } catch (...) {
            // An exception about a good package goes back to the callback once, as an error; one
            // thrown while it handles an error goes to the caller.
            if (error) throw;
            error = std::current_exception();
            complete_(*message, error);
        }
        if (error) return;
    }
}

void ProtocolDecodingQueue::Enqueue(Ref<IO::MemoryStream> buffer) {
    const std::scoped_lock lock(lock_);
    buffers_.push_back(std::move(buffer));
}

void ProtocolDecodingQueue::DecodeQueue() {
    while (const Ref<IO::MemoryStream> buffer = Dequeue()) {
        // Disposes the buffer even if decoding throws.
        const struct Disposal {
            IO::MemoryStream& Buffer;
            ~Disposal() { Buffer.Dispose(); }
        } disposal{*buffer};
        decoding_.OnReceived(buffer->Data());
    }
}

void ProtocolDecodingQueue::Disposing() {
    decoding_.Dispose();
    while (const Ref<IO::MemoryStream> buffer = Dequeue()) buffer->Dispose();
}

Ref<IO::MemoryStream> ProtocolDecodingQueue::Dequeue() {
    const std::scoped_lock lock(lock_);
    if (buffers_.empty()) return nullptr;
    const Ref<IO::MemoryStream> first = std::move(buffers_.front());
    buffers_.pop_front();
    return first;
}

}  // namespace Varnis::Wire
