#pragma once

#include "framework/io/stream/InputStream.h"
#include "framework/io/stream/MemoryBased.h"

namespace Varnis::IO {

// Reads values from memory.
class MemoryInputStream : public MemoryBased<InputStream> {
public:
    using MemoryBased::MemoryBased;

    // Begins again with the same content.
    void Reset() { SetPosition(0); }
};

}  // namespace Varnis::IO
