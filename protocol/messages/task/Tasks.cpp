#include "framework/core/collections/HashMap.h"
#include "protocol/messages/task/Tasks.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<QuestData> QuestData::Create() {
    auto data = MakeRef<QuestData>();
    data->TaskInfo = MakeRef<HashMap<std::int32_t, Ref<Info::TaskInfo>>>();
    return data;
}

}  // namespace Kavra::Data::Info
