#include "protocol/data/DataAssembly.h"

#include "protocol/data/ClubEnums.schema.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/data/RoleEnums.schema.h"
#include "protocol/data/TableRows.schema.h"
#include "protocol/data/TaskEnums.schema.h"

namespace Kavra {

const Varnis::Assembly& DataAssembly() {
    using namespace Varnis;
    static const auto& assembly = *new Assembly(
        "protocol/data",
        {ClubEnumsTypes(), GameEnumsTypes(), RoleEnumsTypes(), TableRowsTypes(), TaskEnumsTypes()});
    return assembly;
}

}  // namespace Kavra
