#include <gtest/gtest.h>
#include <set>
#include <string>
#include <vector>

#include "platform/lockstep/behaviour/Blackboard.h"
#include "platform/lockstep/behaviour/TreeRunner.h"

namespace Lockstep {
namespace {

struct Node {
    std::string Name;
    std::vector<Node> Children;
    bool IsSelector = false;
};

// A leaf runs for one tick and then succeeds, unless the test says otherwise.
struct Game {
    std::set<std::string> Closed;   // nodes whose conditions fail
    std::set<std::string> Failing;  // leaves that fail
    std::string Log;

    bool Passes(const Node& node) { return !Closed.contains(node.Name); }
    void Serve(const Node&) {}
    void Init(const Node&) { Log += "."; }
    void Enter(const Node& node) { Log += " >" + node.Name; }
    TreeStatus Update(const Node& node) {
        Log += " " + node.Name;
        if (Failing.contains(node.Name)) return TreeStatus::Failure;
        return Log.ends_with(">" + node.Name + " " + node.Name) ? TreeStatus::Running : TreeStatus::Success;
    }
};

std::string Tick(const Node& tree, Game& game, TreeProgress& progress) {
    game.Log.clear();
    const TreeStatus status = TreeRunner(tree, game).Update(progress);
    return game.Log + " =" + std::to_string(static_cast<int>(status));
}

const Node Tree{"top",
                {{"a", {}}, {"choice", {{"b", {}}, {"both", {{"c", {}}, {"d", {}}}}}, true}, {"e", {}}}};

TEST(TreeRunner, GoesOnWhereItWas) {
    Game game;
    TreeProgress progress{};
    EXPECT_EQ(Tick(Tree, game, progress), "..... >a a =3");
    EXPECT_EQ(Tick(Tree, game, progress), " a >b b =3");
    EXPECT_EQ(Tick(Tree, game, progress), " b >e e =3") << "one success is enough for a selector";
    EXPECT_EQ(Tick(Tree, game, progress), " e =1");
    EXPECT_EQ(Tick(Tree, game, progress), " >a a =3") << "and from the top again";
    game.Failing = {"b"};
    EXPECT_EQ(Tick(Tree, game, progress), " a >b b >c c =3");
    EXPECT_EQ(Tick(Tree, game, progress), " c >d d =3");
    EXPECT_EQ(Tick(Tree, game, progress), " d >e e =3");
}

TEST(TreeRunner, ADecoratorEndsWhatRunsBelowIt) {
    Game game;
    game.Closed = {"b"};
    TreeProgress progress{};
    Tick(Tree, game, progress);
    EXPECT_EQ(Tick(Tree, game, progress), " a >c c =3");
    game.Closed = {"both"};
    EXPECT_EQ(Tick(Tree, game, progress), " =2") << "nothing is left to choose, so the sequence fails, too";
    EXPECT_EQ(Tick(Tree, game, progress), " >a a =3");
    game.Closed = {"top"};
    EXPECT_EQ(Tick(Tree, game, progress), " =2");
}

// A snapshot from another client may contain anything.
TEST(TreeRunner, AnyProgressIsHarmless) {
    for (const std::uint64_t way : {~std::uint64_t{0}, std::uint64_t{12345678901}, std::uint64_t{7}}) {
        Game game;
        TreeProgress progress{way, true, true};
        for (int i = 0; i < 9; ++i) Tick(Tree, game, progress);
        EXPECT_LT(progress.Way, 12u);
    }
}

TEST(Blackboard, KeepsValuesByName) {
    FrameHeap heap;
    ListHandle<BlackboardEntry> entries;
    const BlackboardValues values(heap, entries);
    EXPECT_EQ(values.Get("Time"), BlackboardValue());
    values.Set("Time", Fixed::Half);
    values.Set("TimeFromOneToTwentyFour", 7);
    values.Set("Who", EntityRef{5, 3});
    EXPECT_EQ(BlackboardValues(heap, entries).Get("Time").ToNumber(), Fixed::Half);
    EXPECT_EQ(values.Get("TimeFromOneToTwentyFour").ToInteger(), 7);
    EXPECT_EQ(values.Get("Who").ToEntity(), (EntityRef{5, 3}));
    values.Set("Time", 0);
    EXPECT_EQ(values.Get("Time").ToNumber(), Fixed::Zero);
    EXPECT_EQ(heap.Resolve(entries).Count(), 3);
    EXPECT_EQ(BlackboardKey("TimeFromOneToTwentyFour").ToString(), "TimeFromOneToTwentyFour");
    EXPECT_THROW(BlackboardKey("This name is much too long"), std::length_error);
}

}  // namespace
}  // namespace Lockstep
