#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/sdk/SDKEventData.h"

namespace Global::Common::SDK {

// The publisher's SDK, as the game calls it. Whatever takes time is answered by an event (see SimpleSDK).
// Main thread only.
class ISDK {
public:
    virtual ~ISDK() = default;

    // What AppID and Channel answered last.
    virtual std::int32_t AppId() const = 0;
    virtual std::int32_t ChannelID() const = 0;
    virtual std::int32_t AppID() = 0;
    virtual std::int32_t Channel() = 0;

    virtual void InitSDK() = 0;
    virtual void ShowLogin(bool isAuto) = 0;
    virtual void ShowLogin(std::string_view loginType) = 0;
    // Not the flag, which a literal would become.
    void ShowLogin(const char* loginType) { ShowLogin(std::string_view(loginType)); }
    virtual void ShowLogout() = 0;
    virtual void SwitchAccount() = 0;
    // Not 0 when somebody is logged in.
    virtual std::int32_t LoginState() = 0;

    virtual void ShowUserCenter() = 0;
    virtual void HideUserCenter() = 0;
    virtual void ShowToolBar() = 0;
    virtual void HideToolBar() = 0;

    virtual std::string PayItem(SDKEventData& data) = 0;
    virtual void ShowShare(SDKEventData& data) = 0;
    virtual void SetPlayerInfo(SDKEventData& data) = 0;
    // Asked once. Null where there is no SDK.
    virtual Varnis::Ref<SDKEventData> GetUserInfo() = 0;
    virtual Varnis::Ref<SDKEventData> GetPlatformInfo() = 0;
    virtual std::string DoPhoneInfo() = 0;

    virtual void OpenUrl(std::string_view url, std::string_view agent) = 0;
    virtual void DoSupport() = 0;
    // Whether it knows what to do with a wish of that name, as "support".
    virtual bool IsHasRequest(std::string_view requestType) = 0;
    // Any function that the SDK knows by name.
    virtual void DoAction(std::string_view funcName, SDKEventData& data) = 0;

    // Whether the player has accepted the privacy terms.
    virtual bool PrivacyApplied() = 0;
    virtual bool IsGameReady() = 0;
    // The pages of the agreements, in the browser.
    virtual void ShowAgreementPrivacyUrl();
    virtual void ShowAgreementReadUrl();
    // No SDK has these two yet.
    virtual void ShowKidsModel() {}
    virtual void PhoneInfo() {}

    // NotSupportedException where there is an SDK, since none offers them yet.
    virtual std::int32_t NetworkFunction() = 0;
    virtual void StartLocalPush(SDKEventData& data) = 0;
    virtual void SuspendLocalPush(std::string_view id) = 0;
    virtual void SuspendAllPush() = 0;
    virtual void GetAddressList() = 0;

    virtual void Destroy() = 0;
    virtual void ExitGame() = 0;
};

}  // namespace Global::Common::SDK
