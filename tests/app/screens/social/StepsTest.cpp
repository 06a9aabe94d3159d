#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

const Step kSteps[] = {
    {UITag::Email, {"btn_email"}, "email_list/0", {}, "btn_claim"},
    {UITag::Email, {"btn_email", "email_list/0"}, "btn_claim", UITag::CommonReward},
    {UITag::Email, {"btn_email"}, "btn_claim_all", UITag::CommonReward},
    {UITag::Email, {"btn_email", "btn_claim_all", "CommonRewardWnd/btn_close", "email_list/0"}, "btn_delete"},
    {UITag::Email, {"btn_email", "btn_claim_all", "CommonRewardWnd/btn_close"}, "btn_delete_all"},
};

INSTANTIATE_TEST_SUITE_P(Social, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen
