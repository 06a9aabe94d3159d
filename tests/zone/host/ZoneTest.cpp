#include "tests/zone/host/Watcher.h"
#include "zone/host/Zone.h"

namespace Varnis::Game3D::Host {

using Messages::SyncMode;

// Two players in one zone, who see what is there.
class TwoPlayers : public testing::TestWithParam<SyncMode> {
protected:
    static const Ref<EditorTemplates>& Root() {
        static const auto& root = *new Ref<EditorTemplates>(LoadZones());
        return root;
    }

    TwoPlayers() {
        meadow.OnTold = [this] {
            ann.Remember();
            bob.Remember();
        };
        ann.Enter(meadow);
        bob.Enter(meadow);
        Play(2);
    }
    ~TwoPlayers() override {
        EXPECT_EQ(ann.Fault, "");
        EXPECT_EQ(bob.Fault, "");
        EXPECT_GT(ann.Compared, 0);
    }

    void Play(int steps) {
        for (int i = 0; i < steps; ++i) {
            ann.Frame(50);
            bob.Frame(50);
            meadow.Update(50);
        }
    }

    Zone meadow{*Root(), 1, "meadow", {.Mode = GetParam(), .EditorDir = "build/art"}};
    Watcher ann{Root(), "ann", 1};
    Watcher bob{Root(), "bob", 2};
};

TEST_P(TwoPlayers, SeeWhatIs) {
    Play(400);
}

INSTANTIATE_TEST_SUITE_P(Modes, TwoPlayers,
                         testing::Values(SyncMode::ForceByServer, SyncMode::MoveByClient_PreSkillByClient));

}  // namespace Varnis::Game3D::Host
