#include "app/screens/account/EnterGame.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/screens/account/LastPlayer.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GuideModule.h"
#include "client/modules/LoginModule.h"
#include "framework/sdk/SimpleSDK.h"
#include "platform/engine/FreeMemory.h"

namespace Quen {

namespace {

void ReportNewRole(const Kavra::Data::Info::QuenRoleInfo& role) {
    const auto info = Varnis::MakeRef<Global::Common::SDK::GamePlayerInfo>();
    info->ServerID = role.server_id.View();  // null texts would be left out
    if (const auto& server = GameGlobal::Client()->LastServerInfo()) info->ServerName = server->name;
    info->PlayerLevel = std::to_string(role.Level);
    info->uuid = info->ClubRoleID = role.uuid;
    info->name = info->ClubRoleName = role.name;
    info->ClubID = info->ClubName = role.club_uuid.View();
    info->PlayerGender = role.sex != 0 ? "男" : "女";
    info->Power = info->ProfessionId = info->Profession = info->Friendlist = "";
    info->IsCreate = true;
    Global::Common::SDK::SimpleSDK::Instance().UpdatePlayerInfo(info);
}

// The server pushes the role by itself, maybe after its answer. Nothing comes when it has refused the player.
Varnis::Task<> WaitForRole(Varnis::Ref<GameGlobal::KavraClient> client) {
    constexpr float kLongest = 10, kStep = 0.1F;  // in seconds
    for (float waited = 0; waited < kLongest; waited += kStep) {
        const bool isOnItsWay = client->HasEnteredGame() && client->CharacterModule->RoleInfo == nullptr &&
                                client->GameSession().IsConnected();
        if (!isOnItsWay) co_return;
        co_await Utilities::Delay(kStep);
    }
}

}  // namespace

Varnis::Task<> EnterGame(Varnis::Text roleId, bool isNew) {
    const auto client = GameGlobal::Client();
    // No step of the tutorial shows until InitGuide has asked the server for the current one.
    client->GuideModule->CurrentGuideStepId = 0;
    UIManager::Instance().OpenUI(UITag::HUD);
    UIManager::Instance().OpenUI(UITag::Loading);
    try {
        co_await client->CharacterModule->C2S_CharacterEnterGameRequest(std::move(roleId), "");
    } catch (const std::exception& error) {
        Log().Error("Nobody has let the player in", error);
    }
    co_await WaitForRole(client);
    // The dialog for lost connections takes over.
    if (!client->GameSession().IsConnected()) co_return;
    if (client != GameGlobal::Client()) co_return;  // logged out meanwhile
    if (client->CharacterModule->RoleInfo == nullptr) {
        UIManager::Instance().UnCacheAll(false);
        UIManager::Instance().OpenUI(UITag::Login);
        FloatingTipsManager::Instance().Fire("服务器验证失败！");
        co_return;
    }
    LastPlayer::Keep(*client);
    if (isNew) ReportNewRole(*client->CharacterModule->RoleInfo);
    client->LoginModule->IsLogind = true;
    co_await client->GuideModule->InitGuide();
    // Most memory of the start is free now. This takes some 20 ms, which the loading screen hides.
    Engine::ReturnFreeMemory();
    const auto hub = UIManager::Instance().GetUI(UITag::HUD);
    if (hub && client == GameGlobal::Client()) hub->ShowGuide();
}

}  // namespace Quen
