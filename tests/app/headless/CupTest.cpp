#include "app/core/GameGlobal.h"
#include "app/ui/UIManager.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

using Varnis::TimeSpan;

constexpr std::int32_t kCoins = 2, kEntry = 30, kPurse = 100;

std::int64_t Coins() {
    return GameGlobal::BagModule()->GetItemAmountByTemplateID(kCoins);
}

// Two come for the cup of the afternoon, and what the clock of the server says is moved from here.
class Racer {
public:
    explicit Racer(ClientProcess& process) : process_(AtHome(process)), finger_(process) {
        setenv("TZ", "UTC-2", 1);                                   // two hours before Greenwich
        GameGlobal::CharacterModule()->RoleInfo->exp = 10'000'000;  // which opens all windows
        process_.Until([] { return Coins() > 0; });
    }

    // Pays, and is gone while the search goes on.
    void PayInTheAfternoon() {
        EXPECT_EQ(Coins(), kPurse);
        OpenCups();
        EXPECT_EQ(Page("SelectModePage/ModeList/2/title")->Text(), "下午茶冰壶");
        EXPECT_EQ(Page("SelectModePage/ModeList/2/opTimeDes")->Text(), "09:00-11:00") << "in this town";
        EXPECT_EQ(Page("SelectModePage/ModeList/2").As<Kui::Component>()->Controller("Islock")->Selected(),
                  1);
        finger_.Tap("SelectModePage/ModeList/2");
        process_.Pass();
        EXPECT_FALSE(finger_.CanTap("PrixTimingGamePage/goBtn"));
        LeaveCups();
        Meet();  // and the hours pass
        Enter();
        process_.Until([] { return Coins() == kPurse - kEntry; });
        Check();
    }

private:
    static ClientProcess& AtHome(ClientProcess& process) {
        process.Until([&] { return process.Client.IsAtHome(); });
        return process;
    }
    static void Check() {
        if (testing::Test::HasFailure()) throw Varnis::Exception("This cup is not what it says");
    }
    static Kui::Ref<Kui::Node> Page(const std::string& path) {
        return UIManager::Instance().GetUI(UITag::PrixGame)->View()->Child(path);
    }

    void Meet() {
        ++process_.Facts.AtHome;
        meetings_ += 2;
        process_.Until(
            [&] { return process_.Facts.AtHome >= meetings_ && process_.Facts.Hour >= meetings_; });
    }
    void OpenCups() {
        if (!UIManager::Instance().IsOnTop(UITag::PrixGame)) finger_.Tap("btn_prixGame");
        process_.Until([] {
            return UIManager::Instance().IsOnTop(UITag::PrixGame) &&
                   Page("ModeList").As<Kui::List>()->Count() == 3;
        });
        finger_.Tap("ModeList/2");
        process_.Pass();
    }
    void LeaveCups() {
        process_.Until([&] {
            if (!UIManager::Instance().IsOnTop(UITag::HUD))
                finger_.TryTap("SelectModePage/BackTitleBtn") || finger_.TryTap("closeButton");
            return UIManager::Instance().IsOnTop(UITag::HUD);
        });
    }
    void Enter() {
        OpenCups();
        // What is open comes first, as soon as the server has told it.
        process_.Until([] { return Page("SelectModePage/ModeList/0/title")->Text() == "下午茶冰壶"; });
        finger_.Tap("SelectModePage/ModeList/0");
        finger_.Tap("PrixTimingGamePage/goBtn");
        finger_.Tap("CommonConfirmWnd/bg/rightButton");
        process_.Until([] { return UIManager::Instance().IsOnTop(UITag::Match); });
    }

    ClientProcess& process_;
    Finger finger_;
    int meetings_ = 0;
};

// Moves the clock when both have come so far.
auto Pass(Together& together, std::vector<TimeSpan> hours) {
    return [&together, hours = std::move(hours),
            meetings = std::size_t(0)](Gate::Server::LocalServer& server) mutable {
        server.WithPlayers([](Gate::Server::Players& players) {
            for (Gate::Server::Player* const player : players.All()) {
                if (Gate::Server::Flags::Get(*player, "fPurse") != 0) continue;
                Gate::Server::Flags::Set(*player, "fPurse", 1);
                Gate::Server::Bags::Give(*player, Gate::Server::Goods(kCoins, kPurse),
                                         Kavra::Data::ItemSourceEnum::GAME_REWARD);
            }
        });
        if (meetings == hours.size() || together.Facts.AtHome < 2 * static_cast<int>(meetings + 1)) return;
        server.Advance(hours[meetings++]);
        together.Facts.Hour = 2 * static_cast<int>(meetings);
    };
}

TEST(Cup, OpensAtItsHourAndIsPaidOnce) {
    setenv("TZ", "UTC-2", 1);  // two hours before Greenwich
    Together together;
    together.KeepsPlayers = true;
    const TimeSpan toTheAfternoon = TimeSpan::FromHours(3);
    ASSERT_NO_FATAL_FAILURE(together.Play(
        {"ann", "bob"}, [](ClientProcess& process) { Racer(process).PayInTheAfternoon(); },
        Pass(together, {toTheAfternoon})));
}

}  // namespace
}  // namespace Quen
