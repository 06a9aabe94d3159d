#include "app/screens/progress/LevelTaskPage.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "client/modules/CharacterModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::TaskStatus;
using Kavra::Data::Info::TaskType;
using Varnis::Task;

namespace {

constexpr int kTasks = 3;

}  // namespace

void LevelTaskPage::OnAwake() {
    const auto& tasks = GameDataManager::Instance().TaskTemplate;
    for (const auto& [id, row] : tasks) {
        if (row->Type != static_cast<std::int32_t>(TaskType::Level) || row->FrontTask != 0) continue;
        Level level{row};
        for (const std::int32_t next : *row->AfterTask) level.push_back(tasks.Get(next));
        if (level.size() == kTasks) levels_.push_back(std::move(level));
    }
    std::ranges::sort(levels_, {}, [](const Level& level) { return OwnTasks::GoalOf(*level.front()); });
    rows_.Begin(Part<Kui::List>("levelList"),
                [this](int first, Kui::Component& row) { ShowRow(first, row); });
}

Task<> LevelTaskPage::Refresh() {
    std::vector<int> rows;
    for (int first = 0; first < static_cast<int>(levels_.size()); first += 2) rows.push_back(first);
    rows_.Fill(std::move(rows));
    if (!levels_.empty() && std::exchange(scrolledTo_, OwnLevel()) != OwnLevel())
        rows_.List()->ScrollToRow(Chosen() / 2);
    // The way leaves out some of the later levels.
    Part("ownLevelTxt")
        ->SetText(Lang("你现在是 {0} 级", GameGlobal::CharacterModule()->GetLevelAndExp().Level));
    ShowTasks();
    co_return;
}

// ---- The way

bool LevelTaskPage::IsReached(const Level& level) {
    const TaskStatus status = OwnTasks::StatusOf(level.front()->Id);
    return status == OwnTasks::kReady || status == OwnTasks::kTaken;
}

int LevelTaskPage::OwnLevel() const {
    const auto next = std::ranges::find_if_not(levels_, IsReached);
    return std::max(static_cast<int>(next - levels_.begin()) - 1, 0);
}

void LevelTaskPage::ShowRow(int first, Kui::Component& row) {
    const int last = static_cast<int>(levels_.size()) - 1;
    // The path winds, so every other row runs to the left.
    row.Controller("tage")->Select(first % 4 == 0);
    row.Controller("islast")->Select(first + 1 >= last);
    row.Controller("page")->Select(Chosen() / 2 == first / 2 ? Chosen() - first + 1 : 0);
    for (int i = 0; i < 2; ++i) {
        const auto button = row.Child<Kui::Component>("lv" + std::to_string(i + 1));
        button->SetVisible(first + i <= last);
        if (first + i > last) continue;
        ShowLevel(first + i, *button);
        OnTap(button, [this, level = first + i] { Choose(level); });
    }
}

void LevelTaskPage::ShowLevel(int index, Kui::Component& button) const {
    const Level& level = levels_[static_cast<std::size_t>(index)];
    const bool isHere = IsReached(level) && index == OwnLevel();
    button.Child("lvTxt")->SetText(std::to_string(OwnTasks::GoalOf(*level.front())));
    button.Controller("state")->Select(isHere ? "here" : IsReached(level) ? "reached" : "ahead");
    const auto are = [&](auto which, TaskStatus status) {
        return which(level,
                     [&](const OwnTasks::Row& task) { return OwnTasks::StatusOf(task->Id) == status; });
    };
    button.Controller("mark")->Select(are(std::ranges::any_of, OwnTasks::kReady)   ? "ready"
                                      : are(std::ranges::all_of, OwnTasks::kTaken) ? "taken"
                                                                                   : "none");
    if (!isHere) return;
    button.Child<CharacterHeader>("playerIcon")->ShowFace(*GameGlobal::CharacterModule()->RoleInfo);
}

void LevelTaskPage::Choose(int level) {
    chosen_ = level;
    rows_.ShowAgain();
    ShowTasks();
}

// ---- What there is to do

void LevelTaskPage::ShowTasks() {
    if (levels_.empty()) return;
    const Level& level = levels_[static_cast<std::size_t>(Chosen())];
    SetPage("isReachLevel", IsReached(level));
    Part("aheadText")->SetText(Lang("升到 {0} 级就能打开", OwnTasks::GoalOf(*level.front())));
    for (std::size_t i = 0; i < level.size(); ++i)
        ShowTask(level[i], *Part<Kui::Component>("task" + std::to_string(i + 1)));
}

void LevelTaskPage::ShowTask(const OwnTasks::Row& task, Kui::Component& slot) {
    const TaskStatus status = OwnTasks::StatusOf(task->Id);
    const auto place = OwnTasks::PlaceFor(*task);
    slot.Controller("state")->Select(status == OwnTasks::kReady   ? "ready"
                                     : status == OwnTasks::kTaken ? "taken"
                                     : place                      ? "going"
                                                                  : "doing");
    slot.Child("taskDes")->SetText(Lang(task->Des));
    slot.Child("taskProgress")->SetText(OwnTasks::ProgressText(*task));
    OwnTasks::ShowRewards(*task, slot);
    OnTap(slot.Child("taskClaim"), [this, task] { return Take(task); });
    OnTap(slot.Child("taskGo"), [place] {
        if (place) OwnTasks::GoTo(*place);
    });
}

Task<> LevelTaskPage::Take(OwnTasks::Row task) {
    if (co_await Here(OwnTasks::Take({task}))) Taken();
    co_await Here(Refresh());
}

}  // namespace Quen
