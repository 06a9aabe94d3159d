/*
 * A byte stream for tests that forces its users to cope with short reads and records how they
 * treat it. Read and Write share one position, and the public fields let a test inspect or replace
 * the content directly.
 */
#pragma once

#include <algorithm>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/Stream.h"

// A stream that keeps its bytes in memory, but does not look so to its users. Like a connection, it returns
// only a few bytes for each Read.
class SlowStream : public Varnis::IO::Stream {
public:
    explicit SlowStream(std::vector<std::uint8_t> bytes = {}) : Bytes(std::move(bytes)) {}

    std::size_t Read(std::span<std::uint8_t> buffer) override {
        // Records the size asked for, before it is cut to three bytes.
        LargestRead = std::max(LargestRead, buffer.size());
        // At the end of the data the last term is 0, and so is the result.
        const std::size_t count = std::min({buffer.size(), std::size_t{3}, Bytes.size() - position_});
        std::copy_n(Bytes.begin() + static_cast<std::ptrdiff_t>(position_), count, buffer.begin());
        position_ += count;
        return count;
    }
    void Write(std::span<const std::uint8_t> data) override {
        // Grows but never shrinks: writing 4 bytes at position 3 of 5 gives 7, while writing 1
        // byte there keeps the tail.
        Bytes.resize(std::max(Bytes.size(), position_ + data.size()));
        std::ranges::copy(data, Bytes.begin() + static_cast<std::ptrdiff_t>(position_));
        position_ += data.size();
    }

    std::int64_t Position() const override { return static_cast<std::int64_t>(position_); }
    void SetPosition(std::int64_t position) override { position_ = static_cast<std::size_t>(position); }
    std::int64_t Length() const override { return static_cast<std::int64_t>(Bytes.size()); }
    void SetLength(std::int64_t) override { throw Varnis::NotSupportedException(); }

    std::vector<std::uint8_t> Bytes;
    std::size_t LargestRead = 0;
    int DisposeCalls = 0;

protected:
    void Disposing() override { ++DisposeCalls; }

private:
    std::size_t position_ = 0;
};
