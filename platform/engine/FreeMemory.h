#pragma once

namespace Engine {

// Makes the allocator return large blocks, such as those of pictures, to the system as soon as they are
// freed. By default, once one such block was freed, glibc takes the next ones from its heaps, which keep
// freed memory.
void ReturnLargeBlocks();

// Returns all free memory to the system, also between blocks that are in use. Takes some 20 ms, so call it
// only when nothing moves on the screen.
void ReturnFreeMemory();

}  // namespace Engine
