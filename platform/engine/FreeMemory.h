#pragma once

namespace Engine {

// The allocator keeps what the program has freed. From now on, it gives at least large blocks back at once,
// as those of pictures: once one of them was freed, glibc takes the next ones from its heaps, which keep
// them.
void ReturnLargeBlocks();

// Gives back all that is free now, also between blocks that are in use. Takes some 20 ms, so it is for
// moments in which nothing moves.
void ReturnFreeMemory();

}  // namespace Engine
