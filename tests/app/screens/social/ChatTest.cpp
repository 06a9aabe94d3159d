#include "app/headless/Other.h"
#include "app/screens/social/ImvoSdkManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "client/modules/ChatModule.h"
#include "client/modules/FriendModule.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/lists/Scroller.h"
#include "gate/server/Clubs.h"
#include "gate/server/Flags.h"
#include "gate/server/Friends.h"
#include "platform/window/ScriptedWindow.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Gate::Server::Players;
using Varnis::Messaging::ChatMessage;
using Varnis::Messaging::ChatType;

class ChatTest : public Evening {
protected:
    static ImvoSdkManager& Chat() { return ImvoSdkManager::Instance(); }
    static Kui::Ref<Kui::Component> Wnd() { return UIManager::Instance().GetUI(UITag::Chat)->View(); }
    static Kui::Ref<Kui::List> List(const char* name = "chat_list") { return Wnd()->Child<Kui::List>(name); }
    static std::string Title() { return Wnd()->Child("txt_channel_tittle")->Text(); }
    static std::string Self() { return GameGlobal::CharacterModule()->GetRoleId().Str(); }

    void Open(const std::string& name = "ann") {
        LogIn(name);
        Until([&] { return arrivals_.Channels.contains("lobby_1"); });
        // The hub refuses this, after it has sent what was said in the lobby before.
        const auto last = Chat().SendTextMessage("nowhere", "Hop", ImChatType::Room);
        Until([&] { return last.IsCompleted(); });
        TapTo("btn_chat", UITag::Chat);
    }
    static void Hear(const std::string& words, const std::string& sender = "bea",
                     const std::string& channel = "lobby_1") {
        ChatMessage message;
        message.Type = channel == Self() ? ChatType::Private : ChatType::Room;
        message.Sender = sender;
        message.Receiver = channel;
        message.Content = words;
        message.Extra = R"({"uuid":")" + sender + R"(","name":"Dumpling"})";
        Chat().OnReceiveMessage(message);
    }
    // The texts that can be read, from the first row in view.
    static std::string Words(const Kui::Component& row) {
        const bool isOwn = row.Controller("self")->Selected() == 1;
        return row.Child(isOwn ? "content_text1" : "content_text")->Text();
    }
    static std::string Seen(const char* name = "chat_list") {
        const auto list = List(name);
        std::string words;
        for (const auto& row : list->Children()) {
            const float top = row->Position().Y - list->Scrolling()->Place().Y;
            if (top > -row->Size().Y && top < list->Size().Y)
                words += Words(*row.As<Kui::Component>()) + "; ";
        }
        return words;
    }
    void UntilSeen(const std::string& end, const char* name = "chat_list") {
        try {
            Until([&] { return Seen(name).ends_with(end + "; "); });
        } catch (const Varnis::TimeoutException&) {
            throw Varnis::TimeoutException("One reads \"" + Seen(name) + "\", without \"" + end + "\"");
        }
    }
    void Say(const std::string& words) {
        player->Find("chat_text")->SetText(words);
        Tap("btn_send_chat");
    }
    template <class Action>
    void Change(Action action) {
        home.Server().WithPlayers([&](Players& players) { action(players, *players.Find(Self())); });
    }
    static Player& Other(Players& players, const char* name) {
        return *players.Find((*players.GetOrAdd(name).Roles)[0]->Info->uuid);
    }

    Arrivals arrivals_;
};

TEST_F(ChatTest, WhoReadsOlderLinesStaysWhereHeIsAndOneTapLeadsToTheNewest) {
    Open();
    for (int i = 0; i < 600; ++i) Hear(std::to_string(i));
    UntilSeen("599");
    player->Drag("chat_list", {0, 400});
    player->Wait(2);
    const std::string read = Seen();
    ASSERT_FALSE(read.ends_with("599; "));
    // What the player reads is not among the newest 500 lines any more.
    for (int i = 600; i < 1200; ++i) {
        Hear(std::to_string(i));
        if (i % 100 == 0) Frame();
    }
    player->Wait(1);
    EXPECT_EQ(Seen(), read);
    Tap("btn_to_bottom");
    UntilSeen("1199");
    EXPECT_EQ(List()->Count(), 500);
    Hear("1200");
    UntilSeen("1200");

    // The player's own line scrolls the list to its end.
    player->Drag("chat_list", {0, 400});
    player->Wait(2);
    Hear("Me, too", Self());
    UntilSeen("Me, too");
}

TEST_F(ChatTest, AButtonLeadsDownWhileThereIsMoreBelow) {
    Open();
    const auto leadsDown = [&] {
        for (int i = 0; i < 60; ++i) Frame();
        return CanTap("btn_to_bottom");
    };
    const auto hear = [](int count) {
        for (int i = 1; i <= count; ++i) Hear(std::to_string(i));
    };
    EXPECT_FALSE(leadsDown()) << "nobody has said anything";
    hear(1);
    UntilSeen("1");
    EXPECT_FALSE(leadsDown()) << "all fits";
    hear(20);
    UntilSeen("20");
    EXPECT_FALSE(leadsDown()) << "it is at the end";
    player->Drag("chat_list", {0, 400});
    EXPECT_TRUE(leadsDown());
    Tap("btn_friends");
    EXPECT_FALSE(leadsDown()) << "there is no friend";
    Tap("btn_world");
    EXPECT_TRUE(leadsDown()) << "he goes on reading where he was";

    // So many come that the last ones wait for him, also at the end of the others.
    for (int i = 0; i < 2; ++i) {
        hear(500);
        EXPECT_TRUE(leadsDown());
    }
    List()->ScrollToRow(List()->Count() - 1);
    EXPECT_TRUE(leadsDown());
    Tap("btn_to_bottom");
    UntilSeen("500");
    EXPECT_FALSE(leadsDown());
}

TEST_F(ChatTest, WordsOfOthersAreShownAsTheyWroteThem) {
    Open();
    Hear("[b]Hop[/b] [img]ui://x[/img]");
    UntilSeen("[b]Hop[/b] [img]ui://x[/img]");
    EXPECT_EQ(List()->RowAt(0)->Size().Y, 182);
    EXPECT_EQ(List()->RowAt(0)->Child("name_text")->Text(), "Dumpling");
    Hear(std::string(200, 'a'));
    UntilSeen(std::string(200, 'a'));
    const auto row = List()->RowAt(1);
    EXPECT_EQ(row->Size().Y, row->Child("content_text")->Size().Y + 115);
    EXPECT_GT(row->Size().Y, 182);

    const std::string deep = std::string(10'000, '[');
    for (const std::string& extra :
         {std::string(), std::string("{"), deep, std::string(R"({"uuid":{},"iconId":987654,"name":null})")}) {
        ChatMessage message;
        message.Type = ChatType::Room;
        message.Receiver = "lobby_1";
        message.Content = "Hop " + std::to_string(extra.size());
        message.Extra = extra;
        Chat().OnReceiveMessage(message);
        UntilSeen(message.Content.Str());
        const auto last = List()->RowAt(List()->Count() - 1);
        EXPECT_EQ(last->Child("name_text")->Text(), "");
        EXPECT_EQ(last->Child("head/icon")->Icon(), "") << "the face of somebody else";
    }
}

TEST_F(ChatTest, TextsGoWhereHeLooksAndCommandsToNoPlayer) {
    Open();
    Say("  ");
    Until([&] { return ShowsTip("Write something first."); });
    Say("Hello ");
    UntilSeen("Hello");
    Tap("btn_short");
    Tap("drop_list/list/1");
    UntilSeen("Well run, everybody!");
    EXPECT_FALSE(CanTap("drop_list/list/1"));
    std::string command;
    const auto asked = GameGlobal::Client()->GameSession().OnRequestStart.Subscribe(
        [&](auto&&...) { command = GameGlobal::Client()->ChatModule->last_CLChatNoticeReq->notice.Str(); });
    Say(" GM give me all ");
    EXPECT_EQ(command, "GM give me all");
    EXPECT_EQ(player->Find("chat_text")->Text(), "");
    Say("gmorning, all");
    UntilSeen("gmorning, all");
    player->Type("By the keyboard");  // still in the field, without a tap
    dynamic_cast<Window::ScriptedWindow&>(application.Window()).Press(Window::Key::Return);
    UntilSeen("By the keyboard");
    // Lines are a task for the day, and commands are none.
    Change([](Players&, Player& self) { EXPECT_EQ(Gate::Server::Flags::Get(self, "fCount_chatLines"), 4); });

    player->Tap("chat_text");
    Kui::Root::Current().Hear(Window::TextTyped{"Nearly"});
    Kui::Root::Current().Hear(Window::TextUnfinished{"wan", ""});
    Tap("btn_send_chat");
    UntilSeen("Nearly");
    EXPECT_EQ(player->Find("chat_text")->Text(), "wan") << "what is not finished stays in the field";
}

TEST_F(ChatTest, WhatFindsNoWayOutIsStillThere) {
    Open();
    Chat().Logout();
    Say("Anybody?");
    Until([] { return ShowsTip("No connection. A seagull has the cable."); });
    EXPECT_EQ(player->Find("chat_text")->Text(), "Anybody?");
    arrivals_.Channels.clear();
    Chat().Login(Self());
    Until([&] { return arrivals_.Channels.contains("lobby_1"); });
    Tap("btn_send_chat");
    UntilSeen("Anybody?");
    EXPECT_EQ(player->Find("chat_text")->Text(), "");
}

TEST_F(ChatTest, TheChoiceStaysWithTheFriendAsLongAsHeIsOne) {
    home.GiveRole("bea");
    home.GiveRole("cat");
    Open();
    Tap("btn_friends");
    EXPECT_EQ(Title(), "Friends");
    const auto befriend = [&](const char* name) {
        std::string id;
        Change([&](Players& players, Player& self) {
            Player& other = Other(players, name);
            id = other.Id().Str();
            Gate::Server::Friends::Befriend(self, other);
        });
        return id;
    };
    const std::string bea = befriend("bea");
    Until([] { return List("friend_list")->Count() == 1; });
    EXPECT_EQ(Title(), "bea");
    befriend("cat");
    Until([] { return List("friend_list")->Count() == 2; });
    EXPECT_EQ(Title(), "bea");
    Hear("Psst", bea, Self());
    UntilSeen("Psst", "chat_list2");

    // A text that was meant for bea reaches nobody else.
    const auto ended = GameGlobal::Client()->FriendModule->DelFriend(bea, "");
    Until([] { return List("friend_list")->Count() == 1; });
    EXPECT_EQ(Title(), "Friends");
    Say("Only for bea");
    EXPECT_EQ(player->Find("chat_text")->Text(), "Only for bea");
    Tap("friend_list/0");
    EXPECT_EQ(Title(), "cat");
    EXPECT_EQ(Seen("chat_list2"), "");
}

TEST_F(ChatTest, TheClubIsForItsMembers) {
    Open();
    Tap("btn_club");
    Until([&] { return ShowsTip("Join a club to chat in here."); });
    EXPECT_EQ(Title(), "World");
    Change([](Players&, Player& self) {
        auto data = Varnis::MakeRef<Kavra::Data::Info::ClubData>();
        data->Name = "Hoppers";
        Gate::Server::Clubs::Found(self, data);
    });
    Until([] { return !ImvoSdkManager::GetClubChannelId().empty(); });
    Tap("btn_club");
    EXPECT_EQ(Title(), "Club");
    Until([&] { return arrivals_.Channels.contains(ImvoSdkManager::GetClubChannelId()); });
    Say("Only we");
    UntilSeen("Only we");
    player->Find("chat_text")->SetText("Between us");
    Change([](Players&, Player& self) { Gate::Server::Clubs::Leave(self); });
    Until([] { return Title() == "World"; });
    EXPECT_EQ(Seen(), "");
    EXPECT_EQ(player->Find("chat_text")->Text(), "") << "the world reads nothing that was meant for the club";
}

TEST_F(ChatTest, TheNextPlayerFindsNothingOfTheLastOne) {
    Open();
    Hear("For all");
    UntilSeen("For all");
    Hear("Psst", "bea", Self());
    GameGlobal::Instance().LogOut();
    Until([] { return IsOnTop(UITag::Login); });
    Open("cat");
    player->Wait(1);
    EXPECT_EQ(Seen(), "");
    EXPECT_TRUE(Chat().GetAllMessageList().empty());
}

}  // namespace
}  // namespace Quen
