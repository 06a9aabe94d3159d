#include "app/core/GameGlobal.h"
#include "app/ui/UIManager.h"
#include "client/modules/GameTeamModule.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

Varnis::Ref<Kavra::Data::Info::GameTeamData> Team() {
    return GameGlobal::Client()->GameTeamModule->GameTeam();
}
bool IsInRoom() {
    return UIManager::Instance().IsOnTop(UITag::OrganizeRoom) && Team() &&
           Team()->GameTeamMembers->Count() == 2;
}

void MeetAndRace(ClientProcess& process) {
    process.Until([&] { return process.Client.IsAtHome(); });
    Finger finger(process);
    finger.Tap("btn_battle");
    if (process.Name == "ann") {
        finger.Tap("RestBtn");
        finger.Tap("GroupBtn");
        process.Until([] { return Team() != nullptr; });
        Board::Write(process.Facts.Room, Team()->Teamid.View());
        process.Facts.HasRoom = true;
        process.Until([] { return IsInRoom() && Team()->IsAllReady(); });
        finger.Tap("startMatchBtn");
    } else {
        process.Until([&] { return process.Facts.HasRoom.load(); });
        finger.Tap("SearchRoomBtn");
        process.Pass();
        finger.Write("roomid", process.Facts.Room.data());
        finger.Tap("SearchBtn");
        process.Until(IsInRoom);
        finger.Tap("prepareBtn");
    }
    process.Until([&] { return process.Client.IsOver(); });
    process.Until([&] {
        return IsInRoom() ||
               (finger.TryTap("fullscreen_bgBackBtn") || finger.TryTap("MainContent/backBtn"), false);
    });
    EXPECT_EQ(Team()->Teamid, process.Facts.Room.data());
    // The other one may still look at his results.
    ++process.Facts.AtHome;
    process.Until([&] { return process.Facts.AtHome == 2; });
    if (testing::Test::HasFailure()) throw Varnis::Exception("They have lost each other");
}

TEST(Friends, MeetByANumberAndAreBackInTheirRoomAfterTheRace) {
    Together together;
    ASSERT_NO_FATAL_FAILURE(together.Play({"ann", "bob"}, MeetAndRace));
    const std::string rankings = together.Folder.Read("ann.rankings");
    EXPECT_EQ(std::ranges::count(rankings, '\n'), 3);
    EXPECT_EQ(rankings, together.Folder.Read("bob.rankings"));
    for (const std::string name : {"ann", "bob"}) {
        const std::string runners = together.Folder.Read(name + ".runners");
        EXPECT_TRUE(runners.find("ann") != std::string::npos && runners.find("bob") != std::string::npos)
            << runners;
    }
}

}  // namespace
}  // namespace Quen
