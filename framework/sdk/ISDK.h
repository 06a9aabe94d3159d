#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/sdk/SDKEventData.h"

namespace Global::Common::SDK {

// The publisher's SDK, as the game calls it. What takes time is answered by an event (see SimpleSDK). Main
// thread only.
class ISDK {
public:
    virtual ~ISDK() = default;

    // The last answers of AppID and Channel.
    virtual std::int32_t AppId() const = 0;
    virtual std::int32_t ChannelID() const = 0;
    virtual std::int32_t AppID() = 0;
    virtual std::int32_t Channel() = 0;

    virtual void InitSDK() = 0;
    virtual void ShowLogin(bool isAuto) = 0;
    virtual void ShowLogin(std::string_view loginType) = 0;
    // Without this one, a literal would be converted to bool.
    void ShowLogin(const char* loginType) { ShowLogin(std::string_view(loginType)); }
    virtual void ShowLogout() = 0;
    virtual void SwitchAccount() = 0;
    // Not 0 when a player is logged in.
    virtual std::int32_t LoginState() = 0;

    virtual void ShowUserCenter() = 0;
    virtual void HideUserCenter() = 0;
    virtual void ShowToolBar() = 0;
    virtual void HideToolBar() = 0;

    virtual std::string PayItem(SDKEventData& data) = 0;
    virtual void ShowShare(SDKEventData& data) = 0;
    virtual void SetPlayerInfo(SDKEventData& data) = 0;
    // GetUserInfo and GetPlatformInfo ask the SDK once and keep the answer. Null where there is no SDK.
    virtual Varnis::Ref<SDKEventData> GetUserInfo() = 0;
    virtual Varnis::Ref<SDKEventData> GetPlatformInfo() = 0;
    virtual std::string DoPhoneInfo() = 0;

    virtual void OpenUrl(std::string_view url, std::string_view agent) = 0;
    virtual void DoSupport() = 0;
    // Whether the SDK supports a request of this name, such as "support".
    virtual bool IsHasRequest(std::string_view requestType) = 0;
    // Calls any function that the SDK knows by name.
    virtual void DoAction(std::string_view funcName, SDKEventData& data) = 0;

    // Whether the player has accepted the privacy terms.
    virtual bool PrivacyApplied() = 0;
    virtual bool IsGameReady() = 0;
    // Show the pages of the agreements in the browser.
    virtual void ShowAgreementPrivacyUrl();
    virtual void ShowAgreementReadUrl();
    // No SDK offers the next two functions yet.
    virtual void ShowKidsModel() {}
    virtual void PhoneInfo() {}

    // Where there is an SDK, the next five functions raise NotSupportedException, since none offers them yet.
    virtual std::int32_t NetworkFunction() = 0;
    virtual void StartLocalPush(SDKEventData& data) = 0;
    virtual void SuspendLocalPush(std::string_view id) = 0;
    virtual void SuspendAllPush() = 0;
    virtual void GetAddressList() = 0;

    virtual void Destroy() = 0;
    virtual void ExitGame() = 0;
};

}  // namespace Global::Common::SDK
