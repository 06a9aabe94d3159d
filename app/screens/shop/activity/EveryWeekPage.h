#pragma once

#include "app/ui/IPage.h"

namespace Quen {

// Shows the best gifts of the week, and leads to the window where they are taken.
class EveryWeekPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
};

}  // namespace Quen
