#include <algorithm>

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/screens/modes/TimeBoardPage.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/RowOf.h"
#include "app/ui/content/Rows.h"
#include "client/modules/EventConstants.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RankModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Ref;
using Varnis::Task;

namespace {

using Course = Ref<Kavra::Data::Rows::Map>;

// Time trials: the player runs a course alone, against the clock and the times of others.
class TimingRaceWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        main_ = Part<Kui::Component>("TimingRaceMain");
        OnTap(main_->Child("BackBtn"), [this] {
            MatchManager::Instance().GiveUpLoading();
            Close();
            UIManager::Instance().OpenUI(UITag::RaceMode);
        });
        OnTap(main_->Child("StartBtn"), [this] { Start(); });
        OnTap(main_->Child("MapSelectBtn"), [this] { OfferCourses(); });
        OnTap(main_->Child("RankExpandBtn"), [this] { Board().Open(Chosen()->Id); });
        Board().Challenged.Add([this] { Start(); });
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { ShowCourse(); });

        const auto page = Part<Kui::Component>("TimeingRaceMapSelectWnd");
        OnTap(page->CloseButton(), [this] { SetPage("ShowMapSelect", "hidden"); });
        courses_.Begin(
            page->Child<Kui::List>("MapList"),
            [](const Course& course, Kui::Component& card) { ShowCard(course, card); },
            [this] { Choose(*courses_.Chosen()); });
    }
    Task<> Refresh() override {
        SetPage("ShowMapSelect", "hidden");
        Board().Hide();
        ShowOwnFigure(main_->Child<Kui::Graph>("RoleModelImg"));
        ShowCourse();
        if (Races().RaceInfo) co_return;
        co_await Here(Races().Init());
        ShowCourse();
    }

private:
    static Kavra::Client::Modules::RaceModule& Races() { return *GameGlobal::RaceModule(); }
    static Kavra::Client::Modules::RankModule& Ranks() { return *GameGlobal::Client()->RankModule; }
    TimeBoardPage& Board() { return Page<TimeBoardPage>("TimeingRanking"); }

    // ---- The course

    static std::vector<Course> AllCourses() {
        std::vector<Course> all;
        for (const Course& course : GameDataManager::Instance().MapTemplates.Values())
            if (course->IsDisplay == 1) all.push_back(course);
        return all;
    }
    // The player's choice, also if the server has not stored it; otherwise the stored one, or the first of
    // all.
    Course Chosen() const {
        if (chosen_) return chosen_;
        const std::vector<Course> all = AllCourses();
        const auto& races = Races().RaceInfo;
        const std::int32_t known = races ? races->TimeTrial->selectedMapId : 0;
        const int index = RowOf(all, [known](const Course& course) { return course->Id == known; });
        return all.at(static_cast<std::size_t>(std::max(index, 0)));
    }
    static std::string PictureOf(const Course& course) {
        return Utilities::GetItemUrl(UITag::Common, course->RandomPic);
    }
    // The player's best time in milliseconds; 0 for none.
    static std::int64_t BestOn(const Course& course) {
        const auto& races = Races().RaceInfo;
        return races ? races->TimeTrial->TimeTrialResult->Get(course->Id) : 0;
    }
    static std::string TimeText(std::int64_t time) {
        return Utilities::GetTimeTxt(static_cast<std::int32_t>(time));
    }

    void ShowCourse() {
        const Course course = Chosen();
        main_->Child("MapIconLoader")->SetIcon(PictureOf(course));
        main_->Child("MapNameTxt")->SetText(Lang(course->Name));
        main_->Child<Kui::Component>("Stars")->Controller("ShowStar")->Select(course->Star);
        main_->Child("BestTimeTxt")->SetText(TimeText(BestOn(course)));
        ShowTimes();
        Begin(Learn(course->Id, Ranks().GetTimeRank(course->Id)));
        Begin(Learn(course->Id, Ranks().GetFriendTimeRank(course->Id)));
    }

    void Start() { MatchManager::Instance().StartTimeTrial(Chosen()->Id); }

    // ---- Another one

    void OfferCourses() {
        std::vector<Course> all = AllCourses();
        const int index = RowOf(all, [this](const Course& course) { return course->Id == Chosen()->Id; });
        // Asks for the times of all courses, so that they are known when the player chooses one.
        for (const Course& course : all) Begin(Learn(course->Id, Ranks().GetTimeRank(course->Id)));
        courses_.Fill(std::move(all), index);
        SetPage("ShowMapSelect", "shown");
    }
    static void ShowCard(const Course& course, Kui::Component& card) {
        card.Child("MapIconLoader")->SetIcon(PictureOf(course));
        card.Child("MapNameTxt")->SetText(Lang(course->Name));
        card.Child<Kui::Component>("Stars")->Controller("ShowStar")->Select(course->Star);
        card.Child("RecordtimeTxt")->SetText(TimeText(BestOn(course)));
    }
    void Choose(const Course& course) {
        chosen_ = course;
        SetPage("ShowMapSelect", "hidden");
        ShowCourse();
        Begin(Races().C2S_ClientUpdateTimingSelectedMapRequest(course->Id));
    }

    // ---- The times of all

    // Waits for the answer. If it fails, the known times stay.
    static Task<> Hear(Task<std::int32_t> answer) {
        try {
            co_await answer;
        } catch (const std::exception& error) {
            Log().Warn("Nobody tells the times of a course", error);
        }
    }
    Task<> Learn(std::int32_t course, Task<std::int32_t> answer) {
        co_await Here(Hear(std::move(answer)));
        if (course == Chosen()->Id) ShowTimes();
    }

    void ShowTimes() {
        const std::int32_t course = Chosen()->Id;
        const std::vector<RankedPlayer> runs = TimeBoardPage::RunsOn(course, false);
        main_->Controller("showFirstRank")->Select(!runs.empty());
        if (!runs.empty()) TimeBoardPage::ShowWho(runs.front(), *main_);
        ShowNeed(runs);
        Board().ShowCourse(course);
    }
    // Shows how much time the player has to gain for the next place.
    void ShowNeed(const std::vector<RankedPlayer>& runs) {
        const auto own = FindOwn(runs);
        const bool isListed = own != runs.end(), isFirst = isListed && own == runs.begin();
        const std::int64_t best = isListed ? own->Score : BestOn(Chosen());
        const std::int64_t need = best == 0 || runs.empty() || isFirst ? 0 : best - std::prev(own)->Score + 1;
        main_->Controller("ShowPlace")
            ->Select(isFirst     ? "first"
                     : need == 0 ? "new"
                     : isListed  ? "behind"
                                 : "off");
        main_->Child("NeedTimeTxt")->SetText(need == 0 ? "" : TimeText(need));
    }

    Kui::Ref<Kui::Component> main_;
    Rows<Course> courses_;
    Course chosen_;
};

}  // namespace

Ref<UIBaseWnd> MakeTimingRaceWnd() {
    return Varnis::MakeRef<TimingRaceWnd>();
}

}  // namespace Quen
