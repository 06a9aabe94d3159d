/*
 * Builds the assembly of sample types once and registers it on each call.
 */
#pragma once

#include "framework/core/types/TypeRegistry.h"
#include "tests/framework/core/diag/Samples.schema.h"

inline void RegistSamples() {
    static const auto& samples = *new Varnis::Assembly("samples", {Varnis::SamplesTypes()});
    Varnis::ReflectionUtil::RegistAssembly(samples);
}
