/*
 * Builds the one assembly of the script types on the first call.
 */
#include "framework/scripts/ScriptsAssembly.h"

#include "framework/scripts/All.schema.h"

namespace Varnis {

const Assembly& ScriptsAssembly() {
    // Never deleted, so the reference stays valid even while other statics are destroyed at exit.
    static const auto& assembly = *new Assembly("framework/scripts", {FrameworkScriptsTypes()});
    return assembly;
}

}  // namespace Varnis
