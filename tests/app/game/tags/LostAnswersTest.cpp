#include <set>

#include "framework/uikit/lists/Scroller.h"
#include "gate/households/Household.h"
#include "tests/app/game/Evening.h"
#include "tests/app/screens/SilentServer.h"

namespace Quen {
namespace {

class LostAnswersTest : public Evening {
protected:
    using Texts = std::multiset<std::string>;

    void LogInAs(Gate::Server::Household household) {
        home.GiveRole("Ann");
        home.Server().WithPlayers(
            [&](Gate::Server::Players& players) { Furnish(*players.All().front(), household); });
        LogIn("Ann");
    }

    // A window that asks the server when it opens, or when one taps there.
    struct Place {
        UITag Window;
        std::string Tap = {};
        std::string Request = {};  // whose answer is lost; that of the first, if empty
    };

    // `ask` runs once the server has answered all before it.
    template <class Ask>
    Texts Read(const Place& place, Ask ask) {
        UIManager& windows = UIManager::Instance();
        if (!place.Tap.empty()) windows.OpenUI(place.Window);
        UntilAllIsAnswered();
        ask([&] { place.Tap.empty() ? windows.OpenUI(place.Window) : Tap(place.Tap); });
        UntilAllIsAnswered();
        Texts texts;
        AddTexts(*windows.GetTopUIBaseWnd()->View(), texts);
        windows.CloseAll(true);
        windows.UnCacheUI(place.Window, true);
        return texts;
    }

private:
    static void AddTexts(const Kui::Component& in, Texts& texts) {
        for (const Kui::Ref<Kui::Node>& child : in.Children()) {
            if (!child->IsVisible()) continue;
            texts.insert(child->Text());
            if (const auto component = child.As<Kui::Component>()) AddTexts(*component, texts);
        }
    }
};

// Otherwise the player believes that he has lost his skills, his stars or his record.
TEST_F(LostAnswersTest, AreThereWhenTheConnectionIsBack) {
    LogInAs(Gate::Server::Household::Usual);
    const Place places[] = {{UITag::TimingRace},
                            {UITag::SimulationTraining},
                            {UITag::PrixGame},
                            {UITag::RankingList},
                            {UITag::StoryMode},
                            {UITag::RoleInfo, "", "ClientGetClubDetailRequest"},
                            {UITag::RoleInfo, "leftTab/sortList/2"},
                            {UITag::RoleInfo, "leftTab/sortList/4"},
                            {UITag::GameReward},
                            {UITag::CompetitionSeasonInfo},
                            {UITag::Achievement},
                            {UITag::Friend, "applyLilstBtn"}};
    for (const Place& place : places) {
        const Texts shown = Read(place, [&](auto open) {
            {
                const SilentServer silent(home, place.Request);
                open();
                Until([&] { return silent.IsAsked(); });
                home.Server().Cut();
            }
            ComeBack();
        });
        EXPECT_EQ(shown, Read(place, [](auto open) { open(); })) << NameOf(place.Window) << " " << place.Tap;
    }
}

TEST_F(LostAnswersTest, LeaveAListWhereOneReadsIt) {
    struct Reading {
        UITag Window;
        std::vector<std::string> Taps;
        std::string List;
    };
    const Reading readings[] = {
        {UITag::Task, {"Toggle/sortList/2", "levelList/1/lv2"}, "levelList"},
        {UITag::GameReward, {"leftTab/sortList/1"}, "RewardList"},
        {UITag::PrixGame, {"ModeList/1", "SelectModePage/ModeList/2"}, "_mainRankList"},
        {UITag::PrixGame, {"ModeList/1", "SelectModePage/ModeList/2", "rankBtn"}, "_typeRankList"},
        {UITag::WeekSignWnd, {}, "rewardList"}};
    LogInAs(Gate::Server::Household::Full);
    for (const Reading& reading : readings) {
        SCOPED_TRACE(reading.List);
        UIManager::Instance().OpenUI(reading.Window);
        UntilAllIsAnswered();
        for (const std::string& tap : reading.Taps) {
            Tap(tap);
            UntilAllIsAnswered();
        }
        const auto list = player->Find(reading.List).As<Kui::Component>()->Scrolling();
        list->ScrollToShare({0.5F, 0.5F});
        const Kui::Vector2 place = list->Place();
        home.Server().Cut();
        ComeBack();
        UntilAllIsAnswered();
        EXPECT_GT(place.X + place.Y, 0);
        EXPECT_EQ(list->Place().X, place.X);
        EXPECT_EQ(list->Place().Y, place.Y);
        UIManager::Instance().CloseAll(true);
    }
}

}  // namespace
}  // namespace Quen
