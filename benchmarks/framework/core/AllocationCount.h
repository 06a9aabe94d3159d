#pragma once

#include "benchmarks/framework/geometry/AllocationCount.h"
