#pragma once

#include <cstdint>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// Base of streams whose bytes can only come or go one after the other. All functions for positions and
// lengths raise NotSupportedException.
class SequentialStream : public Stream {
public:
    std::int64_t Position() const override { throw NotSupportedException(); }
    void SetPosition(std::int64_t) override { throw NotSupportedException(); }
    std::int64_t Length() const override { throw NotSupportedException(); }
    void SetLength(std::int64_t) override { throw NotSupportedException(); }
};

}  // namespace Varnis::IO
