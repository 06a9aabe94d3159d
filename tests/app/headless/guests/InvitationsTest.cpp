#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"
#include "gate/server/Clubs.h"
#include "gate/server/Friends.h"
#include "gate/server/News.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

constexpr const char* kLists[] = {"friendBtn", "clubBtn", "nearMatchBtn"};
constexpr const char* kCandidate = "playerList/0/inviteBtn";

// Friends of one club, who have raced together. False as long as one of them is not there.
bool Acquaint(Gate::Server::Players& players) {
    using namespace Gate::Server;
    std::vector<Player*> both = players.All();
    std::erase_if(both, [](const Player* player) { return !player->IsInGame(); });
    if (both.size() < 2) return false;
    Friends::Befriend(*both[0], *both[1]);
    const auto club = Varnis::MakeRef<Clubs::ClubData>();
    club->Name = "Toads";
    Clubs::Found(*both[0], club);
    Clubs::Join(*both[1], *Clubs::Of(*both[0]));
    for (Player* const player : both)
        player->Lobby().On<RaceBegan>()(*player, {.Maps = {}, .Racers = {both[0]->Id(), both[1]->Id()}});
    return true;
}

int MembersOfTeam() {
    const auto team = GameGlobal::Client()->GameTeamModule->GameTeam();
    return team ? team->GameTeamMembers->Count() : 0;
}

void InviteFromEachList(ClientProcess& process, Finger& finger) {
    finger.Tap("RestBtn");
    finger.Tap("GroupBtn");
    finger.Tap("inviteBtn");
    process.Until([&] { return finger.CanTap(kCandidate); });
    // The friend opens a room of his own, of which this list knows nothing.
    process.Facts.HasRoom = true;
    process.Until([&] { return process.Facts.IsBusy.load(); });
    finger.Tap(kCandidate);
    process.Until([&] { return !finger.CanTap(kCandidate); });
    process.Facts.IsBusy = false;

    int guests = 0;
    for (const char* const list : kLists) {
        process.Until([&] {
            finger.Tap(list);
            for (int i = 0; i < 10; ++i) process.Pass();
            return finger.TryTap(kCandidate);
        });
        // The friend has come, and gone again.
        ++guests;
        process.Until([&] { return process.Facts.AtHome == guests && MembersOfTeam() == 1; });
    }
}

void AcceptEach(ClientProcess& process, Finger& finger) {
    process.Until([&] { return process.Facts.HasRoom.load(); });
    finger.Tap("RestBtn");
    finger.Tap("GroupBtn");
    process.Until([] { return MembersOfTeam() == 1; });
    process.Facts.IsBusy = true;
    process.Until([&] { return !process.Facts.IsBusy; });
    finger.Tap("backBtn");
    for ([[maybe_unused]] const char* const list : kLists) {
        // The invitation lies above any window, and replaces the mode that was chosen before.
        process.Until([] { return UIManager::Instance().GetUI(UITag::RaceMode) != nullptr; });
        GameGlobal::GameDataModule()->GameMode = Kavra::Data::Info::GameMode::TIMING;
        finger.Tap("acceptBtn");
        process.Until(
            [] { return UIManager::Instance().IsOnTop(UITag::OrganizeRoom) && MembersOfTeam() == 2; });
        EXPECT_EQ(GameGlobal::GameDataModule()->GameMode, Kavra::Data::Info::GameMode::REST);
        finger.Tap("backBtn");
        process.Until([] { return MembersOfTeam() == 0; });
        ++process.Facts.AtHome;
    }
}

TEST(Invitations, LeadFromEachListIntoTheRoom) {
    bool areAcquainted = false;
    Together together;
    const auto play = [](ClientProcess& process) {
        process.Until([&] { return process.Client.IsAtHome(); });
        Finger finger(process);
        finger.Tap("btn_battle");
        process.Name == "ann" ? InviteFromEachList(process, finger) : AcceptEach(process, finger);
        if (testing::Test::HasFailure()) throw Varnis::Exception("An invitation has led elsewhere");
    };
    ASSERT_NO_FATAL_FAILURE(together.Play({"ann", "bob"}, play, [&](Gate::Server::LobbyServer& server) {
        if (!areAcquainted)
            server.WithPlayers([&](Gate::Server::Players& players) { areAcquainted = Acquaint(players); });
    }));
}

}  // namespace
}  // namespace Quen
