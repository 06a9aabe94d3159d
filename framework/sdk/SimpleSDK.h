#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/sdk/ISDK.h"
#include "framework/sdk/Notification.h"

namespace Global::Common::SDK {

using PayCallback = std::function<void(std::int32_t id)>;

// The way to the publisher, for login, payment, agreements, support and analytics. Calls return at once;
// results arrive as events:
//
//     SimpleSDK& sdk = SimpleSDK::Instance();
//     sdk.Subscribe(SDKEventType::LoginSuccess, EventCallback::Of<&LoginWindow::OnLogin>(this));
//     sdk.Login(true);
//
// Where the platform has no Java side, every call has a fixed answer and no event comes. Main thread only.
class SimpleSDK final : public Notification<SimpleSDK> {
public:
    static constexpr std::string_view kFullTypeName = "Global.Common.SDK.SimpleSDK";
    using Notification::Notification;

    void InitSDK() { sdkInstance_->InitSDK(); }
    void Login(bool isAuto);
    void Logout() { sdkInstance_->ShowLogout(); }
    void SwitchAccount() { sdkInstance_->SwitchAccount(); }
    void LoginState() { sdkInstance_->LoginState(); }
    // The result comes as the event PayResult; `onPay` is not called.
    void Pay(const Varnis::Ref<SDKEventData::Map>& data, PayCallback onPay);
    void UpdatePlayerInfo(const Varnis::Ref<GamePlayerInfo>& info);
    void ExitGame() { sdkInstance_->ExitGame(); }

    void OpenUrl(std::string_view url, std::string_view userAgent) { sdkInstance_->OpenUrl(url, userAgent); }
    std::string DoPhoneInfo() { return sdkInstance_->DoPhoneInfo(); }
    // Whether the publisher offers support. Where it does, there are also agreements to show.
    bool HasSupport() { return sdkInstance_->IsHasRequest("support"); }
    void DoSupport() { sdkInstance_->DoSupport(); }
    void DoAnyFunction(std::string_view funcName, SDKEventData& data) {
        sdkInstance_->DoAction(funcName, data);
    }

    // Whether the player has accepted the privacy terms. If not, the event PrivacyApply follows as soon as
    // they are accepted.
    bool PrivacyApplied() { return sdkInstance_->PrivacyApplied(); }
    bool IsGameReady() { return sdkInstance_->IsGameReady(); }
    void ShowAgreementPrivacyUrl() { sdkInstance_->ShowAgreementPrivacyUrl(); }
    void ShowAgreementReadUrl() { sdkInstance_->ShowAgreementReadUrl(); }
    void ShowKidsModel() { sdkInstance_->ShowKidsModel(); }

    void Fire(const std::string& message) override;

    // The player's orders that are not settled yet. A change is on the disk when the call returns.
    void SaveOrder(std::string_view uuid, std::string_view orderID);
    std::vector<std::string> GetOrderList(std::string_view uuid) const;
    void RemoveOrder(std::string_view uuid, std::string_view orderID);

private:
    void Init() override;

    Varnis::Ref<ISDK> sdkInstance_;
    PayCallback payCallback_;
};

}  // namespace Global::Common::SDK
