#include "client/modules/PrixGameModule.h"

#include <algorithm>

#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;

namespace Kavra::Client::Modules {

Task<PrixGameModule::Array<PrixGameInfo>> PrixGameModule::GetPrixGameInfo() {
    const auto reply = co_await Ask<ClientGetPrixGameInfoResponse>(clientGetPrixGameInfoRequest);
    if (!reply.IsSuccess()) co_return nullptr;
    const auto sorted = ArrayOf(*reply->PrixGameInfo);
    std::ranges::stable_sort(*sorted, {}, [](const auto& game) { return game->TemplateId; });
    co_return sorted;
}

Task<PrixGameModule::Array<Data::Info::RankPersonInfo>> PrixGameModule::GetPrixGameRank(Int32 Id,
                                                                                        Int32 Settle) {
    clientGetPrixGameRankRequest->Id = Id;
    clientGetPrixGameRankRequest->Settle = Settle;
    const auto reply = co_await Ask<ClientGetPrixGameRankResponse>(clientGetPrixGameRankRequest);
    co_return co_await Client.CharacterModule->WithSnaps(reply.Data(&ClientGetPrixGameRankResponse::Members));
}

Task<bool> PrixGameModule::TryApplyGame(Int32 Id) {
    const auto request = MakeRef<ClientApplyPrixGameInfoRequest>();
    request->Id = Id;
    co_return (co_await Ask<ClientApplyPrixGameInfoResponse>(request)).IsSuccess();
}

Task<bool> PrixGameModule::GetPrixZTCInfo() {
    co_return (co_await Ask<GetPrixZTCInfoRes>(MakeRef<GetPrixZTCInfoReq>()))->isHaveQualified;
}

}  // namespace Kavra::Client::Modules
