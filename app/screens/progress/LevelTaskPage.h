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
    void OnHide() override { chosen_ = kOwn; }

private:
    // The task of getting there, and those that follow it.
    using Level = std::vector<OwnTasks::Row>;

    static bool IsReached(const Level& level);
    void ShowRow(int first, Kui::Component& row);
    void ShowLevel(int index, Kui::Component& button) const;
    void Choose(int level);
    // The last one that is reached.
    int OwnLevel() const;
    int Chosen() const { return chosen_ == kOwn ? OwnLevel() : chosen_; }
    void ShowTasks();
    void ShowTask(const OwnTasks::Row& task, Kui::Component& slot);
    Varnis::Task<> Take(OwnTasks::Row task);

    std::vector<Level> levels_;
    static constexpr int kOwn = -1;
    int chosen_ = kOwn;
    Rows<int> rows_;  // two levels side by side, by the first of them
};

}  // namespace Quen
