#pragma once

#include <cstdint>

// What the program has allocated by new and not yet freed, in bytes.
std::int64_t HeapUse();

// The most that it has been since the last call of ForgetPeak.
std::int64_t HeapPeak();
void ForgetPeak();
