#include <gtest/gtest.h>

#include "platform/lockstep/run/Relay.h"

namespace Lockstep {
namespace {

using namespace std::chrono_literals;

constexpr auto Tick = TickLength(30);

// A client of a relay that writes down what it hears.
class Member : private TransportListener {
public:
    Member(Relay& relay, std::string name, int players = 1, std::uint64_t data = 0)
        : transport_(relay.Connect()), name_(std::move(name)), players_(players) {
        start_.Data = data;
        Join();
    }
    void Join() { transport_->Join(name_, players_, start_); }
    Transport* operator->() const { return transport_.get(); }
    // Inputs for all ticks up to this one.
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
    void OnChecksum(const ClientChecksum&) override {}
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

// Lets all play for some ticks, each of which is due in turn.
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
    EXPECT_TRUE(first.Ticks.back().WantsSnapshot);
}

TEST(Relay, ARefusedSnapshotIsFollowedByThatOfAnotherClient) {
    Relay relay;
    int tick = 0;
    Member liar(relay, "liar"), honest(relay, "honest"), witness(relay, "witness");
    const auto play = [&](int count) { Play(relay, tick, count, {&liar, &honest, &witness}); };
    play(301);
    Member late(relay, "late");
    play(1);
    EXPECT_TRUE(liar.Ticks.back().WantsSnapshot);
    for (Member* const member : {&liar, &honest, &witness}) {
        EXPECT_TRUE(member->Ticks.back().WantsChecksum);
        (*member)->SendChecksum(tick, member == &liar ? 6 : 5);
    }
    liar->SendSnapshot(tick, std::vector<std::uint8_t>{6});
    late.Poll();
    ASSERT_TRUE(late.Start);
    EXPECT_EQ(late.Start->Frame, tick);
    EXPECT_EQ(late.Start->Snapshot, std::vector<std::uint8_t>{6});
    EXPECT_EQ(late.Start->Checksum, 5u);

    late.Join();
    late.Start.reset();
    play(1);
    EXPECT_FALSE(liar.Ticks.back().WantsSnapshot);
    EXPECT_TRUE(honest.Ticks.back().WantsSnapshot);
    honest->SendSnapshot(tick, std::vector<std::uint8_t>{5});
    late.Poll();
    EXPECT_FALSE(late.Start) << "nobody else has said yet what it thinks";
    honest->SendChecksum(tick, 5);
    witness->SendChecksum(tick, 5);
    play(1);
    late.Poll();
    ASSERT_TRUE(late.Start);
    EXPECT_EQ(late.Start->Checksum, 5u);
    EXPECT_EQ(late.Start->Frame, tick - 1);
    ASSERT_EQ(late.Ticks.size(), 1u);
    EXPECT_EQ(late.Ticks[0].Number, tick);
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
    // Once it has missed a few, the others go on as if it were not there, but not ahead of the clock.
    relay.Update(200ms);
    steady.Poll();
    EXPECT_GE(steady.Ticks.size(), 19u);
    EXPECT_LT(steady.Ticks.size(), 30u);
    EXPECT_EQ(steady.Ticks[10].Arrival.Tick, 11);
    EXPECT_NEAR(steady.Ticks[10].Arrival.Early, 33'333, 1);
}

}  // namespace
}  // namespace Lockstep
