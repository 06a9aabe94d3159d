#pragma once

#include "app/battle/session/BattleWay.h"
#include "app/screens/hud/FigureAtHome.h"
#include "app/screens/hud/HUDType.h"
#include "app/screens/hud/LobbyChat.h"
#include "app/screens/hud/MatchRoomFlow.h"
#include "app/screens/hud/RaceDisplay.h"
#include "app/ui/UIBaseWnd.h"
#include "protocol/messages/role/RoleMessages.schema.h"

namespace Quen {

// The hub, below all other windows from the login to the log-out: the player at home, and a door to
// everything. During a race it is the race's display. Its state says which; the session changes it by the
// events of the client.
class HUDWnd final : public UIBaseWnd {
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
    // ---- Doors

    void BindDoors();
    // `showsEntrance` when the hub comes in again as that window closes.
    void OpenOnTap(const char* button, UITag tag, bool showsEntrance);
    void BindSurvey();
    void OpenPiggyBank();

    // What friends have written shows on the way to it, until it is read.
    void OnChatChange(const Varnis::Ref<ChatEventArgs>&);

    // ---- The player

    using Notify = Varnis::Ref<Kavra::Data::Info::ServerRoleInfoNotify>;

    Varnis::Task<> UpdateInfo();
    void OnRoleInfoChange(const Notify&) { Begin(UpdateInfo()); }
    static Varnis::Task<bool> IsNewcomer();
    Varnis::Task<> AskFirst();
    Varnis::Task<> ShowPlayer();

    // ---- States

    void Follow(std::int32_t eventId, HUDType type, std::string name);
    void OnPhase(BattlePhase from, BattlePhase phase);
    void ShowRest(bool ChangeBgm);  // besides the race's display
    void ShowMain();
    void ShowFps(float seconds);

    FigureAtHome figure_;
    LobbyChat chat_;
    MatchRoomFlow rooms_;
    RaceDisplay race_;

    bool isFirstGetData_ = false;  // the server has been asked
    bool hasFirstData_ = false;    // and has answered
    Varnis::Task<bool> isNewcomer_;
    bool isShowEnterAni_ = false;
    float delta_ = 0;
    int fpsv_ = 0;
};

}  // namespace Quen
