#pragma once

#include "app/ui/UIBaseWnd.h"
#include "protocol/messages/role/RoleMessages.schema.h"

namespace Quen {

// Base of windows with tasks. An open one shows what is true, also when a day ends, a connection comes back
// or something is done meanwhile. The player stands in its graph "figure", and is glad about each reward.
class OwnTasksWnd : public UIBaseWnd {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    // As OwnTasks tells them.
    virtual void ShowTasks() = 0;
    void Cheer();

private:
    void OnBadge(const Varnis::Ref<Kavra::Data::Info::CLRedPointUpdateNty>& badge);
    Varnis::Task<> LookAgain();
};

}  // namespace Quen
