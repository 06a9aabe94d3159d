#pragma once

#include "framework/core/types/Assembly.h"

namespace Varnis::MPQ {

// The types of this library. A program that updates its archives has to register them: MPQDriver finds the
// function that unpacks archives by its name, and without it no archive can be unpacked.
const Assembly& ArchiveAssembly();

}  // namespace Varnis::MPQ
