/*
 * Turns the ISDK interface into calls on one Java object, each with a method name and a short list
 * of arguments. SDKEventData crosses as the text of Data2String, and answers come back as text,
 * number or flag. The user and platform records are fetched at the first request and then shared
 * by later callers. Five operations throw NotSupportedException without a call to Java.
 */
#pragma once

#include <initializer_list>
#include <memory>

#include "framework/core/base/Exceptions.h"
#include "framework/sdk/ISDK.h"
#include "framework/sdk/SDKKey.h"
#include "platform/engine/JavaSide.h"

namespace Global::Common::SDK {

// Calls the SDK's object on the Java side. An error in a call is logged, and the answer is then empty.
class SimpleAndroid final : public ISDK {
public:
    // Raises a JavaError when the SDK is not installed on the Java side.
    explicit SimpleAndroid(Engine::IJavaSide& java);

    // Gives the number that AppID() last stored, and 0 before that. It does not ask the SDK
    // itself.
    std::int32_t AppId() const override { return appId_; }
    std::int32_t ChannelID() const override { return channelId_; }
    // Reads the platform record, which costs a Java call just the first time, and stores the
    // number for AppId().
    std::int32_t AppID() override { return appId_ = GetPlatformInfo()->GetAsInt(SDKKey::AppId); }
    std::int32_t Channel() override { return channelId_ = GetPlatformInfo()->GetAsInt(SDKKey::ChannelId); }

    using ISDK::ShowLogin;
    void InitSDK() override { CallSDK("callInit"); }
    void ShowLogin(bool isAuto) override { CallSDK("callLogin", {isAuto}); }
    void ShowLogin(std::string_view loginType) override { CallSDK("callLogin", {loginType}); }
    void ShowLogout() override { CallSDK("callLogout"); }
    void SwitchAccount() override { CallSDK("callSwitchAccount"); }
    // A failed call gives 0, which a caller can't tell from an answer of 0.
    std::int32_t LoginState() override { return CallSDK<std::int32_t>("callLoginState"); }

    void ShowUserCenter() override { CallSDK("callPersonCenter"); }
    void HideUserCenter() override { CallSDK("callHidePersonCenter"); }
    void ShowToolBar() override { CallSDK("callToolBar"); }
    void HideToolBar() override { CallSDK("callHideToolBar"); }

    std::string PayItem(SDKEventData& data) override {
        return CallSDK<std::string>("callPayItem", {data.Data2String()});
    }
    void ShowShare(SDKEventData& data) override { CallSDK("cllShare", {data.Data2String()}); }
    void SetPlayerInfo(SDKEventData& data) override { CallSDK("callUserData", {data.Data2String()}); }
    Varnis::Ref<SDKEventData> GetUserInfo() override { return AskOnce(userData_, "callUserData"); }
    Varnis::Ref<SDKEventData> GetPlatformInfo() override {
        return AskOnce(platformData_, "callPlatformData");
    }
    std::string DoPhoneInfo() override { return CallSDK<std::string>("callPhoneInfo"); }

    void OpenUrl(std::string_view url, std::string_view agent) override { CallSDK("OpenUrl", {url, agent}); }
    void DoSupport() override { CallSDK("callSupport"); }
    // The interface returns nothing here, so the text from DoAnyFunction is dropped.
    void DoAction(std::string_view funcName, SDKEventData& data) override { DoAnyFunction(funcName, data); }
    std::string DoAnyFunction(std::string_view funcName, SDKEventData& data) {
        return CallSDK<std::string>("callAnyFunction", {funcName, data.Data2String()});
    }
    void CopyClipboard(SDKEventData& data) { CallSDK("callCopyClipboard", {data.Data2String()}); }
    // A failed call counts as a no.
    bool IsHasRequest(std::string_view requestType) override {
        return CallSDK<bool>("callIsHasRequest", {requestType});
    }

    // The SDK lets the game run only with the player's consent.
    bool PrivacyApplied() override { return IsGameReady(); }
    // False as well when the call fails, so PrivacyApplied() then reports no consent.
    bool IsGameReady() override { return CallSDK<bool>("callIsGameReady"); }

    // These throw outside CallSDK, so nothing here catches or logs the exception before it reaches
    // the caller.
    std::int32_t NetworkFunction() override { throw Varnis::NotSupportedException(); }
    void StartLocalPush(SDKEventData&) override { throw Varnis::NotSupportedException(); }
    void SuspendLocalPush(std::string_view) override { throw Varnis::NotSupportedException(); }
    void SuspendAllPush() override { throw Varnis::NotSupportedException(); }
    void GetAddressList() override { throw Varnis::NotSupportedException(); }

    void Destroy() override { CallSDK("callDestroy"); }
    // Quits the application, unless the SDK answers that it does this itself.
    void ExitGame() override;

private:
    // Result defaults to void, so a call without an answer names no type. Another type needs a
    // default value, since that is what a failed call returns.
    template <class Result = void>
    Result CallSDK(std::string_view method, std::initializer_list<Engine::JavaValue> arguments = {}) const;
    Varnis::Ref<SDKEventData> AskOnce(Varnis::Ref<SDKEventData>& data, std::string_view method) const;

    std::shared_ptr<Engine::IJavaObject> jObj_;
    // Both records are null until the first request. No method resets them, so later changes on
    // the Java side are not seen.
    Varnis::Ref<SDKEventData> userData_;
    Varnis::Ref<SDKEventData> platformData_;
    std::int32_t appId_ = 0;
    std::int32_t channelId_ = 0;
};

}  // namespace Global::Common::SDK
