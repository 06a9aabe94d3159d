#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

constexpr const char* kNothingCame = "That did not work. Please try again.";
const std::vector<std::string> kToInvitations = {"btn_battle", "RestBtn", "GroupBtn", "inviteBtn"};

const Step kSteps[] = {
    {UITag::HUD, {}, "btn_battle", UITag::RaceMode},
    {UITag::RaceMode, {"btn_battle", "RestBtn"}, "SingleBtn", UITag::Match},
    {UITag::Match, {"btn_battle", "RestBtn", "SingleBtn"}, "cancelBtn", UITag::RaceMode},
    {UITag::OrganizeRoom, {"btn_battle", "RestBtn", "GroupBtn"}, "startMatchBtn", UITag::Match},
    {.Window = UITag::TimingRace, .Tap = "MapSelectBtn", .Then = "MapList/0", .Reason = nullptr},
    {.Window = UITag::TimingRace,
     .Taps = {"btn_battle", "RacingBtn", "MapSelectBtn"},
     .Tap = "MapList/0",
     .Then = "StartBtn",
     .Reason = nullptr},
    {.Window = UITag::TimingRace, .Tap = "StartBtn", .Next = UITag::HUD, .Reason = nullptr},
    {UITag::RankingRace, {}, "sngleRaceBtn", UITag::Match},
    {UITag::SimulationTraining, {"btn_battle", "MatchBtn", "btn_onclick"}, "Btn_StartMatch", UITag::Match},
    {UITag::SimulationTrainRoom, {}, "prepareBtn"},
    {.Window = UITag::SearchRoom,
     .Taps = {"btn_battle", "SearchRoomBtn"},
     .Tap = "closeBtn",
     .Next = UITag::RaceMode,
     .Reason = nullptr},
    {.Window = UITag::SearchRoom,
     .Taps = {"btn_battle", "SearchRoomBtn"},
     .Tap = "SearchBtn",
     .Input = "roomid",
     .Reason = "No such room. Is the number right?"},
    {UITag::FightAudio, {"btn_bag"}, "audioList/0"},
    {.Window = UITag::InvitePop, .Taps = kToInvitations, .Tap = "friendBtn", .Reason = kNothingCame},
    {.Window = UITag::InvitePop, .Taps = kToInvitations, .Tap = "nearMatchBtn", .Reason = kNothingCame},
};

INSTANTIATE_TEST_SUITE_P(Modes, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen
