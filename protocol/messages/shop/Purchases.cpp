#include "framework/core/collections/ArrayList.h"
#include "protocol/messages/shop/Purchases.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<QuenGachaInfo> QuenGachaInfo::Create() {
    auto info = MakeRef<QuenGachaInfo>();
    info->GachaInfoList = MakeRef<ArrayList<Ref<GachaInfo>>>();
    return info;
}

}  // namespace Kavra::Data::Info
