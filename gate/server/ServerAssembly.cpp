/*
 * Creates the assembly on the first call and never deletes it, so references to it stay valid
 * during shutdown.
 */
#include "gate/server/ServerAssembly.h"

#include "gate/server/All.schema.h"

namespace Gate::Server {

const Varnis::Assembly& ServerAssembly() {
    static const auto& assembly = *new Varnis::Assembly("gate/server", {Varnis::GateServerTypes()});
    return assembly;
}

}  // namespace Gate::Server
