/*
 * Plays obstacles on their own maps and compares the effects and sounds of each tick with what the
 * simulation did in it. A Moment tells how often something happened in the last tick, either from
 * events or from a component that changed, and Check requires the news to come in just that tick.
 * The later tests look at what lasts: scores, colours, screens and scales, some of them after the
 * player came back. The last one counts what a finished round leaves in the scene.
 */
#include <gtest/gtest.h>

#include "app/battle/view/Movers.h"
#include "platform/engine/view/SceneText.h"
#include "platform/lockstep/physics/Body3D.h"
#include "simulation/model/Movers.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "tests/app/battle/view/Stage.h"

namespace Fight {
namespace {

using namespace Simulation;
using Engine::Vector3;
using Names = std::vector<std::string>;

// How often something happened in the last tick.
using Moment = std::function<int(Stage&)>;

// The first call has to come at tick 0, as only then does it subscribe. Each later call returns
// what was counted since the one before and sets the count to zero. Both are held by shared
// pointers, because a Moment is copied into the table and its copies must share them.
template <class TEvent>
Moment Raises(std::function<bool(const TEvent&)> counts = [](const TEvent&) { return true; }) {
    const auto count = std::make_shared<int>(0);
    const auto listener = std::make_shared<Varnis::Subscription>();
    return [=](Stage& stage) {
        if (stage.Ticks == 0)
            *listener = stage.runs.Runners().Events().Of<TEvent>().Subscribe(
                [=](TEvent& event) { *count += counts(event); });
        return std::exchange(*count, 0);
    };
}

// The number of entities for which a value turns true in a tick.
template <class TComponent>
Moment Turns(std::function<bool(const Frame&, Lockstep::EntityRef, const TComponent&)> value) {
    // The value that each entity had at the last call.
    const auto before = std::make_shared<std::map<Lockstep::EntityRef, bool>>();
    return [=](Stage& stage) {
        int count = 0;
        for (const auto [entity, component] : stage.Frame().template Walk<TComponent>()) {
            const bool now = value(stage.Frame(), entity, *component);
            // An entity seen for the first time is entered with its present value and so does not
            // count, even if that is true already. The values true, false, true in three calls
            // count 0, 0, 1.
            const auto [last, isNew] = before->emplace(entity, now);
            count += !std::exchange(last->second, now) && now;
        }
        return count;
    };
}

bool Plays(const Frame&, Lockstep::EntityRef, const ItemMove& move) {
    return move.isPlaying;
}
bool IsEaten(const Frame&, Lockstep::EntityRef, const ItemGoods& goods) {
    return !goods.active;
}
// A cell is open when its collider has become a trigger, which no longer carries anybody.
bool IsOpen(const Frame& frame, Lockstep::EntityRef entity, const ItemMatchGrid&) {
    return frame.Get<Lockstep::Collider3D>(entity).IsTrigger;
}
// Whether the pendulum has passed the end of its swing since the tick before. The rod makes no sound.
bool SwingsBack(const Frame& frame, Lockstep::EntityRef entity, const ItemPendulum& pendulum) {
    const float speed = pendulum.speed.ToFloat();
    // Takes off the phase of half a tick, so the end of the swing counts in the tick nearest to
    // it. If it was passed 0.3 ticks ago, the cosine is still positive and the next tick counts.
    // The cosine turns negative once in a full swing, so only one of the two ends counts.
    const float phase = pendulum.runTime.ToFloat() * speed - speed / 2 / Stage::TicksPerSecond;
    return frame.Has<bounce>(entity) && std::cos(phase) < 0;
}
bool Drops(const EventTriggerDropGrid& event) {
    return event.isDrop;
}
bool Opens(const Frame&, Lockstep::EntityRef, const ItemSentroDoor& door) {
    // The other doors do not count, and a time of 0 means that this one has not been opened.
    return door.isTrueDoor && door.destroyTimePoint != 0;
}
bool IsKicked(const Frame&, Lockstep::EntityRef, const ItemPhysicsBody& ball) {
    return ball._hitBounceTime != 0;
}
// For what is heard from the first tick on, without a cause in the game.
int AtOnce(Stage& stage) {
    return stage.Ticks == 1;
}

struct Speech {
    const char* Map;
    // Where the hero is put. It decides what happens to him, so a map can be in the table twice.
    Vector3 Hero;
    Moment When;
    Names What;  // effects and sounds that come then, each once
};

// Runs the stage until the moment comes, at most 400 ticks. The speech's news must not come
// earlier, must come in that very tick and must not be repeated in the five after it. Other news
// are ignored, such as the sounds of the hero himself.
void Check(Stage& stage, const Speech& speech) {
    const auto ofThis = [&](Names news) {
        std::erase_if(
            news, [&](const auto& one) { return std::ranges::find(speech.What, one) == speech.What.end(); });
        return news;
    };
    int count = 0;
    Names news;
    // The result is dropped. This call at tick 0 lets the moment subscribe or note the values it
    // starts from.
    speech.When(stage);
    while (count == 0 && stage.Ticks < 400) {
        // Looks at the news of the tick before, in which nothing was counted. The news of the tick
        // that ends the loop are left for the comparison below.
        EXPECT_EQ(ofThis(news), Names()) << "too early, in tick " << stage.Ticks;
        news = stage.Tick();
        count = speech.When(stage);
    }
    ASSERT_GT(count, 0) << "nothing happened";
    Names expected;
    // Sounds that begin together are one.
    for (const std::string& one : speech.What)
        expected.insert(expected.end(), std::islower(one[0]) ? 1u : static_cast<std::size_t>(count), one);
    // Sounds have names in lower case and effects begin with a capital. Two stones in one tick
    // therefore expect NewStone twice but cannon once. The order counts as well, so the table
    // names effects before sounds.
    EXPECT_EQ(ofThis(news), expected) << "in tick " << stage.Ticks;
    for (int i = 0; i < 5; ++i) EXPECT_EQ(ofThis(stage.Tick()), Names()) << "once more";
}

TEST(ObstacleViewsTest, EveryObstacleSpeaks) {
    const Names bounce = {"Bounce", "bounce_pad"}, stone = {"NewStone", "cannon"}, moves = {"mover"};
    // The hammer hits a hero at z 0.5, while one at z 4 only hears it swing. At the doors, x 0
    // leads to the one that opens and x -3 to one that he bumps into.
    const std::vector<Speech> speeches = {
        {"BouncePad", {0, 1, 3.4f}, Raises<EventBounceEvent>(), bounce},
        {"TiredPad", {0, 2, 0}, Raises<EventBounceEvent>(), bounce},
        {"CirclingBall", {0, 1, 4}, Raises<EventBounceEvent>(), bounce},
        {"Satellite", {5, 1, 0}, Raises<EventBounceEvent>(), bounce},
        {"Shadow", {0, 1, 0}, Turns<ItemMove>(Plays), moves},
        {"ThinIce", {0, 1, -0.5f}, Raises<EventItemDestroyEvent>(), {"Breaks", "board_gone"}},
        {"TumblingCube", {0, 1, 0}, Raises<EventBounceEvent>(), bounce},
        {"SpinningBar", {0, 1, 1}, Raises<EventBounceEvent>(), bounce},
        {"Hammer", {0, 1, 0.5f}, Raises<EventBounceEvent>(), bounce},
        {"Hammer", {0, 1, 4}, Turns<ItemPendulum>(SwingsBack), {"pendulum"}},
        {"RollingBall", {0, 1, 1}, Raises<EventBounceEvent>(), bounce},
        {"Trampoline", {0, 1, 3.5f}, Raises<EventTrampolineEvent>(), {"Jump", "trampoline"}},
        {"Goods", {0, 1, 3}, Turns<ItemGoods>(IsEaten), {"Eaten", "eat"}},
        {"Doors", {0, 5, 0}, Turns<ItemSentroDoor>(Opens), {"door_open"}},
        {"Doors", {-3, 5, 0}, Raises<EventBounceEvent>(), {"door_bump"}},
        {"Boulder", {0, 1, 1}, Turns<ItemPhysicsBody>(IsKicked), {"ball_kick"}},
        {"ForceZone", {0, 1, 8}, AtOnce, {"fan"}},
        {"Boulders", {0, 1, 0}, Raises<EventItemRollStoneBirthEvent>(), stone},
        {"Logs", {0, 1, 0}, Raises<EventItemRollStoneBirthEvent>(), stone},
        {"DropBoards", {0, 1, 1}, Raises<EventTriggerDropGrid>(Drops), {"BoardGivesWay", "board_warning"}},
        {"Ferry", {0, 1, 0}, Turns<ItemMove>(Plays), moves},
        {"SlipperyFerry", {0, 1, 0}, Turns<ItemMove>(Plays), moves},
        {"Lift", {0, 1, 0}, Turns<ItemMove>(Plays), moves},
        {"CalledLift", {0, 1.5f, 0}, Turns<ItemMove>(Plays), moves},
        {"Cannon", {0, 1, 1}, Raises<EventItemDestroyEvent>(), {"Breaks", "board_gone"}},
        {"Gates", {0, 1, 1}, Raises<EventItemDestroyEvent>(), {"Breaks", "board_gone"}},
        {"Fairground", {0, 1, 0}, Turns<ItemPendulum>(SwingsBack), {"pendulum"}},
        {"Fruits", {0, 1, 0}, Turns<ItemMatchGrid>(IsOpen), {"CellOpens"}},
    };
    Stage stage;
    std::set<std::string> speaking;
    // One stage serves all speeches, and each begins its map anew, so the ticks count from 0
    // again.
    for (const Speech& speech : speeches) {
        SCOPED_TRACE(speech.Map);
        speaking.insert(speech.Map);
        stage.Begin(speech.Map);
        stage.AddHero(speech.Hero);
        Check(stage, speech);
    }
    // All other obstacles are seen and heard as little as the ground.
    for (const std::string& map : stage.Maps()) {
        // A map added later without a speech is therefore checked for silence, and one that makes
        // a sound fails here until it gets a line in the table.
        if (speaking.contains(map)) continue;
        SCOPED_TRACE(map);
        stage.Begin(map);
        stage.AddHero({0, 1, 1});
        while (stage.Ticks < 90) {
            Names news = stage.Tick();
            // The hero's own landing is the only news allowed.
            for (const char* const lands : {"land", "Landing(Clone)"}) std::erase(news, lands);
            EXPECT_EQ(news, Names()) << "in tick " << stage.Ticks;
        }
    }
}

TEST(ObstacleViewsTest, WhoFallsWhistlesUntilTheSplash) {
    Stage stage;
    stage.Begin("Mud");
    // So far out that he misses the ground and falls into the water.
    stage.AddHero({0, 1, 60});
    Names heard;
    // Ends with the sound, whose name is in lower case; the effect of the same name begins with a
    // capital.
    while (stage.Ticks < 120 && std::ranges::find(heard, "splash") == heard.end()) {
        const Names news = stage.Tick();
        heard.insert(heard.end(), news.begin(), news.end());
    }
    // The order is part of the check: the whistle comes before everything that belongs to the
    // splash.
    EXPECT_EQ(heard, (Names{"fall", "Splash", "WaterRing", "splash"}));
}

// The text on a board.
std::string TextOf(const Engine::GameObject& board) {
    // Searches inactive children, too. The board must have a text, as the result is used without a
    // test.
    return board.FindComponent<Engine::SceneText>(Engine::Search::Everything)->Text();
}

TEST(ObstacleViewsTest, AGoalTellsItsScoreAndItsBallMeltsWhileANewOneComes) {
    Stage stage;
    stage.Begin("IceBalls", LevelType::Oppose);
    // One tick first, so that the views exist before their boards are read.
    stage.Tick();
    const auto goalOf = [&](int team) -> Engine::GameObject& {
        return stage.Find<GoalArea>([&](const GoalArea& goal) { return goal.id == team; });
    };
    EXPECT_EQ(TextOf(goalOf(1)), "0");
    const auto [ball, item] = *stage.Frame().Walk<ItemIceBall>().begin();
    // Puts the ball close to a goal and sends it in at 8 m per second, so that nobody has to kick
    // it.
    stage.Frame().Get<Lockstep::Transform3D>(ball).Position.Z = 15;
    stage.Frame().Get<Lockstep::Body3D>(ball).Velocity.Z = 8;
    Names news;
    while (news.empty() && stage.Ticks < 90) news = stage.Tick();
    EXPECT_EQ(news, (Names{"BallGone", "Goal", "goal"}));
    EXPECT_EQ(TextOf(goalOf(1)), "1");
    EXPECT_EQ(TextOf(goalOf(2)), "0");
    const Engine::GameObject* const light = goalOf(1).Transform().Find("Light");
    EXPECT_FALSE(light->IsActive());
    // Two silent ticks lie between the goal and the new ball.
    EXPECT_EQ(stage.Tick(), Names());
    EXPECT_EQ(stage.Tick(), Names());
    EXPECT_EQ(stage.Tick(), (Names{"NewBall", "pipe_out"}));
    // The light goes out with the goal and has to be on again two seconds later.
    for (int i = 0; i < 2 * Stage::TicksPerSecond; ++i) stage.Tick();
    EXPECT_TRUE(light->IsActive());
    stage.ComeBack();
    stage.Tick();
    // No further goal was scored, so the board has to take its score from the state of the game
    // and not from an event.
    EXPECT_EQ(TextOf(goalOf(1)), "1");
}

TEST(ObstacleViewsTest, WhoComesBackSeesWhichBoardsWereTried) {
    Stage stage;
    stage.Begin("DropBoards");
    stage.AddHero({0, 1, 1});
    // Finds a board by whether somebody has entered it and reads the main colour of its first
    // material.
    const auto colourOf = [&](bool isTried) {
        const auto& board =
            stage.Find<ItemDropBoard>([&](const ItemDropBoard& one) { return one.hasEnter == isTried; });
        return board.FindComponent<Engine::MeshRenderer>()->Materials()[0]->GetVector(
            Engine::Material::MainColour);
    };
    const Moment tries = Raises<EventTriggerDropGrid>();
    // The first call only subscribes. Then the stage ticks until the hero has touched a board;
    // here each such event counts, whether the board drops or not.
    for (tries(stage); tries(stage) == 0;) stage.Tick();
    const Engine::Vector4 tried = colourOf(true);
    // If both looked alike, the comparison after the return would prove nothing.
    EXPECT_NE(tried, colourOf(false));
    stage.ComeBack();
    stage.Tick();
    EXPECT_EQ(colourOf(true), tried);
}

// A screen counts down while the cells flash, rests for a second, and shows the fruit that holds until the
// others open.
TEST(ObstacleViewsTest, ScreensOfAMemoryGameCountAndThenCall) {
    Stage stage;
    stage.Begin("Fruits");
    // Filled by the loop below. The clock must not be asked before that, as it reads the start of
    // the round from here.
    const ItemMatchControl* control = nullptr;
    const auto seconds = [&] {
        return stage.Frame().Global().gameTime.ToFloat() - control->startRoundTime.ToFloat();
    };
    // Waits for the first round to get its start time, which is 0 until then.
    do {
        stage.Tick();
        control = stage.Frame().TryGetSingleton<ItemMatchControl>();
    } while (control->startRoundTime == 0 && stage.Ticks < 300);
    const Engine::GameObject& screen =
        *stage.Find<ItemMatchControl>([](const auto&) { return true; }).Transform().Find("Screens/Screen");
    const Engine::GameObject* const fruits = screen.Transform().Find("TypeParent");
    // 16 cells in groups of three take six seconds.
    while (seconds() < 3.5f) stage.Tick();
    // Nearly 2.5 of the six seconds are left, and the screen shows the whole ones.
    EXPECT_EQ(TextOf(screen), "2");
    while (seconds() < 6.5f) stage.Tick();
    EXPECT_EQ(TextOf(screen), "");
    // At 6.5 s the countdown is over but the second of rest is not, so neither a number nor a
    // fruit is seen.
    EXPECT_FALSE(fruits->IsActive());
    while (seconds() < 7.5f) stage.Tick();
    ASSERT_TRUE(fruits->IsActive());
    // Of the four fruits only the one drawn for this round may be active.
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(fruits->Transform().Children()[static_cast<std::size_t>(i)]->IsActive(),
                  i == control->randomFruitId);
    const Moment opens = Turns<ItemMatchGrid>(IsOpen);
    float last = 0;
    // The first call notes which cells are open, and the loop ends when another one opens. Until
    // then the last time at which the fruit was seen is kept.
    for (; opens(stage) == 0; stage.Tick())
        if (fruits->IsActive()) last = seconds();
    // The fruit has to stay until the cells open, give or take 0.1 s, and be gone a fifth of a
    // second later.
    EXPECT_NEAR(last, seconds(), 0.1f);
    for (int i = 0; i < Stage::TicksPerSecond / 5; ++i) stage.Tick();
    EXPECT_FALSE(fruits->IsActive());
}

TEST(ObstacleViewsTest, AFishStretchesWithItsMover) {
    Stage stage;
    stage.Begin("Lift");
    stage.AddHero({0, 1, 0});
    stage.Tick();
    Engine::GameObject& lift = stage.Find<ItemMove>([](const auto&) { return true; });
    const Lockstep::EntityRef entity = lift.FindComponent<EntityView>()->Entity;
    // The lift has no fish of its own here, so the test adds one that follows the lift's entity
    // and stretches upwards.
    lift.AddComponent<ScaleFish>(entity, Vector3(0, 1, 0));
    constexpr float begin = -1.95f;
    // Moves the start in the simulation itself, as the stretch is measured from there.
    stage.Frame().Get<ItemMove>(entity).startPosition = Lockstep::ToFixed(Vector3(0, begin, 0));
    while (lift.Transform().Position().Y < begin + 1 && stage.Ticks < 400) stage.Tick();
    const Vector3 scale = lift.Transform().LocalScale();
    // Half a unit of scale for each metre travelled: at y -0.95, one metre above the start, the
    // scale is 0.5. The other axes keep theirs.
    EXPECT_NEAR(scale.Y, (lift.Transform().Position().Y - begin) / 2, 0.01f);
    EXPECT_EQ(scale.X, 1);
}

TEST(ObstacleViewsTest, NothingStaysBehindAfterTenRounds) {
    Stage stage;
    const auto playRound = [&] {
        stage.Begin("Fairground");
        // Six heroes side by side, at x -5, -3 and so on up to 5.
        for (int i = 0; i < 6; ++i) stage.AddHero({static_cast<float>(2 * i - 5), 1, 0});
        while (stage.Ticks < 40) stage.Tick();
        stage.End();
        // One more step after the end, so that what is removed with a frame is gone before the
        // count.
        stage.application.Loop().Step(std::chrono::milliseconds(1));
        Engine::Scenes& scenes = stage.application.Scenes();
        return std::array{scenes.Active()->Roots().size(), scenes.FindComponents<FightEffect>().size(),
                          scenes.FindComponents<Engine::AudioSource>().size(),
                          scenes.FindComponents<Engine::AudioListener>().size()};
    };
    const auto once = playRound();
    // Compares with the first round, so that something that piles up slowly is found.
    for (int i = 1; i < 10; ++i) EXPECT_EQ(playRound(), once);
    // Equal counts are not enough: not even the first round may leave a root, an effect, a source
    // or a listener.
    EXPECT_EQ(once, (std::array<std::size_t, 4>{}));
}

}  // namespace
}  // namespace Fight
