#pragma once

#include <cstdint>
#include <span>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// Base of streams that can only be read, while their bytes arrive from elsewhere. Position and length are
// unknown and read as 0; to set the position does nothing. Writing, flushing and setting the length raise
// NotSupportedException.
class IncomingStream : public Stream {
public:
    std::int64_t Position() const override { return 0; }
    void SetPosition(std::int64_t) override {}
    std::int64_t Length() const override { return 0; }
    void SetLength(std::int64_t) override { throw NotSupportedException(); }
    void Write(std::span<const std::uint8_t>) override { throw NotSupportedException(); }
    void Flush() override { throw NotSupportedException(); }
};

}  // namespace Varnis::IO
