#pragma once

#include <cstdint>

// How often this thread has taken memory from the heap.
std::int64_t CountedNew();
