#include "framework/rooms/server/BadNetwork.h"
#include "framework/rooms/server/LocalRooms.h"
#include "simulation/headless/Hands.h"
#include "tests/framework/rooms/RoomPlayer.h"

namespace Varnis::Rooms::Testing {
namespace {

using namespace std::chrono_literals;

constexpr auto Tick = Lockstep::TickLength(30);

// Clients that are not in a match yet.
class RoomClients : public ::testing::Test {
protected:
    void Pass(std::chrono::nanoseconds time, std::initializer_list<RoomPlayer*> players) {
        for (; time > 0ns; time -= Tick) {
            rooms_.Advance(Tick);
            for (RoomPlayer* const player : players) player->Update(Tick);
        }
    }

    LocalRooms rooms_;
    Ledger ledger_;
    RoomPlayer ann_{rooms_, "ann", ledger_}, bob_{rooms_, "bob", ledger_};
};

TEST_F(RoomClients, HearOfTheirConnectionInsideService) {
    std::vector<std::string> heard;
    EXPECT_FALSE(ann_.Client.Connect({.ApplicationId = "no port", .Server = "x"}, "ann", nullptr));
    EXPECT_FALSE(ann_.Client.Connect({.ApplicationId = "5055"}, "ann", nullptr));
    EXPECT_FALSE(ann_.Client.IsConnected());
    ASSERT_TRUE(ann_.Connect(1, [&] { heard.emplace_back("first"); }));
    EXPECT_FALSE(ann_.Connect()) << "it is connected already";
    EXPECT_EQ(heard, std::vector<std::string>{});
    ann_.Client.Service();
    ann_.Client.OnConnected = [&] { heard.emplace_back("again"); };
    ann_.Client.OnDisconnected = [&](std::string_view) {
        EXPECT_TRUE(ann_.Client.IsConnected());
        heard.emplace_back("end");
    };
    ann_.Client.Disconnect();
    EXPECT_TRUE(ann_.Client.IsConnected()) << "until the end has been heard";
    ann_.Client.Service();
    EXPECT_FALSE(ann_.Client.IsConnected());
    ASSERT_TRUE(ann_.Client.Reconnect());
    ann_.Client.Service();
    EXPECT_EQ(heard, (std::vector<std::string>{"first", "end", "again"}));
}

TEST_F(RoomClients, CanGoInsideTheirCallbacks) {
    int ends = 0;
    auto client = std::make_unique<RoomClient>(rooms_);
    client->OnDisconnected = [&](std::string_view) { ++ends; };
    client->Connect({.ApplicationId = "1", .Server = "x"}, "eve", [&] {
        client->Disconnect();
        client.reset();
    });
    client->Service();
    EXPECT_EQ(client, nullptr);
    EXPECT_EQ(ends, 0) << "who lets go hears nothing more";
    Pass(Tick, {});
    EXPECT_EQ(rooms_.Server().GuestCount(), 0u);
}

TEST_F(RoomClients, EnterRoomsAndLeaveThem) {
    EXPECT_FALSE(ann_.Client.CreateRoom("17")) << "without a connection";
    ann_.Connect();
    bob_.Connect();
    Pass(Tick, {&ann_, &bob_});
    EXPECT_FALSE(ann_.Client.LeaveRoom());
    EXPECT_FALSE(ann_.Client.SetProperty("a", 1));

    // A request to join waits until the room exists. The same client may create it.
    EXPECT_TRUE(bob_.Client.JoinRoom("17"));
    EXPECT_TRUE(ann_.Client.JoinRoom("17"));
    Pass(9s, {&ann_, &bob_});
    EXPECT_EQ(bob_.Client.CurrentRoom(), nullptr);
    EXPECT_TRUE(ann_.Client.CreateRoom("17", {.MaxPlayers = 2, .Properties = {{"HIDE-ROOM", false}}}));
    Pass(2 * Tick, {&ann_, &bob_});
    EXPECT_TRUE(ann_.IsInRoomWith(2) && bob_.IsInRoomWith(2));
    EXPECT_FALSE(ann_.Client.CreateRoom("18")) << "it is in one";
    EXPECT_FALSE(ann_.Client.JoinRoom("18"));

    RoomPlayer eve(rooms_, "eve", ledger_);
    eve.Connect();
    Pass(Tick, {&eve});
    eve.Client.CreateRoom("17");
    eve.Client.JoinRoom("17");
    eve.Client.JoinRoom("no such room");
    Pass(11s, {&ann_, &bob_, &eve});
    EXPECT_EQ(eve.Errors, (std::vector{RoomError::RoomExists, RoomError::RoomFull, RoomError::NoSuchRoom}));
    eve.Client.JoinRoom("17", true);
    Pass(2 * Tick, {&ann_, &bob_, &eve});
    EXPECT_TRUE(eve.IsInRoomWith(2)) << "who looks on is not counted";

    // The last value of a property counts, also for players who enter later.
    const std::vector<std::int32_t> ids{3, -5};
    EXPECT_TRUE(ann_.Client.SetProperty("GameState", 1));
    EXPECT_TRUE(bob_.Client.SetProperty("GameState", 2));
    EXPECT_TRUE(ann_.Client.SetProperty("GameStateTime", 1.5f));
    EXPECT_TRUE(ann_.Client.SetProperty("PassPlayer", ids));
    EXPECT_TRUE(bob_.Client.LeaveRoom());
    EXPECT_EQ(bob_.Client.CurrentRoom(), nullptr);
    Pass(2 * Tick, {&ann_, &bob_, &eve});
    EXPECT_TRUE(ann_.IsInRoomWith(1));
    EXPECT_TRUE(bob_.Client.JoinRoom("17"));
    Pass(2 * Tick, {&ann_, &bob_, &eve});
    const Properties expected{
        {"HIDE-ROOM", false}, {"GameState", 2}, {"GameStateTime", 1.5f}, {"PassPlayer", ids}};
    for (const RoomPlayer* const player : {&ann_, &bob_, &eve})
        EXPECT_EQ(player->Client.CurrentRoom()->Properties, expected) << player->Name;
    for (RoomPlayer* const player : {&ann_, &bob_, &eve}) player->Client.LeaveRoom();
    EXPECT_EQ(rooms_.Server().RoomCount(), 0u);
}

TEST_F(RoomClients, LeaveAMatchButNotTheRoom) {
    ann_.Connect(1, [&] { ann_.Client.CreateRoom("17"); });
    Pass(2 * Tick, {&ann_});
    for (int run = 0; run < 2; ++run) {
        ann_.Start();
        Pass(1s, {&ann_});
        EXPECT_GT(ann_.Tick(), 20);
        ann_.Runs.ShutdownAll();
        ledger_.Checksums.clear();
        Pass(Tick, {&ann_});
        EXPECT_TRUE(ann_.IsInRoomWith(1));
    }
    ann_.Start();
    Pass(1s, {&ann_});
    ann_.Client.LeaveRoom();
    Pass(Tick, {&ann_});
    EXPECT_EQ(ann_.Game, nullptr) << "no match without its room";
    ann_.Start();
    Pass(Tick, {&ann_});
    EXPECT_EQ(ann_.Lines.back(), "the run has ended: the client is in no room");
}

// If the whole program is suspended, neither end must take that for silence of the other.
TEST_F(RoomClients, SleepWithTheirServer) {
    ann_.Connect(1, [&] { ann_.Client.CreateRoom("17"); });
    Pass(2 * Tick, {&ann_});
    ann_.Start();
    Pass(1s, {&ann_});
    const int before = ann_.Tick();
    rooms_.Advance(60s);
    Pass(1s, {&ann_});
    EXPECT_EQ(ann_.Ends, std::vector<std::string>{});
    EXPECT_GT(ann_.Tick(), before + 20);
    EXPECT_LT(ann_.Tick(), before + 60) << "she has missed nothing";
}

struct TestReferee : Referee {
    TestReferee() {
        const Lockstep::Testing::Definition definition;
        Lockstep::Testing::Config config;
        config.Length = 100;
        Lockstep::BitStream stream;
        definition.WriteConfig(stream, config);
        Begins.Schema = definition.Schema();
        Begins.Config = stream.ToBytes();
    }
    const Lockstep::StartData& Start() const override { return Begins; }
    int PeopleCount() const override { return People; }
    bool Knows(std::string_view player) const override { return player != "77"; }
    bool Correct(std::string_view player, Lockstep::PlayerData& data) override {
        Lockstep::Testing::Player known;
        known.Skin = 1000 + std::stoi(std::string(player));
        Lockstep::BitStream stream;
        known.SerializeUserData(stream);
        data.Data = stream.ToBytes();
        return known.Skin != 1000 + 'y';
    }
    void OnTick(const Lockstep::ConfirmedTick& tick) override { EXPECT_EQ(tick.Number, ++Ticks); }
    std::shared_ptr<const Lockstep::Relay::Snapshot> FindSnapshot() override { return nullptr; }
    std::optional<FrameChecksum> TakeChecksum() override { return {}; }

    Lockstep::StartData Begins;
    int People = 1;
    int Ticks = 0;
};

// Refuses data in which the player has not the number of his client.
struct StrictReferee final : TestReferee {
    bool Correct(std::string_view player, Lockstep::PlayerData& data) override {
        Lockstep::Testing::Player said;
        Lockstep::BitStream stream(data.Data);
        if (!data.Data.empty()) said.SerializeUserData(stream);
        return data.Data.empty() || std::to_string(said.Skin) == player;
    }
};

// The owner of the rooms identifies the players by their tokens.
TEST(RoomOwner, DecidesWhoComesIn) {
    std::function<void(std::optional<Admission>)> later;
    const auto admit = [&](const Entry& entry, auto answer) {
        EXPECT_EQ(entry.Room, "17");
        if (entry.Nickname == "late") return void(later = answer);
        if (entry.Token != "token of " + entry.Nickname) return answer(std::nullopt);
        answer(Admission{entry.Nickname == "eve" ? 77 : 1000 + static_cast<int>(entry.Nickname.size()),
                         entry.Nickname == "eve"});
    };
    LocalRooms rooms({.Owner = admit, .FindReferee = [](const std::string&, auto answer) {
                          answer(std::make_shared<StrictReferee>());
                      }});
    Ledger ledger;
    RoomPlayer ann(rooms, "ann", ledger), eve(rooms, "eve", ledger), thief(rooms, "anna", ledger),
        late(rooms, "late", ledger), annAgain(rooms, "bob", ledger);
    const auto connect = [&](RoomPlayer& player, const std::string& token) {
        player.Client.Connect({.ApplicationId = "1", .Server = "x", .Token = token}, player.Name,
                              [&] { player.Client.JoinRoom("17"); });
    };
    const auto pass = [&](int ticks) {
        for (int i = 0; i < ticks; ++i) {
            rooms.Advance(Tick);
            for (RoomPlayer* const player : {&ann, &eve, &thief, &late, &annAgain}) player->Update(Tick);
        }
    };
    ann.Client.Connect({.ApplicationId = "1", .Server = "x", .Token = "token of ann"}, "ann",
                       [&] { ann.Client.CreateRoom("17"); });
    pass(2);
    connect(eve, "token of eve");
    connect(thief, "token of ann");
    connect(late, "");
    pass(3);
    EXPECT_TRUE(ann.IsInRoomWith(1) && eve.IsInRoomWith(1));
    EXPECT_EQ(thief.Errors, std::vector{RoomError::Refused});
    EXPECT_EQ(late.Client.CurrentRoom(), nullptr);
    later(Admission{5});
    pass(2);
    EXPECT_TRUE(late.IsInRoomWith(2));

    // Eve is only a spectator. The referee refuses player data that name another player.
    ann.Start();
    eve.Start();
    pass(5);
    EXPECT_TRUE(eve.Game->LocalPlayers().empty());
    Lockstep::Testing::Player player;
    player.Skin = 1004;
    ann.Game->SendPlayerData(0, player);
    pass(5);
    EXPECT_EQ(ann.Verified().Global->State, Lockstep::Testing::MatchState::None);
    player.Skin = 1003;
    ann.Game->SendPlayerData(0, player);
    pass(5);
    EXPECT_EQ(ann.Verified().Global->State, Lockstep::Testing::MatchState::Running);

    // "bob" gets the same id as "ann", so this is the same player on another connection. It replaces the old
    // one.
    connect(annAgain, "token of bob");
    pass(10);
    EXPECT_TRUE(annAgain.IsInRoomWith(2));
    EXPECT_EQ(ann.Ends.size(), 1u);
    annAgain.Start();
    pass(10);
    EXPECT_EQ(annAgain.Game->LocalPlayers(), std::vector{0});
    EXPECT_TRUE(annAgain.Verified().IsPlayerConnected(0));
}

// Eve has made the room alone, and left the race before it began.
TEST(RoomOwner, WhoHasLeftTheRaceTakesNobodysPlace) {
    const auto referee = std::make_shared<TestReferee>();
    referee->People = 2;
    referee->Begins.PlayerCount = 2;
    std::function<void(std::shared_ptr<Referee>)> begin;
    LocalRooms rooms({.Owner =
                          [](const Entry& entry, auto answer) {
                              answer(Admission{entry.Nickname == "eve" ? 77 : entry.Nickname.front()});
                          },
                      .FindReferee = [&](const std::string&, auto answer) { begin = answer; }});
    Ledger ledger;
    RoomPlayer eve(rooms, "eve", ledger), ann(rooms, "ann", ledger), bob(rooms, "bob", ledger);
    const auto pass = [&](int ticks = 5) {
        for (int i = 0; i < ticks; ++i) {
            rooms.Advance(Tick);
            for (RoomPlayer* const player : {&eve, &ann, &bob}) player->Update(Tick);
        }
    };
    eve.Connect(1, [&] { eve.Client.CreateRoom("17"); });
    pass();
    eve.Start();
    ann.Connect(1, [&] { ann.Client.JoinRoom("17"); });
    pass();
    ann.Start();
    pass(7 * 30);
    begin(referee);
    pass(2 * 30);
    EXPECT_EQ(ann.Tick(), 0) << "bob is still on his way";
    bob.Connect(1, [&] { bob.Client.JoinRoom("17"); });
    pass();
    bob.Start();
    pass(10);
    for (const RoomPlayer* const player : {&eve, &ann, &bob})
        ASSERT_NE(player->Game, nullptr) << player->Name;
    EXPECT_EQ(ann.Game->LocalPlayers().size() + bob.Game->LocalPlayers().size(), 2u);
    EXPECT_TRUE(eve.Game->LocalPlayers().empty());
}

// Before the race, any number of players can enter its room and leave the race again. Whatever they write
// goes to all of them.
TEST(RoomOwner, ACrowdWritesNoProperties) {
    int number = 0;
    LocalRooms rooms(
        {.Owner = [&](const Entry&, auto answer) { answer(Admission{.Id = ++number, .Opens = true}); },
         .FindReferee = [](const std::string&, auto answer) { answer(std::make_shared<TestReferee>()); }});
    Ledger ledger;
    std::vector<std::unique_ptr<RoomPlayer>> crowd;
    const auto pass = [&] {
        for (int i = 0; i < 5; ++i) {
            rooms.Advance(Tick);
            for (const auto& player : crowd) player->Update(Tick);
        }
    };
    for (const int size : {32, 33}) {
        while (std::ssize(crowd) < size) {
            RoomPlayer& player = *crowd.emplace_back(
                std::make_unique<RoomPlayer>(rooms, std::to_string(crowd.size()), ledger));
            player.Connect(1, [&] { player.Client.JoinRoom("17"); });
            pass();
            EXPECT_TRUE(player.IsInRoomWith(static_cast<int>(crowd.size())));
        }
        crowd.back()->Client.SetProperty("size", size);
        pass();
        EXPECT_EQ(crowd[0]->Client.CurrentRoom()->Properties.at("size"), Property(32));
    }
}

TEST(RoomOwner, WhoHasNoPlaceMakesNoRoom) {
    LocalRooms rooms({.Owner = [](const Entry&, auto answer) { answer(Admission{8, true}); }});
    Ledger ledger;
    RoomPlayer eve(rooms, "eve", ledger);
    eve.Connect(1, [&] { eve.Client.CreateRoom("17", {.MaxPlayers = 1}); });
    eve.Update(Tick);
    eve.Update(Tick);
    EXPECT_EQ(eve.Errors, std::vector{RoomError::Refused});
    EXPECT_EQ(rooms.Server().RoomCount(), 0u);
}

// With `Opens`, a request to join creates the room, since the player who should create it may be gone. If
// there is an owner, MaxPlayers of a client does not count.
TEST(RoomOwner, WhoIsExpectedFindsARoomInAnyCase) {
    LocalRooms rooms({.Owner = [](const Entry& entry, auto answer) {
        answer(Admission{.Id = entry.Nickname == "ann" ? 7 : 8, .Opens = true});
    }});
    Ledger ledger;
    RoomPlayer ann(rooms, "ann", ledger), bob(rooms, "bob", ledger);
    ann.Connect(1, [&] { ann.Client.JoinRoom("17"); });
    bob.Connect(1, [&] { bob.Client.CreateRoom("18", {.MaxPlayers = 1}); });
    const auto pass = [&] {
        for (int i = 0; i < 5; ++i) {
            rooms.Advance(Tick);
            ann.Update(Tick);
            bob.Update(Tick);
        }
    };
    pass();
    EXPECT_TRUE(ann.IsInRoomWith(1));
    ann.Client.LeaveRoom();
    ann.Client.JoinRoom("18");
    pass();
    EXPECT_TRUE(ann.IsInRoomWith(2));
}

// Mallory enters first and asks for another match than the others.
TEST(RoomOwner, TheRefereeSaysWhatIsPlayed) {
    const auto referee = std::make_shared<TestReferee>();
    std::function<void(std::shared_ptr<Referee>)> later;
    LocalRooms rooms(
        {.Owner = [](const Entry& entry, auto answer) { answer(Admission{entry.Nickname.back()}); },
         .FindReferee =
             [&](const std::string& room, auto answer) {
                 EXPECT_EQ(room, "17");
                 later = answer;
             }});
    Ledger ledger;
    RoomPlayer mallory(rooms, "mallory", ledger), ann(rooms, "ann", ledger), bob(rooms, "bob", ledger);
    const auto pass = [&](int ticks) {
        for (int i = 0; i < ticks; ++i) {
            rooms.Advance(Tick);
            for (RoomPlayer* const player : {&mallory, &ann, &bob}) player->Update(Tick);
        }
    };
    mallory.Connect(1, [&] { mallory.Client.CreateRoom("17"); });
    pass(2);
    mallory.Start(Lockstep::RunMode::Multiplayer, 2);
    for (RoomPlayer* const player : {&ann, &bob})
        player->Connect(1, [player] { player->Client.JoinRoom("17"); });
    pass(10);
    ann.Start();
    pass(10);
    EXPECT_EQ(ann.Game, nullptr);
    later(referee);
    bob.Start();
    pass(10);
    for (const RoomPlayer* const player : {&mallory, &ann, &bob}) {
        ASSERT_NE(player->Game, nullptr) << player->Name;
        EXPECT_EQ(player->Verified().Config().Round(), 0) << player->Name;
    }
    // The referee also checks and changes the data that players send about themselves.
    const auto say = [&](const RoomPlayer& player) {
        Lockstep::Testing::Player self;
        self.Skin = player.Name.back();
        player.Game->SendPlayerData(player.Game->LocalPlayers()[0], self);
        pass(5);
        const auto* const known = static_cast<const Lockstep::Testing::Player*>(
            bob.Verified().PlayerData(player.Game->LocalPlayers()[0]));
        return known ? known->Skin : 0;
    };
    EXPECT_EQ(say(mallory), 0);
    EXPECT_EQ(say(ann), 1000 + 'n');
    EXPECT_GT(referee->Ticks, 15);
}

TEST(RoomOwner, TellsWhoComputesAnotherMatch) {
    struct Judge : TestReferee {
        std::optional<FrameChecksum> TakeChecksum() override {
            return FrameChecksum{"the referee", Ticks / 30 * 30, 5};
        }
    };
    LocalRooms rooms(
        {.FindReferee = [](const std::string&, auto answer) { answer(std::make_shared<Judge>()); }});
    Ledger ledger;
    RoomPlayer ann(rooms, "ann", ledger);
    ann.Connect(1, [&] { ann.Client.CreateRoom("17"); });
    for (int i = 0; i < 100; ++i) {
        rooms.Advance(Tick);
        ann.Update(Tick);
        if (i == 5) ann.Start();
    }
    EXPECT_EQ(ann.Lines, std::vector<std::string>{"tick 30: the referee computed another frame"});
}

TEST(RoomOwner, KnowsWhenThereIsNothingToBePlayed) {
    LocalRooms rooms({.FindReferee = [](const std::string&, auto answer) { answer(nullptr); }});
    Ledger ledger;
    RoomPlayer ann(rooms, "ann", ledger);
    ann.Connect(1, [&] { ann.Client.CreateRoom("17"); });
    for (int i = 0; i < 10; ++i) {
        rooms.Advance(Tick);
        ann.Update(Tick);
        if (i == 5) ann.Start();
    }
    EXPECT_EQ(ann.Game, nullptr);
    EXPECT_EQ(ann.Lines.back(), "the run has ended: there is no match to be played");
}

TEST(RoomHost, KnowsWhatIsPlayed) {
    LocalRooms rooms({.Schema = Lockstep::Testing::Definition().Schema(), .Data = 5});
    Ledger ledger;
    RoomPlayer eve(rooms, "eve", ledger);
    eve.Connect(1, [&] { eve.Client.CreateRoom("17"); });
    const auto pass = [&] {
        for (int i = 0; i < 5; ++i) {
            rooms.Advance(Tick);
            eve.Update(Tick);
        }
    };
    pass();
    eve.Start();
    pass();
    EXPECT_EQ(eve.Game, nullptr);
    EXPECT_EQ(eve.Lines.back(), "the run has ended: " + std::string(Lockstep::OtherData));
}

// One player with two connections.
class TwoConnections : public testing::Test {
protected:
    void Pass() {
        for (int i = 0; i < 5; ++i) {
            rooms_.Advance(Tick);
            ann.Update(Tick);
            again.Update(Tick);
        }
    }

    LocalRooms rooms_{{.Owner = [](const Entry&, auto answer) { answer(Admission{7}); }}};
    Ledger ledger_;
    RoomPlayer ann{rooms_, "ann", ledger_}, again{rooms_, "ann", ledger_};
};

// The room is empty for a moment, but stays.
TEST_F(TwoConnections, WhoPlaysAloneComesBackOverTheOther) {
    ann.Connect(1, [&] { ann.Client.CreateRoom("17"); });
    Pass();
    again.Connect(1, [&] { again.Client.JoinRoom("17"); });
    Pass();
    EXPECT_TRUE(again.IsInRoomWith(1));
    EXPECT_EQ(ann.Ends.size(), 1u);
}

// Otherwise two players could take all connections of the server.
TEST_F(TwoConnections, WhoEntersARoomKeepsNoOther) {
    ann.Connect(1, [&] { ann.Client.CreateRoom("17"); });
    Pass();
    ann.Client.LeaveRoom();
    Pass();
    EXPECT_TRUE(ann.Client.IsConnected());
    again.Connect(1, [&] { again.Client.CreateRoom("18"); });
    Pass();
    EXPECT_FALSE(ann.Client.IsConnected());
    EXPECT_TRUE(again.IsInRoomWith(1));
}

// Otherwise one player could fill the server with matches. The others of the former one go on.
TEST(RoomOwner, WhoEntersAnotherRoomHasLeftTheFormer) {
    for (const bool hasBegun : {false, true}) {
        SCOPED_TRACE(hasBegun);
        LocalRooms rooms(
            {.Owner = [](const Entry& entry, auto answer) { answer(Admission{entry.Nickname.front()}); },
             .FindReferee =
                 [](const std::string&, auto answer) {
                     const auto referee = std::make_shared<TestReferee>();
                     referee->People = 2;
                     answer(referee);
                 }});
        Ledger ledger, another;
        RoomPlayer ann(rooms, "ann", ledger), bob(rooms, "bob", ledger), again(rooms, "ann", another);
        const auto pass = [&](int ticks = 5) {
            for (int i = 0; i < ticks; ++i) {
                rooms.Advance(Tick);
                for (RoomPlayer* const player : {&ann, &bob, &again}) player->Update(Tick);
            }
        };
        ann.Connect(1, [&] { ann.Client.CreateRoom("17"); });
        bob.Connect(1, [&] { bob.Client.JoinRoom("17"); });
        pass();
        ann.Start();
        if (hasBegun) bob.Start();
        pass();
        EXPECT_EQ(ann.Tick() > 0, hasBegun);

        again.Connect(1, [&] { again.Client.CreateRoom("18"); });
        pass();
        EXPECT_TRUE(again.IsInRoomWith(1));
        EXPECT_EQ(ann.Ends.size(), 1u);
        EXPECT_TRUE(bob.IsInRoomWith(1));
        if (!hasBegun) bob.Start();
        const int tick = bob.Tick();
        pass(10 * 30);
        EXPECT_GT(bob.Tick(), tick + 30);
        // Nobody keeps ann's place there.
        bob.Client.LeaveRoom();
        pass();
        EXPECT_EQ(rooms.Server().RoomCount(), 1u);
    }
}

// Otherwise the old connection would end the new one as soon as that room opens.
TEST(RoomOwner, APlayerWaitsForARoomOnlyOverTheNewestConnection) {
    for (const bool playsElsewhere : {false, true}) {
        SCOPED_TRACE(playsElsewhere);
        LocalRooms rooms(
            {.Owner = [](const Entry& entry, auto answer) { answer(Admission{entry.Nickname.front()}); }});
        Ledger ledger;
        RoomPlayer old(rooms, "ann", ledger), ann(rooms, "ann", ledger), bob(rooms, "bob", ledger);
        const auto pass = [&] {
            for (int i = 0; i < 5; ++i) {
                rooms.Advance(Tick);
                for (RoomPlayer* const player : {&old, &ann, &bob}) player->Update(Tick);
            }
        };
        old.Connect(1, [&] { old.Client.JoinRoom("17"); });
        pass();
        ann.Connect(1, [&] { playsElsewhere ? ann.Client.CreateRoom("18") : ann.Client.JoinRoom("17"); });
        pass();
        bob.Connect(1, [&] { bob.Client.CreateRoom("17"); });
        pass();
        EXPECT_TRUE(ann.IsInRoomWith(playsElsewhere ? 1 : 2));
        EXPECT_TRUE(bob.IsInRoomWith(playsElsewhere ? 1 : 2));
        EXPECT_EQ(ann.Ends, std::vector<std::string>{});
        EXPECT_EQ(old.Errors, std::vector{RoomError::NoSuchRoom});
    }
}

TEST(RoomOwner, WhoLooksOnDecidesNothing) {
    LocalRooms rooms({.Owner = [](const Entry& entry, auto answer) {
        answer(entry.Nickname == "ann" ? Admission{7} : Admission{8, true});
    }});
    Ledger ledger;
    RoomPlayer ann(rooms, "ann", ledger), eve(rooms, "eve", ledger);
    const auto pass = [&] {
        for (int i = 0; i < 5; ++i) {
            rooms.Advance(Tick);
            ann.Update(Tick);
            eve.Update(Tick);
        }
    };
    ann.Connect(1, [&] { ann.Client.CreateRoom("17"); });
    pass();
    eve.Connect(1, [&] { eve.Client.JoinRoom("17"); });
    pass();
    eve.Start();
    eve.Client.SetProperty("round", 3);
    pass();
    EXPECT_EQ(eve.Tick(), 0);
    EXPECT_FALSE(ann.Client.CurrentRoom()->Properties.contains("round"));
    ann.Start();
    pass();
    pass();
    EXPECT_GT(ann.Tick(), 3);
    EXPECT_GT(eve.Tick(), 3);

    // A spectator who leaves before the match begins must not be drawn into it.
    ann.Runs.ShutdownAll();
    eve.Runs.ShutdownAll();
    pass();
    eve.Start();
    pass();
    eve.Runs.ShutdownAll();
    pass();
    ledger.Checksums.clear();
    ann.Start();
    for (int i = 0; i < 100; ++i) pass();
    EXPECT_TRUE(eve.IsInRoomWith(1));
}

TEST(BadWay, SilenceEndsAConnectionAtBothEnds) {
    BadNetwork network({});
    Ledger ledger;
    RoomPlayer ann(network, "ann", ledger), bob(network, "bob", ledger);
    const auto pass = [&](int milliseconds) {
        for (int i = 0; i < milliseconds; ++i) {
            network.Step();
            if (i % 16 == 0)
                for (RoomPlayer* const player : {&ann, &bob}) player->Update(16ms);
        }
    };
    ann.Connect(1, [&] { ann.Client.CreateRoom("17"); });
    bob.Connect(1, [&] { bob.Client.JoinRoom("17"); });
    pass(100);
    ann.Start();
    bob.Start();
    pass(12'000);
    // Nobody reaches the room during the cut, so the match stands still.
    network.IsCut = true;
    pass(9'000);
    network.IsCut = false;
    pass(3'000);
    EXPECT_TRUE(ann.IsInRoomWith(2) && bob.IsInRoomWith(2));
    EXPECT_GT(ann.Tick(), 30 * 14);
    EXPECT_EQ(ann.Starts, 1);
    network.IsCut = true;
    pass(10'200);
    EXPECT_EQ(ann.Ends, std::vector<std::string>{"the server is silent"});
    EXPECT_EQ(network.Rooms.Server().GuestCount(), 0u);
    EXPECT_EQ(network.Rooms.Server().RoomCount(), 1u) << "they can come back";
    pass(75'000);
    EXPECT_EQ(network.Rooms.Server().RoomCount(), 0u);
}

// A match with inputs as in a race, or `large` ones. The first players are behind a bad network, and the
// others reach the room at once. Times are in milliseconds.
class Crowd {
public:
    Crowd(BadNetwork::Quality quality, int people, int behind, bool large = false) : Network(quality) {
        for (int i = 0; i < people; ++i) {
            Rooms::Network& own = i < behind ? static_cast<Rooms::Network&>(Network) : Network.Rooms;
            const std::string name(1, static_cast<char>('a' + i));
            RoomPlayer& player = *Players.emplace_back(std::make_unique<RoomPlayer>(own, name, ledger_));
            player.Runs.Callbacks().PollInput.Add(
                [large, hands = Simulation::Hands(i)](Lockstep::InputPoll& poll) mutable {
                    Lockstep::PlayerInput input = hands.Next();
                    if (large) {
                        input.Size = Lockstep::MaxInputSize;
                        for (int at = 0; at < input.Size; ++at)
                            input.Data[at] = static_cast<std::uint8_t>(poll.Tick * (at + 2));
                    }
                    poll.SetBytes(input.Bytes(), input.Flags);
                });
            player.Connect(
                1, [i, &player] { i == 0 ? player.Client.CreateRoom("17") : player.Client.JoinRoom("17"); });
        }
        last_.resize(Players.size());
    }
    // Returns how long anybody has waited for a tick.
    int Pass(int time) {
        int longest = 0;
        for (const int end = now_ + time; now_ < end; ++now_) {
            Network.Step();
            if (now_ % 16 != 0) continue;
            for (std::size_t i = 0; i < Players.size(); ++i) {
                RoomPlayer& player = *Players[i];
                player.Update(16ms);
                const bool isComplete = player.IsInRoomWith(static_cast<int>(Players.size()));
                const bool isDue = i > 0 || now_ >= FirstBegins;
                if (player.Starts == 0 && isComplete && isDue && !player.Runs.Default()) player.Start();
                if (player.Tick() != last_[i].first) last_[i] = {player.Tick(), now_};
                longest = std::max(longest, now_ - last_[i].second);
            }
        }
        return longest;
    }

    BadNetwork Network;
    std::vector<std::unique_ptr<RoomPlayer>> Players;
    int FirstBegins = 0;  // when the first player begins to play, at the earliest

private:
    Ledger ledger_;
    std::vector<std::pair<int, int>> last_;  // the last tick, and the time when it came
    int now_ = 0;
};

// These inputs are so large that a datagram has room for two ticks only, while about twelve ticks are under
// way.
TEST(BadWay, TicksThatDoNotFitTogetherStillArriveInTime) {
    Crowd crowd({150, 50, 2}, 8, 8, true);
    crowd.Pass(5'000);
    // A lost tick is missed after a round trip, and then needs its way once more.
    EXPECT_LT(crowd.Pass(10'000), 700);
    for (const auto& player : crowd.Players) EXPECT_GT(player->Tick(), 30 * 12) << player->Name;
}

TEST(BadWay, ANarrowLineIsNotFilledWithRepeats) {
    Crowd crowd({120, 20, 1, 256}, 3, 1);
    crowd.Pass(5'000);
    crowd.Network.Sent = 0;
    crowd.Pass(10'000);
    EXPECT_LT(crowd.Network.Sent / 10, 20'000) << "bytes a second";
}

TEST(BadWay, ANarrowLineCarriesARaceOfManyAndBridgesACut) {
    Crowd crowd({60, 20, 1, 256}, 24, 1);
    const RoomPlayer& own = *crowd.Players.front();
    const RoomPlayer& other = *crowd.Players.back();
    crowd.Pass(5'000);
    EXPECT_LT(crowd.Pass(5'000), 1000);
    EXPECT_LT(other.Tick() - own.Tick(), 30);
    crowd.Network.IsCut = true;
    crowd.Pass(2'000);
    crowd.Network.IsCut = false;
    crowd.Pass(12'000);
    EXPECT_LT(other.Tick() - own.Tick(), 30);
    EXPECT_EQ(own.Ends, std::vector<std::string>{});
}

TEST(BadWay, WhoIsFarAwayCatchesUpAfterALateStartAndACut) {
    for (const int delay : {150, 300}) {
        Crowd crowd({delay, 20, 2}, 24, 1);
        const RoomPlayer& own = *crowd.Players.front();
        const RoomPlayer& other = *crowd.Players.back();
        crowd.FirstBegins = 6'000;
        crowd.Pass(14'000);
        EXPECT_LT(other.Tick() - own.Tick(), 30) << delay;
        crowd.Network.IsCut = true;
        crowd.Pass(4'000);
        crowd.Network.IsCut = false;
        crowd.Pass(4'000);
        EXPECT_LT(other.Tick() - own.Tick(), 30) << delay;
        EXPECT_EQ(own.Ends, std::vector<std::string>{}) << delay;
    }
}

TEST(BadWay, WhoIsFarAwayOnANarrowLineStaysAfterACut) {
    for (const int cut : {4'000, 8'000}) {
        Crowd crowd({300, 20, 0, 256}, 24, 1);
        const RoomPlayer& own = *crowd.Players.front();
        crowd.Pass(8'000);
        crowd.Network.IsCut = true;
        crowd.Pass(cut);
        crowd.Network.IsCut = false;
        crowd.Pass(12'000);
        EXPECT_LT(crowd.Players.back()->Tick() - own.Tick(), cut == 4'000 ? 150 : 300) << cut;
        EXPECT_EQ(own.Ends, std::vector<std::string>{}) << cut;
    }
}

TEST(BadWay, AHostAtHomeCarriesARaceOfManyAgainAfterItsLineWasFull) {
    Crowd crowd({20, 5}, 24, 24);
    crowd.Network.ServerWidth = 6'000;
    crowd.Pass(4'000);
    crowd.Network.ServerWidth = 600;
    crowd.Pass(4'000);
    crowd.Network.ServerWidth = 6'000;
    crowd.Pass(6'000);
    int newest = 0;
    for (const auto& player : crowd.Players) newest = std::max(newest, player->Tick());
    EXPECT_GT(newest, 30 * 10);
    for (const auto& player : crowd.Players) {
        EXPECT_LT(newest - player->Tick(), 15) << player->Name;
        EXPECT_EQ(player->Ends, std::vector<std::string>{});
    }
}

// As when a phone changes its network.
TEST(BadWay, AWayThatBecomesLongerLeavesNobodyBehind) {
    Crowd crowd({20, 5}, 24, 1);
    crowd.Pass(5'000);
    crowd.Network.Up = crowd.Network.Down = {300, 20, 1};
    crowd.Network.IsCut = true;
    crowd.Pass(1'000);
    crowd.Network.IsCut = false;
    crowd.Pass(9'000);
    EXPECT_LT(crowd.Players.back()->Tick() - crowd.Players.front()->Tick(), 30);
}

}  // namespace
}  // namespace Varnis::Rooms::Testing
