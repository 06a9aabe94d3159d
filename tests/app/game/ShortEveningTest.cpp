#include "gate/server/Goods.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using ShortEveningTest = Evening;

TEST_F(ShortEveningTest, LogsInLooksAroundAndComesBackAsSomebodyElse) {
    LogIn("Ann");
    TapTo("doors/0", UITag::CommonConfirm);
    TapTo("closeDialogBtn", UITag::HUD);
    TapTo("doors/3", UITag::Setting);
    TapTo("btn_logout", UITag::Login);
    LogIn("Ben");
}

}  // namespace
}  // namespace Quen
