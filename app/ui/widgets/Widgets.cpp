#include "app/ui/widgets/Widgets.h"

#include "app/ui/widgets/AddReduceProgress.h"
#include "app/ui/widgets/BaseItem.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/ClubLogo.h"
#include "app/ui/widgets/CommonChatBar.h"
#include "app/ui/widgets/CommonDialogBg.h"
#include "app/ui/widgets/CommonLeftTab.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "app/ui/widgets/CommonLocation.h"
#include "app/ui/widgets/CommonMhItem.h"
#include "app/ui/widgets/CommonTaskItem.h"
#include "app/ui/widgets/CommonTopRightBar.h"
#include "app/ui/widgets/GenderIcon.h"

namespace Quen {

void BindWidgets(Kui::Packages& packages) {
    packages.Bind<CommonItem>("ui://CommonPackage/common_item");
    packages.Bind<CommonItem>("ui://CommonPackage/common_item2");
    packages.Bind<CommonItem>("ui://CommonPackage/common_item_big");
    packages.Bind<CommonItem>("ui://CommonPackage/common_item_small");
    packages.Bind<BaseItem>("ui://CommonPackage/base_item");
    packages.Bind<CommonMhItem>("ui://CommonPackage/common_manghe");
    packages.Bind<CommonTaskItem>("ui://NewHandActivityPackage/ActivityTaskItem");
    packages.Bind<CommonEffect>("ui://CommonPackage/CommonEffect");

    packages.Bind<CommonCoinItem>("ui://CommonPackage/coin_item");
    packages.Bind<CommonTopCoinBar>("ui://CommonPackage/top_coin_bar");
    packages.Bind<CommonTopRightBar>("ui://CommonPackage/CommonTopRightBar");

    packages.Bind<CharacterHeader>("ui://CommonPackage/character_header");
    packages.Bind<ClubLogo>("ui://CommonPackage/club_logo");
    packages.Bind<GenderIcon>("ui://CommonPackage/common_gender_icon");
    packages.Bind<CommonLocation>("ui://CommonPackage/common_location");

    packages.Bind<CommonLeftTab>("ui://CommonPackage/common_left_tab");
    packages.Bind<CommonLeftTabNew>("ui://CommonPackage/common_left_tab_new");
    packages.Bind<AddReduceProgress>("ui://CommonPackage/add_reduce_comp");
    packages.Bind<CommonDialogBg>("ui://CommonPackage/CommonDialogBg");
    packages.Bind<CommonChatBar>("ui://CommonPackage/CommonChatBar");
}

}  // namespace Quen
