#include "tests/app/screens/EveryStep.h"

namespace Quen {
namespace {

const char* const kYes = "CommonConfirmWnd/bg/rightButton";

const Step kSteps[] = {
    {UITag::RoleInfo, {}, "dianzaBtn"},
    {UITag::RoleInfo, {}, "addFriendBtn"},
    {UITag::RoleInfo, {}, "leftTab/sortList/3", {}, "select_season"},
    {UITag::RoleInfo,
     {"character_info", "btn_edit", "tabList/sign"},
     "changeNameComp/bg/rightButton",
     UITag::CommonConfirm,
     {},
     "changeNameComp/input/content"},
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
