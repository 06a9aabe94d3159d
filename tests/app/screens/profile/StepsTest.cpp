#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

const char* const kYes = "CommonConfirmWnd/bg/rightButton";

const Step kSteps[] = {
    {UITag::RoleInfo, {}, "dianzaBtn"},
    {UITag::RoleInfo, {}, "addFriendBtn"},
    {.Window = UITag::RoleInfo, .Tap = "leftTab/sortList/3", .Then = "select_season", .Reason = nullptr},
    {.Window = UITag::RoleInfo,
     .Taps = {"character_info", "btn_edit", "tabList/sign"},
     .Tap = "changeNameComp/bg/rightButton",
     .Next = UITag::CommonConfirm,
     .Input = "changeNameComp/input/content",
     .Reason = nullptr},
    {UITag::RoleInfo, {"character_info", "changeHeadBtn", "picker/list/0"}, "btn_use", {}, "changeHeadBtn"},
    {UITag::RoleInfo,
     {"character_info", "leftTab/sortList/1", "avater_list/0", "owner_list/0"},
     "ChangeShowAvatarComp/bg/middleButton"},
    {UITag::RoleInfo, {"character_info", "leftTab/sortList/4", "btn_check"}, "BackTitleBtn", UITag::HUD},
    {UITag::CommonConfirm,
     {"character_info", "btn_edit", "tabList/tags", "tagList/0", "ChangeTagComp/bg/rightButton"},
     kYes,
     {},
     "ChangeTagComp/bg/rightButton"},
    {UITag::CommonConfirm, {"character_info", "leftTab/sortList/2", "unLockBtn"}, kYes, {}, "unLockBtn"},
};

INSTANTIATE_TEST_SUITE_P(Profile, EveryStepTest, testing::ValuesIn(kSteps), NameOfStep);

}  // namespace
}  // namespace Quen
