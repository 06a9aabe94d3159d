#pragma once

#include <cstdint>

// What the program has allocated by new and not yet freed, in bytes.
std::int64_t HeapUse();

// The largest value of HeapUse since the last call of ForgetPeak.
std::int64_t HeapPeak();
void ForgetPeak();
