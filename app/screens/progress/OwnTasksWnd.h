#pragma once

#include "app/ui/UIBaseWnd.h"

namespace Quen {

// Base of windows with tasks. While one is open, it follows all changes of the tasks, also after a reconnect.
// The player's figure stands in the graph "figure", and celebrates each reward.
class OwnTasksWnd : public UIBaseWnd {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    // Asks the server for what the window shows. Also runs after a reconnect.
    virtual Varnis::Task<> LookAgain();
    // Shows the data that OwnTasks returns now.
    virtual void ShowTasks() = 0;
    void Cheer();
};

}  // namespace Quen
