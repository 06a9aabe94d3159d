#pragma once

#include "app/core/ClientFollower.h"
#include "app/core/figures/GraphEffect.h"
#include "app/screens/hud/FigureAtHome.h"
#include "app/screens/hud/HUDType.h"
#include "app/screens/hud/LobbyChat.h"
#include "app/screens/hud/MatchRoomFlow.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/widgets/CommonTopCoinBar.h"
#include "protocol/messages/role/RoleMessages.schema.h"

namespace Quen {

class BaseHUDComp;
class CharacterInfo;
class GameCountDown;
class GameDressUp;
class GamePlayerName;
class GameRoundOver;
class GameStart;
class GameSuccess;
class GameWatch;
class GameWeedOut;
class Gameoperate;

// The hub, below all other windows from the login to the log-out: the player at home, and a door to
// everything. During a race it is the race's display. Its state says which; the session changes it by the
// events of the client.
class HUDWnd final : public UIBaseWnd {
public:
    using OldWaits = void;

public:
    HUDType showType = HUDType::Main;

    // The race has no hub of its own.
    UITag PackageTag() const override { return UITag::HUD; }

    // Shows what belongs to the state, and nothing else.
    void SwitchHUD(bool ChangeBgm);

protected:
    void OnAwake() override;
    void OnShown() override;
    void OnPause() override;
    void OnResume() override;
    bool HasGuide() const override { return showType == HUDType::Main; }
    void Updating(double seconds) override;
    void Disposing() override;

private:
    using Notify = Varnis::Ref<Kavra::Data::Info::ServerRoleInfoNotify>;

    // For tasks, which can go on when it has closed.
    Varnis::Ref<HUDWnd> Self() { return Kui::Ref<Kui::Node>(shared_from_this()).As<HUDWnd>(); }

    void InitComponent();
    template <class T>
    void AddPart(Varnis::Ref<T>& part);
    void BindButtonEvent();
    void BindDoor(const char* button, UITag tag, bool showsEntrance = true);
    void OpenOnClick(const char* button, UITag tag, bool showsEntrance);
    void RegisterEvent();
    static void Preload();

    // ---- The player

    Varnis::Task<> UpdateInfo(const Notify& = nullptr);
    void OnReconnect();
    Varnis::Task<> FirstGetData();
    static Varnis::Task<> CheckToShowWeekSign();
    Varnis::Task<> StartGame();
    static void EndLoading();
    static Varnis::Task<> StartGuide();
    static void TellPublisher();

    // ---- States

    void HideAll();
    void ShowMain();
    void ShowNames();
    static void ShowLobbyScene(bool isShown);
    void Switch(HUDType type);

    void OnBattleStart();
    void OnBattleEnd();
    void OnGameStartCount();
    void OnGameOperate();
    void OnGameWeedOut();
    void OnGameWeedOutTransition();
    void OnGameRoundOver();
    void OnGameSuccess();
    void OnDressUp();
    void OnGameWatch();

    void ShowFps(float seconds);

    Kui::Ref<Kui::Group> main_type_;
    Kui::Ref<Kui::Group> other_type_;
    Kui::Ref<Kui::Node> render_bg_;
    Kui::Ref<Kui::Node> fps_;
    Kui::Ref<CharacterInfo> character_info_;
    Kui::Ref<CommonTopCoinBar> coin_bar_;

    // Later ones lie above earlier ones.
    Varnis::Ref<GamePlayerName> gameplayername_type_;
    Varnis::Ref<Gameoperate> gameoperate_type_;
    Varnis::Ref<GameStart> gamestart_type_;
    Varnis::Ref<GameCountDown> gamecountdown_type_;
    Varnis::Ref<GameWeedOut> gameweedout_type_;
    Varnis::Ref<GameRoundOver> gameroundover_type_;
    Varnis::Ref<GameSuccess> gamesuccess_type_;
    Varnis::Ref<GameDressUp> gamedressup_type_;
    Varnis::Ref<GameWatch> gamewatch_type_;
    std::vector<Varnis::Ref<BaseHUDComp>> parts_;  // all of them

    FigureAtHome figure_;
    GraphEffect startEffect_;
    LobbyChat chat_;
    MatchRoomFlow rooms_;
    ClientFollower client_;

    bool isFirstGetData_ = false;  // the server has been asked
    bool hasFirstData_ = false;    // and has answered
    bool isShowEnterAni_ = false;
    float delta_ = 0;
    int fpsv_ = 0;
};

}  // namespace Quen
