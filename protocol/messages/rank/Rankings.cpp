#include "framework/core/collections/ArrayList.h"
#include "protocol/messages/rank/Rankings.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<RankData> RankData::Create() {
    auto data = MakeRef<RankData>();
    data->Items = MakeRef<ArrayList<Ref<RankPersonInfo>>>();
    return data;
}

}  // namespace Kavra::Data::Info
