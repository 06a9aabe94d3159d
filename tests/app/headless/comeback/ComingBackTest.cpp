#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameTeamModule.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

bool IsInRoomOf(int members) {
    const auto team = GameGlobal::Client()->GameTeamModule->GameTeam();
    return UIManager::Instance().IsOnTop(UITag::OrganizeRoom) && team &&
           team->GameTeamMembers->Count() == members;
}
bool AreReady() {
    return IsInRoomOf(2) && GameGlobal::Client()->GameTeamModule->GameTeam()->IsAllReady();
}
bool IsInBattle() {
    return !BattleWay::Instance().IsIn({BattlePhase::Home, BattlePhase::Entering});
}

void RaceAndWaitForHim(ClientProcess& process, Finger& finger) {
    finger.Tap("RestBtn");
    finger.Tap("GroupBtn");
    process.Until([] { return IsInRoomOf(1); });
    Board::Write(process.Facts.Room, GameGlobal::Client()->GameTeamModule->GameTeam()->Teamid.View());
    process.Facts.HasRoom = true;
    process.Until(AreReady);
    finger.Tap("startMatchBtn");
    process.Until([&] { return process.Client.IsOver(); });
    process.Until([&] {
        for (const char* const button : {"fullscreen_bgBackBtn", "MainContent/backBtn"})
            if (!IsInRoomOf(1)) finger.TryTap(button);
        return IsInRoomOf(1);
    });
    ++process.Facts.AtHome;
    process.Until(AreReady);
    finger.Tap("startMatchBtn");
    process.Until(IsInBattle);
}

void JoinAndBeKilledOnce(ClientProcess& process, Finger& finger) {
    const bool isBack = process.Facts.IsBusy;
    process.Until([&] { return isBack ? process.Facts.AtHome == 1 : process.Facts.HasRoom.load(); });
    finger.Tap("SearchRoomBtn");
    process.Pass();
    finger.Write("roomid", process.Facts.Room.data());
    finger.Tap("SearchBtn");
    process.Until([] { return IsInRoomOf(2); });
    finger.Tap("prepareBtn");
    process.Until([&] { return isBack ? IsInBattle() : BattleWay::Instance().Phase() == BattlePhase::Race; });
    process.Facts.IsBusy = true;
    if (!isBack) process.Die();
}

// A player whose client was killed has no part in the race any more, so a friend need not wait for its end.
TEST(ComingBack, WhoeverWasKilledInARaceCanStartTheNextOne) {
    Together together;
    together.RacesShortly = true;
    ASSERT_NO_FATAL_FAILURE(together.Play({"ann", "bob", "bob"}, [](ClientProcess& process) {
        process.Until([&] { return process.Client.IsAtHome(); });
        GameGlobal::CharacterModule()->RoleInfo->exp = 10'000'000;  // which opens all modes
        Finger finger(process);
        finger.Tap("btn_battle");
        process.Name == "ann" ? RaceAndWaitForHim(process, finger) : JoinAndBeKilledOnce(process, finger);
    }));
}

}  // namespace
}  // namespace Quen
