#include "app/screens/hud/HUDWnd.h"

#include <cmath>

#include "app/battle/runtime/FightRuntime.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/Upstairs.h"
#include "app/screens/hud/CharacterInfo.h"
#include "app/screens/hud/GameCountDown.h"
#include "app/screens/hud/GameDressUp.h"
#include "app/screens/hud/GamePlayerName.h"
#include "app/screens/hud/GameRoundOver.h"
#include "app/screens/hud/GameStart.h"
#include "app/screens/hud/GameSuccess.h"
#include "app/screens/hud/GameWatch.h"
#include "app/screens/hud/GameWeedOut.h"
#include "app/screens/hud/Gameoperate.h"
#include "app/ui/Doors.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/WelfareWndArgs.h"
#include "app/ui/content/UiExtensions.h"
#include "app/ui/redpoints/RedPointManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/FightAudioModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GuideModule.h"
#include "client/modules/RaceModule.h"
#include "framework/sdk/SimpleSDK.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Varnis::Ref;
using Varnis::Task;

Ref<UIBaseWnd> MakeHUDWnd() {
    Kui::Packages& packages = Kui::Root::Current().Packages();
    packages.Bind<CharacterInfo>("ui://HUDPackage/character_info");
    packages.Bind<ExpBar>("ui://HUDPackage/exp_bar");
    return Varnis::MakeRef<HUDWnd>();
}

// ---- The window

Task<> HUDWnd::OnAwake() {
    try {
        InitComponent();
        BindButtonEvent();
        RegisterEvent();
        HideAll();
        static_cast<void>(UpdateInfo());
        FloatingTipsManager::Instance().AddItemChange();
        startEffect_.Play(View()->Child<Kui::Graph>("btn_battle/startGameEff"),
                          "主界面2/开始游戏/开始游戏_tx");
        Preload();
    } catch (const std::exception& error) {
        Log().Error("The hub cannot begin", error);
        throw;
    }
    co_return;
}

void HUDWnd::InitComponent() {
    main_type_ = View()->Child<Kui::Group>("main_type");
    other_type_ = View()->Child<Kui::Group>("other_type");
    render_bg_ = View()->Child("render_bg");
    fps_ = View()->Child("fps");
    AddPart(gameplayername_type_);
    gameplayername_type_->Hide();
    AddPart(gameoperate_type_);
    AddPart(gamestart_type_);
    AddPart(gamecountdown_type_);
    AddPart(gameweedout_type_);
    AddPart(gameroundover_type_);
    AddPart(gamesuccess_type_);
    AddPart(gamedressup_type_);
    AddPart(gamewatch_type_);
    // What covers the whole screen has to do so in the parts, too.
    MakeSafeScreen();
    character_info_ = View()->Child<CharacterInfo>("character_info");
    coin_bar_ = View()->Child<CommonTopCoinBar>("coin_bar");
    CallMeInFrames();
}

template <class T>
void HUDWnd::AddPart(Ref<T>& part) {
    part = Varnis::MakeRef<T>();
    part->Init();
    part->AddTo(View());
    parts_.push_back(part);
}

void HUDWnd::BindButtonEvent() {
    BindDoor("btn_battle", UITag::RaceMode);
    BindDoor("btn_club", UITag::Club);
    BindDoor("btn_bag", UITag::FightAudio);
    BindDoor("btn_store", UITag::Shop);
    BindDoor("btn_wardrobe", UITag::Wardrobe);
    BindDoor("btn_rank", UITag::RankingList);
    BindDoor("btn_setting", UITag::Setting);
    BindDoor("btn_email", UITag::Email);
    BindDoor("btn_lucky", UITag::Gacha);
    BindDoor("btn_achieve", UITag::Achievement);
    BindDoor("btn_social", UITag::Friend);
    BindDoor("btn_chat", UITag::Chat, false);
    BindDoor("btn_chat_big", UITag::Chat, false);
    BindDoor("btn_quest", UITag::Task);
    BindDoor("btn_event", UITag::NewHandActivity);
    BindDoor("btn_vip", UITag::Welfare);
    BindDoor("btn_prixGame", UITag::PrixGame);
    BindDoor("btn_ztc", UITag::PrixztcRegister);
    // It shows who he is, even where it leads nowhere.
    OpenOnClick("character_info", UITag::RoleInfo, true);
    const auto survey = Kavra::Data::GameDataManager::Instance().CommonTemplates.Get("SurveyAddress");
    const std::string address = survey ? std::string(survey->Value2) : "";
    View()->Controller("survey")->Select(address.empty() ? "none" : "some");
    View()->Child("btn_request")->OnClick().Add([address] {
        Global::Common::SDK::SimpleSDK::Instance().OpenUrl(address, "");
    });
    Doors::Lead(View()->Child("btn_piggy_bank"), UITag::Welfare);
    View()->Child("btn_piggy_bank")->OnClick().Add([this] {
        isShowEnterAni_ = true;
        UIManager::Instance().OpenUI(UITag::Welfare,
                                     Varnis::MakeRef<WelfareWndArgs>(WelfareWndArgs::OpenType::PigBank));
    });
}

void HUDWnd::BindDoor(const char* button, UITag tag, bool showsEntrance) {
    Doors::Lead(View()->Child(button), tag);
    OpenOnClick(button, tag, showsEntrance);
}

void HUDWnd::OpenOnClick(const char* button, UITag tag, bool showsEntrance) {
    View()->Child(button)->OnClick().Add([this, tag, showsEntrance] {
        isShowEnterAni_ = showsEntrance;
        UIManager::Instance().OpenUI(tag);
    });
}

void HUDWnd::RegisterEvent() {
    client_.Register<&HUDWnd::OnBattleStart>(EventConstants::OnEnterBattle, this);
    client_.Register<&HUDWnd::OnBattleEnd>(EventConstants::OnExitBattle, this);
    client_.Register<&HUDWnd::OnGameStartCount>(EventConstants::OnGameStartCount, this);
    client_.Register<&HUDWnd::OnGameOperate>(EventConstants::OnGameOperate, this);
    client_.Register<&HUDWnd::OnGameWeedOut>(EventConstants::OnGameWeedOut, this);
    client_.Register<&HUDWnd::OnGameWeedOutTransition>(EventConstants::OnGameWeedOutTransition, this);
    client_.Register<&HUDWnd::OnGameRoundOver>(EventConstants::OnGameRoundOver, this);
    client_.Register<&HUDWnd::OnGameSuccess>(EventConstants::OnGameSuccess, this);
    client_.Register<&HUDWnd::OnDressUp>(EventConstants::OnDressUp, this);
    client_.Register<&HUDWnd::OnGameWatch>(EventConstants::OnGameWatch, this);
    client_.Register<&HUDWnd::StartGame>(EventConstants::OnFightGuideComplete, this);
    client_.Register<&HUDWnd::OnReconnect>(EventConstants::OnReconnectSuccess, this);
    client_.Register<&HUDWnd::UpdateInfo>(
        [](GameGlobal::KavraClient & client) -> auto& { return client.CharacterModule->OnRoleInfoChange; },
        this);
    rooms_.Register();
}

void HUDWnd::Preload() {
    Fight::FightBase::Creat<Fight::FightRuntime>();
    MatchManager::Instance().InitConfig();
}

void HUDWnd::OnShown() {
    chat_.Begin(View()->Child<Kui::List>("btn_chat_big/chat_list"));
    UIBaseWnd::OnShown();
}

void HUDWnd::OnPause() {
    UIBaseWnd::OnPause();
    ShowLobbyScene(false);
}

void HUDWnd::OnResume() {
    UIBaseWnd::OnResume();
    SwitchHUD(true);
    if (!std::exchange(isShowEnterAni_, false)) return;
    View()->Transition("主界面进场")->Play();
    coin_bar_->PlayAni(0);
}

void HUDWnd::Disposing() {
    client_.Stop();
    rooms_.Stop();
    chat_.Stop();
    figure_.Remove();
    startEffect_.Stop();
    UIBaseWnd::Disposing();
}

void HUDWnd::Updating(double seconds) {
    UIBaseWnd::Updating(seconds);
    const auto frameTime = static_cast<float>(seconds);
    ShowFps(frameTime);
    for (const Ref<BaseHUDComp>& part : parts_) part->OnUpdate(frameTime);
}

void HUDWnd::ShowFps(float seconds) {
    if (!fps_) return;
    const bool isShown = GameGlobal::Instance().ShowFps();
    fps_->SetVisible(isShown);
    if (!isShown) return;
    delta_ += (seconds - delta_) * 0.1F;
    const int fps = delta_ > 0 ? static_cast<int>(std::ceil(1 / delta_)) : 0;
    if (std::exchange(fpsv_, fps) != fps) fps_->SetText(std::to_string(fps) + " FPS");
}

// ---- The player

Task<> HUDWnd::UpdateInfo(const Notify&) {
    const Ref<HUDWnd> self = Self();
    // It can open before the game has been entered. The first push of the role brings it back here.
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    if (!client || !client->CharacterModule->RoleInfo) co_return;
    // What it brings is not waited for.
    if (!std::exchange(isFirstGetData_, true)) static_cast<void>(FirstGetData());
    const auto isOver = [&] { return IsDisposed() || client != GameGlobal::Client(); };
    // Whoever gets no answer can play all the same.
    bool isGuided = false;
    try {
        isGuided = co_await client->GuideModule->IsFightGuider();
    } catch (const std::exception& error) {
        Log().Error("The hub has not heard whether he has learned to run", error);
    }
    if (isOver()) co_return;
    try {
        co_await (isGuided ? StartGuide() : StartGame());
    } catch (const std::exception& error) {
        Log().Error("The hub has not heard everything", error);
        if (!isOver()) EndLoading();
    }
}

// A lost connection takes questions along.
void HUDWnd::OnReconnect() {
    if (isFirstGetData_ && !hasFirstData_) static_cast<void>(FirstGetData());
}

Task<> HUDWnd::FirstGetData() {
    const Ref<HUDWnd> self = Self();
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    Upstairs::Instance().Messages().Login(std::string(client->CharacterModule->GetRoleId()));
    static_cast<void>(client->RaceModule->C2S_GetSeasonId());
    character_info_->RefreshInfo();
    coin_bar_->SetItemId({2, 3});
    co_await client->BagModule->C2S_GetBagInfo();
    if (IsDisposed()) co_return;
    coin_bar_->SetItemId({2, 3});
    co_await client->ActivityModule->C2S_GetActivityInfo();
    if (IsDisposed() || std::exchange(hasFirstData_, true)) co_return;
    static_cast<void>(CheckToShowWeekSign());
    static_cast<void>(client->FightAudioModule->RefreshAudioData());
    RedPointManager::Instance().ForceRefreshRedPointsByUITag(Info->Tag, View());
}

Task<> HUDWnd::CheckToShowWeekSign() {
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    if (co_await client->ActivityModule->IsWeekSignReward() && client == GameGlobal::Client())
        UIManager::Instance().OpenUI(UITag::WeekSignWnd);
}

// Also after each change of the role, which can come in the middle of a race.
Task<> HUDWnd::StartGame() {
    const Ref<HUDWnd> self = Self();
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    ShowGuide();
    if (showType == HUDType::Main) SwitchHUD(false);
    co_await figure_.Refresh();
    if (IsDisposed()) co_return;
    co_await client->RaceModule->GetSegment();
    if (IsDisposed() || client != GameGlobal::Client()) co_return;
    TellPublisher();
    EndLoading();
}

void HUDWnd::EndLoading() {
    UIManager::Instance().CloseIfOpen(UITag::Loading);
}

Task<> HUDWnd::StartGuide() {
    constexpr int kGuideMap = 1031;
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    co_await Utilities::Delay(3);
    if (client != GameGlobal::Client()) co_return;
    client->GameDataModule->GameMode = GameMode::GUIDE;
    MatchManager::Instance().StartSingleGame(kGuideMap, EndLoading, MatchState::TimeSingle);
}

void HUDWnd::TellPublisher() {
    using namespace Global::Common::SDK;
    const auto& client = *GameGlobal::Client();
    const auto& role = *client.CharacterModule->RoleInfo;
    const auto info = Varnis::MakeRef<GamePlayerInfo>();
    info->ServerID = role.server_id;
    if (const auto& server = client.LastServerInfo()) info->ServerName = server->name;
    info->Balance = std::to_string(role.diamond);
    info->PlayerLevel = std::to_string(client.CharacterModule->GetLevelAndExp().Level);
    info->uuid = info->ClubRoleID = role.uuid;
    info->name = info->ClubRoleName = role.name;
    info->ClubID = info->ClubName = role.club_uuid;
    SimpleSDK::Instance().UpdatePlayerInfo(info);
}

// ---- States

void HUDWnd::HideAll() {
    // Names belong to several states, and a thumb that waits for "Go" has to find its stick there.
    const bool hasControls = showType == HUDType::GameCountDown || showType == HUDType::Gameoperate;
    for (const Ref<BaseHUDComp>& part : parts_)
        if (part != gameplayername_type_ && !(hasControls && part == gameoperate_type_)) part->Hide();
    UiExtensions::Hide(other_type_, *View());
    UiExtensions::Hide(main_type_, *View());
}

void HUDWnd::ShowLobbyScene(bool isShown) {
    SceneManager::Instance().Object().SetActive(isShown);
}

void HUDWnd::SwitchHUD(bool ChangeBgm) {
    HideAll();
    // What the tutorial has to say here waits for the lobby.
    if (const auto guide = View()->TryChild("guide")) guide->SetVisible(HasGuide());
    ShowLobbyScene(false);
    const auto play = [&](const std::string& music) {
        if (ChangeBgm) AudioMixerManager::Instance().SwitchBGM(music);
    };
    switch (showType) {
        case HUDType::Main:
            play("HUD");
            gameplayername_type_->Hide();
            ShowMain();
            break;
        case HUDType::Gameoperate:
            play("map" + std::to_string(GameGlobal::GameDataModule()->CurrentRoundData.CurrentMapId));
            gameoperate_type_->ShowAll();
            ShowNames();
            break;
        case HUDType::GameStart:
            gameplayername_type_->Hide();
            gamestart_type_->Show();
            break;
        case HUDType::GameCountDown:
            play("GameCountDown");
            gamecountdown_type_->Show();
            gameoperate_type_->Show();
            gameplayername_type_->Show();
            break;
        case HUDType::GameWeedOut:
            play("RoundOut");
            gameweedout_type_->Show();
            ShowNames();
            break;
        case HUDType::GameWeedOutTransition:
            gameplayername_type_->OnWeedOutShow();
            break;
        case HUDType::GameRoundOver:
            play("RoundOver");
            gameplayername_type_->Hide();
            gameroundover_type_->Show();
            break;
        case HUDType::GameSuccess:
            play("RoundWin");
            gamesuccess_type_->Show();
            ShowNames();
            break;
        case HUDType::DressUp:
            gamedressup_type_->Show();
            break;
        case HUDType::GameWatch:
            gameoperate_type_->ShowWatch();
            gamewatch_type_->Show();
            ShowNames();
            break;
        case HUDType::Other:
        case HUDType::None:
            break;
    }
}

// Whoever comes back into a race has not seen its count-down.
void HUDWnd::ShowNames() {
    if (!gameplayername_type_->IsVisible()) gameplayername_type_->Show();
}

void HUDWnd::ShowMain() {
    UiExtensions::Show(main_type_, *View());
    Utilities::RefreshFunctionView(Self());  // it has shown what is locked, too
    // The player stands in the scene behind the window, not in a picture.
    render_bg_->SetVisible(false);
    ShowLobbyScene(true);
    figure_.Idle();
}

void HUDWnd::Switch(HUDType type) {
    showType = type;
    SwitchHUD(true);
}

void HUDWnd::OnBattleStart() {
    Log().Info("show 漫游展示");
    AudioMixerManager::Instance().SwitchBGM("GameStart");
    Switch(HUDType::GameStart);
}

void HUDWnd::OnBattleEnd() {
    Log().Info("show Main");
    Switch(HUDType::Main);
}

void HUDWnd::OnGameStartCount() {
    Log().Info("show 倒计时");
    Switch(HUDType::GameCountDown);
}

void HUDWnd::OnGameOperate() {
    Log().Info("show 操作");
    Switch(HUDType::Gameoperate);
}

void HUDWnd::OnGameWeedOut() {
    Log().Info("show 淘汰");
    Switch(HUDType::GameWeedOut);
}

void HUDWnd::OnGameWeedOutTransition() {
    Switch(HUDType::GameWeedOutTransition);
}

void HUDWnd::OnGameRoundOver() {
    Log().Info("show 回合结束");
    if (showType != HUDType::GameRoundOver) Switch(HUDType::GameRoundOver);
}

void HUDWnd::OnGameSuccess() {
    Log().Info("show 过关");
    Switch(HUDType::GameSuccess);
}

void HUDWnd::OnDressUp() {
    Log().Info("show 焦点展示");
    Switch(HUDType::DressUp);
}

void HUDWnd::OnGameWatch() {
    if (showType == HUDType::GameWatch) return;
    Log().Info("show 观战");
    Switch(HUDType::GameWatch);
}

}  // namespace Quen
