#include "client/modules/MailModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/Mails.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using Gate::Server::Goods;
using Gate::Server::Player;
using Gate::Server::Players;

constexpr std::int32_t kCoins = 2;

// Each new player has a letter with 500 coins, which is the oldest one.
class EmailTest : public Evening {
protected:
    EmailTest() { home.GiveRole("Ann"); }

    void WithAnn(const std::function<void(Player& ann)>& action) {
        home.Server().WithPlayers([&](Players& players) { action(*players.All().front()); });
    }
    // Sends "Letter 0" and so on. The first one is the newest.
    void Send(int count, const Goods& attached = {}) {
        for (int i = count - 1; i >= 0; --i) {
            home.Server().Advance(Varnis::TimeSpan::FromSeconds(1));
            WithAnn([&](Player& ann) {
                Gate::Server::Mails::Send(ann, 7, attached);
                for (const auto& mail : ann.Get<Gate::Server::MailBox>().Mails->Values())
                    if (mail->utcTime == ann.Lobby().Clock.Now()) mail->title = "Letter " + std::to_string(i);
            });
        }
    }
    std::int64_t Coins() {
        std::int64_t coins = 0;
        WithAnn([&](Player& ann) { coins = Gate::Server::Bags::Count(ann, kCoins); });
        return coins;
    }

    void Open() {
        LogIn("Ann");
        TapTo("btn_email", UITag::Email);
    }
    // Takes what is in letters, and closes the window that shows it.
    void TakeBy(const char* button) {
        TapTo(button, UITag::CommonReward);
        UntilAllIsAnswered();  // what has been taken then lies below the others
        TapTo("btn_close", UITag::Email);
    }
    static const Kui::Component& Window() { return *UIManager::Instance().GetUI(UITag::Email)->View(); }
    static Kui::Ref<Kui::List> Letters() { return Window().Child<Kui::List>("email_list"); }
    static std::string TextOf(const char* path) { return Window().Child(path)->Text(); }
    static std::string TitleOf(int row) { return Letters()->RowAt(row)->Child("title")->Text(); }
};

TEST_F(EmailTest, WhoTapsTwoLettersReadsTheSecond) {
    Send(3);
    Open();
    Until([&] { return Letters()->Count() == 4; });
    ASSERT_TRUE(TryTap("email_list/0"));
    ASSERT_TRUE(TryTap("email_list/1"));
    // Both letters are done with, and have gone below the others.
    Until([&] { return TitleOf(0) == "Letter 2" && TitleOf(2) == "Letter 0"; });
    EXPECT_EQ(TextOf("content_name"), "Letter 1");
    EXPECT_EQ(Letters()->Selected(), 3);

    // The choice stays with the letter when another one comes.
    Send(1);
    Until([&] { return Letters()->Count() == 5; });
    EXPECT_EQ(TextOf("content_name"), "Letter 1");
    EXPECT_EQ(Letters()->Selected(), 4);
    Tap("btn_delete");
    Until([&] { return Letters()->Count() == 4; });
    EXPECT_EQ(Window().Controller("showContent")->Selected(), 0);
}

// The server has not heard that she reads it.
TEST_F(EmailTest, ALetterIsReadWhenTheConnectionIsBack) {
    Send(1);
    Open();
    Until([&] { return Letters()->Count() == 2; });
    bool isCut = false;
    const Varnis::Subscription requests = GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
        [&](const std::string& route, auto&&...) {
            if (route.ends_with("OpenMailContentRequest") && !std::exchange(isCut, true)) home.Server().Cut();
        });
    Tap("email_list/0");
    ComeBack();
    Until([&] { return CanTap("btn_delete"); });
}

TEST_F(EmailTest, ADotTellsOfLettersThatNobodyHasOpened) {
    LogIn("Ann");
    const auto hasDot = [] {
        const auto town = UIManager::Instance().GetUI(UITag::HUD)->View();
        // The button also has a picture called "red_dot", which does not count.
        return std::ranges::any_of(
            town->Child<Kui::Component>("btn_email")->Children(), [](const Kui::Ref<Kui::Node>& one) {
                return one->Name() == "red_dot" && one.As<Kui::Component>() && one->IsVisible();
            });
    };
    Until(hasDot);
    TapTo("btn_email", UITag::Email);
    Tap("email_list/0");
    Tap("btn_close");
    Until([&] { return !hasDot(); });
    Send(1);
    Until(hasDot);
}

// No letter is left out, and none is taken twice, however many are taken before the list loads more.
TEST_F(EmailTest, AThousandLettersComeWhenOneLooksForThem) {
    WithAnn([](Player& ann) {
        for (int i = 0; i < 999; ++i) Gate::Server::Mails::Send(ann, 7, Goods(kCoins, 1));
    });
    const std::int64_t before = Coins();
    Open();
    Until([&] { return Letters()->Count() >= 10; });
    for (int i = 0; i < 5; ++i) {
        const int count = Letters()->Count();
        Letters()->ScrollToRow(0);
        Tap("email_list/0");
        TakeBy("btn_claim");
        Letters()->ScrollToRow(count - 1);
        Until([&] { return Letters()->Count() > count; });
    }
    EXPECT_LT(Letters()->Count(), 500);
    TakeBy("btn_claim_all");
    EXPECT_EQ(Coins(), before + 1499);
    Until([&] { return Letters()->Count() == 1000 && !CanTap("btn_claim_all"); });
    Tap("btn_delete_all");
    Until([&] { return Letters()->Count() == 0; });
    WithAnn([](Player& ann) { EXPECT_EQ(ann.Get<Gate::Server::MailBox>().Mails->Count(), 0); });
}

TEST_F(EmailTest, ACodeCanBeCopied) {
    WithAnn([](Player& ann) {
        const auto mail = Varnis::MakeRef<Gate::Data::MailData>();
        mail->text = "HOPHOP";
        mail->type = "keycode";
        mail->content = Varnis::MakeRef<Kavra::Data::Info::MessageDataEx>();
        Gate::Server::Mails::Send(ann, mail);
        mail->utcTime = ann.Lobby().Clock.Now() + Varnis::TimeSpan::FromSeconds(1);
    });
    Open();
    Tap("email_list/0");
    Tap("btn_copy");
    EXPECT_EQ(Kui::Root::Current().Clipboard().Text(), "HOPHOP");
}

}  // namespace
}  // namespace Quen
