// The race of the benchmarks below, for this program too.
#include "benchmarks/simulation/obstacles/Race.cpp"
