// Gives this program the counter of allocations.
#include "benchmarks/base/geometry/AllocationCount.cpp"
