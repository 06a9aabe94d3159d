#include "protocol/messages/role/Progress.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<AchievementData> AchievementData::Create() {
    return MakeRef<AchievementData>();
}

}  // namespace Kavra::Data::Info
