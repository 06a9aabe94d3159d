#pragma once

#include <cstdint>

// How often this program has allocated memory so far, on all its threads.
std::int64_t AllocationCount();
// The same for the thread that asks.
std::int64_t OwnAllocationCount();
