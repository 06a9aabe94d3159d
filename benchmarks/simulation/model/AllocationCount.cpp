// Gives this program the same counter of allocations as other benchmarks.
#include "benchmarks/base/geometry/AllocationCount.cpp"
