#include "app/screens/hud/HUDWnd.h"

#include <cmath>

#include "app/battle/session/FightRuntime.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/AudioMixerManager.h"
#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/core/Upstairs.h"
#include "app/screens/account/LastPlayer.h"
#include "app/screens/hud/CharacterInfo.h"
#include "app/screens/hud/Homecoming.h"
#include "app/screens/hud/RaceControls.h"
#include "app/screens/social/ImvoSdkManager.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/WelfareWndArgs.h"
#include "app/ui/content/UiExtensions.h"
#include "app/ui/redpoints/RedPointManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonTopCoinBar.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/FightAudioModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/GuideModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RedPointModule.h"
#include "framework/sdk/SimpleSDK.h"
#include "framework/uikit/RootFrames.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Varnis::Ref;
using Varnis::Task;

Ref<UIBaseWnd> MakeHUDWnd() {
    Kui::Packages& packages = Kui::Root::Current().Packages();
    packages.Bind<CharacterInfo>("ui://HUDPackage/character_info");
    packages.Bind<ExpBar>("ui://HUDPackage/exp_bar");
    return Varnis::MakeRef<HUDWnd>();
}

// ---- The window

void HUDWnd::OnAwake() {
    race_.AddTo(View());
    // The race's display has brought children that must cover the whole screen.
    MakeSafeScreen();
    UiExtensions::Hide(Part<Kui::Group>("other_type"), *View());
    UiExtensions::Hide(Part<Kui::Group>("main_type"), *View());
    BindDoors();
    BindSurvey();

    Follow(EventConstants::OnEnterBattle, HUDType::GameStart, "漫游展示");
    Follow(EventConstants::OnExitBattle, HUDType::Main, "Main");
    Follow(EventConstants::OnGameStartCount, HUDType::GameCountDown, "倒计时");
    Follow(EventConstants::OnGameOperate, HUDType::Gameoperate, "操作");
    Follow(EventConstants::OnGameWeedOut, HUDType::GameWeedOut, "淘汰");
    Follow(EventConstants::OnGameWeedOutTransition, HUDType::GameWeedOutTransition, "淘汰过渡");
    Follow(EventConstants::OnGameRoundOver, HUDType::GameRoundOver, "回合结束");
    Follow(EventConstants::OnGameSuccess, HUDType::GameSuccess, "过关");
    Follow(EventConstants::OnDressUp, HUDType::DressUp, "焦点展示");
    Follow(EventConstants::OnGameWatch, HUDType::GameWatch, "观战");
    BattleWay::Instance().Changed.Add<&HUDWnd::OnPhase>(this);
    OnEvent(EventConstants::OnFightGuideComplete, [this] { return ShowPlayer(); });
    client_.Register<&HUDWnd::OnChatChange>(EventConstants::OnChatChange, this);
    OnEvent(EventConstants::OnReconnectSuccess, [this] {
        if (isFirstGetData_) Begin(AskAgain());
    });
    client_.Register<&HUDWnd::OnRoleInfoChange>(ClientEvents::Role, this);
    // He changes his clothes behind the wardrobe, and not before the eyes of who comes home.
    OwnOutfit::Instance().Changed.Add<&HUDWnd::OnOutfit>(this);
    rooms_.Register();

    Fight::FightBase::Creat<Fight::FightRuntime>();
    MatchManager::Instance().InitConfig();
    FloatingTipsManager::Instance().AddItemChange();
    CallMeInFrames();
    Kui::Root::Current().On(Kui::RootFrames::SceneMoved).Add<&HUDWnd::UpdateRace>(this);
    Begin(UpdateInfo());
}

void HUDWnd::OnShown() {
    chat_.Begin(Part<Kui::List>("btn_chat_big/chat_list"));
    PlayEffect(Part<Kui::Graph>("btn_battle/startGameEff"), "主界面2/开始游戏/开始游戏_tx");
}

void HUDWnd::OnPause() {
    SceneManager::Instance().Object().SetActive(false);
}

void HUDWnd::OnResume() {
    // The race has gone on behind the other window. The music of a result is not started a second time.
    const bool isResult = showType == HUDType::GameWeedOut || showType == HUDType::GameRoundOver ||
                          showType == HUDType::GameSuccess;
    ShowRest(!isResult);
    if (!std::exchange(isShowEnterAni_, false)) return;
    View()->Transition("主界面进场")->Play();
    Part<CommonTopCoinBar>("coin_bar")->PlayAni(0);
}

UITag HUDWnd::PackageTag() const {
    return UITag::HUD;
}

void HUDWnd::Disposing() {
    rooms_.Stop();
    chat_.Stop();
    figure_.Remove();
    UIBaseWnd::Disposing();
}

void HUDWnd::Updating(double seconds) {
    UIBaseWnd::Updating(seconds);
    ShowFps(static_cast<float>(seconds));
    RaceControls::HearDevices();
}

// After the camera has moved, since names and bubbles stay at their runners.
void HUDWnd::UpdateRace() {
    if (IsOnScreen()) race_.Update(static_cast<float>(Engine::Application::Current().Loop().FrameSeconds()));
}

void HUDWnd::ShowFps(float seconds) {
    const bool isShown = GameGlobal::Instance().ShowFps();
    Part("fps")->SetVisible(isShown);
    if (!isShown) return;
    delta_ += (seconds - delta_) * 0.1F;
    const int fps = delta_ > 0 ? static_cast<int>(std::ceil(1 / delta_)) : 0;
    if (std::exchange(fpsv_, fps) != fps) Part("fps")->SetText(std::to_string(fps) + " FPS");
}

// ---- Doors

void HUDWnd::BindDoors() {
    struct Door {
        const char* Button;
        UITag Window;
        bool ShowsEntrance = true;
    };
    constexpr Door kDoors[] = {
        {"btn_battle", UITag::RaceMode},       {"btn_club", UITag::Club},
        {"btn_bag", UITag::FightAudio},        {"btn_store", UITag::Shop},
        {"btn_wardrobe", UITag::Wardrobe},     {"btn_rank", UITag::RankingList},
        {"btn_setting", UITag::Setting},       {"btn_email", UITag::Email},
        {"btn_lucky", UITag::Gacha},           {"btn_achieve", UITag::Achievement},
        {"btn_social", UITag::Friend},         {"btn_chat", UITag::Chat, false},
        {"btn_chat_big", UITag::Chat, false},  {"btn_quest", UITag::Task},
        {"btn_event", UITag::NewHandActivity}, {"btn_vip", UITag::Welfare},
        {"btn_prixGame", UITag::PrixGame},     {"btn_ztc", UITag::PrixztcRegister},
        {"character_info", UITag::RoleInfo},
    };
    for (const Door& door : kDoors) OpenOnTap(door.Button, door.Window, door.ShowsEntrance);
    Part<Kui::Button>("btn_battle")->SetCallsForFocus(true);
    OnTap("btn_piggy_bank", [this] { OpenPiggyBank(); });
    // Players sign up for the finals on a web page; without its address there is no button.
    const auto finals = Kavra::Data::GameDataManager::Instance().GetThroughCar();
    SetPage("finals", finals && !finals->url.IsNullOrEmpty() ? "some" : "none");
}

void HUDWnd::OpenOnTap(const char* button, UITag tag, bool showsEntrance) {
    OnTap(button, [this, tag, showsEntrance] {
        isShowEnterAni_ = showsEntrance;
        UIManager::Instance().OpenUI(tag);
    });
}

void HUDWnd::OpenPiggyBank() {
    isShowEnterAni_ = true;
    UIManager::Instance().OpenUI(UITag::Welfare,
                                 Varnis::MakeRef<WelfareWndArgs>(WelfareWndArgs::OpenType::PigBank));
}

void HUDWnd::BindSurvey() {
    const auto survey = Kavra::Data::GameDataManager::Instance().CommonTemplates.Get("SurveyAddress");
    const std::string address = survey ? std::string(survey->Value2) : "";
    SetPage("survey", address.empty() ? "none" : "some");
    OnTap("btn_request", [address] { Global::Common::SDK::SimpleSDK::Instance().OpenUrl(address, ""); });
}

void HUDWnd::OnChatChange(const Ref<ChatEventArgs>&) {
    Part<Kui::Component>("btn_chat")->Controller("dot")->Select(ImvoSdkManager::Instance().HasUnread());
}

// ---- The player

// Runs at the start and after each change of the role, which can also come in the middle of a race.
Task<> HUDWnd::UpdateInfo() {
    // The hub can open before the server has sent the role. OnRoleInfoChange then calls this again.
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    if (!client || !client->CharacterModule->RoleInfo) co_return;
    const bool isFirst = !std::exchange(isFirstGetData_, true);
    if (isFirst) {
        Begin(AskFirst());  // nothing here depends on its answers
        isNewcomer_ = client->GuideModule->IsFightGuider();
    }
    // All calls wait for the same answer, so that a new player does not see the lobby before the first steps.
    if (co_await Here(HasToLearn(isNewcomer_)) && isFirst) Homecoming::BeginFirstSteps();
    co_await Here(ShowPlayer());
}

// Without an answer the player counts as experienced, and can play.
Task<bool> HUDWnd::HasToLearn(Task<bool> isNewcomer) {
    try {
        co_return co_await isNewcomer;
    } catch (const std::exception& error) {
        Log().Error("The hub has not heard whether he has learned to run", error);
        co_return false;
    }
}

Task<> HUDWnd::AskFirst() {
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    Upstairs::Instance().Messages().Login(std::string(client->CharacterModule->GetRoleId()));
    Begin(client->RaceModule->C2S_GetSeasonId());
    Part<CharacterInfo>("character_info")->RefreshInfo();
    const auto coins = Part<CommonTopCoinBar>("coin_bar");
    coins->SetItemId({2, 3});
    co_await Here(client->BagModule->C2S_GetBagInfo());
    coins->SetItemId({2, 3});
    co_await Here(client->ActivityModule->C2S_GetActivityInfo());
    if (std::exchange(hasFirstData_, true)) co_return;
    Begin(Homecoming::ShowWeekSign());
    Begin(client->FightAudioModule->RefreshAudioData());
    co_await Here(client->RedPointModule->Init());
    ShowBadges();
}

// Requests and pushes that were lost with the connection are made up for.
Task<> HUDWnd::AskAgain() {
    const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
    // The login may have been cut off before its end.
    LastPlayer::Keep(*client);
    // A new player who has missed this answer would never learn to run. Whoever waits with others stays
    // there.
    if (isNewcomer_.IsFaulted()) {
        isNewcomer_ = client->GuideModule->IsFightGuider();
        if (co_await Here(HasToLearn(isNewcomer_)) && BattleWay::Instance().IsIn({BattlePhase::Home}) &&
            !client->GameTeamModule->GameTeam()) {
            UIManager::Instance().OpenUI(UITag::Loading);
            Homecoming::BeginFirstSteps();
        }
    }
    if (client->GuideModule->CurrentGuideStepId == 0) co_await Here(client->GuideModule->InitGuide());
    if (hasFirstData_)
        Begin(client->FightAudioModule->RefreshAudioData());
    else
        co_await Here(AskFirst());
    co_await Here(client->RedPointModule->UpdateAll());
    ShowBadges();
}

void HUDWnd::ShowBadges() {
    RedPointManager::Instance().ForceRefreshRedPointsByUITag(Info->Tag, View());
    ShowGuide();  // some steps depend on red points
}

Task<> HUDWnd::ShowPlayer() {
    ShowGuide();
    if (showType == HUDType::Main) SwitchHUD(false);
    co_await Here(figure_.Refresh());
    try {
        co_await Here(GameGlobal::RaceModule()->GetSegment());
        Homecoming::TellPublisher();
    } catch (const std::exception& error) {
        Log().Error("The hub has not heard everything", error);
    }
    // During a match, the loaded course ends the loading screen.
    if (BattleWay::Instance().IsIn({BattlePhase::Home})) Homecoming::EndLoading();
}

// ---- States

namespace {

// Some courses have music of their own.
std::string MusicOfCourse() {
    const std::string own =
        "map" + std::to_string(GameGlobal::GameDataModule()->CurrentRoundData.CurrentMapId);
    return Kavra::Data::GameDataManager::Instance().UIAudioTemplateDic.Get(own) != nullptr ? own
                                                                                           : "GameStart";
}

std::string MusicOf(HUDType state) {
    switch (state) {
        case HUDType::Main:
            return "HUD";
        case HUDType::Gameoperate:
        case HUDType::GameStart:
        case HUDType::GameCountDown:
            return MusicOfCourse();
        case HUDType::GameWeedOut:
            return "RoundOut";
        case HUDType::GameRoundOver:
            return "RoundOver";
        case HUDType::GameSuccess:
            return "RoundWin";
        default:
            return {};
    }
}

}  // namespace

void HUDWnd::Follow(std::int32_t eventId, HUDType type, std::string name) {
    OnEvent(eventId, [this, type, name = std::move(name)] {
        // These two events are raised repeatedly.
        const bool isRepeated = type == HUDType::GameRoundOver || type == HUDType::GameWatch;
        if (isRepeated && showType == type) return;
        Log().Info("show " + name);
        // A player who joins late begins with any of these states, so each of them starts the course's music.
        if ((showType == HUDType::Main || showType == HUDType::None) && type != HUDType::Main)
            AudioMixerManager::Instance().SwitchBGM(MusicOfCourse());
        showType = type;
        SwitchHUD(true);
    });
}

// While the next course loads, nothing of the last race shows.
void HUDWnd::OnPhase(BattlePhase, BattlePhase phase) {
    if (phase != BattlePhase::Loading || showType == HUDType::Main) return;
    showType = HUDType::None;
    SwitchHUD(false);
}

void HUDWnd::SwitchHUD(bool ChangeBgm) {
    race_.Show(showType);
    ShowRest(ChangeBgm);
}

void HUDWnd::ShowRest(bool ChangeBgm) {
    const bool isHome = showType == HUDType::Main;
    if (const std::string music = MusicOf(showType); ChangeBgm && !music.empty())
        AudioMixerManager::Instance().SwitchBGM(music);
    // Steps of the tutorial on the hub are only visible in the lobby.
    if (const auto guide = View()->TryChild("guide")) guide->SetVisible(HasGuide());
    SceneManager::Instance().Object().SetActive(isHome);
    if (isHome)
        ShowMain();
    else
        UiExtensions::Hide(Part<Kui::Group>("main_type"), *View());
}

void HUDWnd::ShowMain() {
    UiExtensions::Show(Part<Kui::Group>("main_type"), *View());
    chat_.ShowAgain();
    Utilities::RefreshFunctionView(*this);  // Show above also shows buttons that are locked
    // The figure stands in the scene behind the window, not in a picture.
    Part("render_bg")->SetVisible(false);
    figure_.Idle();
}

}  // namespace Quen
