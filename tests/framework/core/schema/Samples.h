/*
 * Builds one assembly from the sample type lists on the first call, never destroys it, and
 * registers it on each call.
 */
#pragma once

#include "framework/core/types/TypeRegistry.h"
#include "tests/framework/core/schema/Lobby.schema.h"
#include "tests/framework/core/schema/Tables.schema.h"
#include "tests/framework/core/schema/Zone.schema.h"

inline void RegistSamples() {
    static const auto& samples =
        *new Varnis::Assembly("samples", {Varnis::LobbyTypes(), Varnis::TablesTypes(), Varnis::ZoneTypes()});
    Varnis::ReflectionUtil::RegistAssembly(samples);
}
