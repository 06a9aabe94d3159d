#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "framework/core/base/Ref.h"

namespace Varnis::IO {

enum class SeekOrigin : std::uint8_t { Begin, Current, End };

// A row of bytes with a position at which the next read or write happens. What a stream cannot do (writing to
// a received body, finding the length of a connection) raises NotSupportedException. One thread at a time
// uses a stream.
class Stream {
public:
    virtual ~Stream() = default;
    Stream(const Stream&) = delete;
    Stream& operator=(const Stream&) = delete;

    // Reads up to buffer.size() bytes and returns how many came: perhaps fewer, but 0 only at the end.
    virtual std::size_t Read(std::span<std::uint8_t> buffer) = 0;
    // The next byte, or -1 at the end.
    virtual int ReadByte();

    virtual void Write(std::span<const std::uint8_t> data) = 0;
    virtual void WriteByte(std::uint8_t value);

    virtual std::int64_t Position() const = 0;
    // A position behind the end is allowed. Reading there gives nothing; writing there fills the gap with
    // zeros.
    virtual void SetPosition(std::int64_t position) = 0;
    // Returns the new position.
    std::int64_t Seek(std::int64_t offset, SeekOrigin origin);

    virtual std::int64_t Length() const = 0;
    // New bytes are zeros.
    virtual void SetLength(std::int64_t length) = 0;

    // Hands everything written so far to the machine.
    virtual void Flush() {}

    // Closes the stream. Call it after writing: unlike the destructor it reports errors while the last bytes
    // are written. Calling it again does nothing.
    void Dispose() { Disposing(); }

protected:
    Stream() = default;

    // Pooled streams put their return to the pool here and stay open.
    virtual void Disposing() = 0;
};

// A reference to a stream that stays the caller's and must outlive it.
template <std::derived_from<Stream> T>
Ref<T> Borrow(T& stream) {
    return std::shared_ptr<T>(std::shared_ptr<T>(), &stream);
}

// Copies everything from the input's position to its end.
void CopyTo(Stream& input, Stream& output);

}  // namespace Varnis::IO
