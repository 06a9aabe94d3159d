#include "app/screens/hud/Homecoming.h"

#include "app/battle/session/MatchManager.h"
#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "framework/sdk/SimpleSDK.h"

namespace Quen::Homecoming {

using Varnis::Ref;
using Varnis::Task;

void EndLoading() {
    if (const auto loading = UIManager::Instance().GetUI(UITag::Loading)) loading->Close();
    AudioMixerManager::Instance().LeaveBGM("Loading");
}

void BeginFirstSteps() {
    constexpr int kGuideMap = 1031;
    GameGlobal::GameDataModule()->GameMode = Kavra::Data::Info::GameMode::GUIDE;
    MatchManager::Instance().StartSingleGame(kGuideMap, EndLoading, MatchState::TimeSingle);
}

Task<> ShowWeekSign() {
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    if (co_await client->ActivityModule->IsWeekSignReward() && client == GameGlobal::Client())
        UIManager::Instance().OpenUI(UITag::WeekSignWnd);
}

void TellPublisher() {
    using namespace Global::Common::SDK;
    const auto& client = *GameGlobal::Client();
    const auto& role = *client.CharacterModule->RoleInfo;
    const auto info = Varnis::MakeRef<GamePlayerInfo>();
    info->ServerID = role.server_id.View();  // null texts would be left out
    if (const auto& server = client.LastServerInfo()) info->ServerName = server->name;
    info->Balance = std::to_string(role.diamond);
    info->PlayerLevel = std::to_string(client.CharacterModule->GetLevelAndExp().Level);
    info->uuid = info->ClubRoleID = role.uuid;
    info->name = info->ClubRoleName = role.name;
    info->ClubID = info->ClubName = role.club_uuid.View();
    SimpleSDK::Instance().UpdatePlayerInfo(info);
}

}  // namespace Quen::Homecoming
