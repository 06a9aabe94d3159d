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

// The hub, which lies below all other windows from the login to the log-out. It shows the player in the lobby
// and buttons to all other windows; during a race it is the race's display. Events of the client change its
// state.
class HUDWnd final : public UIBaseWnd {
public:
    HUDType showType = HUDType::Main;

    // The tag GameHUD opens this class as well, but its package only has the parts of the race's display.
    UITag PackageTag() const override;

    // Shows what belongs to showType, and hides the rest. `ChangeBgm` also starts its music.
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
    // With `showsEntrance`, the hub plays its entrance when that window has closed.
    void OpenOnTap(const char* button, UITag tag, bool showsEntrance);
    void BindSurvey();
    void OpenPiggyBank();

    // Marks the button of the chat while there are unread messages.
    void OnChatChange(const Varnis::Ref<ChatEventArgs>&);

    // ---- The player

    using Notify = Varnis::Ref<Kavra::Data::Info::ServerRoleInfoNotify>;

    Varnis::Task<> UpdateInfo();
    void OnRoleInfoChange(const Notify&) { Begin(UpdateInfo()); }
    void OnOutfit() { Begin(figure_.Refresh()); }
    static Varnis::Task<bool> HasToLearn(Varnis::Task<bool> isNewcomer);
    Varnis::Task<> AskFirst();
    Varnis::Task<> AskAgain();
    void ShowBadges();
    Varnis::Task<> ShowPlayer();

    // ---- States

    void Follow(std::int32_t eventId, HUDType type, std::string name);
    void OnPhase(BattlePhase from, BattlePhase phase);
    void ShowRest(bool ChangeBgm);  // all but the race's display
    void ShowMain();
    void ShowFps(float seconds);
    void UpdateRace();

    FigureAtHome figure_;
    LobbyChat chat_;
    MatchRoomFlow rooms_;
    RaceDisplay race_;

    bool isFirstGetData_ = false;  // the server has been asked for the first data
    bool hasFirstData_ = false;    // all of the first data have arrived
    Varnis::Task<bool> isNewcomer_;
    bool isShowEnterAni_ = false;
    float delta_ = 0;
    int fpsv_ = 0;
};

}  // namespace Quen
