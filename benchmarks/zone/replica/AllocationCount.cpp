// The counter of the benchmarks below, for this program too.
#include "benchmarks/framework/geometry/AllocationCount.cpp"
