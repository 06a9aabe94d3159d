/*
 * Joins the types of the row schemas and window tags into one assembly that all callers share.
 * Types of a further schema belong to it only once they are in this list.
 */
#include "tables/sheets/TablesAssembly.h"

#include "tables/sheets/AvatarRows.schema.h"
#include "tables/sheets/GoodsRows.schema.h"
#include "tables/sheets/PeopleRows.schema.h"
#include "tables/sheets/RaceRows.schema.h"
#include "tables/sheets/RankRows.schema.h"
#include "tables/sheets/SettingRows.schema.h"
#include "tables/sheets/StoryRows.schema.h"
#include "tables/sheets/TaskRows.schema.h"
#include "tables/sheets/WindowTags.schema.h"

namespace Kavra {

const Varnis::Assembly& TablesAssembly() {
    using namespace Varnis;
    // Made in the first call and not deleted, so the reference stays valid while other static
    // objects are destroyed.
    static const auto& assembly =
        *new Assembly("tables/sheets", {AvatarRowsTypes(), GoodsRowsTypes(), PeopleRowsTypes(),
                                        RaceRowsTypes(), RankRowsTypes(), SettingRowsTypes(),
                                        StoryRowsTypes(), TaskRowsTypes(), WindowTagsTypes()});
    return assembly;
}

}  // namespace Kavra
