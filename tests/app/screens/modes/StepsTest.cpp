#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

const Step kSteps[] = {
    {UITag::HUD, {}, "btn_battle", UITag::RaceMode},
    {UITag::RaceMode, {"btn_battle", "RestBtn"}, "SingleBtn", UITag::Match},
    {UITag::Match, {"btn_battle", "RestBtn", "SingleBtn"}, "cancelBtn", UITag::RaceMode},
    {UITag::OrganizeRoom, {"btn_battle", "RestBtn", "GroupBtn"}, "startMatchBtn", UITag::Match},
    {UITag::SearchRoom, {"btn_battle", "SearchRoomBtn"}, "btn_back", UITag::RaceMode},
};

INSTANTIATE_TEST_SUITE_P(Modes, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen
