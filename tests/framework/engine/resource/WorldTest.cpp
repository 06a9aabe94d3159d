/*
 * Checks the systems of a world and the tickers that run on them, one frame at a time. The world
 * tests give each Recorder a function to run on update and step a Game to see the order, the
 * effect of exceptions and the lifetime of systems. The ticker tests collect what fires as text:
 * Record appends a name and an index to fired_, and Frames closes each frame with a bar. The
 * expected strings therefore show in which frame something fired, and in which order.
 */
#include <gtest/gtest.h>
#include <optional>

#include "framework/engine/resource/world/TickSystem.h"
#include "tests/framework/engine/resource/Game.h"

namespace Code::System::World {
namespace {

using Tick::TickSystem;
using Tick::TickSystemImpl;
using namespace std::chrono_literals;

class Recorder : public BaseSystem {
public:
    // Has to be set before the next update, since calling an empty std::function throws. It is
    // given the system itself, so that it can dispose it.
    std::function<void(Recorder&)> Work;

private:
    void OnUpdate(float) override { Work(*this); }
};

class Weather final : public SingleSystem<Weather> {
public:
    int Created = 0;
    float Seconds = 0;

private:
    void OnCreate() override { ++Created; }
    void OnUpdate(float deltaTime) override { Seconds += deltaTime; }
};

TEST(WorldTest, SystemsWorkOnceAFrameTheYoungestFirst) {
    Game game;
    std::string order;
    const auto add = [&](char name) {
        // The name is captured by value because the parameter is gone by the time the system
        // updates.
        WorldSystem::CreateSystem<Recorder>().Work = [&order, name](Recorder&) { order += name; };
    };
    add('a');
    Recorder& system = WorldSystem::CreateSystem<Recorder>();
    system.Work = [&](Recorder& self) {
        order += 'b';
        // Adds one system and removes another while the pass over the systems is still running.
        add('c');
        self.Dispose();
    };
    game.Step(2);
    // Only the frame after this counts, when b is gone and c, younger than a, comes first.
    order.clear();
    game.Step();
    EXPECT_EQ(order, "ca");
    EXPECT_TRUE(system.IsDisposed());
    EXPECT_NE(&WorldSystem::GetOrCreateSystem<Recorder>(), &system);
}

TEST(WorldTest, ASystemThatThrowsEndsThePassOfOneFrame) {
    Game game;
    int others = 0, frames = 0;
    WorldSystem::CreateSystem<Recorder>().Work = [&](Recorder&) { ++others; };
    // As the youngest, this one runs first. When it throws in its first frame, the older one
    // misses that frame but works in the later ones, so others ends one below frames.
    WorldSystem::CreateSystem<Recorder>().Work = [&](Recorder&) {
        if (++frames == 1) throw Varnis::Exception("It rains");
    };
    game.Step(4);
    EXPECT_EQ(game.Complaints(), std::vector<std::string>{"It rains"});
    EXPECT_EQ(others, frames - 1);
}

TEST(WorldTest, EachApplicationHasAWorldOfItsOwn) {
    // The second run would fail if the system or the serial numbers of the first application were
    // still there.
    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(Weather::Find(), nullptr);
        Game game;
        EXPECT_EQ(WorldSystem::GenerateSerial(), 1);
        EXPECT_EQ(WorldSystem::GenerateSerial(), 2);
        Weather& weather = Weather::Inst();
        EXPECT_EQ(&WorldSystem::GetOrCreateSystem<Weather>(), &weather);
        EXPECT_EQ(weather.Created, 1);
        game.application.Scenes().Register(1, [](Engine::Scenes&) {});
        // The system has to go on counting time although another scene is loaded.
        game.application.Scenes().Load(1);
        game.Step(3);
        EXPECT_GT(weather.Seconds, 0.015f);
        weather.Dispose();
        const float seconds = weather.Seconds;
        game.Step();
        // After Dispose the same object is still returned, but it gets no more updates, so its
        // seconds stand still.
        EXPECT_EQ(&Weather::Inst(), &weather);
        EXPECT_EQ(weather.Seconds, seconds);
    }
}

class TickTest : public testing::Test {
protected:
    // Creates the tick system and lets a frame pass, so that the tests begin with one that is
    // already running.
    TickTest() {
        TickSystemImpl::Inst();
        game_.Step();
    }

    Tick::TickHandler Record(std::string name) {
        return
            [this, name](std::int64_t, std::int32_t index) { fired_ += name + std::to_string(index) + " "; };
    }
    // Returns what fired in each of the next frames.
    std::string Frames(int count, std::chrono::nanoseconds frameTime) {
        // Text from earlier calls is dropped, so each result covers just the frames of its own
        // call.
        fired_.clear();
        for (int i = 0; i < count; ++i) {
            game_.Step(1, frameTime);
            fired_ += "| ";
        }
        return fired_;
    }

    Game game_;
    std::string fired_;
};

TEST_F(TickTest, FiresAtIntervals) {
    TickSystem::Tick(0.5f, Record("half"), 3);
    // Two frames of 250 ms make one interval, so it fires in frames 3, 5 and 7.
    EXPECT_EQ(Frames(8, 250ms), "| | half0 | | half1 | | half2 | | ");
    TickSystem::Tick(0, Record("frame"), 2);
    EXPECT_EQ(Frames(3, 10ms), "frame0 | frame1 | | ");
    TickSystem::Tick(0.5f, Record("late"), 0);
    EXPECT_EQ(Frames(2, 2s), "| late0 | ");
    // Between the two long frames 2 s went by, which is four intervals of 0.5 s. A ticker fires at
    // most once a frame, so the three that are still due follow in the next three frames.
    EXPECT_EQ(Frames(5, 1ms), "late1 | late2 | late3 | | | ");
}

TEST_F(TickTest, WithoutIntervalAndCountItCallsBackAtOnce) {
    EXPECT_EQ(TickSystem::Tick(0, Record("now"), 0), 0);
    EXPECT_EQ(fired_, "now0 ");
    // The first serial is still free: the immediate call returned 0 and used none.
    EXPECT_EQ(WorldSystem::GenerateSerial(), 1);
}

TEST_F(TickTest, CallbacksCancelEachOther) {
    std::int64_t neighbour = 0;
    TickSystem::Tick(
        0,
        [&](std::int64_t serial, std::int32_t) {
            TickSystem::TickCancel(serial);
            TickSystem::TickCancel(neighbour);
            // This ticker probably reuses the object of the one that was just cancelled.
            TickSystem::Tick(0, Record("next"), 2);
            // The serial is already cancelled here. A second cancel must not hit the new ticker,
            // even if that one lives in the same object.
            TickSystem::TickCancel(serial);
        },
        -1);
    // The callback above holds this variable by reference, so when it fires it sees the serial
    // that is assigned here.
    neighbour = TickSystem::Tick(0, Record("neighbour"), -1);
    TickSystem::Tick(0, Record("other"), 1);
    const std::int64_t waiting = TickSystem::Tick(0.001f, Record("waiting"), 0);
    TickSystem::TickCancel(waiting);
    // The ticker added during the pass still fires in the same frame, after the older ones.
    EXPECT_EQ(Frames(4, 10ms), "other0 next0 | next1 | | | ");
}

TEST_F(TickTest, OneThatThrowsHasFired) {
    TickSystem::Tick(
        0.01f, [](std::int64_t, std::int32_t index) { throw Varnis::Exception(std::to_string(index)); }, 2);
    TickSystem::Tick(0.01f, Record("other"), 3);
    // The exception neither stops the other ticker in that frame nor repeats the call: the index
    // moves from 0 to 1, and after two calls it ends.
    EXPECT_EQ(Frames(5, 10ms), "| other0 | other1 | other2 | | ");
    EXPECT_EQ(game_.Complaints(), (std::vector<std::string>{"0", "1"}));
}

TEST(TickEndTest, NothingIsLeftToCancelAfterTheApplication) {
    std::int64_t serial = 0;
    {
        Game game;
        serial = TickSystem::Tick(
            1, [](std::int64_t, std::int32_t) {}, 0);
    }
    // The serial belongs to an application that is gone, so this call has to pass without any
    // effect.
    TickSystem::TickCancel(serial);
}

}  // namespace
}  // namespace Code::System::World
