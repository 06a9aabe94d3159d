#include "app/ui/KuiFactory.h"

#include "app/ui/content/KuiLoader.h"

namespace Quen {

void InitKuiFactory(Kui::Packages& packages) {
    packages.BindLoader<KuiLoader>();
}

}  // namespace Quen
