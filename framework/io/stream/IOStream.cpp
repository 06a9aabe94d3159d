/*
 * Sets the limits and codec source that a stream works by, and raises the errors for oversized
 * collections and for streams without memory.
 */
#include "framework/io/stream/IOStream.h"

#include <utility>

namespace Varnis::IO {

void IOStream::SetFactory(Ref<const IExternalizableFactory> factory) {
    ARRAY_LIMIT = factory ? factory->ArrayLimit() : DEFAULT_ARRAY_LIMIT;
    BYTES_LIMIT = factory ? factory->BytesLimit() : DEFAULT_BYTES_LIMIT;
    if (factory) useVLQ_ = factory->UseVLQ();
    factory_ = std::move(factory);
    // The cached codec came from the old factory; if kept, it could be used before the new one is
    // asked.
    lastCodec_ = nullptr;
}

void IOStream::RefuseCount(std::int32_t count) const {
    throw IOException("Collection overflow : " + std::to_string(count) + " > " + std::to_string(ARRAY_LIMIT));
}

std::span<const std::uint8_t> IOStream::GetBufferSegment(std::int64_t, std::int64_t) const {
    throw NotSupportedException("This stream has no buffer in memory.");
}

}  // namespace Varnis::IO
