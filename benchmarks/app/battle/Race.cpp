// Compiles the race of simulation/obstacles into this program, too.
#include "benchmarks/simulation/obstacles/Race.cpp"
