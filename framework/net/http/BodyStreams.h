#pragma once

#include <cstdint>

#include "framework/core/stream/Stream.h"

namespace Varnis::Http {

// What a server sends behind the head of its answer. A body that is cut off raises EOFException, so whoever
// comes to the end has all of it. It can only be read; writing and moving raise NotSupportedException.
class BodyStream : public IO::Stream {
public:
    explicit BodyStream(Ref<IO::Stream> connection) : connection_(std::move(connection)) {}

    // Nobody knows these; a new position is ignored.
    std::int64_t Position() const override { return 0; }
    void SetPosition(std::int64_t) override {}
    std::int64_t Length() const override { return 0; }

    void SetLength(std::int64_t length) override;
    void Write(std::span<const std::uint8_t> data) override;
    void Flush() override;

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
