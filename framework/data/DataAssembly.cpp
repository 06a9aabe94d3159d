/*
 * Gathers the type lists of three schemas into one assembly when first asked, and returns that
 * same object on later calls.
 */
#include "framework/data/DataAssembly.h"

#include "framework/data/functions/AffectBindings.schema.h"
#include "framework/data/functions/Functions.schema.h"
#include "framework/data/value/Formula.schema.h"

namespace Varnis {

const Assembly& DataAssembly() {
    // Never deleted, so it stays usable while other static objects are destroyed.
    static const auto& assembly =
        *new Assembly("framework/data", {FormulaTypes(), FunctionsTypes(), AffectBindingsTypes()});
    return assembly;
}

}  // namespace Varnis
