// Counts allocations in this program as well, with the counter of the benchmarks that it includes.
#include "benchmarks/base/geometry/AllocationCount.cpp"
