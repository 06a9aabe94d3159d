#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/MailModule.h"
#include "client/modules/PrixGameModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"
#include "tests/framework/core/types/TimeZone.h"

namespace Quen {
namespace {

using Varnis::TimeSpan;

constexpr std::int32_t kCoins = 2, kEntry = 30, kPurse = 100;

std::int64_t Coins() {
    return GameGlobal::BagModule()->GetItemAmountByTemplateID(kCoins);
}

// The number of letters with a prize.
std::int64_t Prizes() {
    constexpr const char* kPrize = "3";
    const auto& mails = *GameGlobal::Client()->MailModule->Mails;
    return std::ranges::count(mails.Values(), kPrize, [](const auto& mail) { return mail->alias.View(); });
}

// One of two players who come for the cup of the afternoon. The test moves the server's clock.
class Racer {
public:
    explicit Racer(ClientProcess& process) : process_(AtHome(process)), finger_(process) {
        process_.Until([] { return Coins() > 0; });
    }

    // Pays for the cup, and leaves while the search goes on.
    void PayInTheAfternoon() {
        EXPECT_EQ(Coins(), kPurse);
        OpenCups();
        EXPECT_EQ(Page("SelectModePage/ModeList/2/title")->Text(), "下午茶冰壶");
        EXPECT_EQ(Page("SelectModePage/ModeList/2/opTimeDes")->Text(), "10:00-18:00") << "in this town";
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

    void RaceTheNextTime() {
        EXPECT_EQ(Coins(), kPurse - kEntry);
        Meet();  // and it is open
        Enter();
        EXPECT_EQ(Coins(), kPurse - kEntry) << "the entry was paid already";
        process_.Until([&] { return process_.Client.IsOver(); });
        process_.Until([&] {
            const bool isBack =
                UIManager::Instance().IsOnTop(UITag::HUD) || UIManager::Instance().IsOnTop(UITag::PrixGame);
            for (const char* const button :
                 {"fullscreen_bgBackBtn", "accounts/closeBtn", "MainContent/backBtn", "ContentBackBtn"})
                if (!isBack) finger_.TryTap(button);
            return isBack;
        });
        process_.Until([] { return Prizes() == 1; });  // for the race
        EXPECT_EQ(TriesLeft(), 4);
        Meet();
        Board::Write(process_.Name == "ann" ? process_.Facts.Room : process_.Facts.RoomServer, Best());
        Meet();                                        // and the night passes
        process_.Until([] { return Prizes() == 2; });  // for the day
        EXPECT_EQ(Best(), "");
        EXPECT_EQ(TriesLeft(), 5);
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

    // The best result, as the page of the cup shows it.
    std::string Best() {
        OpenCups();
        finger_.Tap("SelectModePage/ModeList/0");
        const auto page = Page("PrixTimingGamePage").As<Kui::Component>();
        std::string best;
        process_.Until([&] {
            best.clear();
            for (const auto& row : page->Child<Kui::List>("_mainRankList")->Children())
                for (const char* const text : {"RankIndexTxt", "PlayerNameTxt", "PlayerTimeTxt"})
                    best += row.As<Kui::Component>()->Child(text)->Text() + " ";
            return !best.empty() || page->Controller("RankIsNull")->Selected() == 1;
        });
        finger_.Tap("PrixTimingGamePage/closeBtn");
        LeaveCups();
        return best;
    }
    std::int32_t TriesLeft() {
        const auto cups = GameGlobal::Client()->PrixGameModule->GetPrixGameInfo();
        process_.Until([&] { return cups.IsCompleted(); });
        for (const auto& cup : *cups.GetResult())
            if (cup->TemplateId == 3011) return cup->RemainCount;
        return 0;
    }

    void Meet() {
        ++process_.Facts.AtHome;
        meetings_ += 2;
        process_.Until(
            [&] { return process_.Facts.AtHome >= meetings_ && process_.Facts.Hour >= meetings_; });
    }
    void OpenCups() {
        // The window is open only to players who have played for a while. Each result tells anew how long
        // that was.
        GameGlobal::CharacterModule()->RoleInfo->exp = 10'000'000;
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
        // The open cup comes first, as soon as the server has told that it is open.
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
            meetings = std::size_t(0)](Gate::Server::LobbyServer& server) mutable {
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

TEST(Cup, OpensAtItsHourIsPaidOnceAndEndsWithPrizes) {
    const Varnis::TimeZone town("UTC-2");
    Together together;
    together.KeepsPlayers = true;
    together.RacesShortly = true;
    const TimeSpan toTheAfternoon = TimeSpan::FromHours(4);
    ASSERT_NO_FATAL_FAILURE(together.Play(
        {"ann", "bob"}, [](ClientProcess& process) { Racer(process).PayInTheAfternoon(); },
        Pass(together, {toTheAfternoon})));
    together.Facts.AtHome = together.Facts.Hour = 0;
    ASSERT_NO_FATAL_FAILURE(together.Play(
        {"ann", "bob"}, [](ClientProcess& process) { Racer(process).RaceTheNextTime(); },
        Pass(together, {toTheAfternoon, TimeSpan(), TimeSpan::FromDays(1)})));
    const std::string_view board = together.Facts.Room.data();
    EXPECT_EQ(board, together.Facts.RoomServer.data());
    for (const char* const one : {"1 ", "2 ", "ann ", "bob "})
        EXPECT_NE(board.find(one), board.npos) << board;
}

}  // namespace
}  // namespace Quen
