#include "app/ui/UIBaseWnd.h"
#include "app/ui/Windows.h"

namespace Quen {

namespace {

// Lies over everything else.
class AlertWnd : public UIBaseWnd {};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeAlertWnd() {
    return Varnis::MakeRef<AlertWnd>();
}

}  // namespace Quen
