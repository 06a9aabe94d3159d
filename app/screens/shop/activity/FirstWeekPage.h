#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonTaskItem.h"

namespace Quen {

// What a new player tries out, a few tasks for each of seven days.
class FirstWeekPage : public IPage {
public:
    // The gift of a task has been taken.
    Varnis::Event<> Taken;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override { chosen_ = 0; }

private:
    // How many of the days have come.
    static std::int32_t Today();
    static std::vector<std::int32_t> TasksOf(std::int32_t day);
    static void ShowDay(std::int32_t day, Kui::Component& row);
    void ShowTask(std::int32_t task, CommonTaskItem& row);
    void ShowTasks();
    Varnis::Task<> Claim(std::int32_t task);

    Rows<std::int32_t> days_;
    Rows<std::int32_t, CommonTaskItem> tasks_;
    std::int32_t chosen_ = 0;  // 0 for none yet
};

}  // namespace Quen
