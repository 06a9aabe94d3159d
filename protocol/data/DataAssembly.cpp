/*
 * Gathers the data types into one assembly, made once and kept until exit.
 */
#include "protocol/data/DataAssembly.h"

#include "protocol/data/All.schema.h"

namespace Kavra {

const Varnis::Assembly& DataAssembly() {
    static const auto& assembly = *new Varnis::Assembly("protocol/data", {Varnis::ProtocolDataTypes()});
    return assembly;
}

}  // namespace Kavra
