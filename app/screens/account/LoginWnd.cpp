#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/screens/account/EnterGame.h"
#include "app/screens/account/LastPlayer.h"
#include "app/ui/UIManager.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/LoginModule.h"
#include "framework/core/util/TextUtils.h"
#include "framework/sdk/SimpleSDK.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/text/Markup.h"
#include "framework/uikit/text/TextInput.h"

namespace Quen {

using Global::Common::SDK::EventCallback;
using Global::Common::SDK::SDKEventArgs;
using Global::Common::SDK::SDKEventData;
using Global::Common::SDK::SDKEventType;
using Global::Common::SDK::SimpleSDK;
using Kavra::Client::EventConstants;
using Varnis::Ref;
using Varnis::Task;

namespace {

// The login: by the publisher's account, or by a name and a password. A player without a role continues with
// the character creation.
class LoginWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        SimpleSDK::Instance().ShowKidsModel();
        check_ = Part<Kui::Button>("btn_check");
        check_->SetSelected(true);
        const LastPlayer last = LastPlayer::Read();
        if (last.HasTyped) {
            Part("account_input/content")->SetText(last.Names.front());
            Part("password_input/content")->SetText(last.Password);
        }
        // The kept password goes with its name only. Whoever types that name again needs none.
        Part("account_input/content")->On(Kui::Events::Changed).Add([this, last] {
            const auto password = Part("password_input/content");
            if (password->Text() == last.Password && last.Meant(TypedName()) != last.Names.front())
                password->SetText("");
        });
        if (!last.Owner.empty())
            Part<Kui::TextInput>("account_input/content")
                ->SetPrompt(Kui::AsWritten(PlayerNames::OneLine(last.Owner)));
        OnTap("btn_login", [this] {
            if (check_->IsSelected()) BeginNamed();
        });
        for (const char* const input : {"account_input/content", "password_input/content"})
            OnEnter(input, "btn_login");
        Part<Kui::Button>("startBtn")->SetCallsForFocus(true);
        // Whoever one sees above it: the name in its field, or else the player of this machine.
        OnTap("startBtn", [this] {
            if (!HasName() || check_->IsSelected()) BeginNamed();
        });
        OnTap("btn_gg", [] { UIManager::Instance().OpenUI(UITag::Notice); });
        SetPage("support", SimpleSDK::Instance().HasSupport());
        OnTap("btn_fk", [] { SimpleSDK::Instance().DoSupport(); });
        OnTap("btn_user_agreement", [] { SimpleSDK::Instance().ShowAgreementReadUrl(); });
        OnTap("btn_private_policy", [] { SimpleSDK::Instance().ShowAgreementPrivacyUrl(); });
        OnTap("ageTipBtn", [this] { SetPage("showAgeTip", 1); });
        OnTap(Part<Kui::Component>("ageTip")->CloseButton(), [this] { SetPage("showAgeTip", 0); });
        SimpleSDK::Instance().Subscribe(SDKEventType::LoginSuccess,
                                        EventCallback::Of<&LoginWnd::OnSDKLoginSuccess>(this));
        // The connection was lost during the login, and is back.
        OnEvent(EventConstants::OnReconnectSuccess, [this] { return DoLogin(); });
        RefreshBottomText();
        SetPage("isEditor", 0);
    }
    Task<> Refresh() override {
        PlayEffect(Part<Kui::Graph>("water_eff"), "登录/水特效");
        PlayEffect(Part<Kui::Graph>("water_eff2"), "登录/水_溅射");
        AudioMixerManager::Instance().PlayActiveEffectAudio("Loginwater");
        co_return;
    }
    void OnHide() override {
        SetBusy(false);
        AudioMixerManager::Instance().StopAndClearEffectAudio();
    }
    void Disposing() override {
        SimpleSDK::Instance().UnSubscribe(SDKEventType::LoginSuccess,
                                          EventCallback::Of<&LoginWnd::OnSDKLoginSuccess>(this));
        UIBaseWnd::Disposing();
    }

private:
    void RefreshBottomText() {
        const auto& alerts = Kavra::Data::GameDataManager::Instance().AlertConstants;
        for (int i = 1; i <= 3; ++i)
            if (const Varnis::Text* const text = alerts.Find(10000 + i))
                Part("txt_message" + std::to_string(i))->SetText(Lang(*text));
    }

    // ---- The login. A second tap waits for the first one's answer.

    std::string TypedName() const { return Part("account_input/content")->Text(); }
    bool HasName() const { return !Varnis::CUtils::Trim(TypedName()).empty(); }
    // Without a name, it is the player of this machine. Whoever types the last name need not remember its
    // password.
    void BeginNamed() {
        const LastPlayer last = LastPlayer::Read();
        std::string password = Part("password_input/content")->Text();
        if (hasSdk_ && (!HasName() || (password.empty() && last.IsOwner(TypedName()))))
            return SimpleSDK::Instance().Login(false);
        const std::string account = last.Meant(TypedName());
        if (password.empty() && account == last.Names.front()) password = last.Password;
        LogIn(account, password, true);
    }
    void OnSDKLoginSuccess(const Ref<SDKEventArgs>& args) {
        hasSdk_ = args != nullptr;
        if (!hasSdk_) return;
        Log().Info("SDKEventType.LoginSuccess " + Global::Common::SDK::WithoutToken(args->ToString()));
        LogIn(args->Data->Get("user_id"), args->Data->Get("user_token"), false);
    }
    void LogIn(const std::string& account, const std::string& token, bool isTyped) {
        if (isBusy_) return;
        const auto login = GameGlobal::Client()->LoginModule;
        login->AccountID = account;
        login->Token = token;
        login->IsTyped = isTyped;
        Begin(DoLogin());
    }

    void SetBusy(bool isBusy) {
        isBusy_ = isBusy;
        SetPage("isConnecting", isBusy);
    }
    Task<> DoLogin() {
        const auto client = GameGlobal::Client();
        attempt_.End();
        SetBusy(true);
        const bool hasRoles = co_await Here(attempt_.Wait(FetchRoles(client)));
        SetBusy(false);
        if (!hasRoles || client != GameGlobal::Client()) co_return;
        Close();
        const auto& roles = client->CharacterModule->CharacterList;
        if (roles != nullptr && roles->Count() > 0) {
            Begin(EnterGame(*roles->Keys().begin()));
            co_return;
        }
        UIManager::Instance().OpenUI(UITag::CreateCharacter);
        client->LoginModule->IsLogind = true;
    }

    static Task<bool> FetchRoles(Ref<GameGlobal::KavraClient> client) {
        bool isIn = client->LoginModule->IsIn();
        try {
            isIn = isIn || co_await client->LoginModule->Connect();
            if (isIn && co_await client->CharacterModule->C2S_GetCharacterRequest()) co_return true;
        } catch (const std::exception& error) {
            Log().Error("The login came to nothing", error);
        }
        // A lost connection has a dialog of its own, so nothing is said here.
        const bool isAsked = isIn && !client->GameSession().IsConnected();
        if (isAsked || client != GameGlobal::Client()) co_return false;
        std::string reason = "服务器验证失败！";
        const auto& answer = client->LoginModule->response;
        if (!isIn && answer && answer->InnerResponse)  // the gate has refused him
            reason = answer->s2c_msg.Str();
        else if (!client->GameSession().IsConnected())
            reason = "那边现在没有人应答，等一会儿再来！";
        else if (!isIn && answer && !answer->s2c_msg.IsNullOrEmpty())  // the game server has
            reason = answer->s2c_msg.Str();
        FloatingTipsManager::Instance().Fire(reason);
        co_return false;
    }

    Kui::Ref<Kui::Button> check_;
    bool hasSdk_ = true;  // false when the publisher has no login; then "startBtn" also takes the typed name
    Varnis::Stay attempt_;
    bool isBusy_ = false;  // the last attempt still waits for an answer
};

}  // namespace

Ref<UIBaseWnd> MakeLoginWnd() {
    return Varnis::MakeRef<LoginWnd>();
}

}  // namespace Quen
