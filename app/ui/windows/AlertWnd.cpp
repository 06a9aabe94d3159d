#include "app/ui/UIBaseWnd.h"

namespace Quen {

namespace {

// Lies over everything else.
class AlertWnd : public UIBaseWnd {};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeAlertWnd() {
    return Varnis::MakeRef<AlertWnd>();
}

}  // namespace Quen
