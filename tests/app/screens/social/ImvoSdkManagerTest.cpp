#include "app/headless/Other.h"
#include "app/screens/social/ImvoSdkManager.h"
#include "framework/uikit/lists/List.h"
#include "gate/server/Clubs.h"
#include "gate/server/Friends.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Varnis::MakeRef;
using Varnis::Ref;
using Varnis::Messaging::ChatType;

// A base class, so that the folder is there before the application.
struct Disk {
    const TempFolder disk;
};

class ImvoSdkManagerTest : Disk, public Evening {
protected:
    ImvoSdkManagerTest() : Evening({.persistentData = disk.Path()}, false) {}

    static ImvoSdkManager& Manager() { return ImvoSdkManager::Instance(); }
    template <class Messages>
    static std::string TextOf(const Messages* messages) {
        std::string text;
        if (messages != nullptr)
            for (const auto& message : *messages) text += message->Text + "; ";
        return text;
    }
    static std::string All() {
        const auto all = Manager().GetAllMessageList();
        return TextOf(&all);
    }
    static std::string Strip() {
        const auto hub = UIManager::Instance().GetUI(UITag::HUD)->View();
        const auto list = hub->Child<Kui::List>("btn_chat_big/chat_list");
        std::string lines;
        for (int i = 0; i < list->Count(); ++i)
            if (const auto row = list->RowAt(i)) lines += row->Child("content")->Text() + "; ";
        return lines;
    }
    // Says a text, and waits until the hub has taken it.
    void Say(const std::string& text, ImChatType type = ImChatType::Room, const std::string& to = "lobby_1") {
        Until([&] { return arrivals_.Channels.contains("lobby_1"); });
        const std::string before = All();
        static_cast<void>(Manager().SendTextMessage(to, text, type));
        Until([&] { return All() != before; });
    }
    void LogOut() {
        GameGlobal::Instance().LogOut();
        arrivals_.Channels.clear();
        Until([] { return IsOnTop(UITag::Login); });
    }

private:
    Arrivals arrivals_;
};

TEST_F(ImvoSdkManagerTest, TheLobbyShowsWhatOthersSayAndNothingPrivate) {
    LogIn("ann");
    Other bea(home, "bea");
    const auto entering = bea.Enter();
    const auto until = [&](auto condition) {
        Until([&] {
            bea.Update();
            return condition();
        });
    };
    until([&] { return bea.IsThere; });
    Say("Hello");
    home.Server().WithPlayers([&](Gate::Server::Players& players) {
        Gate::Server::Friends::Befriend(*players.Find(bea.Id()),
                                        *players.Find(GameGlobal::CharacterModule()->GetRoleId()));
    });
    const std::string ann = GameGlobal::CharacterModule()->GetRoleId().Str();
    bea.Say("Psst", ChatType::Private, ann);
    bea.Say("An [b]idiot[/b]!");
    until([&] { return Strip().find("bea:") != std::string::npos; });
    EXPECT_EQ(Strip(), "ann: Hello; bea: An [b]*****[/b]!; ");
    EXPECT_EQ(TextOf(Manager().GetPrivateMessages(bea.Id())), "Psst; ");
    EXPECT_EQ(Manager().GetMessageList("nowhere"), nullptr);
    Manager().MarkRead(bea.Id());
    Say("What?", ImChatType::Private, bea.Id());
    EXPECT_EQ(TextOf(Manager().GetPrivateMessages(bea.Id())), "Psst; What?; ");

    // The next player on this device sees nothing of it.
    LogOut();
    EXPECT_EQ(All(), "");
    EXPECT_EQ(Manager().GetPrivateMessages(bea.Id()), nullptr);
    LogIn("cat");
    Say("I am new");
    Until([] { return !Strip().empty(); });
    EXPECT_EQ(Strip(), "cat: I am new; ");
    LogOut();
    LogIn("ann");
    until([&] { return Manager().GetMessageList("lobby_1") != nullptr; });
    EXPECT_EQ(TextOf(Manager().GetMessageList("lobby_1")), "Hello; An [b]*****[/b]!; ");
    EXPECT_EQ(TextOf(Manager().GetPrivateMessages(bea.Id())), "Psst; What?; ");
}

TEST_F(ImvoSdkManagerTest, AFriendsWordsWaitWithADotUntilTheyAreRead) {
    const auto hasDot = [](const char* button, UITag tag = UITag::HUD) {
        const auto window = UIManager::Instance().GetUI(tag)->View();
        return window->Child<Kui::Component>(button)->Controller("dot")->SelectedPage() == "some";
    };
    LogIn("ann");
    Other bea(home, "bea");
    const auto entering = bea.Enter();
    Until([&] {
        bea.Update();
        return bea.IsThere;
    });
    const std::string ann = GameGlobal::CharacterModule()->GetRoleId().Str();
    home.Server().WithPlayers([&](Gate::Server::Players& players) {
        Gate::Server::Friends::Befriend(*players.Find(bea.Id()), *players.Find(ann));
    });
    EXPECT_FALSE(hasDot("btn_chat"));
    bea.Say("Psst", ChatType::Private, ann);
    Until([&] {
        bea.Update();
        return hasDot("btn_chat");
    });
    // Ann has not looked, and logs in again later.
    LogOut();
    LogIn("ann");
    Until([&] { return hasDot("btn_chat"); });
    TapTo("btn_chat", UITag::Chat);
    Until([&] { return hasDot("btn_friends", UITag::Chat); });
    Tap("btn_friends");
    const auto row = [] {
        return UIManager::Instance().GetUI(UITag::Chat)->View()->Child<Kui::List>("chat_list2")->RowAt(0);
    };
    Until([&] { return row() && row()->Child("content_text")->Text() == "Psst"; });
    Until([&] { return !hasDot("btn_friends", UITag::Chat); });
    UIManager::Instance().CloseUI(UITag::Chat);
    Until([&] { return !hasDot("btn_chat"); });
    LogOut();
    LogIn("ann");
    Until([&] { return Manager().GetPrivateMessages(bea.Id()) != nullptr; });
    EXPECT_EQ(TextOf(Manager().GetPrivateMessages(bea.Id())), "Psst; ");
    EXPECT_FALSE(hasDot("btn_chat"));
}

TEST_F(ImvoSdkManagerTest, TheChannelOfTheClubFollowsTheClub) {
    LogIn("ann");
    Say("Hello");
    const auto change = [&](auto action) {
        const Varnis::Text id = GameGlobal::CharacterModule()->GetRoleId();
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.Find(id)); });
    };
    EXPECT_EQ(Manager().GetClubChannelId(), "");
    change([](Player& player) {
        auto data = MakeRef<Kavra::Data::Info::ClubData>();
        data->Name = "Hoppers";
        Gate::Server::Clubs::Found(player, data);
    });
    Until([] { return !Manager().GetClubChannelId().empty(); });
    const std::string club = Manager().GetClubChannelId();
    Manager().CheckOrEnterClubChannel();
    Say("Only we", ImChatType::Room, club);
    EXPECT_EQ(TextOf(Manager().GetMessageList(club)), "Only we; ");
    change([](Player& player) { Gate::Server::Clubs::Leave(player); });
    Until([] { return Manager().GetClubChannelId().empty(); });
    Manager().CheckOrEnterClubChannel();
    static_cast<void>(Manager().SendTextMessage(club, "Anybody?", ImChatType::Room));
    Say("Bye");
    EXPECT_EQ(TextOf(Manager().GetMessageList(club)), "Only we; ");
}

TEST_F(ImvoSdkManagerTest, WhoComesBackToHisClubIsBackInItsChannel) {
    LogIn("ann");
    Say("Hello");
    home.GiveRole("bea");
    const Varnis::Text id = GameGlobal::CharacterModule()->GetRoleId();
    const auto change = [&](auto action) {
        home.Server().WithPlayers(
            [&](Gate::Server::Players& players) { action(players, *players.Find(id)); });
    };
    Ref<Gate::Server::KeptClub> club;
    change([&](const Gate::Server::Players& players, Player& ann) {
        auto data = MakeRef<Kavra::Data::Info::ClubData>();
        data->Name = "Hoppers";
        Gate::Server::Clubs::Found(ann, data);
        club = Gate::Server::Clubs::Of(ann);
        for (Player* const one : players.All())
            if (one != &ann) Gate::Server::Clubs::Join(*one, *club);
    });
    Until([] { return !Manager().GetClubChannelId().empty(); });
    const std::string channel = Manager().GetClubChannelId();
    Manager().CheckOrEnterClubChannel();
    Say("Only we", ImChatType::Room, channel);
    change([](auto&, Player& ann) { Gate::Server::Clubs::Leave(ann); });

    // Another device takes over the chat until the manager is back. The hub no longer lets Ann into that
    // channel.
    auto& game = *GameGlobal::Client();
    Varnis::Messaging::ChatClient twin({.Entrance = [&] {
        return std::optional(Varnis::Messaging::ChatClient::Door{
            game.GameHost(), game.GameSession().ConnectPort(), game.SessionToken().Str()});
    }});
    bool isIn = false, isOut = false;
    twin.Login(id.Str(), [&](auto&&...) { isIn = true; });
    Until([&] {
        twin.Update();
        if (isIn)
            twin.FindHistory("lobby_1",
                             [&](const std::string& error, auto&&...) { isOut |= !error.empty(); });
        return isOut;
    });
    twin.Logout();
    Arrivals arrivals;
    Until([&] {
        Manager().LoadServerHistory("lobby_1");
        return arrivals.Channels.contains("lobby_1");
    });

    change([&](auto&, Player& ann) { Gate::Server::Clubs::Join(ann, *club); });
    Until([&] { return Manager().GetClubChannelId() == channel; });
    Manager().CheckOrEnterClubChannel();
    Until([&] { return arrivals.Channels.contains(channel); });
    Say("Back again", ImChatType::Room, channel);
    EXPECT_EQ(TextOf(Manager().GetMessageList(channel)), "Only we; Back again; ");
}

}  // namespace
}  // namespace Quen
