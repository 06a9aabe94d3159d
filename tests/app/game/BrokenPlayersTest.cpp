#include "app/game/BrokenPlayers.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

struct Disk {
    Disk() { Kept.Write("home/players", "what a bad disk has left"); }
    const TempFolder Kept;
};

class BrokenPlayersTest : Disk, public Evening {
protected:
    BrokenPlayersTest() : Evening({}, true, Kept / "home") {}

    const std::string file_ = (Kept / "home/players.broken1").string();
};

TEST_F(BrokenPlayersTest, ThePlayerReadsWhereTheyAreBeforeHeBeginsAnew) {
    TellOfBrokenPlayers(home);
    Until([&] {
        return ShowsTip("Your lobby cannot read its players, so all of them begin anew. Their file is now " +
                        file_ + ".");
    });
    Tap("onlyConfBtn");
    TapTo("startBtn", UITag::CreateCharacter);
}

}  // namespace
}  // namespace Quen
