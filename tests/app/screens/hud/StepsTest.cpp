#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

const Step kSteps[] = {
    {UITag::GameReward, {}, "reward0/RewardBtn"},
};

INSTANTIATE_TEST_SUITE_P(Results, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen
