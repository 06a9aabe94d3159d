#pragma once

#include "framework/core/types/Assembly.h"

namespace Varnis::MPQ {

// The types of framework/archive. A program that updates its archives registers them: drivers find the
// unpacking by its name, and without it every archive fails to unpack.
const Assembly& ArchiveAssembly();

}  // namespace Varnis::MPQ
