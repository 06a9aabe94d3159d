#include <memory>
#include <optional>

#include "client/modules/ClubModule.h"
#include "client/modules/FriendModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/Utf16.h"
#include "framework/messaging/ChatClient.h"
#include "framework/messaging/ChatCodec.h"
#include "framework/reflect/json/PlainJson.h"
#include "gate/server/ChatBox.schema.h"
#include "gate/server/Clubs.h"
#include "gate/server/Flags.h"
#include "gate/server/Friends.h"
#include "tests/client/modules/LobbyFixture.h"

using namespace Varnis;
using namespace Varnis::Messaging;

namespace Kavra::Client {
namespace {

using Gate::Server::Player;

constexpr const char* kLobby = "lobby_1";

// A player in the lobby, and what this player hears of the chat.
struct Chatter {
    explicit Chatter(KavraClient& game, const std::filesystem::path& folder = {})
        : Game(game), Chat({.Entrance = [&game] { return DoorOf(game); }, .Folder = folder}) {
        Chat.OnMessage = [this](const Ref<ChatMessage>& message) {
            Last = message;
            Heard += message->Content.Str() + "; ";
        };
    }

    static std::optional<ChatClient::Door> DoorOf(KavraClient& game) {
        if (!game.GameSession().IsConnected()) return {};
        return ChatClient::Door{game.GameHost(), game.GameSession().ConnectPort(), game.SessionToken().Str()};
    }
    std::string Id() const { return Game.CharacterModule->GetRoleId().Str(); }

    KavraClient& Game;
    ChatClient Chat;
    std::string Heard;
    Ref<ChatMessage> Last;
};

// A client that logs in honestly, and then sends whatever it likes.
struct Rude {
    Rude(const ChatClient::Door& door, const std::string& user) : Wire(MakeRef<ChatCodec>(), "Rude") {
        auto enter = MakeRef<EnterRequest>();
        enter->User = user;
        enter->Token = door.Token;
        bool isIn = false;
        Wire.Connect(door.Host, door.Port, 15'000, enter,
                     [&](const Ref<Object>& answer) { isIn = answer.Cast<EnterResponse>()->IsSuccess(); });
        StepUntil([&] { return isIn; }, [&] { Wire.Update(); });
        auto join = MakeRef<JoinRequest>();
        join->Channel = kLobby;
        Wire.Notify(join);
    }
    void Say(const std::string& text) {
        auto send = MakeRef<SendRequest>();
        send->Type = ChatType::Room;
        send->Receiver = kLobby;
        send->Content = text;
        Wire.Notify(send);
    }

    WireClient::WireClient Wire;
};

class ChatHubThreads : public LobbyFixture {
protected:
    using LobbyFixture::LobbyFixture;

    Chatter& Come(const char* name) {
        chatters_.push_back(std::make_unique<Chatter>(Join(name)));
        Chatter& chatter = *chatters_.back();
        EXPECT_EQ(LogIn(chatter, chatter.Id()), "");
        EXPECT_EQ(EnterChannel(chatter, kLobby), "");
        return chatter;
    }

    // Steps all clients until the condition holds.
    template <class Condition>
    void Until(Condition condition) {
        LobbyFixture::Until([&] {
            for (const auto& chatter : chatters_) chatter->Chat.Update();
            return condition();
        });
    }
    // The error with which an operation ends.
    template <class Operation>
    std::string ErrorOf(Operation operation) {
        // A channel that was joined answers again after each break.
        const auto said = std::make_shared<std::optional<std::string>>();
        operation([said](const std::string& error, auto&&...) { *said = error; });
        EXPECT_FALSE(said->has_value()) << "from within the call";
        Until([&] { return said->has_value(); });
        return **said;
    }
    std::string LogIn(Chatter& who, const std::string& as) {
        return ErrorOf([&](auto done) { who.Chat.Login(as, done); });
    }
    std::string EnterChannel(Chatter& who, const std::string& channel) {
        return ErrorOf([&](auto done) { who.Chat.Join(channel, done); });
    }
    std::string Say(Chatter& who, const std::string& text, const std::string& where = kLobby) {
        return ErrorOf([&](auto done) { who.Chat.Send(ChatType::Room, where, text, done); });
    }
    std::string Whisper(Chatter& from, const std::string& text, const std::string& to) {
        return ErrorOf([&](auto done) { from.Chat.Send(ChatType::Private, to, text, done); });
    }
    void Befriend(const Chatter& one, const Chatter& other) {
        server_.WithPlayers([&](Gate::Server::Players& players) {
            Gate::Server::Friends::Befriend(*players.Find(one.Id()), *players.Find(other.Id()));
        });
    }
    void Found(const Chatter& leader) {
        WithPlayer(leader.Game, [](Player& player) {
            auto data = MakeRef<Data::Info::ClubData>();
            data->Name = "Hoppers";
            Gate::Server::Clubs::Found(player, data);
        });
    }

    std::vector<std::unique_ptr<Chatter>> chatters_;
};

TEST_F(ChatHubThreads, OthersReadPlainTextOfWhoHasReallyWrittenIt) {
    Chatter& ann = Come("ann");
    Chatter& bea = Come("bea");
    const ChatClient::Door door = *Chatter::DoorOf(ann.Game);
    ann.Chat.Logout();
    Rude rude(door, ann.Id());
    const std::string longest(200, 'a');
    const std::pair<std::string, std::string> cases[] = {
        {"Hop!", "Hop!"},
        {"[img]ui://x/y[/img] <b>", "[img]ui://x/y[/img] <b>"},
        {"a\nb\r\tc\u2028d\u202ee", "a b  c d e"},
        {longest + "b", longest},
        {std::string(10'000, 'a'), longest},
        {"half \xe5\x93", "half \ufffd\ufffd"},
    };
    for (const auto& [typed, shown] : cases) {
        bea.Last = nullptr;
        rude.Say(typed);
        Until([&] {
            rude.Wire.Update();
            return bea.Last != nullptr;
        });
        EXPECT_EQ(bea.Last->Content, shown);
        EXPECT_EQ(bea.Last->Sender, ann.Id());
    }
    for (const char* const nothing : {"", "  \n "}) EXPECT_NE(Say(bea, nothing), "");
    EXPECT_EQ(Say(bea, std::string(100'000, 'a')), "") << "his own client cuts it";
    EXPECT_FALSE(bea.Heard.ends_with("a; ")) << "his own come as answers";

    using Members = HashMap<Text, Value>;
    const auto role = JsonUtil::ContainerOfJson<Members>(JsonUtil::FromPlainJson(bea.Last->Extra));
    std::string names;
    for (const auto& [name, value] : *role) names += name.Str() + " ";
    EXPECT_EQ(names, "uuid name iconId iconFrameId nameColorId ");
    EXPECT_EQ(JsonUtil::TextOfJson(role->Get("name")), "ann");
    WithPlayer(ann.Game, [&](Player& player) {
        EXPECT_EQ(Gate::Server::Flags::Get(player, "fCount_chatLines"), std::size(cases));
    });
}

TEST_F(ChatHubThreads, NobodyEntersSpeaksOrListensWhereHeDoesNotBelong) {
    Chatter& ann = Come("ann");
    Chatter& bea = Come("bea");
    Found(bea);
    std::string club;
    WithPlayer(bea.Game, [&](Player& player) { club = "club_" + player.Role->club_uuid.Str(); });
    EXPECT_EQ(EnterChannel(bea, club), "");

    for (const std::string& channel : {club, std::string("club_"), std::string("lobby_2"), std::string()}) {
        EXPECT_NE(EnterChannel(ann, channel), "") << channel;
        EXPECT_NE(Say(ann, "I am in!", channel), "") << channel;
        EXPECT_NE(ErrorOf([&](auto done) { ann.Chat.FindHistory(channel, done); }), "") << channel;
    }
    for (const std::string& stranger : {bea.Id(), ann.Id(), std::string("nobody"), std::string()})
        EXPECT_NE(Whisper(ann, "Psst", stranger), "") << stranger;
    ann.Chat.Leave(kLobby);
    EXPECT_NE(Say(ann, "From outside"), "");

    // The thief has the token of her own session, and the name of another player.
    Chatter& thief = *chatters_.emplace_back(std::make_unique<Chatter>(ann.Game));
    EXPECT_NE(LogIn(thief, bea.Id()), "");
    EXPECT_NE(Say(thief, "I am bea!"), "");
    EXPECT_EQ(Say(bea, "Quiet here"), "");
    EXPECT_EQ(bea.Heard, "");
}

TEST_F(ChatHubThreads, WhoLeavesAClubHearsNothingMoreWhateverHisClientDoes) {
    Chatter& ann = Come("ann");
    Chatter& bea = Come("bea");
    Found(ann);
    std::string club;
    server_.WithPlayers([&](Gate::Server::Players& players) {
        Player& leader = *players.Find(ann.Id());
        Gate::Server::Clubs::Join(*players.Find(bea.Id()), *Gate::Server::Clubs::Of(leader));
        club = "club_" + leader.Role->club_uuid.Str();
    });
    EXPECT_EQ(EnterChannel(ann, club) + EnterChannel(bea, club), "");
    EXPECT_EQ(Say(ann, "Welcome", club), "");
    Until([&] { return bea.Heard == "Welcome; "; });
    WithPlayer(bea.Game, [](Player& player) { Gate::Server::Clubs::Leave(player); });
    EXPECT_EQ(Say(ann, "At last", club) + Say(ann, "Hello all"), "");
    Until([&] { return bea.Heard.ends_with("Hello all; "); });
    EXPECT_EQ(bea.Heard, "Welcome; Hello all; ");
    EXPECT_NE(Say(bea, "Wait", club), "");
}

TEST_F(ChatHubThreads, TenMessagesInTenSecondsAlsoByNewConnections) {
    Chatter& ann = Come("ann");
    Chatter& bea = Come("bea");
    std::string expected;
    for (int i = 0; i < 30; ++i) {
        if (i % 7 == 0) {
            EXPECT_EQ(LogIn(ann, ann.Id()), "");
            EXPECT_EQ(EnterChannel(ann, kLobby), "");
        }
        EXPECT_EQ(Say(ann, std::to_string(i)).empty(), i < 10) << i;
        if (i < 10) expected += std::to_string(i) + "; ";
    }
    server_.Advance(TimeSpan::FromSeconds(10));
    EXPECT_EQ(Say(ann, "again"), "");
    Until([&] { return bea.Heard.ends_with("again; "); });
    EXPECT_EQ(bea.Heard, expected + "again; ");
}

TEST_F(ChatHubThreads, WhatFriendsWriteWaitsUntilItIsRead) {
    Chatter& ann = Come("ann");
    Chatter& bea = Come("bea");
    Befriend(ann, bea);
    const std::string id = bea.Id();
    EXPECT_EQ(Whisper(ann, "Are you there?", id), "");
    Until([&] { return bea.Heard == "Are you there?; "; });
    // A server that was killed has forgotten the last numbers.
    WithPlayer(bea.Game, [](Player& player) { player.Get<Gate::Server::ChatBox>().LastNumber = 0; });
    server_.Advance(TimeSpan::FromSeconds(1));
    EXPECT_EQ(Whisper(ann, "Still there?", id), "");
    Until([&] { return bea.Heard == "Are you there?; Still there?; "; });

    bea.Chat.Logout();
    server_.Advance(TimeSpan::FromSeconds(10));
    // However much one friend writes, what another one has written stays.
    Chatter& cyd = Come("cyd");
    Befriend(cyd, bea);
    EXPECT_EQ(Whisper(cyd, "Dinner!", id), "");
    for (int i = 0; i < 101; ++i) {
        EXPECT_EQ(Whisper(ann, std::to_string(i), id), "");
        if (i % 10 == 9) server_.Advance(TimeSpan::FromSeconds(10));
    }
    bea.Heard.clear();
    EXPECT_EQ(LogIn(bea, id), "");
    Until([&] { return bea.Heard.ends_with("100; "); });
    EXPECT_TRUE(bea.Heard.starts_with("Dinner!; 2; 3; ")) << bea.Heard;

    EXPECT_FALSE(bea.Chat.MarkRead("nobody"));
    EXPECT_TRUE(bea.Chat.MarkRead(cyd.Id()));
    EXPECT_TRUE(bea.Chat.MarkRead(ann.Id()));
    EXPECT_TRUE(bea.Chat.Unread().empty());
    EXPECT_EQ(Whisper(bea, "Here I am", ann.Id()), "");
    bea.Heard.clear();
    EXPECT_EQ(LogIn(bea, id), "");
    EXPECT_EQ(Whisper(ann, "At last", id), "");
    Until([&] { return bea.Heard.ends_with("At last; "); });
    EXPECT_EQ(bea.Heard, "At last; ");
}

TEST_F(ChatHubThreads, WhatWasReadWithoutAConnectionStaysRead) {
    const TempFolder folder;
    Chatter& ann = Come("ann");
    Come("bea").Chat.Logout();
    Chatter& bea = *chatters_.emplace_back(std::make_unique<Chatter>(chatters_.back()->Game, folder.Path()));
    const std::string id = bea.Id();
    EXPECT_EQ(LogIn(bea, id), "");
    Befriend(ann, bea);
    EXPECT_EQ(Whisper(ann, "Psst", id), "");
    Until([&] { return bea.Heard == "Psst; "; });
    server_.Cut("bea");
    while (Whisper(bea, "Who is there?", ann.Id()) != ChatClient::Lost) {
    }
    EXPECT_TRUE(bea.Chat.MarkRead(ann.Id()));

    // After a long cut, the game leads back to the login.
    bea.Chat.Logout();
    Enter(bea.Game, "bea");
    bea.Heard.clear();
    EXPECT_EQ(LogIn(bea, id), "");
    EXPECT_EQ(Whisper(ann, "It is me", id), "");
    Until([&] { return !bea.Heard.empty(); });
    EXPECT_EQ(bea.Heard, "It is me; ");
}

TEST_F(ChatHubThreads, WhoComesBackToTheGameIsBackInHisChannels) {
    Chatter& ann = Come("ann");
    Chatter& bea = Come("bea");
    server_.Cut("bea");
    Until([&] { return !bea.Game.GameSession().IsConnected(); });
    EXPECT_EQ(Say(ann, "Nobody here?"), "");
    Enter(bea.Game, "bea");
    // The chat comes back by itself, with the token of bea's new session.
    for (int i = 0; bea.Heard.empty(); ++i) {
        server_.Advance(TimeSpan::FromSeconds(10));
        EXPECT_EQ(Say(ann, std::to_string(i)), "");
    }
    EXPECT_EQ(EnterChannel(bea, kLobby), "");
    EXPECT_EQ(Say(bea, "I am back"), "");
    Until([&] { return ann.Heard == "I am back; "; });
}

TEST_F(ChatHubThreads, WhoComesToTheChatBeforeHisRoleIsInTheGameIsLetInBehindIt) {
    Chatter& ann = Come("ann");
    const std::string id = Join("bea").CharacterModule->GetRoleId().Str();
    KavraClient& again = *clients_.emplace_back(manager_->CreateClient());
    again.LoginModule->AccountID = "bea";
    ASSERT_TRUE(Result(again.LoginModule->Connect()));
    ASSERT_TRUE(Result(again.CharacterModule->C2S_GetCharacterRequest()));
    std::optional<std::string> said;
    Chatter& bea = *chatters_.emplace_back(std::make_unique<Chatter>(again));
    bea.Chat.Login(id, [&](const std::string& error) { said = error; });
    // By the time of this answer, the hub has also seen bea's login.
    EXPECT_EQ(LogIn(ann, ann.Id()), "");
    Result(again.CharacterModule->C2S_CharacterEnterGameRequest(id, ""));
    Until([&] { return said.has_value(); });
    EXPECT_EQ(*said, "");
}

// Each entry brings all that friends have written, so coming again and again would be a cheap way to much.
TEST_F(ChatHubThreads, WhoHasAskedForTooMuchIsLetInLater) {
    Chatter& ann = Come("ann");
    ann.Chat.Logout();
    Gate::Server::Budget::Clock::time_point free;
    server_.WithPlayers([&](Gate::Server::Players& players) {
        Gate::Server::Budget& packages = players.GetOrAdd("ann").Packages;
        packages.Spend(1200);
        free = packages.FreeAt();
    });
    EXPECT_EQ(LogIn(ann, ann.Id()), "");
    EXPECT_GE(Gate::Server::Budget::Clock::now(), free);
}

TEST_F(ChatHubThreads, BothHubAndMachineRememberWhatWasSaid) {
    Chatter& ann = Come("ann");
    const TempFolder folder;
    const auto begin = [&]() -> Chatter& {
        chatters_.back()->Chat.Logout();
        chatters_.push_back(std::make_unique<Chatter>(chatters_[1]->Game, folder.Path()));
        EXPECT_EQ(LogIn(*chatters_.back(), chatters_.back()->Id()), "");
        return *chatters_.back();
    };
    Come("bea");
    Chatter* bea = &begin();
    EXPECT_EQ(EnterChannel(*bea, kLobby), "");
    EXPECT_EQ(Say(ann, "1") + Say(*bea, "2") + Say(ann, "3"), "");
    Until([&] { return bea->Heard == "1; 3; "; });

    // The program ends and starts again. The history comes before what is said from now on.
    bea = &begin();
    const auto listOf = [](const ChatClient::Messages& messages) {
        std::string list;
        for (const auto& message : messages) list += message->Content.Str() + "; ";
        return list;
    };
    std::string remembered;
    bea->Chat.Join(kLobby, [&](const std::string&) {
        for (int i = 0; i < 2; ++i)
            bea->Chat.FindLocalHistory(kLobby, [&](const std::string&, const ChatClient::Messages& messages) {
                EXPECT_EQ(bea->Heard, "");
                remembered += listOf(messages) + "| ";
            });
    });
    while (bea->Heard.empty()) {
        server_.Advance(TimeSpan::FromSeconds(10));
        EXPECT_EQ(Say(ann, "4"), "");
    }
    EXPECT_EQ(remembered, "1; 2; 3; | | ");

    std::string kept;
    bea->Chat.FindHistory(
        kLobby, [&](const std::string&, const ChatClient::Messages& messages) { kept = listOf(messages); });
    Until([&] { return !kept.empty(); });
    EXPECT_TRUE(kept.starts_with("1; 2; 3; 4; ")) << kept;
}

TEST_F(ChatHubThreads, AMegabyteEndsTheConnectionAndNothingElse) {
    Chatter& ann = Come("ann");
    Chatter& bea = Come("bea");
    const ChatClient::Door door = *Chatter::DoorOf(ann.Game);
    ann.Chat.Logout();
    Rude rude(door, ann.Id());
    rude.Wire.NotifyBinary(IO::BinaryMessage::CopyFrom(0x740008, std::vector<std::uint8_t>(1 << 20)));
    Until([&] {
        rude.Wire.Update();
        return !rude.Wire.IsConnected();
    });
    EXPECT_EQ(Say(bea, "Still here"), "");
    EXPECT_EQ(bea.Heard, "");
}

TEST(ChatBoxTest, WhatWaitsIsStillThereWhenTheServerStartsAnew) {
    const TempFolder folder;
    {
        Gate::Server::Players players(folder / "players");
        auto message = MakeRef<ChatMessage>();
        message->Content = "Psst";
        message->Number = 7;
        auto& box = players.AddRole(players.GetOrAdd("ann"), "ann", 0).Get<Gate::Server::ChatBox>();
        box.Messages->Add(message);
        box.LastNumber = 7;
        players.Save();
    }
    const Gate::Server::Players players(folder / "players");
    const auto& box = players.All().at(0)->Get<Gate::Server::ChatBox>();
    ASSERT_EQ(box.Messages->Count(), 1);
    EXPECT_EQ((*box.Messages)[0]->Content, "Psst");
    EXPECT_EQ((*box.Messages)[0]->Number, box.LastNumber);
}

}  // namespace
}  // namespace Kavra::Client
