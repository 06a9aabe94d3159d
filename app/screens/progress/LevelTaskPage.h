#pragma once

#include <vector>

#include "app/screens/progress/OwnTasks.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// The way through all levels, and what there is to do on each.
class LevelTaskPage : public IPage {
public:
    // Something has been taken.
    Varnis::Event<> Taken;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    // The task of getting there, and those that follow it.
    using Level = std::vector<OwnTasks::Row>;

    static bool IsReached(const Level& level);
    void ShowRow(int first, Kui::Component& row);
    void ShowLevel(int index, Kui::Component& button) const;
    void Choose(int level);
    void ShowTasks();
    void ShowTask(const OwnTasks::Row& task, Kui::Component& slot);
    Varnis::Task<> Take(OwnTasks::Row task);

    std::vector<Level> levels_;
    int chosen_ = 0;
    Rows<int> rows_;  // two levels side by side, by the first of them
};

}  // namespace Quen
