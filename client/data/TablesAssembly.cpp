#include "client/data/TablesAssembly.h"

#include "client/data/AvatarRows.schema.h"
#include "client/data/GoodsRows.schema.h"
#include "client/data/PeopleRows.schema.h"
#include "client/data/RaceRows.schema.h"
#include "client/data/RankRows.schema.h"
#include "client/data/SettingRows.schema.h"
#include "client/data/StoryRows.schema.h"
#include "client/data/TaskRows.schema.h"
#include "client/data/WindowTags.schema.h"

namespace Kavra {

const Varnis::Assembly& TablesAssembly() {
    using namespace Varnis;
    static const auto& assembly =
        *new Assembly("client/data", {AvatarRowsTypes(), GoodsRowsTypes(), PeopleRowsTypes(), RaceRowsTypes(),
                                      RankRowsTypes(), SettingRowsTypes(), StoryRowsTypes(), TaskRowsTypes(),
                                      WindowTagsTypes()});
    return assembly;
}

}  // namespace Kavra
