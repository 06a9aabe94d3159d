#include "app/core/Lang.h"
#include "app/screens/progress/LevelTaskPage.h"
#include "app/screens/progress/OwnTasksWnd.h"
#include "app/screens/progress/TaskListPage.h"
#include "app/screens/progress/WheelPage.h"
#include "app/ui/widgets/CommonLeftTabNew.h"

namespace Quen {

namespace {

// The tasks of the day, of the week and of each level, and the wheel.
class TaskWnd final : public OwnTasksWnd {
protected:
    void OnAwake() override {
        OwnTasksWnd::OnAwake();
        OnTap("BackTitleBtn", [this] { Close(); });
        pages_ = {&Page<TaskListPage>("EveryDayTaskPage"), &Page<WeeklyTaskPage>("EveryWeekTaskPage"),
                  &Page<LevelTaskPage>("LevelTaskPage"), &Page<WheelPage>("TaskTurnPage")};
        Page<TaskListPage>("EveryDayTaskPage").Taken.Add([this] { Cheer(); });
        Page<WeeklyTaskPage>("EveryWeekTaskPage").Taken.Add([this] { Cheer(); });
        Page<LevelTaskPage>("LevelTaskPage").Taken.Add([this] { Cheer(); });
        Page<WheelPage>("TaskTurnPage").OddsWanted.Add([this](std::int32_t drop) {
            Page<OddsPage>("TaskTurnProComp").Open(drop);
        });
        Part<CommonLeftTabNew>("Toggle")->InitComp(
            {{Lang("每日训练"), "tab_icon_sj_rcxl"},
             {Lang("每周训练"), "tab_icon_sj_zcxl"},
             {Lang("等级任务"), "tab_icon_sj_djrw"},
             {Lang("每日转盘"), "tab_icon_sj_mrzp"}},
            [this](int tab) { SelectTab(tab); }, 0, true);
    }
    void ShowTasks() override { pages_[tab_]->Show(); }

private:
    void SelectTab(int tab) {
        tab_ = static_cast<std::size_t>(tab);
        SetPage("page", tab);
        HideAllBut(*pages_[tab_]);
        ShowTasks();
    }

    std::vector<IPage*> pages_;
    std::size_t tab_ = 0;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeTaskWnd() {
    return Varnis::MakeRef<TaskWnd>();
}

}  // namespace Quen
