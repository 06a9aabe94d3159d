#include <algorithm>
#include <gtest/gtest.h>

#include "platform/lockstep/run/Runner.h"
#include "tests/platform/lockstep/SimulatedWay.h"
#include "tests/platform/lockstep/TestGame.h"

namespace Lockstep::Testing {
namespace {

constexpr WayQuality SameMachine{};
constexpr WayQuality Bad{Milliseconds(150), Milliseconds(50), 2};

Fixed SpeedIn(const PlayerInput& sent) {
    BitStream stream(sent.Bytes());
    FrameSerializer serializer(stream);
    Input input;
    Input::Serialize(&input, serializer);
    return input.Speed;
}

// A client that draws about 60 frames a second. In each tick, the speed of its player is the number of the
// tick. So every frame shows whether the input for its tick has arrived.
class Watcher {
public:
    Watcher(Relay& relay, const std::string& name, WayQuality quality, unsigned seed)
        : Way(std::make_shared<SimulatedWay>(relay.Connect(), quality, seed)),
          offset_(static_cast<int>(seed % 16)) {
        Runs.Callbacks().GameStarted.Add([this](auto& game) { Game = &game; });
        Runs.Callbacks().GameDestroyed.Add([this](auto&) { Game = nullptr; });
        Runs.Callbacks().PollInput.Add([this](InputPoll& poll) {
            const bool jumps = Jumps(poll.Tick), jumped = std::exchange(jumped_, jumps);
            poll.Set(Input{Fixed(poll.Tick), jumps, 0},
                     jumps != jumped ? InputFlags::Press : InputFlags::Repeatable);
            sent_.emplace_back(poll.Tick, now_);
        });
        Way->Heard = [this](const ConfirmedTick& tick) {
            ++Seen.Ticks;
            Seen.Missed += std::ranges::none_of(tick.Inputs, [&](const PlayerInput& input) {
                return input.Player == Game->LocalPlayers()[0] && SpeedIn(input) == Fixed(tick.Number);
            });
        };
        auto config = std::make_shared<Config>();
        config->Length = 100000;
        StartParameters parameters;
        parameters.RuntimeConfig = config;
        parameters.GameMode = RunMode::Multiplayer;
        parameters.NetworkClient = Way;
        Runs.Start(name, parameters);
    }

    // Lets a millisecond pass.
    void Step() {
        Way->Step();
        if (++now_ % FrameTime != offset_ || IsFrozen) return;
        Runs.Update(Milliseconds(now_ - std::exchange(updated_, now_)));
        if (Game) Look();
    }
    void Play() {
        Player player;
        Game->SendPlayerData(Game->LocalPlayers()[0], player);
    }

    const std::shared_ptr<SimulatedWay> Way;
    int FrameTime = 16;
    bool IsFrozen = false;  // true during a frame that takes long
    // Whether the player holds the button in a tick.
    std::function<bool(int tick)> Jumps = [](int tick) { return tick % 7 == 0; };
    std::vector<std::string> Lines;
    Definition Definitions;
    AssetDatabase Assets;
    Runners Runs{Definitions, Assets, [this](LogLevel, std::string_view line) { Lines.emplace_back(line); }};
    Lockstep::Game* Game = nullptr;

    // Counts since `Seen` was last cleared. Times are in milliseconds.
    struct Report {
        int Ticks = 0;
        int Missed = 0;                  // ticks that came without the input that was sent for them
        std::vector<int> UntilVerified;  // time from polling an input to the verified tick that has it
        int LongestPause = 0;            // longest time for which the predicted frame did not change
        int MostLead = 0;
        int NotShown = 0;  // predicted frames without the newest input
    } Seen;
    std::map<int, std::uint64_t> Checksums;

private:
    void Look() {
        const FrameBase& verified = *Game->VerifiedFrame();
        const auto& predicted = static_cast<const Frame&>(*Game->PredictedFrame());
        if (verified.Number() != verified_) {
            verified_ = verified.Number();
            Checksums[verified_] = verified.Checksum();
        }
        for (; !sent_.empty() && sent_.front().first <= verified_; sent_.pop_front())
            Seen.UntilVerified.push_back(now_ - sent_.front().second);
        if (predicted.Number() != predicted_) {
            Seen.LongestPause = std::max(Seen.LongestPause, now_ - changed_);
            changed_ = now_;
        }
        predicted_ = predicted.Number();
        Seen.MostLead = std::max(Seen.MostLead, predicted_ - verified_);
        Seen.NotShown += !sent_.empty() &&
                         predicted.Global->Inputs[Game->LocalPlayers()[0]].Speed != Fixed(sent_.back().first);
    }

    const int offset_;
    int now_ = 0, updated_ = 0, verified_ = 0, predicted_ = 0, changed_ = 0;
    bool jumped_ = false;
    std::deque<std::pair<int, int>> sent_;  // the tick of each input, and the time when it was polled
};

struct Room {
    Room(int count, WayQuality quality) {
        for (int i = 0; i < count; ++i) Enter(quality);
    }
    Watcher& Enter(WayQuality quality) {
        const std::size_t count = Clients.size();
        return *Clients.emplace_back(std::make_unique<Watcher>(
            Server, "client " + std::to_string(count), quality, static_cast<unsigned>(7 * count + 1)));
    }
    void Pass(int milliseconds) {
        for (int i = 0; i < milliseconds; ++i) {
            Server.Update(Milliseconds(1));
            for (const auto& client : Clients) client->Step();
        }
    }
    void Forget() {
        for (const auto& client : Clients) client->Seen = {};
    }
    void ExpectEqualFrames() const {
        std::map<int, std::uint64_t> all;
        for (const auto& client : Clients) {
            EXPECT_GT(client->Checksums.size(), 10u);
            for (const auto& [tick, checksum] : client->Checksums)
                ASSERT_EQ(all.emplace(tick, checksum).first->second, checksum) << "tick " << tick;
            EXPECT_EQ(client->Lines, std::vector<std::string>{});
        }
    }

    Relay Server;
    std::vector<std::unique_ptr<Watcher>> Clients;
};

TEST(Prediction, ShowsInputsAtOnceOnAnyWay) {
    struct {
        WayQuality Quality;
        int MostLead, UntilVerified;
    } const cases[] = {{SameMachine, 2, 50}, {Bad, 14, 450}};
    for (const auto& [quality, mostLead, untilVerified] : cases) {
        Room room(8, quality);
        room.Pass(2000);
        for (const auto& client : room.Clients) client->Play();
        room.Forget();
        room.Pass(20'000);
        for (const auto& client : room.Clients) {
            Watcher::Report& seen = client->Seen;
            EXPECT_NEAR(seen.Ticks, 600, 5);
            EXPECT_LE(seen.Missed, seen.Ticks / 100);
            std::ranges::sort(seen.UntilVerified);
            EXPECT_LE(seen.UntilVerified.at(seen.UntilVerified.size() * 99 / 100), untilVerified);
            EXPECT_LE(seen.LongestPause, 50);
            EXPECT_LE(seen.MostLead, mostLead);
            EXPECT_EQ(seen.NotShown, 0);
        }
        room.ExpectEqualFrames();
    }
}

TEST(Prediction, GoesOnAfterACut) {
    for (const int length : {300, 1500, 6000}) {
        Room room(3, Bad);
        room.Pass(3000);
        Watcher& lost = *room.Clients[1];
        lost.Way->IsCut = true;
        room.Forget();
        room.Pass(length);
        if (length < 2000) EXPECT_LE(lost.Seen.LongestPause, 50) << "what the player does shows all the same";
        EXPECT_GE(room.Clients[0]->Seen.Ticks, length / 33 - 5) << "nobody waits";
        lost.Way->IsCut = false;
        room.Pass(2000);
        room.Forget();
        room.Pass(10'000);
        EXPECT_LE(lost.Seen.Missed, 3) << length;
        EXPECT_LE(lost.Seen.LongestPause, 50) << length;
        EXPECT_LE(lost.Seen.MostLead, 15) << length;
        room.ExpectEqualFrames();
    }
}

TEST(Prediction, ASlowMachineHoldsNobodyUp) {
    Room room(3, SameMachine);
    room.Clients[2]->FrameTime = 100;
    room.Pass(5000);
    room.Forget();
    room.Pass(20'000);
    for (const auto& client : room.Clients) {
        EXPECT_LE(client->Seen.Missed, 6);
        EXPECT_LE(client->Seen.MostLead, 3);
    }
    for (const int quick : {0, 1}) {
        std::vector<int>& times = room.Clients[quick]->Seen.UntilVerified;
        std::ranges::sort(times);
        EXPECT_LE(times.at(times.size() * 99 / 100), 50);
    }
    room.ExpectEqualFrames();
}

TEST(Prediction, GoesOnAfterALongFrame) {
    for (const int length : {200, 700, 4000}) {
        Room room(3, Bad);
        room.Pass(4000);
        Watcher& slow = *room.Clients[1];
        slow.IsFrozen = true;
        room.Pass(length);
        slow.IsFrozen = false;
        room.Pass(1000);
        room.Forget();
        room.Pass(5000);
        EXPECT_LE(slow.Seen.Missed, 2) << length;
        EXPECT_LE(slow.Seen.MostLead, 14) << length;
        EXPECT_LE(slow.Seen.LongestPause, 50) << length;
        room.ExpectEqualFrames();
    }
}

// A jump and a dive are two presses of one button.
TEST(Prediction, EachPressDuringAStallCounts) {
    Room room(3, {Milliseconds(40)});
    int jumps = 0;
    room.Clients[0]->Runs.Events().Of<JumpEvent>().Add([&](JumpEvent&) { ++jumps; });
    for (const auto& client : room.Clients) client->Jumps = [](int) { return false; };
    room.Pass(2000);
    for (const auto& client : room.Clients) client->Play();
    for (const int length : {100, 300, 1000, 3000}) {
        room.Pass(1000);
        jumps = 0;
        Watcher *const holding = room.Clients[1].get(), *const tapping = room.Clients[2].get();
        const auto press = [](Watcher* player, std::string_view ticks) {
            player->Jumps = [ticks, passed = std::size_t{0}](int) mutable {
                return passed < ticks.size() && ticks[passed++] == 'j';
            };
        };
        press(holding, "jjjj-jj");
        room.Pass(70);
        press(tapping, "-j-j");
        for (Watcher* const player : {holding, tapping}) player->Way->IsCut = true;
        room.Pass(length);
        for (Watcher* const player : {holding, tapping}) player->Way->IsCut = false;
        room.Pass(1000);
        EXPECT_EQ(jumps, 4) << length;
        room.Forget();
        room.Pass(1000);
        for (const auto& client : room.Clients) EXPECT_EQ(client->Seen.Missed, 0) << length;
    }
    room.ExpectEqualFrames();
}

// AtOnce reports events early, from predicted frames. The verified ticks bring the same events later. Each is
// reported once.
TEST(Prediction, EventsCanBeHeardAtOnce) {
    Room room(2, Bad);
    Watcher& client = *room.Clients[0];
    using Jumps = std::vector<std::pair<int, int>>;
    Jumps quick, sure;
    int early = 0;
    client.Runs.Events().AtOnce<JumpEvent>().Add([&](JumpEvent& jump) {
        quick.emplace_back(jump.Tick, jump.PlayerRef);
        early += jump.Tick > client.Game->VerifiedFrame()->Number();
    });
    client.Runs.Events().Of<JumpEvent>().Add([&](JumpEvent& jump) {
        EXPECT_EQ(jump.Tick, client.Game->VerifiedFrame()->Number());
        sure.emplace_back(jump.Tick, jump.PlayerRef);
    });
    room.Pass(2000);
    for (const auto& watcher : room.Clients) watcher->Play();
    room.Pass(10'000);
    for (Jumps* const jumps : {&quick, &sure}) std::ranges::sort(*jumps);
    EXPECT_EQ(std::ranges::adjacent_find(quick), quick.end());
    EXPECT_TRUE(std::ranges::includes(quick, sure));
    EXPECT_GT(sure.size(), 60u);
    const auto own = std::ranges::count(quick, client.Game->LocalPlayers()[0], &Jumps::value_type::second);
    EXPECT_GE(early, own - 1) << "the player's own ones all come early";
    EXPECT_GT(own, 30);
}

TEST(Prediction, ARunForOneHasOneFrame) {
    Definition definition;
    const AssetDatabase assets;
    Runners runs(definition, assets, [](LogLevel, std::string_view) {});
    StartParameters parameters;
    parameters.RuntimeConfig = std::make_shared<Config>();
    const Lockstep::Runner& run = runs.Start("alone", parameters);
    runs.Update(Milliseconds(100));
    EXPECT_EQ(run.Game()->PredictedFrame(), run.Game()->VerifiedFrame());
    EXPECT_EQ(run.Game()->VerifiedFrame()->Number(), 3);
}

}  // namespace
}  // namespace Lockstep::Testing
