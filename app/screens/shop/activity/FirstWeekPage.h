#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonTaskItem.h"

namespace Quen {

// Tasks for a new player: a few for each of the first seven days.
class FirstWeekPage : public IPage {
public:
    // The player has taken a gift.
    Varnis::Event<> Taken;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override { chosen_ = 0; }

private:
    // The number of days that are open.
    static std::int32_t Today();
    static std::vector<std::int32_t> TasksOf(std::int32_t day);
    static void ShowDay(std::int32_t day, Kui::Component& row);
    void ShowTask(std::int32_t task, CommonTaskItem& row);
    void ShowTasks();
    Varnis::Task<> Claim(std::int32_t task);

    Rows<std::int32_t> days_;
    Rows<std::int32_t, CommonTaskItem> tasks_;
    std::int32_t chosen_ = 0;  // the chosen day; 0 for none yet
};

}  // namespace Quen
