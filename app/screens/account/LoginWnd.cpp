#include "app/core/AudioMixerManager.h"
#include "app/core/ClientFollower.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/figures/GraphEffect.h"
#include "app/screens/account/EnterGame.h"
#include "app/ui/Doors.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/LocalDataModule.h"
#include "client/modules/LoginModule.h"
#include "framework/core/util/Base64.h"
#include "framework/core/util/Utf16.h"
#include "framework/sdk/SimpleSDK.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Graph.h"

namespace Quen {

using Global::Common::SDK::EventCallback;
using Global::Common::SDK::SDKEventArgs;
using Global::Common::SDK::SDKEventData;
using Global::Common::SDK::SDKEventType;
using Global::Common::SDK::SimpleSDK;
using Kavra::Client::EventConstants;
using Kavra::Client::Engine::LocalDataModule;
using Varnis::Ref;
using Varnis::Task;

namespace {

constexpr std::string_view kAccountKey = "ACCOUNT";
constexpr std::string_view kPasswordKey = "PWD";

// Former versions kept it in the preferences, as Base64.
void TakePasswordOutOfPreferences() {
    Engine::Application& application = Engine::Application::Current();
    const std::string former = application.Preferences().GetText(kPasswordKey);
    if (former.empty()) return;
    try {
        application.Secrets().Set(kPasswordKey, std::string(Varnis::AsText(Varnis::Base64::Decode(former))));
    } catch (const Varnis::FormatException&) {
        Log().Warn("The password of a former version cannot be read.");
    }
    application.Preferences().Remove(kPasswordKey);
}

// The way into the game: by the publisher's account, or by a name and a password. Whoever has no role yet
// goes on to the character creation.
class LoginWnd final : public UIBaseWnd {
public:
    // It is made anew for each login.
    void Close() override {
        CloseForGood();
        AudioMixerManager::Instance().StopAndClearEffectAudio();
    }

protected:
    Task<> OnAwake() override {
        SimpleSDK::Instance().ShowKidsModel();
        InitComponents();
        BindEvent();
        water_.Play(View()->Child<Kui::Graph>("water_eff"), "登录/水特效");
        splash_.Play(View()->Child<Kui::Graph>("water_eff2"), "登录/水_溅射");
        AudioMixerManager::Instance().PlayActiveEffectAudio("Loginwater");
        RefreshBottomText();
        co_return;
    }
    void OnShown() override {
        UIBaseWnd::OnShown();
        View()->Controller("isEditor")->Select(0);
    }
    void Disposing() override {
        client_.Stop();
        SimpleSDK::Instance().UnSubscribe(SDKEventType::LoginSuccess,
                                          EventCallback::Of<&LoginWnd::OnSDKLoginSuccess>(this));
        UIBaseWnd::Disposing();
    }

private:
    Kui::Ref<Kui::Node> Input(const char* name) const {
        return View()->Child<Kui::Component>(name)->Child("content");
    }

    void InitComponents() {
        check_ = View()->Child<Kui::Button>("btn_check");
        check_->SetSelected(true);
        TakePasswordOutOfPreferences();
        Input("account_input")->SetText(LocalDataModule::LoadData<std::string>(kAccountKey));
        Input("password_input")->SetText(Engine::Application::Current().Secrets().Get(kPasswordKey));
        Input("account_input")->On(Kui::Events::FocusLost).Add<&LoginWnd::SaveAccount>(this);
        Input("password_input")->On(Kui::Events::FocusLost).Add<&LoginWnd::SavePwd>(this);
    }

    void BindEvent() {
        View()->Child("btn_login")->OnClick().Add<&LoginWnd::OnLoginBtnClick>(this);
        View()->Child("startBtn")->OnClick().Add<&LoginWnd::OnStartClick>(this);
        Doors::Lead(View()->Child("btn_gg"), UITag::Notice);
        View()->Child("btn_gg")->OnClick().Add([] { UIManager::Instance().OpenUI(UITag::Notice); });
        View()->Child("btn_fk")->OnClick().Add([] { SimpleSDK::Instance().DoSupport(); });
        const auto ageTip = View()->Controller("showAgeTip");
        View()->Child("ageTipBtn")->OnClick().Add([ageTip] { ageTip->Select(1); });
        View()->Child<Kui::Component>("ageTip")->Child("closeBtn")->OnClick().Add([ageTip] {
            ageTip->Select(0);
        });
        SimpleSDK::Instance().Subscribe(SDKEventType::LoginSuccess,
                                        EventCallback::Of<&LoginWnd::OnSDKLoginSuccess>(this));
        client_.Register<&LoginWnd::OnReconnected>(EventConstants::OnReconnectSuccess, this);
    }

    void RefreshBottomText() {
        const auto& alerts = Kavra::Data::GameDataManager::Instance().AlertConstants;
        for (int i = 1; i <= 3; ++i)
            if (const Varnis::Text* const text = alerts.Find(10000 + i))
                View()
                    ->Child("txt_message" + std::to_string(i))
                    ->SetText(Kavra::Data::GameDataManager::Lang(*text));
    }

    void SaveAccount() {
        const std::string account = Input("account_input")->Text();
        if (!account.empty()) LocalDataModule::SavingData(kAccountKey, account);
    }
    void SavePwd() {
        const std::string password = Input("password_input")->Text();
        if (!password.empty()) Engine::Application::Current().Secrets().Set(kPasswordKey, password);
    }

    // ---- The login. A second tap waits for the first one's answer.

    void OnLoginBtnClick() {
        if (check_->IsSelected()) Begin(Input("account_input")->Text(), Input("password_input")->Text());
    }
    void OnStartClick() {
        if (hasSdk_) return SimpleSDK::Instance().Login(false);
        Begin(Input("account_input")->Text(), Input("password_input")->Text());
    }
    void OnSDKLoginSuccess(const Ref<SDKEventArgs>& args) {
        hasSdk_ = args != nullptr;
        if (!hasSdk_) return;
        Log().Info("SDKEventType.LoginSuccess " + Global::Common::SDK::WithoutToken(args->ToString()));
        Begin(args->Data->Get("user_id"), args->Data->Get("user_token"));
    }
    void Begin(const std::string& account, const std::string& token) {
        if (isBusy_) return;
        const auto login = GameGlobal::Client()->LoginModule;
        login->AccountID = account;
        login->Token = token;
        static_cast<void>(DoLogin());
    }
    // The connection was lost on the way in, and is there again.
    void OnReconnected() {
        if (UIManager::Instance().IsOpen(*this)) static_cast<void>(DoLogin());
    }

    Task<> DoLogin() {
        const Ref<LoginWnd> self = Ref<Kui::Node>(shared_from_this()).As<LoginWnd>();
        const auto client = GameGlobal::Client();
        const int attempt = ++attempt_;
        isBusy_ = true;
        const bool hasRoles = co_await FetchRoles(client);
        if (attempt != attempt_ || IsDisposed()) co_return;
        isBusy_ = false;
        if (!hasRoles || client != GameGlobal::Client()) co_return;
        Close();
        const auto& roles = client->CharacterModule->CharacterList;
        if (roles != nullptr && roles->Count() > 0) {
            co_await EnterGame(*roles->Keys().begin());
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
        // Whoever has just lost the connection is asked about that.
        const bool isAsked = isIn && !client->GameSession().IsConnected();
        if (isAsked || client != GameGlobal::Client()) co_return false;
        const auto& answer = client->LoginModule->response;
        const bool isRefusedAtGate = !isIn && answer && answer->InnerResponse;
        FloatingTipsManager::Instance().Fire(isRefusedAtGate ? answer->s2c_msg.Str() : "服务器验证失败！");
        co_return false;
    }

    Kui::Ref<Kui::Button> check_;
    GraphEffect water_;
    GraphEffect splash_;
    ClientFollower client_;
    bool hasSdk_ = true;  // otherwise what is typed counts for both buttons
    int attempt_ = 0;
    bool isBusy_ = false;  // the last attempt goes on
};

}  // namespace

Ref<UIBaseWnd> MakeLoginWnd() {
    return Varnis::MakeRef<LoginWnd>();
}

}  // namespace Quen
