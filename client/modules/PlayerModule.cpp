#include "client/modules/PlayerModule.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

Task<PlayerModule::Players> PlayerModule::GetOnlinePlayer(std::int32_t count) {
    last_CLGetOnlinePlayerReq->Count = count;
    co_return (co_await Ask<CLGetOnlinePlayerRsp>(last_CLGetOnlinePlayerReq))
        .Data(&CLGetOnlinePlayerRsp::Players);
}

Task<Text> PlayerModule::CDKeyReq(Text key) {
    if (key.IsNullOrEmpty()) co_return "-1";
    last_CLCDKeyReq->Key = std::move(key);
    co_return (co_await Ask<CLCDKeyRsp>(last_CLCDKeyReq))->Code;
}

}  // namespace Kavra::Client::Modules
