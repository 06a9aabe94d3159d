#pragma once

#include <cstdint>

// How many times this program has allocated memory so far, on all its threads.
std::int64_t AllocationCount();
// How many times the calling thread has allocated memory so far.
std::int64_t OwnAllocationCount();
