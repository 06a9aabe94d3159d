#include "app/screens/progress/OwnTasksWnd.h"

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/screens/progress/OwnTasks.h"
#include "client/modules/TaskModule.h"

namespace Quen {

using Varnis::Task;

void OwnTasksWnd::OnAwake() {
    OnEvent(ClientEvents::RedPoints, [this](const auto& badge) {
        // RedPointModule has asked for all tasks just before this event.
        if (badge->FlagKey == "redTask") ShowTasks();
    });
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return LookAgain(); });
}

Task<> OwnTasksWnd::Refresh() {
    ShowOwnFigure(Part<Kui::Graph>("figure"), Mood::Hopeful);
    // Shows what is known already, in case the server does not answer.
    ShowTasks();
    return LookAgain();
}

Task<> OwnTasksWnd::LookAgain() {
    co_await Here(GameGlobal::TaskModule()->GetMuiTaskInfo());
    ShowTasks();
}

void OwnTasksWnd::Cheer() {
    OwnTasks::Cheer(Figure(Part<Kui::Graph>("figure")));
}

}  // namespace Quen
