#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

const Step kSteps[] = {
    {.Window = UITag::RankingList,
     .Taps = {"btn_rank", "rankTypeBtn"},
     .Tap = "levelBtn",
     .Then = "againBtn",
     .Reason = nullptr},
    {UITag::RankingList, {}, "segment/playerList/0/likeBtn"},
    {UITag::RankingList, {}, "segment/playerList/0/friendBtn"},
    {UITag::Task, {}, "EveryDayTaskPage/taskList/0/btnClaim"},
    {UITag::Task, {}, "EveryDayTaskPage/allClaimBtn"},
    {UITag::Task, {"btn_quest", "Toggle/sortList/1"}, "gift1", UITag::CommonReward},
    {UITag::Task, {"btn_quest", "Toggle/sortList/2"}, "task1/taskClaim"},
    {UITag::Task, {"btn_quest", "Toggle/sortList/3"}, "turnBtn", UITag::CommonReward},
    {UITag::Achievement, {"btn_achieve", "pointRewardBtn"}, "rewardList/0/claimBtn"},
};

INSTANTIATE_TEST_SUITE_P(Progress, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen
