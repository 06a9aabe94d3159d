#pragma once

#include <cstdint>

#include "framework/core/stream/IncomingStream.h"

namespace Varnis::Http {

// What a server sends behind the head of its answer. A body that is cut off raises EOFException, so whoever
// comes to the end has all of it; unless only the end of the connection tells where the body ends.
class BodyStream : public IO::IncomingStream {
public:
    explicit BodyStream(Ref<IO::Stream> connection) : connection_(std::move(connection)) {}

protected:
    // At least one byte.
    std::size_t ReadConnection(std::span<std::uint8_t> buffer, std::int64_t limit);
    IO::Stream& Connection() const { return *connection_; }

    void Disposing() override { connection_->Dispose(); }

private:
    const Ref<IO::Stream> connection_;
};

// As many bytes as the head has announced.
class ResponseInputStream : public BodyStream {
public:
    ResponseInputStream(Ref<IO::Stream> connection, std::int64_t contentLength)
        : BodyStream(std::move(connection)), left_(contentLength) {}

    std::size_t Read(std::span<std::uint8_t> buffer) override;

private:
    std::int64_t left_;
};

// Everything until the server closes the connection.
class RestInputStream : public BodyStream {
public:
    using BodyStream::BodyStream;

    std::size_t Read(std::span<std::uint8_t> buffer) override { return Connection().Read(buffer); }
};

// Chunks that each begin with their size, up to an empty one.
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
