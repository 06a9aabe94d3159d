#include "app/ui/StandInWnd.h"

namespace Quen {

Varnis::Task<> StandInWnd::OnAwake() {
    View()->Child("title")->SetText(Info->TagName);
    co_return;
}

}  // namespace Quen
