#include "app/screens/account/EnterGame.h"

#include "app/core/GameGlobal.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GuideModule.h"
#include "client/modules/LoginModule.h"

namespace Quen {

Varnis::Task<> EnterGame(Varnis::Text roleId) {
    const auto client = GameGlobal::Client();
    UIManager::Instance().OpenUI(UITag::HUD);
    UIManager::Instance().OpenUI(UITag::Loading);
    co_await client->CharacterModule->C2S_CharacterEnterGameRequest(std::move(roleId), "");
    if (client != GameGlobal::Client()) co_return;  // he has gone meanwhile
    if (client->CharacterModule->RoleInfo == nullptr) {
        UIManager::Instance().UnCacheAll(false);
        UIManager::Instance().OpenUI(UITag::Login);
        FloatingTipsManager::Instance().Fire("服务器验证失败！");
        co_return;
    }
    client->LoginModule->IsLogind = true;
    co_await client->GuideModule->InitGuide();
}

}  // namespace Quen
