#include "app/headless/Other.h"
#include "app/screens/social/ImvoSdkManager.h"
#include "framework/uikit/lists/List.h"
#include "gate/server/Clubs.h"
#include "gate/server/Friends.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using Gate::Server::Player;
namespace Clubs = Gate::Server::Clubs;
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
    // Brings another player into the lobby, who goes on living while this one waits.
    Other& Meet(const std::string& name) {
        Other& other = *others_.emplace_back(std::make_unique<Other>(home, name));
        const auto entering = other.Enter();
        Until([&] { return other.IsThere; });
        return other;
    }
    template <class Condition>
    void Until(Condition condition) {
        Evening::Until([&] {
            for (const auto& other : others_) other->Update();
            return condition();
        });
    }
    // Says a text, and waits until the hub has taken it.
    void Say(const std::string& text, ImChatType type = ImChatType::Room,
             const std::string& to = Other::Lobby) {
        Until([&] { return arrivals_.Channels.contains(Other::Lobby); });
        const auto sent = Manager().SendTextMessage(to, text, type);
        Until([&] { return sent.IsCompleted(); });
    }
    static void SayIn(Other& one, const std::string& channel, const std::string& text) {
        if (!one.Chat.IsIn(channel)) one.Chat.Join(channel, [](auto&&...) {});
        one.Say(text, ChatType::Room, channel);
    }
    void UntilHeard(const std::string& channel, const std::string& texts) {
        const auto heard = [&] { return TextOf(Manager().GetMessageList(channel)); };
        try {
            Until([&] { return heard() == texts; });
        } catch (const Varnis::TimeoutException&) {
            throw Varnis::TimeoutException("One has heard \"" + heard() + "\", not \"" + texts + "\"");
        }
    }
    void CutOff() {
        home.Server().Cut("ann");
        Until([&] {
            bool isGone = false;
            Change([&](const Player& ann, const Player&) { isGone = !ann.IsInGame(); });
            return isGone;
        });
    }
    // Changes what the server knows of ann, who plays here, and of the first one she has met.
    template <class Action>
    void Change(Action action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) {
            action(*players.Find(GameGlobal::CharacterModule()->GetRoleId()),
                   *players.Find(others_[0]->Id()));
        });
    }
    static void Found(Player& leader) {
        auto data = MakeRef<Clubs::ClubData>();
        data->Name = "Hoppers";
        Clubs::Found(leader, data);
    }
    void LogOut() {
        GameGlobal::Instance().LogOut();
        arrivals_.Channels.clear();
        Until([] { return IsOnTop(UITag::Login); });
    }

private:
    Arrivals arrivals_;
    std::vector<std::unique_ptr<Other>> others_;
};

TEST_F(ImvoSdkManagerTest, TheLobbyShowsWhatOthersSayAndNothingPrivate) {
    LogIn("ann");
    Other& bea = Meet("bea");
    Say("Hello");
    Change([](Player& ann, Player& bea) { Gate::Server::Friends::Befriend(ann, bea); });
    const std::string ann = GameGlobal::CharacterModule()->GetRoleId().Str();
    bea.Say("Psst", ChatType::Private, ann);
    bea.Say("An [b]idiot[/b]!");
    Until([] { return Strip().find("bea:") != std::string::npos; });
    EXPECT_EQ(Strip(), "ann: Hello; bea: An [b]*****[/b]!; ");
    EXPECT_EQ(TextOf(Manager().GetPrivateMessages(bea.Id())), "Psst; ");
    EXPECT_EQ(Manager().GetMessageList("nowhere"), nullptr);
    Manager().MarkRead(bea.Id());
    Say("What?", ImChatType::Private, bea.Id());
    EXPECT_EQ(TextOf(Manager().GetPrivateMessages(bea.Id())), "Psst; What?; ");

    // The next player on this device sees only what is for all.
    LogOut();
    EXPECT_EQ(All(), "");
    EXPECT_EQ(Manager().GetPrivateMessages(bea.Id()), nullptr);
    LogIn("cat");
    Say("I am new");
    Until([] { return Strip() == "ann: Hello; bea: An [b]*****[/b]!; cat: I am new; "; });
    EXPECT_EQ(Manager().GetPrivateMessages(bea.Id()), nullptr);
    LogOut();
    LogIn("ann");
    UntilHeard(Other::Lobby, "Hello; An [b]*****[/b]!; I am new; ");
    EXPECT_EQ(TextOf(Manager().GetPrivateMessages(bea.Id())), "Psst; What?; ");
}

TEST_F(ImvoSdkManagerTest, AFriendsWordsWaitWithADotUntilTheyAreRead) {
    const auto hasDot = [](const char* button, UITag tag = UITag::HUD) {
        const auto window = UIManager::Instance().GetUI(tag)->View();
        return window->Child<Kui::Component>(button)->Controller("dot")->SelectedPage() == "some";
    };
    LogIn("ann");
    Other& bea = Meet("bea");
    const std::string ann = GameGlobal::CharacterModule()->GetRoleId().Str();
    Change([](Player& ann, Player& bea) { Gate::Server::Friends::Befriend(ann, bea); });
    EXPECT_FALSE(hasDot("btn_chat"));
    bea.Say("Psst", ChatType::Private, ann);
    Until([&] { return hasDot("btn_chat"); });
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

// The chat stays closed throughout.
TEST_F(ImvoSdkManagerTest, WhoComesIntoAClubHearsItFromTheFirstWord) {
    LogIn("ann");
    Other& bea = Meet("bea");
    Change([](Player& ann, Player&) { Found(ann); });
    Until([] { return !Manager().GetClubChannelId().empty(); });
    const std::string club = Manager().GetClubChannelId();
    Change([](Player& ann, Player& bea) { Clubs::Join(bea, *Clubs::Of(ann)); });
    SayIn(bea, club, "I am new!");
    UntilHeard(club, "I am new!; ");

    Change([](Player& ann, Player&) { Clubs::Leave(ann); });
    Until([] { return Manager().GetClubChannelId().empty(); });
    SayIn(bea, club, "She is gone");
    SayIn(bea, Other::Lobby, "Good morning");
    UntilHeard(Other::Lobby, "Good morning; ");
    Say("Anybody?", ImChatType::Room, club);
    EXPECT_EQ(TextOf(Manager().GetMessageList(club)), "I am new!; ");

    // Now she is the new one.
    Change([](Player& ann, Player& bea) { Clubs::Join(ann, *Clubs::Of(bea)); });
    UntilHeard(club, "I am new!; She is gone; ");
    SayIn(bea, club, "Welcome");
    UntilHeard(club, "I am new!; She is gone; Welcome; ");
    Say("Here I am", ImChatType::Room, club);
    EXPECT_EQ(TextOf(Manager().GetMessageList(club)), "I am new!; She is gone; Welcome; Here I am; ");
}

TEST_F(ImvoSdkManagerTest, WhatWasSaidMeanwhileIsReadOnceAndInItsPlace) {
    LogIn("ann");
    Other& bea = Meet("bea");
    const auto sayAndHear = [&](const std::string& text, const std::string& all) {
        SayIn(bea, Other::Lobby, text);
        UntilHeard(Other::Lobby, all);
    };
    sayAndHear("1", "1; ");
    TapTo("btn_chat", UITag::Chat);
    CutOff();
    SayIn(bea, Other::Lobby, "1");  // again, perhaps within the same second
    SayIn(bea, Other::Lobby, "2");
    ComeBack();
    UntilHeard(Other::Lobby, "1; 1; 2; ");
    sayAndHear("3", "1; 1; 2; 3; ");
    const auto window = UIManager::Instance().GetUI(UITag::Chat)->View();
    Until([&] { return window->Child<Kui::List>("chat_list")->Count() == 4; });

    // This machine has kept some of it, and the server all.
    LogOut();
    SayIn(bea, Other::Lobby, "4");
    LogIn("ann");
    UntilHeard(Other::Lobby, "1; 1; 2; 3; 4; ");
}

TEST_F(ImvoSdkManagerTest, WhoComesBackToHisClubIsBackInItsChannel) {
    LogIn("ann");
    Other& bea = Meet("bea");
    Change([](Player& ann, Player& bea) {
        Found(bea);
        Clubs::Join(ann, *Clubs::Of(bea));
    });
    Until([] { return !Manager().GetClubChannelId().empty(); });
    const std::string club = Manager().GetClubChannelId();
    SayIn(bea, club, "Only we");
    UntilHeard(club, "Only we; ");
    CutOff();
    Change([](Player& ann, Player&) { Clubs::Leave(ann); });
    SayIn(bea, club, "Only I");
    SayIn(bea, Other::Lobby, "Where is she?");
    ComeBack();
    UntilHeard(Other::Lobby, "Where is she?; ");
    EXPECT_EQ(Manager().GetClubChannelId(), "");
    EXPECT_EQ(TextOf(Manager().GetMessageList(club)), "Only we; ");
    Change([](Player& ann, Player& bea) { Clubs::Join(ann, *Clubs::Of(bea)); });
    UntilHeard(club, "Only we; Only I; ");
    Say("Back again", ImChatType::Room, club);
    EXPECT_EQ(TextOf(Manager().GetMessageList(club)), "Only we; Only I; Back again; ");
}

}  // namespace
}  // namespace Quen
