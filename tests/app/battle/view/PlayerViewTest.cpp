/*
 * Plays rounds of bots in a scene with a FightController, and checks by name which effects are
 * seen and which sounds reach the speakers. Begin builds the round and the scene and must come
 * first, since the controller and the watched runner exist only after it. Tick moves the
 * simulation and draws it, and Play does so for some seconds while it gathers names. Between these
 * calls, the tests deliver events or change the frame directly, and then compare what the next
 * seconds bring.
 */
#include <gtest/gtest.h>

#include "app/battle/view/FightController.h"
#include "app/battle/view/PlayerView.h"
#include "simulation/rules/characters/RoleFlags.h"
#include "tests/app/battle/view/Stage.h"

namespace Fight {
namespace {

using namespace Simulation;
using Names = std::set<std::string>;

// A round of bots, whose camera and sounds follow the first one.
class PlayerViewTest : public testing::Test {
protected:
    PlayerViewTest() {
        StageFight::ears = speakers.get();
        FightBase::Creat<StageFight>();
    }
    // The game is published through FightStatus, which outlives the fixture, so it has to be
    // withdrawn before the round goes.
    ~PlayerViewTest() override { End(); }

    // The game is published before the controller is added, so the controller starts with the new
    // round. The scene takes the last part of the path: "Map/Obstacles/Ferry" becomes "Ferry".
    void Begin(const std::string& map, int bots) {
        End();
        round = std::make_unique<BotRound>(battle.Assets(), Course{map, LevelType::Speed, 600}, bots);
        FightStatus::Instance().Game = &round->Game();
        application.Scenes().Create(map.substr(map.rfind('/') + 1));
        controller = application.Scenes().Create("Fight")->AddComponent<FightController>();
    }
    // The list of roots is read anew for each object, as destroying one changes it. The objects go
    // first, while the game they may still refer to exists. On a fixture without a round this does
    // nothing harmful, so Begin can call it every time.
    void End() {
        while (!application.Scenes().Active()->Roots().empty())
            application.Scenes().Active()->Roots().back()->Destroy();
        FightStatus::Instance().Game = nullptr;
        round = nullptr;
    }
    // One tick is followed by two pictures, at its beginning and at its half, so movement between
    // ticks is drawn too.
    void Tick() {
        round->Tick(battle.Runners().Events());
        for (int picture = 0; picture < 2; ++picture) {
            round->Game().SetTickShare(static_cast<float>(picture) / 2);
            application.Loop().Step(std::chrono::microseconds(16'667));
        }
    }
    // The effects and sounds of runners in that time.
    Names Play(int seconds) {
        speakers->heard.clear();
        Names news;
        for (int i = 0; i < seconds * BotRound::TicksPerSecond; ++i) {
            Tick();
            // Sounds of the first tick are kept apart, so that a test can tell a sound that came
            // at once from a late one.
            if (i == 0) heardAtOnce = speakers->heard;
            // Effects are looked for after each tick, and one that began before Play counts as
            // long as it still plays. A name is cut at its bracket, so "SkillPush(Clone)" counts
            // as "SkillPush"; a name without a bracket stays whole.
            for (const Engine::Component* const one : application.Scenes().FindComponents<FightEffect>())
                if (const auto& effect = static_cast<const FightEffect&>(*one); effect.IsPlaying())
                    news.insert(effect.GetName().substr(0, effect.GetName().find('(')));
        }
        news.insert(speakers->heard.begin(), speakers->heard.end());
        news.erase("");  // the music
        return news;
    }
    // The runner whom the camera follows.
    Role& Watched() { return round->Frame().Get<Role>(controller->LocalPlayerRef); }

    std::vector<std::string> heardAtOnce;  // in the first tick of Play
    const std::shared_ptr<Ears> speakers = std::make_shared<Ears>();
    Engine::Application application{{.speakers = speakers}};
    const StagePaths paths;
    BattleRuns& battle = BattleRuns::Instance();
    std::unique_ptr<BotRound> round;
    Engine::Handle<FightController> controller;
};

TEST_F(PlayerViewTest, StepsAreHeardOnEveryGround) {
    Begin("Map/Meadow/Meadow", 2);
    const Names news = Play(8);
    EXPECT_TRUE(news.contains("FootSmoke"));
    EXPECT_TRUE(news.contains("step_wood"));
    // Puts the runner behind a puddle, through which the way leads back.
    round->Frame().Get<Lockstep::Transform3D>(controller->LocalPlayerRef).Position = {
        0, Lockstep::Fixed(1) / 10, 39};
    // Each Play starts with an empty set, so the mud must be heard within these two seconds.
    EXPECT_TRUE(Play(2).contains("step_mud"));
}

TEST_F(PlayerViewTest, EventsAreSeenAndHeardOnce) {
    Begin("Map/Obstacles/Ferry", 2);
    // Apart from steps.
    const auto play = [&](int seconds) {
        Names news = Play(seconds);
        news.erase("step_wood");
        return news;
    };
    // Lets the start of the round pass, so that its effects do not mix with those of the first
    // event.
    play(2);
    const int watched = Watched().PlayerRef;
    // Sends one event through both ways of delivery and returns what the next second brings. Any
    // sound but a step must have been heard in the first tick, or it is late.
    const auto after = [&]<class TEvent>(TEvent event, int player) {
        event.PlayerRef = player;
        battle.Runners().Events().Deliver(event);
        battle.Runners().Events().DeliverAtOnce(event);
        const Names news = play(1);
        for (const std::string& sound : speakers->heard)
            EXPECT_TRUE(sound == "step_wood" || std::ranges::count(heardAtOnce, sound))
                << sound << " is late";
        return news;
    };
    // The expected sets mix both kinds of names: "Landing" is an effect, "jump" a sound. They are
    // compared whole, so an unexpected name fails as well as an absent one.
    EXPECT_EQ(after(EventPlayerJump(), watched), (Names{"Landing", "jump"}));
    EXPECT_EQ(after(EventPlayerRush(), watched), Names{"rush"});
    EXPECT_EQ(after(EventPlayerJump(), watched + 1), Names{"Landing"})
        << "the other ones are too many to hear";
    EventSkillReleaseEvent release;
    release.skillType = SkillType::Push;
    EXPECT_EQ(after(release, watched), (Names{"SkillPush", "push"}));
    release.skillType = SkillType::Pull;
    EXPECT_EQ(after(release, watched), (Names{"SkillPush", "pull"}));
    release.skillType = SkillType::Hit;
    EXPECT_EQ(after(release, watched), (Names{"SkillHit", "rush"}));
    // The effect of a dash lasts beyond the second in which it began, but its sound does not come
    // again. Only the strike below ends it.
    EXPECT_EQ(play(1), Names{"SkillHit"}) << "until it strikes";
    EventSkillHitEvent strike;
    strike.state = 2;
    EXPECT_EQ(after(strike, watched), (Names{"SkillHitOn", "hit"}));
    // The helper above filled in the player only on its own copy, so the event delivered directly
    // needs him here.
    release.PlayerRef = watched;
    // Both events fall into the same second. The names of the dash show up as well, so only the
    // sound of the blow is asked for.
    battle.Runners().Events().Deliver(release);
    EXPECT_TRUE(after(EventPlayerHitDown(), watched).contains("hit")) << "he is knocked down as he strikes";
    EXPECT_EQ(after(EventPlayerHitUp(), watched), Names{"hit_soft"});
    EXPECT_EQ(play(1), Names());

    // The sound belongs to the change of the state, so he has to enter the pipe before he can
    // leave it.
    for (const bool isInPipe : {true, false}) {
        Watched().roleAnimatState = isInPipe ? RoleAnimatState::Pipeline : RoleAnimatState::None;
        EXPECT_EQ(play(1), Names{isInPipe ? "pipe_in" : "pipe_out"});
    }
    round->Frame().Get<Lockstep::Transform3D>(controller->LocalPlayerRef).Position.Y += 2;
    EXPECT_EQ(play(1), (Names{"Landing", "land"}));

    // The event still holds the Hit skill and the watched player from above.
    battle.Runners().Events().Deliver(release);
    EXPECT_TRUE(play(1).contains("SkillHit"));
    RoleRules::Die(round->Frame(), Watched());
    Names back = play(3);
    back.erase("SkillHit");  // it may still be seen for a moment
    back.erase("fall");      // there is no ferry where the runner comes back
    EXPECT_EQ(back, (Names{"Rebirth", "rebirth"}));
    EXPECT_FALSE(play(1).contains("SkillHit")) << "his blow has ended with him";
}

// The rules let him sink into the ground for some ticks, and turn him at once.
TEST_F(PlayerViewTest, WhoLandsIsPressedFlatOnTheGround) {
    Begin("Map/Obstacles/Ferry", 1);
    Play(2);
    Lockstep::Transform3D& place = round->Frame().Get<Lockstep::Transform3D>(controller->LocalPlayerRef);
    // The outer object follows the simulation, even into the ground. Its child "Model" is the one
    // that is squeezed and kept above the ground, so the two are measured apart.
    const Engine::Transform& runner =
        controller->entityViewUpdater.GetView(controller->LocalPlayerRef)->Object().Transform();
    const Engine::Transform& figure = runner.Find("Model")->Transform();
    const float ground = runner.Position().Y;
    EXPECT_EQ(figure.LocalScale(), Engine::Vector3(1));
    // From here, one tick ends right above the ground, and the next one deep in it.
    place.Position.Y += Lockstep::Fixed(51) / 50;
    // These start at the values of a runner at rest, so each minimum records only how far he
    // departs from it.
    float deepest = 0, lowest = 0, flattest = 1;
    for (int i = 0; i < BotRound::TicksPerSecond; ++i) {
        Tick();
        deepest = std::min(deepest, runner.Position().Y - ground);
        lowest = std::min(lowest, figure.Position().Y - ground);
        flattest = std::min(flattest, figure.LocalScale().Y);
    }
    // Together these show that the test met its case: the runner sank more than 5 cm, while his
    // figure stayed within 1 cm of the ground and lost over 5 % of its height.
    EXPECT_LT(deepest, -0.05f);
    EXPECT_GT(lowest, -0.01f);
    EXPECT_LT(flattest, 0.95f);
    EXPECT_EQ(figure.LocalScale(), Engine::Vector3(1));
    EXPECT_NEAR(figure.LocalPosition().Y, 0, 0.001f);

    const Lockstep::FixedQuaternion back =
        Lockstep::FixedQuaternion::LookRotation(-(place.Rotation * Lockstep::FixedVector3::Forward));
    const Engine::Vector3 before = figure.Forward();
    // Gives 1 for the old direction, 0 for a right angle and -1 for the opposite one.
    const auto turned = [&] { return Engine::Vector3::Dot(figure.Forward(), before); };
    place.Rotation = back;
    Tick();
    Tick();
    // The frame has turned him by half a circle at once, but after two ticks the figure must have
    // turned less than a quarter.
    EXPECT_GT(turned(), 0);
    Play(1);
    EXPECT_NEAR(turned(), -1, 0.01f);
}

// One's own dash follows the predicted frame, which may turn out otherwise than it began.
TEST_F(PlayerViewTest, OnesOwnDashIsShownAsTheFrameTells) {
    Begin("Map/Meadow/Meadow", 1);
    // All bits are set, so the bot counts as a local player whatever his number is.
    round->Frame().SetLocalPlayers(~0u);
    Play(2);
    // A failed assertion leaves only this lambda, not the test. The tick at the end lets the view
    // see the dash begin before the caller goes on to change the frame.
    const auto dash = [&] {
        Watched().playerSkill.type = SkillType::Hit;
        RoleRules::ExecuteHitSkill(round->Frame(), Watched());
        ASSERT_EQ(Watched().skill.hit.state, 1);
        Tick();
    };
    // Asking takes a second of play, so asking twice looks at two seconds in a row.
    const auto isSeen = [&] { return Play(1).contains("SkillHit"); };
    const auto motion = [&] {
        const auto view = controller->entityViewUpdater.GetView(controller->LocalPlayerRef);
        return view->Object().FindComponent<Engine::Animator>()->Current().Hash;
    };
    dash();
    EXPECT_TRUE(isSeen());
    EXPECT_FALSE(isSeen()) << "it struck nobody";

    // The views are given up and made anew, and they meet a role whose dash lies in the past. They
    // must not show it as a new one.
    controller->entityViewUpdater.Observe(nullptr);
    controller->entityViewUpdater.Observe(&round->Game());
    EXPECT_FALSE(isSeen()) << "who comes back has dashed before";

    RoleRules::ExecuteHitSkill(round->Frame(), Watched());
    // Only the simulation moves here and no picture is drawn, so for the view the dash has begun
    // and ended between two pictures.
    for (int i = 0; i < BotRound::TicksPerSecond; ++i) round->Tick(battle.Runners().Events());
    EXPECT_FALSE(isSeen()) << "a long frame has passed over it";

    dash();
    // Stands for a corrected prediction: the dash was shown for one tick, and then the frame no
    // longer knows it. Both the effect and the motion must be taken back.
    RoleRules::CancelSkillHit(round->Frame(), Watched(), true);
    Tick();
    EXPECT_FALSE(isSeen()) << "in truth, he never dashed";
    EXPECT_EQ(motion(), Engine::NameHash("Walk"));

    dash();
    // Here too the effect ends, but the motion must not fall back to walking, as it does after a
    // cancelled dash.
    RoleRules::Hit(round->Frame(), Watched(), {0, 0, 100}, {});
    Tick();
    EXPECT_FALSE(isSeen());
    EXPECT_NE(motion(), Engine::NameHash("Walk")) << "he is knocked down as he dashes";
}

TEST_F(PlayerViewTest, AnEffectThatCouldNotBeLoadedIsTriedAgain) {
    Begin("Map/Obstacles/Ferry", 2);
    Play(2);
    EventSkillReleaseEvent push;
    push.PlayerRef = Watched().PlayerRef;
    push.skillType = SkillType::Push;
    // The failure comes first, so the second push shows that it was not remembered. The sound is
    // heard both times, for it does not depend on the effect.
    for (const std::string missing : {"SkillPush", ""}) {
        StageFight::missing = missing;
        battle.Runners().Events().Deliver(push);
        EXPECT_EQ(Play(1), missing.empty() ? (Names{"SkillPush", "push"}) : Names{"push"});
    }
}

TEST_F(PlayerViewTest, NobodyIsNamedWhoCannotBeSeen) {
    Begin("Map/Obstacles/Ferry", 2);
    Play(1);
    const auto view = controller->entityViewUpdater.GetView(controller->LocalPlayerRef);
    const ObjectHandle name = controller->PlayerNamePos.at(Watched().UUID);
    EXPECT_TRUE(name->IsActive());
    // The camera makes figures that stand in its way as faint as this.
    const auto figure = view->Object().FindComponent<Engine::FigureRenderer>();
    // Hidden first and shown afterwards, so the name must also come back. No tick passes in
    // between; a single picture has to be enough.
    for (const bool isSeen : {false, true}) {
        figure->Opacity = isSeen ? 1.0f : 0.2f;
        application.Loop().Step(std::chrono::milliseconds(16));
        EXPECT_EQ(name->IsActive(), isSeen);
    }
}

TEST_F(PlayerViewTest, TheBestOneHasALightAndPoses) {
    Begin("Map/Obstacles/Ferry", 2);
    Play(1);
    controller->Camera.LookAtPlayer(Watched().UUID);
    // The whole set is compared, so the light must come without any sound or other effect.
    EXPECT_EQ(Play(1), Names{"BestPlayerLight"});
    const auto view = controller->entityViewUpdater.GetView(controller->LocalPlayerRef);
    const auto animator = view->Object().FindComponent<Engine::Animator>();
    EXPECT_EQ(animator->Current().Hash, Engine::NameHash("ShowShowMale"));
    controller->Camera.StopLookAtPlayer();
    EXPECT_EQ(Play(1), Names());
    EXPECT_EQ(animator->Current().Hash, Engine::NameHash("Walk"));

    controller->Camera.LookAtPlayer(Watched().UUID);
    EXPECT_EQ(Play(1), Names{"BestPlayerLight"});
    // The pose ends here without StopLookAtPlayer, and the light must go out all the same.
    controller->Camera.RefreshCameraWhenStartRace();
    EXPECT_EQ(Play(1), Names()) << "the race has begun meanwhile";
}

}  // namespace
}  // namespace Fight
