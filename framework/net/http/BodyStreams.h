#pragma once

#include <cstdint>

#include "framework/core/stream/IncomingStream.h"

namespace Varnis::Http {

// The body of a server's answer. If the connection ends too early, reading raises EOFException, so a reader
// that reaches the end has the whole body. Only RestInputStream cannot tell.
class BodyStream : public IO::IncomingStream {
public:
    explicit BodyStream(Ref<IO::Stream> connection) : connection_(std::move(connection)) {}

protected:
    // Returns at least one byte.
    std::size_t ReadConnection(std::span<std::uint8_t> buffer, std::int64_t limit);
    IO::Stream& Connection() const { return *connection_; }

    void Disposing() override { connection_->Dispose(); }

private:
    const Ref<IO::Stream> connection_;
};

// A body whose length the head has announced.
class ResponseInputStream : public BodyStream {
public:
    ResponseInputStream(Ref<IO::Stream> connection, std::int64_t contentLength)
        : BodyStream(std::move(connection)), left_(contentLength) {}

    std::size_t Read(std::span<std::uint8_t> buffer) override;

private:
    std::int64_t left_;
};

// A body that ends when the server closes the connection.
class RestInputStream : public BodyStream {
public:
    using BodyStream::BodyStream;

    std::size_t Read(std::span<std::uint8_t> buffer) override { return Connection().Read(buffer); }
};

// A body in chunks. Each begins with its size; an empty chunk ends the body.
class ChunkInputStream : public BodyStream {
public:
    using BodyStream::BodyStream;

    std::size_t Read(std::span<std::uint8_t> buffer) override;

private:
    std::int64_t ReadSize();

    std::int64_t left_ = 0;  // of the current chunk
    bool hasBegun_ = false;
    bool hasEnded_ = false;
};

}  // namespace Varnis::Http
