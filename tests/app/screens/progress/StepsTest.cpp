#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

const Step kSteps[] = {
    {UITag::RankingList, {"btn_rank", "rankTypeBtn"}, "levelBtn", {}, "againBtn"},
    {UITag::RankingList, {}, "segment/playerList/0/likeBtn"},
    {UITag::RankingList, {}, "segment/playerList/0/friendBtn"},
};

INSTANTIATE_TEST_SUITE_P(Progress, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen
