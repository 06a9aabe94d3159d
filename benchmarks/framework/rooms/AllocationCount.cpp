// The counter of the benchmarks below, for this program too.
#include "benchmarks/base/geometry/AllocationCount.cpp"
