/*
 * Answers the whole ISDK interface with constants and keeps no state, so calls may come in any
 * order. Operations that would show something or report data do nothing. The answers let the game
 * past the consent and readiness checks, while optional requests are reported as absent.
 */
#pragma once

#include "framework/sdk/ISDK.h"

namespace Global::Common::SDK {

// Stands in where there is no publisher: gives fixed answers, and allows everything.
class SimpleStandalone final : public ISDK {
public:
    std::int32_t AppId() const override { return 160; }
    std::int32_t ChannelID() const override { return 1; }
    std::int32_t AppID() override { return AppId(); }
    std::int32_t Channel() override { return ChannelID(); }

    using ISDK::ShowLogin;
    void InitSDK() override {}
    void ShowLogin(bool) override {}
    void ShowLogin(std::string_view) override {}
    void ShowLogout() override {}
    void SwitchAccount() override {}
    std::int32_t LoginState() override { return 0; }

    void ShowUserCenter() override {}
    void HideUserCenter() override {}
    void ShowToolBar() override {}
    void HideToolBar() override {}

    std::string PayItem(SDKEventData&) override { return ""; }
    void ShowShare(SDKEventData&) override {}
    void SetPlayerInfo(SDKEventData&) override {}
    Varnis::Ref<SDKEventData> GetUserInfo() override { return nullptr; }
    // Null, unlike in SimpleAndroid, which returns a record even after a failed call. Callers have
    // to check.
    Varnis::Ref<SDKEventData> GetPlatformInfo() override { return nullptr; }
    std::string DoPhoneInfo() override { return ""; }

    void OpenUrl(std::string_view, std::string_view) override {}
    void DoSupport() override {}
    // Makes SimpleSDK::HasSupport() false, so the game has no support to offer.
    bool IsHasRequest(std::string_view) override { return false; }
    void DoAction(std::string_view, SDKEventData&) override {}

    bool PrivacyApplied() override { return true; }
    bool IsGameReady() override { return true; }

    // SimpleAndroid throws for this and the four operations below; here they do nothing.
    std::int32_t NetworkFunction() override { return 0; }
    void StartLocalPush(SDKEventData&) override {}
    void SuspendLocalPush(std::string_view) override {}
    void SuspendAllPush() override {}
    void GetAddressList() override {}

    void Destroy() override {}
    void ExitGame() override {}
};

}  // namespace Global::Common::SDK
