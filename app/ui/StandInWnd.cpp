#include "app/ui/StandInWnd.h"

namespace Quen {

void StandInWnd::OnAwake() {
    View()->Child("title")->SetText(Info->TagName);
}

}  // namespace Quen
