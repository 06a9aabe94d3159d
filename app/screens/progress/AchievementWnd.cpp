#include <algorithm>
#include <array>

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/screens/progress/OwnTasks.h"
#include "app/screens/progress/OwnTasksWnd.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "client/modules/AchievementModule.h"
#include "framework/uikit/nodes/ProgressBar.h"

namespace Quen {

using Kavra::Data::Info::TaskType;
using Varnis::Task;

namespace {

// The kinds of achievements. Their index is the column "Kind" of the tasks minus 1; the kind after the last
// is for rewards that points bring.
struct Kind {
    const char* Name;
    const char* TabIcon;
};
constexpr std::array kKinds = {Kind{"冲关王", "icon/flag"}, Kind{"收藏家", "icon/shirt"},
                               Kind{"社交达人", "icon/friends"}, Kind{"其他", "icon/star"}};
constexpr int kPoints = static_cast<int>(kKinds.size());

// Achievements, and the points that the player has earned by them.
class AchievementWnd final : public OwnTasksWnd {
protected:
    void OnAwake() override {
        OwnTasksWnd::OnAwake();
        OnTap("backBtn", [this] {
            if (View()->Controller("page")->SelectedPage() == "kinds") return Close();
            SetPage("page", "kinds");
        });
        OnTap("pointRewardBtn", [this] { SetPage("page", "points"); });
        kinds_.Begin(
            Part<Kui::List>("itemList"), [](int kind, Kui::Component& card) { ShowKind(kind, card); },
            [this] {
                SetPage("page", "tasks");
                Part<CommonLeftTabNew>("leftTabNew")->ItemSelect(*kinds_.Chosen());
            });
        kinds_.Fill({0, 1, 2, 3});
        pointRewards_.Begin(Part<Kui::List>("rewardList"),
                            [this](const OwnTasks::Row& task, Kui::Component& card) {
                                ShowTask(task, card);
                                OnTap(card.Child("claimBtn"), [this, task] { return Take(task); });
                            });
        tasks_.Begin(Part<Kui::List>("taskList"), [this](const OwnTasks::Row& task, Kui::Component& row) {
            ShowTask(task, row);
            row.Child("iconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common2, task->Icon));
            OnTap(row.Child("getRewardBtn"), [this, task] { return Take(task); });
        });

        std::vector<LeftTabItemData> tabs;
        for (const Kind& kind : kKinds) tabs.push_back({Lang(kind.Name), kind.TabIcon});
        Part<CommonLeftTabNew>("leftTabNew")
            ->InitComp(
                std::move(tabs),
                [this](int kind) {
                    kind_ = kind;
                    tasks_.Fill(TasksOf(kind));
                },
                0, true);
    }
    Task<> LookAgain() override {
        Begin(ShowPoints());
        return OwnTasksWnd::LookAgain();
    }
    void ShowTasks() override {
        kinds_.ShowAgain();
        pointRewards_.Fill(TasksOf(kPoints));
        tasks_.Fill(TasksOf(kind_));
    }

private:
    static std::vector<OwnTasks::Row> TasksOf(int kind) {
        return OwnTasks::Where([kind](const auto& row) {
            return row.Type == static_cast<std::int32_t>(TaskType::Achieve) && row.Kind == kind + 1;
        });
    }

    Task<> ShowPoints() {
        const std::int64_t points =
            co_await Here(GameGlobal::Client()->AchievementModule->GetAchievementPoint());
        Part("pointTxt")->SetText(Lang("总成就点数：{0}", points));
    }

    static void ShowKind(int kind, Kui::Component& card) {
        constexpr std::ptrdiff_t kAll = 100;
        const auto tasks = TasksOf(kind);
        const auto taken = std::ranges::count_if(tasks, [](const OwnTasks::Row& task) {
            return OwnTasks::StatusOf(task->Id) == OwnTasks::kTaken;
        });
        const auto share = tasks.empty() ? 0 : taken * kAll / std::ssize(tasks);
        card.Controller("kind")->Select(kind);
        card.Child("nameTxt")->SetText(Lang(kKinds.at(static_cast<std::size_t>(kind)).Name));
        card.Child<Kui::ProgressBar>("itemProgress")->SetValue(static_cast<double>(share));
        card.Child("progressTxt")->SetText(std::to_string(share) + "%");
    }

    static void ShowTask(const OwnTasks::Row& task, Kui::Component& row) {
        row.Child("titleTxt")->SetText(Lang(task->Name));
        row.Child("descTxt")->SetText(Lang(task->Des));
        row.Child("progressTxt")->SetText(OwnTasks::ProgressText(*task));
        row.Controller("showState")->Select(static_cast<int>(OwnTasks::StatusOf(task->Id)));
        OwnTasks::ShowRewards(*task, row);
    }

    Task<> Take(OwnTasks::Row task) {
        if (co_await Here(OwnTasks::Take({task}))) {
            Cheer();
            Begin(ShowPoints());
        }
        ShowTasks();
    }

    Rows<int> kinds_;
    Rows<OwnTasks::Row> pointRewards_;
    Rows<OwnTasks::Row> tasks_;
    int kind_ = 0;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeAchievementWnd() {
    return Varnis::MakeRef<AchievementWnd>();
}

}  // namespace Quen
