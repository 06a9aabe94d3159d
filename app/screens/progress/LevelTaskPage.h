#pragma once

#include <vector>

#include "app/screens/progress/OwnTasks.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// All levels of a player on a winding path, with three tasks for each.
class LevelTaskPage : public IPage {
public:
    // The player has taken a reward.
    Varnis::Event<> Taken;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override { chosen_ = scrolledTo_ = kOwn; }

private:
    // The tasks of a level. The first one is to reach the level.
    using Level = std::vector<OwnTasks::Row>;

    static bool IsReached(const Level& level);
    void ShowRow(int first, Kui::Component& row);
    void ShowLevel(int index, Kui::Component& button) const;
    void Choose(int level);
    // The index of the last level that the player has reached.
    int OwnLevel() const;
    int Chosen() const { return chosen_ == kOwn ? OwnLevel() : chosen_; }
    void ShowTasks();
    void ShowTask(const OwnTasks::Row& task, Kui::Component& slot);
    Varnis::Task<> Take(OwnTasks::Row task);

    std::vector<Level> levels_;
    static constexpr int kOwn = -1;
    int chosen_ = kOwn;
    int scrolledTo_ = kOwn;
    Rows<int> rows_;  // index of the first of the two levels in each row
};

}  // namespace Quen
