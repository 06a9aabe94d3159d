#include "app/screens/club/QuestsPage.h"

#include <algorithm>

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/screens/club/ClubEvents.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/ClubLogo.h"
#include "client/modules/ClubModule.h"
#include "client/modules/TaskModule.h"
#include "framework/uikit/nodes/ProgressBar.h"

namespace Quen {

using Kavra::Data::Info::TaskStatus;
using Kavra::Data::Info::TaskType;
using Varnis::Task;

namespace {

constexpr std::size_t kChests = 5;

std::vector<OwnTasks::Row> OfType(TaskType type) {
    return OwnTasks::Where([type](const auto& row) { return row.Type == static_cast<std::int32_t>(type); });
}

}  // namespace

void QuestsPage::OnAwake() {
    tasks_.Begin(Part<Kui::List>("questList"),
                 [this](const OwnTasks::Row& task, Kui::Component& row) { ShowTask(task, row); });
    OnEvent(ClientEvents::RedPoints, [this](const auto& badge) {
        // RedPointModule has asked for all tasks just before this event.
        if (badge->FlagKey == "redTask") ShowAll();
    });
    OnEvent(ClubEvents::Score, [this] {
        ShowStars();
        ShowChests();
    });
}

Task<> QuestsPage::Refresh() {
    // Shows what is known already, in case the server does not answer.
    ShowAll();
    co_await Here(GameGlobal::TaskModule()->GetMuiTaskInfo());
    ShowAll();
}

void QuestsPage::ShowAll() {
    ShowStars();
    tasks_.Fill(OfType(TaskType::Club));
    ShowChests();
}

// The chests count the stars of all members, so these stand beside them.
void QuestsPage::ShowStars() const {
    const auto& module = *GameGlobal::Client()->ClubModule;
    if (!module.ClubData) return;
    const Varnis::Text& own = GameGlobal::CharacterModule()->GetRoleId();
    const auto record = module.GetClubMemberInfo(own);
    Part<ClubLogo>("club_logo")->Show(module.ClubData->Logo, module.ClubData->LogoBg);
    Part("weekActityTxt")->SetText(std::to_string(module.ClubData->WeekScore));
    Part("ownTxt")->SetText(record ? Lang("我攒了 {0}", record->WeekScore) : "");
    Part("actityRankTxt")->SetText(record ? Lang("第{0}名", module.GetMemberRank(own)) : "");
}

void QuestsPage::ShowTask(const OwnTasks::Row& task, Kui::Component& row) {
    row.Child("titleTxt")->SetText(Lang(task->Name));
    row.Child("descTxt")->SetText(Lang("{0}（{1}）", Lang(task->Des), OwnTasks::ProgressText(*task)));
    row.Controller("showStatus")->Select(static_cast<int>(OwnTasks::StatusOf(task->Id)));
    OwnTasks::ShowRewards(*task, row);
    const std::optional<UITag> place = OwnTasks::PlaceFor(*task);
    row.Controller("leads")->Select(place.has_value());
    OnTap(row.Child("claimBtn"), [this, task] { return Take(task); });
    if (place) OnTap(row.Child("goBtn"), [this, place] { GoTo(*place); });
}

// The chests stand in the order of their goals. Each takes a fifth of the bar, however far away its goal is.
void QuestsPage::ShowChests() {
    std::vector<OwnTasks::Row> chests = OfType(TaskType::ClubWeekActive);
    std::ranges::stable_sort(chests, {}, [](const OwnTasks::Row& chest) { return OwnTasks::GoalOf(*chest); });
    chests.resize(std::min(chests.size(), kChests));
    const auto& club = GameGlobal::Client()->ClubModule->ClubData;
    const double points = club ? club->WeekScore : 0;
    double filled = 0, before = 0;
    for (std::size_t i = 0; i < chests.size(); ++i) {
        const auto place = Part<Kui::Component>("item" + std::to_string(i));
        const auto goal = static_cast<double>(OwnTasks::GoalOf(*chests[i]));
        const TaskStatus status = OwnTasks::StatusOf(chests[i]->Id);
        place->Controller("ctrl")->Select(status == OwnTasks::kTaken   ? "taken"
                                          : status == OwnTasks::kReady ? "ready"
                                                                       : "ahead");
        place->Child("val")->SetText(std::to_string(OwnTasks::GoalOf(*chests[i])));
        OnTap(place, [this, chest = chests[i]] { return Open(chest); });
        if (goal > before) filled += std::clamp((points - before) / (goal - before), 0.0, 1.0);
        before = goal;
    }
    const auto bar = Part<Kui::ProgressBar>("rewardProgress");
    bar->SetMaximum(kChests);
    bar->SetValue(filled);
}

void QuestsPage::GoTo(UITag tag) {
    // This window is open already; tasks that lead to it mean the contest.
    if (tag == UITag::Club) return ContestWanted();
    UIManager::Instance().OpenUI(tag);
}

// A chest that is still closed says what it waits for.
Task<> QuestsPage::Open(OwnTasks::Row chest) {
    if (OwnTasks::StatusOf(chest->Id) == TaskStatus::InProgress)
        FloatingTipsManager::Instance().Fire(std::string(chest->Des));
    return Take(chest);
}

Task<> QuestsPage::Take(OwnTasks::Row task) {
    if (OwnTasks::StatusOf(task->Id) != OwnTasks::kReady) co_return;
    co_await Here(OwnTasks::Take({task}));
    ShowAll();
}

}  // namespace Quen
