#include <algorithm>
#include <set>

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/screens/story/MedalsPage.h"
#include "app/screens/story/PlacePage.h"
#include "app/screens/story/ResultPage.h"
#include "app/screens/story/StoryScene.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/EventConstants.h"
#include "client/modules/MailModule.h"
#include "client/modules/StoryModeModule.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Task;

namespace {

// The rules of the story, and what its medals are for.
class RulesPage : public IPage {
protected:
    void OnAwake() override {
        Part("playDescTxt")->SetText(Numbered({1, 2, 3, 4}));
        Part("rewardDescTxt")->SetText(Numbered({5, 6}));
    }

private:
    static std::string Numbered(std::initializer_list<std::int32_t> ids) {
        std::string text;
        int number = 0;
        for (const std::int32_t id : ids) {
            ++number;
            const auto row = GameDataManager::Instance().GetStoryDesc(id);
            if (row) text += (text.empty() ? "" : "\n") + Lang("{0}、{1}", number, Lang(row->Desc));
        }
        return text;
    }
};

// Whether the player has not seen the scene of this place yet. False when the server gives no answer.
Task<bool> IsNew(std::int32_t pointId) {
    try {
        co_return co_await GameGlobal::Client()->StoryModeModule->IsFirstVisitPoint(pointId);
    } catch (const std::exception& error) {
        Log().Warn(std::string("nobody knows whether a place is new: ") + error.what());
        co_return false;
    }
}

// Whether the letter that ends the story waits in the mailbox. It comes with the last place.
bool HasUnreadEnd() {
    constexpr std::string_view kEnd = "12";  // the letter's id in the design table
    const auto& letters = GameGlobal::Client()->MailModule->Mails->Values();
    return std::ranges::any_of(letters,
                               [&](const auto& mail) { return mail->alias == kEnd && !mail->readed; });
}

// The story: a map, and above it at most one page: a place, the rules, the medals, or the result of a game.
class StoryModeWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        const auto cover = [this] { Part("storyMainComp")->SetPosition(Kui::Vector2() - Position()); };
        Part("storyMainComp")->MakeFullScreen();
        cover();
        resized_ = Kui::Root::Current().On(Kui::Events::Resized).Subscribe(cover);

        OnTap("backBtn", [this] {
            CloseForGood();
            UIManager::Instance().OpenUI(UITag::RaceMode);
        });
        OnTap("tipsBtn", [this] { Rules().Show(); });
        OnTap("medalRewardBtn", [this] { Medals().Show(); });
        Map().Arrived.Add([this](const StoryPlace& place) {
            if (!ShowsPage()) Begin(Visit(place));
        });
        Map().Known.Add([this] {
            Begin(CountMedals());
            if (Medals().IsHere()) Medals().Show();
        });
        Place().Started.Add([this] { Start(Place().Place()->Id); });
        Place().AskedForScene.Add([this] { Begin(Watch(Place().Place())); });
        Result().WantedAgain.Add([this](std::int32_t pointId) { Start(pointId); });
        Result().Left.Add([] {
            if (HasUnreadEnd()) FloatingTipsManager::Instance().Fire("story_letter");
        });
        Result().Paid.Add([this] {
            Map().ShowPlaces();
            Begin(CountMedals());
        });
        Medals().Taken.Add([this] { Begin(CountMedals()); });
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] {
            if (Place().IsHere()) Begin(WatchIfNew(Place().Place()));
        });
    }
    Task<> Refresh() override {
        // Removed from `args`, so that the result is not shown again at the next opening.
        const auto result = std::exchange(args, nullptr).As<StoryModeArgs>();
        if (result) Map().StandAt(result->PointId);
        Map().Show();
        StoryReports& reports = MatchManager::Instance().Solo.Reports;
        if (result) {
            HidePages();
            Result().Open(result);
            co_await Here(reports.Tell());
        } else {
            // Rewards of an earlier game may still wait.
            co_await Here(reports.Collect());
        }
        Map().ShowPlaces();
    }
    void OnHide() override {
        scene_.Stop();
        MatchManager::Instance().GiveUpLoading();
    }

private:
    StoryMap& Map() { return Page<StoryMap>("storyMainComp"); }
    PlacePage& Place() { return Page<PlacePage>("levelDescComp"); }
    ResultPage& Result() { return Page<ResultPage>("storyResultComp"); }
    MedalsPage& Medals() { return Page<MedalsPage>("storyRewardComp"); }
    RulesPage& Rules() { return Page<RulesPage>("modeDescComp"); }
    bool ShowsPage() {
        return scene_.IsPlaying() || Place().IsHere() || Result().IsHere() || Medals().IsHere() ||
               Rules().IsHere();
    }

    void HidePages() {
        scene_.Stop();
        HideAllBut(Map());
    }

    Task<> Visit(StoryPlace place) {
        Place().Open(place);
        return WatchIfNew(place);
    }
    Task<> WatchIfNew(StoryPlace place) {
        const bool isNew = co_await Here(IsNew(place->Id));
        if (!isNew || !Place().IsHere() || Place().Place() != place) co_return;
        static_cast<void>(GameGlobal::Client()->StoryModeModule->VisitPoint(place->Id));
        // If the connection was lost as it played, the server hears of it only now.
        if (watched_.insert(place->Id).second) co_await Here(Watch(place));
    }
    Task<> Watch(StoryPlace place) {
        Place().Hide();
        co_await Here(scene_.Play(place->Opera));
        Place().Open(place);
    }
    void Start(std::int32_t pointId) {
        HidePages();
        MatchManager::Instance().StartStory(pointId);
    }
    Task<> CountMedals() {
        const auto button = Part<Kui::Component>("medalRewardBtn");
        const int stars = co_await Here(MedalsPage::CountStars());
        button->Child("numTxt")->SetText(MedalsPage::CountText(stars));
        button->Controller("dot")->Select(co_await Here(MedalsPage::HasGift(stars)));
    }

    StoryScene scene_;
    std::set<std::int32_t> watched_;  // the places whose scenes have played by themselves
    Varnis::Subscription resized_;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeStoryModeWnd() {
    return Varnis::MakeRef<StoryModeWnd>();
}

}  // namespace Quen
