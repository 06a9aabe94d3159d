#pragma once

#include "app/screens/progress/OwnTasks.h"
#include "app/ui/IPage.h"
#include "app/ui/UIDefine.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// Tasks for the members of a club, and chests for the points that all of them have earned this week.
class QuestsPage : public IPage {
public:
    // A task leads to the contest.
    Varnis::Event<> ContestWanted;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    void ShowAll();
    void ShowStars() const;
    void ShowTask(const OwnTasks::Row& task, Kui::Component& row);
    void ShowChests();
    void GoTo(UITag tag);
    Varnis::Task<> Open(OwnTasks::Row chest);
    Varnis::Task<> Take(OwnTasks::Row task);

    Rows<OwnTasks::Row> tasks_;
};

}  // namespace Quen
