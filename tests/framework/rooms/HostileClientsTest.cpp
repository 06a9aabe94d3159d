#include "framework/core/log/LoggerFactory.h"
#include "framework/rooms/server/LocalRooms.h"
#include "framework/rooms/wire/Ticks.h"
#include "tests/framework/core/log/RecordingLogger.h"
#include "tests/framework/rooms/Judge.h"
#include "tests/framework/rooms/RoomPlayer.h"

namespace Varnis::Rooms::Testing {
namespace {

using Lockstep::BitStream;

constexpr auto Tick = Lockstep::TickLength(30);

// A client that sends any message that a test wants.
class Stranger : public LineListener {
public:
    explicit Stranger(LocalRooms& rooms, const std::string& name = "mallory", int frame = 0,
                      bool looksOn = false)
        : line_(rooms.Open("", 1)) {
        Say(ToServer::Hello, Hello{WireVersion, name, ""});
        Say(ToServer::JoinRoom, RoomRequest{"17", looksOn, 0, {}});
        Say(ToServer::JoinMatch, OfMatch<JoinMatch>{1, {1, Start(frame)}});
        line_->Poll(*this);
    }
    // `frame` is the one that the client claims to have.
    static Lockstep::StartData Start(int frame = 0) {
        Lockstep::StartData start;
        start.Schema = 1;
        start.Frame = frame;
        return start;
    }

    template <class Content>
    void Say(ToServer kind, Content&& content) {
        BitStream stream;
        line_->Send(WriteMessage(stream, kind, content));
    }
    template <class Content>
    void SayInMatch(ToServer kind, Content content) {
        Say(kind, OfMatch<Content>{1, std::move(content)});
    }
    // Sends the same inputs for `count` ticks.
    void SendInputs(int first, int count, const Inputs& inputs, int received = 0) {
        BitStream stream;
        InputsHead head{1, received, first, static_cast<std::uint8_t>(count), Told};
        head.Serialize(stream);
        for (int i = 0; i < count; ++i) {
            std::uint8_t step = i > 0;
            stream.Serialize(step);
            WriteInputs(stream, inputs, {});
        }
        line_->SendDatagram(stream.Written());
    }
    Lockstep::PlayerInput Input(int player) const {
        Lockstep::PlayerInput input;
        input.Player = static_cast<std::uint8_t>(player);
        return input;
    }
    void Poll() { line_->Poll(*this); }

    int Player = -1;
    int Newest = 0;
    int LastNumber = 0;  // of the datagrams
    Arrivals Told;
    std::size_t Bytes = 0;            // of all datagrams
    std::size_t BytesOfMessages = 0;  // with the heads of their packets
    bool IsLost = false;

private:
    void OnMessage(std::span<const std::uint8_t> message) override {
        BytesOfMessages += 60 + message.size();
        if (static_cast<ToClient>(message.front()) != ToClient::MatchStarted) return;
        BitStream stream(message.subspan(1));
        Player = std::countr_zero(ReadContent<OfMatch<MatchStarted>>(stream).Value.Players);
    }
    void OnDatagram(std::span<const std::uint8_t> datagram) override {
        BitStream stream(datagram);
        TicksHead head;
        head.Serialize(stream);
        Newest = head.First + head.Count - 1;
        LastNumber = head.Number;
        Bytes += datagram.size();
    }
    void OnLost(std::string_view) override { IsLost = true; }

    std::unique_ptr<ClientLine> line_;
};

// Two players are in a match. In each test, a third client joins them and breaks a rule.
class HostileClients : public ::testing::Test {
protected:
    HostileClients() {
        ann_.Connect(1, [&] { ann_.Client.CreateRoom("17"); });
        bob_.Connect(1, [&] { bob_.Client.JoinRoom("17"); });
        Pass(3);
        ann_.Start();
        bob_.Start();
        Pass(5);
    }
    void Pass(int ticks) {
        for (int i = 0; i < ticks; ++i) {
            rooms_.Advance(Tick);
            ann_.Update(Tick);
            bob_.Update(Tick);
        }
    }
    void GiveLargeInputs() {
        for (RoomPlayer* const player : {&ann_, &bob_})
            player->Runs.Callbacks().PollInput.Add([value = 0](Lockstep::InputPoll& poll) mutable {
                std::array<std::uint8_t, Lockstep::MaxInputSize> bytes;
                bytes.fill(static_cast<std::uint8_t>(++value));
                poll.SetBytes(bytes, Lockstep::InputFlags::None);
            });
    }

    // Makes rooms that write to the log of the test.
    std::unique_ptr<LocalRooms> MakeRooms() {
        struct Factory : Log::LoggerFactory {
            explicit Factory(Ref<Log::Logger> logger) : Logger(std::move(logger)) {}
            Ref<Log::Logger> CreateLogger(const Value&) override { return Logger; }
            const Ref<Log::Logger> Logger;
        };
        const Ref<Log::LoggerFactory> before = Log::LoggerFactory::CurrentFactory();
        Log::LoggerFactory::SetFactory(MakeRef<Factory>(log_));
        auto rooms = std::make_unique<LocalRooms>(Judge::ForAll());
        Log::LoggerFactory::SetFactory(before);
        return rooms;
    }

    const Ref<RecordingLogger> log_ = MakeRef<RecordingLogger>();
    const std::unique_ptr<LocalRooms> owned_ = MakeRooms();
    LocalRooms& rooms_ = *owned_;
    Ledger ledger_;
    RoomPlayer ann_{rooms_, "ann", ledger_}, bob_{rooms_, "bob", ledger_};
};

std::vector<std::uint8_t> Bytes(std::size_t count) {
    return std::vector<std::uint8_t>(count, 1);
}

TEST_F(HostileClients, EndAlone) {
    const auto player = [](const Stranger& stranger) { return static_cast<std::uint8_t>(stranger.Player); };
    const auto write = [](Stranger& stranger, int count, std::size_t size) {
        for (int i = 0; i < count; ++i)
            stranger.Say(ToServer::SetProperty,
                         PropertyChange{std::to_string(i), std::vector<std::int32_t>(size / 4)});
    };
    const struct {
        const char* Reason;
        std::function<void(Stranger& stranger)> Attack;
    } cases[] = {
        {"too long player data",
         [&](auto& stranger) {
             stranger.SayInMatch(ToServer::PlayerData,
                                 Lockstep::PlayerData{player(stranger), Bytes(8193), {}});
         }},
        {"too long player data",
         [&](auto& stranger) {
             stranger.SayInMatch(ToServer::PlayerData,
                                 Lockstep::PlayerData{player(stranger), {}, Bytes(8193)});
         }},
        {"too long a command",
         [&](auto& stranger) {
             stranger.SayInMatch(ToServer::Command, Lockstep::PlayerCommand{player(stranger), Bytes(65)});
         }},
        {"too many commands",
         [&](auto& stranger) {
             for (int i = 0; i < 31; ++i)
                 stranger.SayInMatch(ToServer::Command, Lockstep::PlayerCommand{player(stranger), Bytes(1)});
         }},
        {"a match that cannot be",
         [&](auto& stranger) {
             JoinMatch join{1, Stranger::Start()};
             join.Start.Snapshot = Bytes(1);
             stranger.Say(ToServer::JoinMatch, OfMatch<JoinMatch>{2, join});
         }},
        {"a match that cannot be",
         [&](auto& stranger) {
             JoinMatch join{1, Stranger::Start()};
             join.Start.TicksPerSecond = 0;
             stranger.Say(ToServer::JoinMatch, OfMatch<JoinMatch>{2, join});
         }},
        {"inputs that are too far ahead",
         [&](auto& stranger) {
             stranger.SendInputs(stranger.Newest + 62, 1, {stranger.Input(stranger.Player)});
         }},
        {"more than one input",
         [&](auto& stranger) {
             const Lockstep::PlayerInput input = stranger.Input(stranger.Player);
             stranger.SendInputs(stranger.Newest + 1, 1, {input, input});
         }},
        {"more than one input",
         [&](auto& stranger) { stranger.SendInputs(stranger.Newest + 1, 1, {stranger.Input(0)}); }},
        {"has ticks that there are not",
         [&](auto& stranger) { stranger.SendInputs(0, 0, {}, stranger.Newest + 1); }},
        {"writes too many properties", [&](auto& stranger) { write(stranger, 21, 4); }},
        {"too many properties", [&](auto& stranger) { write(stranger, 1, 1024); }},
        {"says too much",
         [&](auto& stranger) {
             for (int i = 0; i < 301; ++i) stranger.Say(ToServer::Alive, Nothing());
         }},
        {"says too much",
         [&](auto& stranger) {
             for (int i = 0; i < 11; ++i)
                 stranger.Say(ToServer::JoinMatch, OfMatch<JoinMatch>{2, {1, Stranger::Start()}});
         }},
        {"no greeting, or two", [&](auto& stranger) { stranger.Say(ToServer::Hello, Hello()); }},
        {"a message of no known kind",
         [&](auto& stranger) { stranger.SayInMatch(static_cast<ToServer>(77), Nothing()); }},
        {"the stream ends here", [&](auto& stranger) { stranger.Say(ToServer::SetProperty, Nothing()); }},
        {"is silent", [&](auto&) { Pass(304); }},
        {"does not read its ticks",
         [&](auto& stranger) {
             for (int i = 0; i < 320; ++i, Pass(1)) stranger.Say(ToServer::Alive, Nothing());
         }},
        {"does not read its ticks",
         [&](auto& stranger) {
             for (int i = 0; i < 320; ++i, Pass(1)) {
                 stranger.Poll();
                 stranger.Told.Add(stranger.LastNumber);
                 stranger.SendInputs(0, 0, {});
             }
         }},
        {"makes all others receive too much",
         [&](auto& stranger) {
             for (int i = 0; i < 15; ++i)
                 stranger.SayInMatch(ToServer::PlayerData,
                                     Lockstep::PlayerData{player(stranger), Bytes(200), Bytes(1500)});
         }},
    };
    int number = 0;
    for (const auto& [reason, attack] : cases) {
        // Who has made others receive too much cannot come again for some seconds.
        const std::string name = "mallory" + std::to_string(++number);
        Stranger stranger(rooms_, name);
        Pass(1);
        // Who never answers gets no ticks.
        stranger.SendInputs(0, 0, {});
        Pass(2);
        stranger.Poll();
        ASSERT_TRUE(ann_.IsInRoomWith(3)) << reason;
        ASSERT_GE(stranger.Player, 0) << reason;
        log_->Take();
        attack(stranger);
        const int before = ann_.Tick();
        Pass(10);
        stranger.Poll();
        EXPECT_TRUE(stranger.IsLost) << reason;
        EXPECT_NE(log_->Take().find("\"" + name + "\" ends: " + reason), std::string::npos) << reason;
        EXPECT_TRUE(ann_.IsInRoomWith(2)) << reason;
        EXPECT_GE(ann_.Tick(), before + 9) << reason;
        EXPECT_GE(bob_.Tick(), before + 9) << reason;
    }
    for (const RoomPlayer* const player : {&ann_, &bob_}) EXPECT_EQ(player->Ends, std::vector<std::string>{});
}

// They send a checksum every second.
TEST_F(HostileClients, AreNotThoseOfFormerVersions) {
    Stranger former(rooms_);
    former.SayInMatch(ToServer::Checksum, FrameChecksum{"", 30, 5});
    Pass(1);
    former.Poll();
    EXPECT_FALSE(former.IsLost);
}

TEST_F(HostileClients, WhoFillsTheRoomThrowsNobodyOut) {
    const auto fill = [&](int count, Property value) {
        Stranger stranger(rooms_);
        Pass(3);
        for (int i = 0; i < count; ++i, Pass(2))
            stranger.Say(ToServer::SetProperty, PropertyChange{"key" + std::to_string(i), value});
        stranger.Poll();
        EXPECT_FALSE(stranger.IsLost);
    };
    const auto reads = [&](const char* key) { return bob_.Client.CurrentRoom()->Properties.contains(key); };
    ann_.Client.SetProperty("before", 1);
    fill(70, 1);
    ann_.Client.SetProperty("many", 1);
    fill(20, std::vector<std::int32_t>(20));
    ann_.Client.SetProperty("long", std::vector<std::int32_t>(100));
    Pass(3);
    EXPECT_TRUE(ann_.IsInRoomWith(2));
    EXPECT_TRUE(reads("before"));
    EXPECT_FALSE(reads("many"));
    EXPECT_FALSE(reads("long"));
}

// Whoever is thrown out for it comes again at once.
TEST_F(HostileClients, DoNotFillTheLinesOfOthers) {
    const std::function<void(Stranger&)> attacks[] = {
        [](Stranger& stranger) {
            stranger.SayInMatch(
                ToServer::PlayerData,
                Lockstep::PlayerData{static_cast<std::uint8_t>(stranger.Player), Bytes(1700), {}});
        },
        [](Stranger& stranger) {
            for (int i = 0; i < 4; ++i) {
                stranger.Say(ToServer::LeaveRoom, Nothing());
                stranger.Say(ToServer::JoinRoom, RoomRequest{"17", false, 0, {}});
            }
        },
    };
    for (const auto& attack : attacks) {
        Stranger witness(rooms_, "eve");
        std::optional<Stranger> stranger;
        Pass(1);
        for (int i = 0; i < 900; ++i, Pass(1)) {
            witness.Poll();
            witness.SendInputs(0, 0, {}, witness.Newest);
            if (!stranger || stranger->IsLost) stranger.emplace(rooms_);
            stranger->Poll();
            stranger->SendInputs(0, 0, {}, stranger->Newest);
            if (stranger->Player >= 0) attack(*stranger);
        }
        EXPECT_FALSE(witness.IsLost);
        EXPECT_LT(witness.BytesOfMessages / 30, 4'000u) << "bytes a second";
    }
}

TEST_F(HostileClients, DoNotHaveTheSameTicksSentAllTheTime) {
    GiveLargeInputs();
    Stranger stranger(rooms_);
    int received = 0;
    const auto loseAlmostAll = [&](int seconds) {
        stranger.Bytes = 0;
        for (int i = 0; i < 6 * seconds; ++i, Pass(5)) {
            stranger.SendInputs(0, 0, {}, ++received);
            stranger.Poll();
        }
        return stranger.Bytes / static_cast<std::size_t>(seconds);
    };
    Pass(1);
    loseAlmostAll(20);
    EXPECT_LT(loseAlmostAll(10), 40'000u) << "bytes a second";
    // Now it claims to lose all but the newest datagram, each time, and gets on by one tick a second.
    stranger.Bytes = 0;
    for (int i = 0; i < 900; ++i, Pass(1)) {
        received += i % 30 == 0;
        stranger.Told = {stranger.LastNumber, 1};
        stranger.SendInputs(0, 0, {}, received);
        stranger.Poll();
    }
    EXPECT_LT(stranger.Bytes / 30, 50'000u) << "bytes a second";
    // Now it joins again and again, with the frame of the first second, and claims that all has arrived.
    const JoinMatch again{1, Stranger::Start(30)};
    stranger.Bytes = 0;
    for (int i = 0; i < 300; ++i, Pass(1)) {
        if (i % 4 == 0) stranger.Say(ToServer::JoinMatch, OfMatch<JoinMatch>{1, again});
        stranger.Told = {stranger.LastNumber, ~0u};
        stranger.SendInputs(0, 0, {}, 30);
        stranger.Poll();
    }
    EXPECT_LT(stranger.Bytes / 10, 50'000u) << "bytes a second";
    EXPECT_TRUE(stranger.IsLost);
}

// Again and again, the client joins with an old frame, and gets all ticks since then.
TEST_F(HostileClients, DoNotHaveAWholeMatchSentAllTheTime) {
    GiveLargeInputs();
    Pass(40 * 30);
    Stranger stranger(rooms_);
    const JoinMatch again{1, Stranger::Start(30)};
    for (int i = 0; i < 600; ++i) {
        if (i % 15 == 0) stranger.Say(ToServer::JoinMatch, OfMatch<JoinMatch>{1, again});
        for (int part = 0; part < 8; ++part) {
            rooms_.Advance(Tick / 8);
            stranger.Told = {stranger.LastNumber, ~0u};
            stranger.SendInputs(0, 0, {}, 30);
            stranger.Poll();
        }
        ann_.Update(Tick);
        bob_.Update(Tick);
    }
    EXPECT_FALSE(stranger.IsLost);
    EXPECT_LT(stranger.Bytes / 20, 110'000u) << "bytes a second";
}

TEST_F(HostileClients, DoNotKeepWatchersWaiting) {
    Pass(400);
    ann_.Client.Disconnect();
    bob_.Client.Disconnect();
    Stranger watcher(rooms_, "eve", 390, true);
    rooms_.Advance(Tick);
    watcher.Poll();
    EXPECT_GE(watcher.Player, 0) << "the match has not begun for her";
}

// Connections that never say anything must not use up all places.
TEST_F(HostileClients, MakeRoomForOthers) {
    std::vector<std::unique_ptr<ClientLine>> silent;
    for (int i = 0; i < 4500; ++i) silent.push_back(rooms_.Open("", 1));
    EXPECT_LE(rooms_.Server().GuestCount(), 4002u);
    const int before = ann_.Tick();
    Pass(10);
    EXPECT_GE(ann_.Tick(), before + 9);
    EXPECT_TRUE(ann_.IsInRoomWith(2)) << "who plays is no stranger, though he came first";
}

struct Witness final : Referee {
    const Lockstep::StartData& Start() const override { return Begins; }
    int PeopleCount() const override { return 1; }
    bool Knows(std::string_view) const override { return true; }
    bool Correct(std::string_view, Lockstep::PlayerData&) override { return true; }
    void OnTick(const Lockstep::ConfirmedTick& tick) override { EXPECT_EQ(tick.Number, ++Ticks); }
    std::shared_ptr<const Lockstep::Relay::Snapshot> FindSnapshot() override {
        return std::make_shared<Lockstep::Relay::Snapshot>(Lockstep::Relay::Snapshot{Ticks, Bytes(50'000)});
    }
    std::optional<FrameChecksum> TakeChecksum() override { return {}; }

    const Lockstep::StartData Begins = Stranger::Start();
    int Ticks = 0;
};

// A match with a referee and a single player, whose connection the tests make.
class MatchOfOne : public ::testing::Test {
protected:
    MatchOfOne() {
        ann_.Connect(1, [&] { ann_.Client.CreateRoom("17"); });
        ann_.Update(Tick);
    }

    const std::shared_ptr<Witness> referee_ = std::make_shared<Witness>();
    LocalRooms rooms_{{.FindReferee = [this](const std::string&, auto answer) { answer(referee_); }}};
    Ledger ledger_;
    RoomPlayer ann_{rooms_, "ann", ledger_};  // only makes the room
};

// The player is cut off before anybody has got the newest ticks, and comes back with a frame after them.
TEST_F(MatchOfOne, HasNoGap) {
    std::optional<Stranger> stranger(rooms_);
    rooms_.Advance(Tick);
    stranger->SendInputs(1, 3, {stranger->Input(0)});
    stranger.emplace(rooms_, "mallory", 3);
    stranger->SendInputs(4, 1, {stranger->Input(0)});
    rooms_.Advance(Tick);
    EXPECT_EQ(referee_->Ticks, 4);
}

// Without new ticks, no later datagram tells that the last ones got lost.
TEST_F(MatchOfOne, GoesOnAfterItsLastTicksGotLost) {
    Stranger player(rooms_, "eve");
    rooms_.Advance(Tick);
    player.SendInputs(1, 3, {player.Input(0)});
    const auto pass = [&] {
        for (int i = 0; i < 30; ++i) {
            rooms_.Advance(Tick);
            player.SendInputs(0, 0, {});
        }
        player.Poll();
        return std::exchange(player.Bytes, 0);
    };
    pass();  // all of these get lost
    EXPECT_GT(pass(), 0u);
}

// One has no frame of the match. The other one only watches, and has an old frame.
TEST_F(MatchOfOne, IsNotSentAsASnapshotAllTheTime) {
    Stranger player(rooms_, "eve");
    struct {
        const char* Name;
        int Frame;
        bool LooksOn;
        std::optional<Stranger> Client = {};
        std::size_t Bytes = 0;
    } cases[] = {{"mallory", 0, false}, {"trudy", 30, true}};
    for (int tick = 1; tick <= 1800; ++tick) {
        rooms_.Advance(Tick);
        player.Poll();
        player.SendInputs(tick, 1, {player.Input(0)}, player.Newest);
        if (tick % 30 == 0) player.SayInMatch(ToServer::PlayerData, Lockstep::PlayerData{0, Bytes(2000), {}});
        if (tick <= 1200 || tick % 15 != 0) continue;
        for (auto& [name, frame, looksOn, client, bytes] : cases) {
            if (client && !client->IsLost)
                client->Say(ToServer::JoinMatch, OfMatch<JoinMatch>{1, {1, Stranger::Start(frame)}});
            else
                client.emplace(rooms_, name, frame, looksOn);
            client->Poll();
            bytes += std::exchange(client->BytesOfMessages, 0);
        }
    }
    for (const auto& stranger : cases) {
        EXPECT_GT(stranger.Bytes, 50'000u) << stranger.Name;
        EXPECT_LT(stranger.Bytes / 20, 50'000u) << stranger.Name << ": bytes a second";
    }
}

// While nobody sends a datagram, one player after the other begins a match here and leaves it.
TEST_F(MatchOfOne, IsForgottenWhenItIsOver) {
    std::optional<Stranger> player(rooms_);
    EXPECT_GT(referee_.use_count(), 1);
    player->SayInMatch(ToServer::LeaveMatch, Nothing());
    player.reset();
    ann_.Client.Disconnect();
    rooms_.Advance(Tick);
    EXPECT_EQ(referee_.use_count(), 1);
}

}  // namespace
}  // namespace Varnis::Rooms::Testing
