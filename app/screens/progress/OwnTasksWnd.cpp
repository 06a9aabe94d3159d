#include "app/screens/progress/OwnTasksWnd.h"

#include "app/core/GameGlobal.h"
#include "app/screens/progress/OwnTasks.h"
#include "client/modules/RedPointModule.h"
#include "client/modules/TaskModule.h"

namespace Quen {

using Varnis::Task;

void OwnTasksWnd::OnAwake() {
    client_.Register<&OwnTasksWnd::OnBadge>(
        [](ClientFollower::Client & client) -> auto& { return client.RedPointModule->OnRedUpdate; }, this);
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return LookAgain(); });
}

Task<> OwnTasksWnd::Refresh() {
    ShowOwnFigure(Part<Kui::Graph>("figure"), Mood::Hopeful);
    // Shows what is known already, in case the server does not answer.
    ShowTasks();
    co_await Here(LookAgain());
}

Task<> OwnTasksWnd::LookAgain() {
    co_await Here(GameGlobal::TaskModule()->GetMuiTaskInfo());
    ShowTasks();
}

void OwnTasksWnd::OnBadge(const Varnis::Ref<Kavra::Data::Info::CLRedPointUpdateNty>& badge) {
    // RedPointModule has asked for all tasks just before this event.
    if (IsHere() && badge->FlagKey == "redTask") ShowTasks();
}

void OwnTasksWnd::Cheer() {
    OwnTasks::Cheer(Figure(Part<Kui::Graph>("figure")));
}

}  // namespace Quen
