#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

const Step kSteps[] = {
    {UITag::Login, {}, "startBtn", UITag::CreateCharacter},
    {.Window = UITag::CreateCharacter,
     .Taps = {"btn_login", "btn_boy", "character_avatar_page/btn_confirm", "btn_random"},
     .Tap = "nickname_page/btn_confirm",
     .Next = UITag::HUD,
     .Reason = nullptr},
    {.Window = UITag::Setting,
     .Taps = {"btn_setting", "exchangeBtn"},
     .Tap = "CDkeyComp/okBtn",
     .Input = "keyTxt"},
};

INSTANTIATE_TEST_SUITE_P(Account, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen
