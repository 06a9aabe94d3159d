#include "app/screens/story/MedalsPage.h"

#include <algorithm>

#include "app/battle/session/StoryConditions.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/Utilities.h"
#include "client/modules/StoryModeModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Task;

namespace {

constexpr std::int32_t kLevel = StoryConditions::kLevel;

Kavra::Client::Modules::StoryModeModule& Story() {
    return *GameGlobal::Client()->StoryModeModule;
}

std::vector<std::int32_t> AllGifts() {
    const auto level = GameDataManager::Instance().GetStoryLevel(kLevel);
    return level && level->MedalReward
               ? std::vector<std::int32_t>(level->MedalReward->begin(), level->MedalReward->end())
               : std::vector<std::int32_t>();
}

// Null when the design tables do not have the gift.
auto RewardOf(std::int32_t gift) {
    const auto row = GameDataManager::Instance().GetStoryMedalReward(gift);
    return row ? GameDataManager::Instance().TryGetFlagRewardTemplate(row->RewardId) : nullptr;
}

int KnownStars() {
    int count = 0;
    if (const auto level = GameDataManager::Instance().GetStoryLevel(kLevel))
        for (const std::int32_t id : *level->LevelPoints)
            if (GameDataManager::Instance().GetStoryLevelPoint(id))
                count += Story().GetLevelPointStar(id)->Count();
    return count;
}

bool IsReached(std::int32_t gift, int stars) {
    return stars >= GameDataManager::Instance().GetStoryMedalReward(gift)->Medal;
}

}  // namespace

Task<int> MedalsPage::CountStars() {
    const int known = KnownStars();
    try {
        const int counted = co_await Story().GetClearMealCount(kLevel);
        co_return counted > 0 ? counted : known;  // a refusal says 0, too
    } catch (const std::exception& error) {
        Log().Warn(std::string("the server has not counted the stars: ") + error.what());
        co_return known;
    }
}

std::string MedalsPage::CountText(int stars) {
    return std::to_string(stars) + "/" + std::to_string(Story().GetMedalCount(kLevel));
}

Task<bool> MedalsPage::HasGift(int stars) {
    const Flags taken = co_await Story().IsGetdMetdalReward(kLevel);
    co_return taken&& std::ranges::any_of(AllGifts(), [&](std::int32_t id) {
        const auto reward = RewardOf(id);
        return reward && IsReached(id, stars) && taken->Get(reward->flag_reward) != 1;
    });
}

void MedalsPage::OnAwake() {
    gifts_.Begin(Part<Kui::List>("rewardList"),
                 [this](std::int32_t id, Kui::Component& row) { ShowGift(id, row); });
}

Task<> MedalsPage::Refresh() {
    const auto show = [this] {
        std::vector<std::int32_t> gifts = AllGifts();
        Part("countTxt")->SetText(CountText(stars_));
        Part("last")->SetVisible(!gifts.empty());
        if (!gifts.empty()) {
            ShowGift(gifts.back(), *Part<Kui::Component>("last"));
            gifts.pop_back();
        }
        gifts_.Fill(std::move(gifts));
    };
    stars_ = KnownStars();
    show();
    stars_ = co_await Here(CountStars());
    taken_ = co_await Here(Story().IsGetdMetdalReward(kLevel));
    show();
}

void MedalsPage::ShowGift(std::int32_t id, Kui::Component& view) {
    const auto reward = RewardOf(id);
    const auto item = reward ? GameDataManager::Instance().GetItemDetail((*reward->items_id)[0]) : nullptr;
    view.SetVisible(item != nullptr);
    if (!item) return;
    view.Child("iconLoader")->SetIcon(Utilities::GetItemIconUrl(item));
    view.Child("nameTxt")->SetText(Lang(item->Name));
    view.Child("itemNumTxt")->SetText("X" + std::to_string((*reward->items_num)[0]));
    view.Child("numTxt")->SetText("X" +
                                  std::to_string(GameDataManager::Instance().GetStoryMedalReward(id)->Medal));
    const bool isTaken = taken_ && taken_->Get(reward->flag_reward) == 1;
    const bool isReady = taken_ && !isTaken && IsReached(id, stars_);
    view.Controller("state")->Select(isTaken ? "taken" : isReady ? "ready" : "far");
    OnTap(view, [this, id, isReady]() -> Task<> { return isReady ? Take(id) : Task<>::FromResult(); });
    const auto shake = view.Transition("shake");
    if (isReady)
        shake->Play({.Times = Kui::Transition::Endless});
    else
        shake->Stop(true);
}

Task<> MedalsPage::Take(std::int32_t id) {
    co_await Here(Story().ReceiveMedalReward(kLevel, id));
    co_await Here(Refresh());
    Taken();
}

}  // namespace Quen
