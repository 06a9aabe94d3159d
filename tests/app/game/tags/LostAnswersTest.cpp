#include <set>

#include "gate/households/Household.h"
#include "tests/app/game/Evening.h"
#include "tests/app/screens/SilentServer.h"

namespace Quen {
namespace {

class LostAnswersTest : public Evening {
protected:
    using Texts = std::multiset<std::string>;

    // A window that asks the server when it opens, or when one taps there.
    struct Place {
        UITag Window;
        std::string Tap = {};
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
    home.GiveRole("Ann");
    home.Server().WithPlayers([](Gate::Server::Players& players) {
        Furnish(*players.All().front(), Gate::Server::Household::Usual);
    });
    LogIn("Ann");
    const Place places[] = {{UITag::TimingRace},  {UITag::SimulationTraining},
                            {UITag::PrixGame},    {UITag::RankingList},
                            {UITag::StoryMode},   {UITag::RoleInfo, "leftTab/sortList/2"},
                            {UITag::GameReward},  {UITag::CompetitionSeasonInfo},
                            {UITag::Achievement}, {UITag::Friend, "applyLilstBtn"}};
    for (const Place& place : places) {
        const Texts shown = Read(place, [&](auto open) {
            {
                const SilentServer silent(home, "");
                open();
                Until([&] { return silent.IsAsked(); });
                home.Server().Cut();
            }
            ComeBack();
        });
        EXPECT_EQ(shown, Read(place, [](auto open) { open(); })) << NameOf(place.Window) << " " << place.Tap;
    }
}

}  // namespace
}  // namespace Quen
