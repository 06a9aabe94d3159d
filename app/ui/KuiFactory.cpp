#include "app/ui/KuiFactory.h"

#include "app/ui/content/KuiLoader.h"
#include "app/ui/widgets/Widgets.h"

namespace Quen {

void InitKuiFactory(Kui::Packages& packages) {
    packages.BindLoader<KuiLoader>();
    BindWidgets(packages);
}

}  // namespace Quen
