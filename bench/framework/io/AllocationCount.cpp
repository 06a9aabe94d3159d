// The counter of the benchmarks below, for this program too.
#include "bench/framework/core/AllocationCount.cpp"
