#include "client/modules/BattleModule.h"

#include <algorithm>
#include <utility>

#include "client/modules/CharacterModule.h"
#include "client/modules/RankModule.h"
#include "framework/core/base/Latest.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client::Modules {

BattleModule::BattleModule(KavraClient& client) : ServiceModule(client) {
    // Clients without design tables log in, too.
    const auto* const tables = Latest<const Data::GameDataManager>::Get();
    if (tables == nullptr) return;
    Level.AddRange(tables->MapTemplates.Keys());
    Level.Sort();
    if (Level.Count() > 0) SelectLevel = Level[0];
}

bool BattleModule::IsNewGuide() const {
    const CharacterModule& character = *Client.CharacterModule;
    return character.IsNew() && character.GuidanceTypeValue == GuidanceType::PlayerWorld2;
}

void BattleModule::CloseGuide() {
    ++CombatGuideStep;
    CombatGuideStepFinishTime = 0;
}

Task<> BattleModule::ClientBattleResultRequest(Int32 index, Int32 time) {
    last_ClientBattleResultRequest->index = index;
    last_ClientBattleResultRequest->time = time;
    const auto reply = co_await Ask(last_ClientBattleResultRequest, last_ClientBattleResultResponse);
    if (reply.IsSuccess()) Client.RankModule->Data->Put(SelectLevel, reply->mintime);
}

Task<Ref<Array<Ref<ItemSnap>>>> BattleModule::C2S_BattleMatchResult(Int32 level, Int32 rank, Int32 index) {
    last_BattleMatchResultRequest->rank = rank;
    last_BattleMatchResultRequest->level = level;
    last_BattleMatchResultRequest->index = index;
    last_BattleMatchResultRequest->role_id = Client.CharacterModule->GetUuid();
    const auto reply = co_await Ask(last_BattleMatchResultRequest, last_BattleMatchResultResponse);
    co_return reply.Data(&BattleMatchResultResponse::items);
}

void BattleModule::B2S_BattleTaskInfoRequest(Int32 type, Numbers param) {
    last_BattleTaskInfoRequest->tasktype = type;
    last_BattleTaskInfoRequest->_params = std::move(param);
    GameSession.Request(last_BattleTaskInfoRequest, [](const auto*, const auto&) {});
}

void BattleModule::Disposing() {
    CombatGuideStep = 0;
    CombatGuideStepFinishTime = 0;
    Drop(last_ClientBattleResultRequest, last_ClientBattleResultResponse, last_BattleMatchResultRequest,
         last_BattleMatchResultResponse, last_BattleTaskInfoRequest);
}

}  // namespace Kavra::Client::Modules
