// Compiles the counter of base/geometry into this program, too.
#include "benchmarks/base/geometry/AllocationCount.cpp"
