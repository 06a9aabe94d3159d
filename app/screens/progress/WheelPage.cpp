#include "app/screens/progress/WheelPage.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/dialogs/CommonRewardWnd.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/BagModule.h"
#include "client/modules/TaskModule.h"
#include "framework/core/util/Random.h"
#include "framework/uikit/nodes/ProgressBar.h"
#include "framework/uikit/nodes/Root.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Task;

void WheelPage::OnAwake() {
    hand_ = Part("turnBtn");
    for (const auto& [id, row] : GameDataManager::Instance().TaskPointRewardTemplate)
        if (!wheel_ && row->Type == Kavra::Data::PointRewards::kWheel) wheel_ = row;
    const auto drop = wheel_ ? GameDataManager::Instance().TryGetDropList(wheel_->DropId) : nullptr;
    if (!drop) return;
    prizes_ = drop->DropList;

    // The component's notes have the edges of the slots in its picture.
    std::istringstream edges{View()->Notes()};
    for (std::string edge; std::getline(edges, edge, ',');) edges_.push_back(std::stoi(edge));
    slots_ = std::min(static_cast<int>(edges_.size()) - 1, prizes_->id->Count());
    for (int i = 0; i < slots_; ++i) {
        const std::string number = std::to_string(i + 1);
        Part("icon" + number)->SetIcon(Utilities::GetItemIconUrl((*prizes_->id)[i]));
        Part("num" + number)->SetText("x " + std::to_string((*prizes_->num)[i]));
    }
    Part("cost")->SetIcon(Utilities::GetItemIconUrl(wheel_->CostItem->id));
    OnTap("turnBtn", [this] { return Turn(); });
    OnTap("lookProBtn", [this] { OddsWanted(wheel_->DropId); });
}

Task<> WheelPage::Refresh() {
    if (!prizes_) co_return;
    const std::int64_t cost = wheel_->CostItem->num;
    Part("progressTxt")->SetText(std::to_string(Held()) + "/" + std::to_string(cost));
    const auto bar = Part<Kui::ProgressBar>("progress");
    bar->SetMaximum(static_cast<double>(cost));
    bar->SetValue(static_cast<double>(Held()));
    const auto graph = Part<Kui::Graph>("figure");
    if (!Figure(graph).RoleFakeObject()) ShowOwnFigure(graph);
}

std::int64_t WheelPage::Held() const {
    return GameGlobal::BagModule()->GetItemAmountByTemplateID(wheel_->CostItem->id);
}

// ---- A turn

Task<> WheelPage::Turn() {
    if (Held() < wheel_->CostItem->num) co_return FloatingTipsManager::Instance().Fire("道具不足");
    const auto answer = co_await Here(GameGlobal::TaskModule()->ClaimDailyTurn(wheel_->Id));
    co_await Here(Refresh());
    if (!answer || answer->items->Count() == 0) co_return;
    won_.assign(answer->items->begin(), answer->items->end());
    const int slot = SlotOf(won_[0]);
    if (slot >= 0) co_await Here(TurnTo(slot));
    ShowWon();
}

void WheelPage::ShowWon() {
    const auto args = Varnis::MakeRef<CommonRewardArgs>();
    args->Rewards = std::exchange(won_, {});
    // Another window may be open by now. The prize is in the bag anyway.
    if (args->Rewards.empty() || UIManager::Instance().GetTopUIBaseWnd().Get() != &Wnd()) return;
    UIManager::Instance().OpenUI(UITag::CommonReward, args);
}

int WheelPage::SlotOf(const Prize& prize) const {
    for (int i = 0; i < slots_; ++i)
        if ((*prizes_->id)[i] == prize->id && (*prizes_->num)[i] == prize->num) return i;
    return -1;
}

Task<> WheelPage::TurnTo(int slot) {
    constexpr int kFromEdge = 5, kRounds = 5 * 360;
    constexpr double kSeconds = 5;
    const auto at = static_cast<std::size_t>(slot);
    const float from = std::fmod(hand_->Rotation(), 360.0F);
    goal_ =
        static_cast<float>(Varnis::Random().Next(edges_.at(at) + kFromEdge, edges_.at(at + 1) - kFromEdge));
    const Varnis::TaskCompletionSource<> end;
    Kui::Tweens& tweens = Kui::Root::Current().Tweens();
    Kui::Tween& turning = tweens.Start(from, goal_ + kRounds, kSeconds);
    turning.SetEase(Kui::Ease::CubicInOut)
        .SetTarget(hand_)
        .OnStep([hand = hand_](float angle) { hand->SetRotation(angle); })
        .OnEnd([end] { end.TrySetResult(); });
    turning_ = tweens.Hold(turning);
    return end.GetTask();
}

// Whoever does not wait for the end sees the prize at once. When the page opens again, the hand is where it
// would have stopped.
void WheelPage::OnHide() {
    if (!turning_ || !turning_->IsRunning()) return;
    turning_->Stop();
    hand_->SetRotation(goal_);
    ShowWon();
}

// ---- The chances

void OddsPage::OnAwake() {
    chances_.Begin(Part<Kui::List>("dropList"), [](const Chance& chance, Kui::Component& row) {
        const auto item = row.Child<CommonItem>("item");
        item->InitCommonItem(chance.Item, chance.Number);
        item->SetNameVisible(false);
        row.Child("proText")->SetText(Varnis::Format("{0:0.##}%", chance.Power / 100.0));
    });
}

void OddsPage::Open(std::int32_t drop) {
    std::vector<Chance> chances;
    const auto& all = *GameDataManager::Instance().TryGetDropList(drop)->DropList;
    for (int i = 0; i < all.id->Count(); ++i)
        chances.push_back({(*all.id)[i], (*all.num)[i], (*all.power)[i]});
    chances_.Fill(std::move(chances));
    Show();
}

}  // namespace Quen
