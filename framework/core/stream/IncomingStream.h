#pragma once

#include <cstdint>
#include <span>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// Base of streams whose bytes come in from elsewhere. Nobody knows their position and length, which read as
// 0; a new position is ignored. Whatever would change them raises NotSupportedException.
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
