#pragma once

#include "app/ui/IPage.h"

namespace Quen {

// The best gifts of those that come every week anew, and the way to them.
class EveryWeekPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
};

}  // namespace Quen
