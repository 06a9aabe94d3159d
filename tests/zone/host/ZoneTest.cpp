#include <set>

#include "tests/zone/host/Watcher.h"
#include "zone/host/Zone.h"
#include "zone/roads/Road.h"

namespace Varnis::Game3D::Host {

using Messages::SyncMode;

// Two players and two zones, without a network. Everything that the players hear is compared with what the
// zones have told.
class TwoPlayers : public testing::Test {
protected:
    static constexpr int kStepMS = 50;

    explicit TwoPlayers(SyncMode mode = SyncMode::MoveByClient_PreSkillByClient, int delay = 0)
        : meadow(*Root(), 1, "meadow", {.Mode = mode, .EditorDir = "build/art"}),
          rink(*Root(), 2, "rink", {.Mode = mode, .EditorDir = "build/art"}),
          ann(Root(), "ann", 1, delay),
          bob(Root(), "bob", 2, delay) {
        for (Zone* const zone : {&meadow, &rink}) {
            zone->OnTold = [this, zone] {
                for (Watcher* const player : {&ann, &bob})
                    if (zone->PlayerUnit(player->Name) != nullptr) player->Remember();
            };
            zone->OnTransport = [this, zone](const Text& uuid, std::int32_t, const Text& at) {
                auto visitor = *zone->Leave(uuid);
                visitor.At = at;
                (uuid == ann.Name ? ann : bob).Enter(zone == &meadow ? rink : meadow, std::move(visitor));
            };
        }
        ann.Enter(meadow);
        bob.Enter(meadow);
        Play(2 + 2 * delay);
    }
    ~TwoPlayers() override {
        for (const Watcher* const player : {&ann, &bob}) {
            EXPECT_EQ(player->Fault, "") << player->Name;
            EXPECT_GT(player->Compared, 0);
        }
    }

    static const Ref<EditorTemplates>& Root() {
        static const auto& root = *new Ref<EditorTemplates>(LoadZones());
        return root;
    }

    void Step() {
        ann.Frame(kStepMS);
        bob.Frame(kStepMS);
        meadow.Update(kStepMS);
        rink.Update(kStepMS);
    }
    void Play(int steps) {
        for (int i = 0; i < steps; ++i) Step();
    }

    Zone meadow;
    Zone rink;
    Watcher ann;
    Watcher bob;
};

class WholeRoad : public TwoPlayers, public testing::WithParamInterface<SyncMode> {
protected:
    WholeRoad() : TwoPlayers(GetParam()) {}
};

TEST_P(WholeRoad, IsSeenAsItIs) {
    Road road([&] { return ann.Sees; }, [&] { return bob.Sees; },
              [&] {
                  meadow.LoseConnection(ann.Name);
                  ann.Enter(meadow);
              });
    for (int left = 3000; !road.IsDone(); --left) {
        ASSERT_GT(left, 0) << road.Doing();
        road.Frame();
        Step();
        if (!ann.Fault.empty() || !bob.Fault.empty()) break;
    }
    const std::set<std::string> heard(bob.Heard.begin(), bob.Heard.end());
    for (const char* const message :
         {"AddUnitEvent", "UnitHitEvent", "UnitDeadEvent", "UnitLaunchBuffEvent", "UnitStopBuffEvent",
          "RemoveObjectEvent", "AddItemEvent", "UnitJumpEvent", "UnitDamageEvent", "AddSpellEvent"})
        EXPECT_TRUE(heard.contains(message)) << message;
}

INSTANTIATE_TEST_SUITE_P(Modes, WholeRoad,
                         testing::Values(SyncMode::ForceByServer, SyncMode::MoveByClient_PreSkillByClient));

}  // namespace Varnis::Game3D::Host
