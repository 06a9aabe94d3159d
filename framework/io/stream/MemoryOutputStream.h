#pragma once

#include "framework/io/stream/MemoryBased.h"
#include "framework/io/stream/OutputStream.h"

namespace Varnis::IO {

// Writes values to memory.
class MemoryOutputStream : public MemoryBased<OutputStream> {
public:
    using MemoryBased::MemoryBased;

    // Starts again with an empty stream; the buffer keeps its size.
    void Reset() { GetStream()->SetLength(0); }
};

}  // namespace Varnis::IO
