#include "app/ui/UIBaseWnd.h"

namespace Quen {

namespace {

// An empty window that lies over all others.
class AlertWnd : public UIBaseWnd {};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeAlertWnd() {
    return Varnis::MakeRef<AlertWnd>();
}

}  // namespace Quen
