#include "app/ui/KuiFactory.h"

#include "app/ui/content/KuiLoader.h"
#include "app/ui/tips/CommonFloatingItem.h"
#include "app/ui/tips/dialogue/DialogHistroyPopComp.h"
#include "app/ui/widgets/Widgets.h"
#include "framework/uikit/text/MarkupColours.h"

namespace Quen {

void InitKuiFactory(Kui::Packages& packages) {
    // Some texts are marked in a green that is too bright on cream.
    Kui::ShowMarkupColour(Kui::Colour::Of(0x00ff00), Kui::Colour::Of(0x1f9a55));
    packages.BindLoader<KuiLoader>();
    BindWidgets(packages);
    packages.Bind<CommonFloatingItem>("ui://CommonPackage/common_floating_item");
    packages.Bind<DialogPop>("ui://CommonPackage/DialogPopComp");
    packages.Bind<DialogHistroyPopComp>("ui://CommonPackage/DialogHistroyPopComp");
}

}  // namespace Quen
