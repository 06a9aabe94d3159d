#include <gtest/gtest.h>

#include "platform/lockstep/run/Relay.h"

namespace Lockstep {
namespace {

using namespace std::chrono_literals;

constexpr auto Tick = TickLength(30);

// A client of a relay that writes down what it receives.
class Member : private TransportListener {
public:
    Member(Relay& relay, std::string name, int players = 1, std::uint64_t data = 0, int frame = 0)
        : transport_(relay.Connect()), name_(std::move(name)), players_(players) {
        start_.Data = data;
        // The last tick that this client knows.
        sent_ = start_.Frame = frame;
        Join();
    }
    void Join() { transport_->Join(name_, players_, start_); }
    Transport* operator->() const { return transport_.get(); }
    // Sends inputs for all ticks up to this one.
    void Send(int tick) {
        while (sent_ < tick) transport_->SendInputs(++sent_, {});
    }
    void Poll() { transport_->Poll(*this); }

    std::optional<StartData> Start;
    std::uint32_t Players = 0;
    std::vector<ConfirmedTick> Ticks;
    std::string Reason;

private:
    void OnStarted(std::uint32_t players, const StartData& start) override {
        Start = start;
        Players = players;
    }
    void OnTick(const ConfirmedTick& tick) override { Ticks.push_back(tick); }
    void OnClosed(std::string_view reason) override { Reason = reason; }

    const std::unique_ptr<Transport> transport_;
    const std::string name_;
    const int players_;
    StartData start_;
    int sent_ = 0;
};

TEST(Relay, TheNextMatchBeginsWithNothing) {
    Relay relay;
    {
        Member last(relay, "last");
        last.Send(1);
        last->SendPlayerData({0, {1}, {}});
        last->SendCommand({0, {1}});
        last->SendCommand({0, {2}});
    }
    Member next(relay, "next");
    next.Send(2);
    next.Poll();
    ASSERT_EQ(next.Ticks.size(), 2u);
    EXPECT_EQ(next.Ticks[0].Connected, 1u);
    for (const ConfirmedTick& tick : next.Ticks) {
        EXPECT_EQ(tick.Disconnected, 0u);
        EXPECT_TRUE(tick.Data.empty());
        EXPECT_TRUE(tick.Commands.empty());
    }
}

TEST(Relay, ANewConnectionTakesThePlaceOfTheOldOne) {
    Relay relay;
    Member other(relay, "other");
    auto lost = std::make_unique<Member>(relay, "runner");
    for (Member* const member : {&other, lost.get()}) member->Send(3);
    Member back(relay, "runner");
    lost->Poll();
    EXPECT_EQ(lost->Reason, "this player has come back over another connection");
    (*lost)->SendCommand({1, {1}});
    lost = nullptr;
    other.Send(5);
    back.Send(5);
    back.Poll();
    EXPECT_EQ(back.Players, 2u);
    std::uint32_t connected = 0;
    for (const ConfirmedTick& tick : back.Ticks) {
        connected = (connected & ~tick.Disconnected) | tick.Connected;
        EXPECT_TRUE(tick.Commands.empty()) << "the old one is nobody any more";
    }
    EXPECT_EQ(back.Ticks.size(), 5u);
    EXPECT_EQ(connected, 3u);
}

TEST(Relay, WhoeverHasOtherDataIsRefused) {
    Relay relay;
    const Member first(relay, "first", 1, 7);
    Member other(relay, "other", 1, 8);
    other.Poll();
    EXPECT_EQ(other.Reason, "the match is played with other data of the game");
}

// Lets all members play for `count` ticks.
void Play(Relay& relay, int& tick, int count, std::initializer_list<Member*> members) {
    for (const int end = tick + count; tick < end;) {
        ++tick;
        for (Member* const member : members) member->Send(tick);
        relay.Update(Tick);
        for (Member* const member : members) member->Poll();
    }
}

TEST(Relay, AStartNeedsNoSnapshot) {
    Relay relay;
    int tick = 0;
    Member first(relay, "first");
    Play(relay, tick, 299, {&first});
    Member second(relay, "second");
    second.Poll();
    ASSERT_TRUE(second.Start);
    EXPECT_TRUE(second.Start->Snapshot.empty());
    ASSERT_EQ(second.Ticks.size(), 299u);
    EXPECT_EQ(second.Ticks[0].Number, 1);
    Play(relay, tick, 2, {&first, &second});
    EXPECT_EQ(second.Ticks.size(), 301u);

    Member third(relay, "third");
    Play(relay, tick, 1, {&first, &second});
    third.Poll();
    EXPECT_FALSE(third.Start);
}

TEST(Relay, WhoComesLateGetsTheFrameOfTheOwner) {
    Relay relay;
    std::shared_ptr<const Relay::Snapshot> known;
    relay.FindSnapshot = [&] { return known; };
    int tick = 0;
    Member other(relay, "other");
    Play(relay, tick, 301, {&other});
    Member late(relay, "late");
    Play(relay, tick, 30, {&other});
    late.Poll();
    EXPECT_FALSE(late.Start) << "the owner has none yet";

    known = std::make_shared<Relay::Snapshot>(Relay::Snapshot{320, {5}});
    Play(relay, tick, 1, {&other});
    late.Poll();
    ASSERT_TRUE(late.Start);
    EXPECT_EQ(late.Start->Frame, 320);
    EXPECT_EQ(late.Start->Snapshot, std::vector<std::uint8_t>{5});
    ASSERT_EQ(late.Ticks.size(), 12u);
    EXPECT_EQ(late.Ticks[0].Number, 321);
    late.Join();
    late.Poll();
    EXPECT_EQ(late.Ticks.size(), 24u) << "the next one gets the same";
}

// Otherwise whoever comes back as the last of the others leaves is sent home.
TEST(Relay, WhoComesLateNeedsNobodyElse) {
    Relay relay;
    std::shared_ptr<const Relay::Snapshot> known;
    relay.FindSnapshot = [&] { return known; };
    int tick = 0;
    Member other(relay, "other");
    Play(relay, tick, 301, {&other});
    Member late(relay, "late");
    other->Leave();
    known = std::make_shared<Relay::Snapshot>(Relay::Snapshot{tick - 1, {5}});
    relay.Update(Tick);
    late.Poll();
    ASSERT_TRUE(late.Start) << late.Reason;
    late.Ticks.clear();
    tick = late.Start->Frame;
    Play(relay, tick, 30, {&late});
    EXPECT_GE(late.Ticks.size(), 29u);
}

TEST(Relay, WaitsForTheLateButNotForLong) {
    Relay relay;
    int tick = 0;
    Member steady(relay, "steady"), late(relay, "late");
    Play(relay, tick, 10, {&steady, &late});
    steady.Send(30);
    relay.Update(50ms);
    steady.Poll();
    EXPECT_EQ(steady.Ticks.size(), 10u);
    relay.Update(Tick + 50ms);
    steady.Poll();
    EXPECT_EQ(steady.Ticks.size(), 11u);
    // After the late client has missed a few ticks, the others no longer wait for it. They still do not run
    // ahead of the clock.
    relay.Update(200ms);
    steady.Poll();
    EXPECT_GE(steady.Ticks.size(), 19u);
    EXPECT_LT(steady.Ticks.size(), 30u);
    EXPECT_EQ(steady.Ticks[10].Arrival.Tick, 11);
    EXPECT_NEAR(steady.Ticks[10].Arrival.Early, 33'333, 1);
}

// '<' and '>' are directions, 'j' is a jump and 's' a skill; each stands for a tick.
TEST(Relay, WhatAPlayerPressesDuringAStallCounts) {
    struct {
        std::string_view Wanted, Counts;
    } const cases[] = {
        {"<<<j>>>>>", "j>>"},
        {"<<j<j>>>>", "j<j>>"},
        {"jjj<jjj>>", "j<j>>"},
        {"<<js<<>>>", "js<>"},
        {"<<<<<<<<j", "j"},
        {"<<<<<<<>>", ">"},
        {"<j<j<j<j<j<j<j<j>>", "j<j<j>>"},
    };
    for (const auto& [wanted, counts] : cases) {
        Relay relay;
        int tick = 0;
        Member steady(relay, "steady"), stalled(relay, "stalled");
        Play(relay, tick, 10, {&steady, &stalled});
        Play(relay, tick, static_cast<int>(wanted.size()), {&steady});
        const auto isButton = [](char wish) { return wish == 'j' || wish == 's'; };
        char before = '<';
        int late = 10;
        for (const char wish : wanted) {
            const bool isChange = wish != before && (isButton(wish) || isButton(before));
            const PlayerInput input{.Player = 1,
                                    .Flags = isChange ? InputFlags::Press : InputFlags::Repeatable,
                                    .Size = 1,
                                    .Data = {static_cast<std::uint8_t>(wish)}};
            stalled->SendInputs(++late, {&input, 1});
            before = wish;
        }
        Play(relay, tick, 10, {&steady, &stalled});
        std::string counted;
        for (const ConfirmedTick& confirmed : steady.Ticks)
            for (const PlayerInput& input : confirmed.Inputs) counted += static_cast<char>(input.Data[0]);
        EXPECT_EQ(counted, counts) << wanted;
    }
}

TEST(Relay, WhoPressesAllTheTimeIsNotHeldUpForLong) {
    Relay relay;
    int tick = 0, sent = 0;
    Member steady(relay, "steady"), stalled(relay, "stalled", 2);
    Play(relay, tick, 60, {&steady});
    while (tick < 120) {
        while (sent <= tick) {
            ++sent;
            const std::array<std::uint8_t, MaxInputSize> data{static_cast<std::uint8_t>(sent)};
            const PlayerInput inputs[] = {{1, InputFlags::Press, 1, data},
                                          {2, InputFlags::Repeatable, 1, data}};
            stalled->SendInputs(sent, inputs);
        }
        Play(relay, tick, 1, {&steady});
    }
    ASSERT_EQ(steady.Ticks.size(), 120u);
    int last = 0;
    for (const ConfirmedTick& confirmed : std::span(steady.Ticks).subspan(60)) {
        ASSERT_EQ(confirmed.Inputs.size(), 2u);
        const int pressed = confirmed.Inputs[0].Data[0];
        EXPECT_GT(pressed, std::exchange(last, pressed));
        EXPECT_GE(pressed, confirmed.Number - 5);
        EXPECT_EQ(confirmed.Inputs[1].Data[0], confirmed.Number) << "the other one only walks";
    }
}

// A match in which all clients are cut off at once. `annsLast` and `bobsLast` are the last ticks that they
// know.
class CutOffTest : public testing::Test {
protected:
    CutOffTest() {
        relay.FindSnapshot = [] { return nullptr; };  // there is none yet
        auto ann = std::make_unique<Member>(relay, "ann"), bob = std::make_unique<Member>(relay, "bob");
        Play(relay, tick, 400, {ann.get(), bob.get()});
        bobsLast = tick;
        ann->Send(tick + 5);
        bob->Send(tick + 5);
        relay.Update(5 * Tick);
        ann->Poll();
        tick = annsLast = ann->Ticks.back().Number;
    }

    Relay relay;
    int tick = 0;
    int annsLast = 0, bobsLast = 0;
};

TEST_F(CutOffTest, EachGoesOnFromHisOwnFrame) {
    ASSERT_EQ(annsLast, bobsLast + 5);
    relay.Update(9s);
    EXPECT_TRUE(relay.HasMatch());
    Member eve(relay, "eve");
    Member bob(relay, "bob", 1, 0, bobsLast);
    bob.Poll();
    ASSERT_TRUE(bob.Start);
    EXPECT_EQ(bob.Start->Frame, bobsLast);
    EXPECT_EQ(bob.Players, 2u);
    ASSERT_EQ(bob.Ticks.size(), 5u);
    EXPECT_EQ(bob.Ticks[0].Number, bobsLast + 1);
    eve.Poll();
    EXPECT_FALSE(eve.Start) << "nobody has told her how it stands";

    Member ann(relay, "ann", 1, 0, annsLast);
    bob.Send(tick);
    Play(relay, tick, 30, {&ann, &bob});
    EXPECT_EQ(ann.Players, 1u);
    ASSERT_GE(ann.Ticks.size(), 30u);
    EXPECT_LT(ann.Ticks.size(), 40u) << "time has stood still meanwhile";
    EXPECT_EQ(ann.Ticks[0].Number, annsLast + 1);
    EXPECT_EQ(bob.Ticks.size(), ann.Ticks.size() + 5);
}

TEST_F(CutOffTest, NobodyWaitsForEver) {
    Member eve(relay, "eve");
    relay.Update(74s);
    EXPECT_TRUE(relay.HasMatch());
    relay.Update(1s);
    EXPECT_FALSE(relay.HasMatch());
    eve.Poll();
    EXPECT_EQ(eve.Reason, "everybody else left the match");
    Member ann(relay, "ann", 1, 0, annsLast);
    ann.Poll();
    EXPECT_EQ(ann.Reason, "the match is over");
    eve.Join();
    eve.Poll();
    ASSERT_TRUE(eve.Start);
    EXPECT_EQ(eve.Start->Frame, 0);
}

// The server may have been suspended, or its only connection cut.
TEST(Relay, TimeInWhichNobodyIsHeardDoesNotCount) {
    Relay relay;
    int tick = 0;
    Member ann(relay, "ann"), bob(relay, "bob");
    Play(relay, tick, 100, {&ann, &bob});
    relay.Update(60s);
    ann.Poll();
    const int stopped = ann.Ticks.back().Number;
    EXPECT_LT(stopped, tick + 10);
    // The inputs that the clients have sent in the meantime are used at once.
    tick += 40;
    ann.Send(tick);
    bob.Send(tick);
    ann.Poll();
    EXPECT_EQ(ann.Ticks.back().Number, tick);
    Play(relay, tick, 30, {&ann, &bob});
    EXPECT_EQ(ann.Ticks.back().Number, tick);
    // No client can run ahead of the clock.
    ann.Send(tick + 60);
    bob.Send(tick + 60);
    ann.Poll();
    EXPECT_LT(ann.Ticks.back().Number, tick + 20);
}

}  // namespace
}  // namespace Lockstep
