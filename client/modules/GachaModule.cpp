/*
 * Asks the server about a machine and draws items from it. Single and tenfold draws share one
 * method and one request object, and differ only in the count, 1 or 10.
 */
#include "client/modules/GachaModule.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

Task<Ref<GachaInfo>> GachaModule::GetGachaInfo(std::int32_t gachaId) {
    last_CLGetGachaInfoReq->GachaId = gachaId;
    co_return (co_await Ask<CLGetGachaInfoRsp>(last_CLGetGachaInfoReq)).Data(&CLGetGachaInfoRsp::Info);
}

Task<GachaModule::Items> GachaModule::Draw(std::int32_t gachaId, std::int32_t count) {
    last_CLGachaReq->GachaId = gachaId;
    last_CLGachaReq->Count = count;
    co_return (co_await Ask<CLGachaRsp>(last_CLGachaReq)).Data(&CLGachaRsp::Items);
}

}  // namespace Kavra::Client::Modules
