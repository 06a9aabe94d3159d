#include "app/ui/KuiFactory.h"

#include "app/ui/content/KuiLoader.h"
#include "app/ui/tips/CommonFloatingItem.h"
#include "app/ui/tips/dialogue/DialogHistroyPopComp.h"
#include "app/ui/widgets/Widgets.h"

namespace Quen {

void InitKuiFactory(Kui::Packages& packages) {
    packages.BindLoader<KuiLoader>();
    BindWidgets(packages);
    packages.Bind<CommonFloatingItem>("ui://CommonPackage/common_floating_item");
    packages.Bind<DialogPop>("ui://CommonPackage/DialogPopComp");
    packages.Bind<DialogHistroyPopComp>("ui://CommonPackage/DialogHistroyPopComp");
}

}  // namespace Quen
