#include "tests/app/screens/EveryStep.h"
#include "tests/app/screens/club/ClubFounder.h"

namespace Quen {
namespace {

using Gate::Server::Player;

// Gives the player a club with an applicant, and enough stars for a chest.
void Lead(Player&, Player& player) {
    // Otherwise the first day would take the player's stars away again.
    player.Lobby().On<Gate::Server::DayBegan>()(player, Gate::Server::DayBegan{});
    const std::string name(player.Role->name);
    const auto club = FoundClub(player, name + "s");
    club->Applicants->Add(AddRole(player.Lobby(), name + " knocks").Id());
    Gate::Server::Bags::Give(player, Gate::Server::Goods(9, 120),
                             Gate::Server::Bags::ItemSourceEnum::GAME_REWARD);
}
// Ends all clubs, since an earlier player may have founded one with the same name.
void EndAllClubs(Player&, Player& player) {
    for (const auto& club : Gate::Server::Clubs::All(player.Lobby()))
        Gate::Server::Clubs::Leave(*player.Lobby().Players.Find(club->Data->CaptainID));
}
void KnowAClub(Player&, Player& player) {
    const std::string name = player.Role->name.Str() + " leads";
    FoundClub(AddRole(player.Lobby(), name), name);
}

const std::string kMembers = "leftTab/sortList/2";
const std::string kQuests = "leftTab/sortList/1";
const std::string kNobodyAsks = "Requests: 0/30";

const Step kSteps[] = {
    {.Window = UITag::Club, .Tap = "btn_fresh"},
    {.Window = UITag::Club, .Tap = "btn_search", .Input = "input_club_id/content"},
    {.Window = UITag::Club, .Tap = "ClubJoin/btn_apply", .Before = KnowAClub},
    {.Window = UITag::Club,
     .Taps = {"btn_club", "btn_create"},
     .Tap = "ClubCreate/btn_create",
     .Then = "clubMatchBtn",
     .Input = "input_club_name/content",
     .Before = EndAllClubs},
    {.Window = UITag::Club,
     .Taps = {"btn_club", "btn_edit"},
     .Tap = "ClubCreate/btn_create",
     .Then = "btn_edit",
     .Before = Lead},
    {.Window = UITag::Club,
     .Taps = {"btn_club", "btn_notic_editor"},
     .Tap = "ClubModifyNotice/bg/rightButton",
     .Then = "btn_notic_editor",
     .Input = "newSignTxt/content",
     .Before = Lead},
    {.Window = UITag::Club,
     .Taps = {"btn_club", kMembers, "btn_apply"},
     .Tap = "ClubApplyList/list/0/btn_agree",
     .Text = kNobodyAsks,
     .Before = Lead},
    {.Window = UITag::Club,
     .Taps = {"btn_club", kMembers, "btn_apply"},
     .Tap = "btn_refuse_all",
     .Text = kNobodyAsks,
     .Before = Lead},
    {.Window = UITag::CommonConfirm,
     .Taps = {"btn_club", kMembers, "btn_quit"},
     .Tap = "rightButton",
     .Next = UITag::Club,
     .Before = Lead},
    {.Window = UITag::Club, .Taps = {"btn_club", kQuests}, .Tap = "item0", .Before = Lead},
    {.Window = UITag::Club,
     .Taps = {"btn_club", "clubMatchBtn"},
     .Tap = "rankBtn",
     .Then = "ClubBattleInfo/closeButton",
     .Reason = nullptr,
     .Before = Lead},
};

INSTANTIATE_TEST_SUITE_P(Club, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen
