/*
 * Checks the clips of the figures and the controllers that play them. Some tests put the bones of
 * a figure straight into a pose of a clip and measure where feet or hair are. Others drive the
 * animator with states and parameters and look at the state it reaches, or count the errors that
 * the application logs. The clips, moves and wardrobe are read once for all tests, while each test
 * has its own application and figure. The last test reads faulty files from a temporary folder.
 */
#include <algorithm>
#include <cmath>
#include <fstream>
#include <gtest/gtest.h>
#include <set>

#include "framework/core/base/Exceptions.h"
#include "platform/engine/Application.h"
#include "platform/engine/animation/Animator.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tools/art/figures/Figures.h"
#include "tools/art/figures/Motion.h"
#include "tools/art/figures/Moves.h"

namespace {

using namespace Art;
using Engine::AnimationClip;

class MotionTest : public testing::Test {
protected:
    // The name must be that of an existing clip, since the result of the search is dereferenced at
    // once.
    const AnimationClip& Clip(std::string_view name) const {
        return **std::ranges::find(clips, name, &AnimationClip::Name);
    }
    // Moves the bones to their places in the clip.
    void Show(const AnimationClip& clip, float time) {
        // Sample fills one pose for each bone, in the order of the bones in the clip, so the
        // buffer must have that size.
        std::vector<Engine::BonePose> poses(clip.Bones.size());
        clip.Sample(time, poses.data());
        for (std::size_t i = 0; i < poses.size(); ++i)
            figure->Visit(Engine::Search::Everything, [&](GameObject& object) {
                // Bones are matched by name. Those that the clip does not have keep the place from
                // an earlier call.
                if (object.Name() == clip.Bones[i])
                    object.Transform().SetLocal(poses[i].Position, poses[i].Rotation, poses[i].Scale);
            });
    }
    // The height of the lowest point of the heel and the toes.
    float HeightOf(const char* foot) {
        // Both points are 0.27 below the origin of the foot, one 0.18 in front of it and one 0.07
        // behind. The lower one counts, so a tilted foot is down as soon as its heel or its toes
        // are.
        const Matrix& place = figure->Transform().Find(foot)->Transform().ToWorld();
        return std::min(Vector3::Transform({0, -0.27f, 0.18f}, place).Y,
                        Vector3::Transform({0, -0.27f, -0.07f}, place).Y);
    }

    // Must stay before the application, whose log function adds to it: members are initialised in
    // this order, and a message may come while the application is being made.
    int errors = 0;
    Engine::Application application{
        {.show = [](const std::string&) {},
         .log = [this](Engine::LogLevel level,
                       const std::string&) { errors += level == Engine::LogLevel::Error; }}};
    // Made once, and shared by all tests.
    struct Stock {
        // The order matters here too: the wardrobe needs the palette, and the moves and clips need
        // the skeleton of the wardrobe.
        const Palette palette{"art/palette.txt"};
        const Wardrobe wardrobe{"art/figures", palette};
        const Moves moves{"art/figures", wardrobe.Skeleton()};
        const std::vector<std::shared_ptr<AnimationClip>> clips =
            Motion("art/figures", wardrobe.Skeleton()).MakeClips();
    };
    // The stock is made at the first call and lives until the program ends, so the references
    // below outlast each test. It is const because all tests see the same one.
    static const Stock& TheStock() {
        static const Stock stock;
        return stock;
    }
    const Wardrobe& wardrobe = TheStock().wardrobe;
    const Moves& moves = TheStock().moves;
    const std::vector<std::shared_ptr<AnimationClip>>& clips = TheStock().clips;
    const Moves::Controller& controller = moves.Battle();
    // Comes last because it needs the application, the wardrobe and the controller.
    const Handle<GameObject> figure = application.Scenes().Copy(
        *FigureMaker(application.Scenes(), wardrobe, controller).MakeSkeleton(Detail::Low));
};

// The sounds of steps are played at these times.
TEST_F(MotionTest, FeetLandWhenTheyAreHeard) {
    for (const char* name :
         {"Walk", "Run", "Wade", "PushedForward", "PushedBack", "PushedLeft", "PushedRight"}) {
        const auto isDown = [&](const char* foot, float time) {
            Show(Clip(name), time);
            return HeightOf(foot) < 0.015f;
        };
        // Each foot must still be up at the first time and down at the second, so it lands in
        // between. The right foot does the same as the left one 0.5 later: 0.06 and 0.19 become
        // 0.56 and 0.69.
        EXPECT_FALSE(isDown("body/hips/legL/footL", 0.06f)) << name;
        EXPECT_TRUE(isDown("body/hips/legL/footL", 0.19f)) << name;
        EXPECT_FALSE(isDown("body/hips/legR/footR", 0.56f)) << name;
        EXPECT_TRUE(isDown("body/hips/legR/footR", 0.69f)) << name;
    }
}

// The key of a toy may have made half a turn, and any other bone a whole turn, since that looks the same.
TEST_F(MotionTest, LoopsEndWhereTheyBegin) {
    for (const auto& clip : clips) {
        clip->Check();
        if (!clip->Loops) continue;
        for (std::size_t i = 0; i < clip->Bones.size(); ++i) {
            // Poses are stored frame after frame, with one for each bone. With 3 bones and 10
            // frames there are 30 poses, and the last frame begins at 27.
            const Engine::BonePose &first = clip->Poses[i],
                                   &last = clip->Poses[clip->Poses.size() - clip->Bones.size() + i];
            // The turn that leads from the first rotation to the last. Its W is the cosine of half
            // the angle: 1 or -1 for no turn or a whole one, 0 for half a turn. The limit of
            // 0.9995 allows about 3.6 degrees.
            const Quaternion turn = last.Rotation * Quaternion::Inverse(first.Rotation);
            const bool isHalfTurn = clip->Bones[i] == "key" && std::abs(turn.W) < 0.01f;
            EXPECT_TRUE(isHalfTurn || std::abs(turn.W) > 0.9995f) << clip->Name() << ' ' << clip->Bones[i];
            EXPECT_LT(Vector3::Distance(first.Position, last.Position), 0.001f) << clip->Name();
        }
    }
}

TEST_F(MotionTest, EachClipIsShownBySomebody) {
    std::set<std::string> shown;
    for (const auto& each : moves.All())
        for (const auto& clip : each->Clips()) shown.insert(clip->Name());
    for (const auto& clip : clips) {
        // Clips for boys or girls count under their common name: "IdleGirl" would be shown if a
        // controller has "Idle".
        std::string name = clip->Name();
        for (const std::string_view whose : {"Boy", "Girl"})
            if (name.ends_with(whose)) name.resize(name.size() - whose.size());
        EXPECT_TRUE(shown.contains(name)) << clip->Name();
    }
}

// The states that the lobby and windows use, by name.
TEST_F(MotionTest, WindowsFindTheirStates) {
    const auto animator = figure->GetComponent<Engine::Animator>();
    // Errors are not set back between the two controllers, so the count must stay 0 throughout.
    for (const Moves::Controller& each : {moves.Boys(), moves.Girls()}) {
        animator->SetController(each);
        EXPECT_EQ(animator->Current().Hash, Engine::NameHash("f_idle"));
        for (const char* state :
             {"f_idle1", "f_idle2", "f_idle3", "f_Show", "Match_Walk", "Matching01", "Matching02",
              "Matching03", "MatchSuccessful", "ShowShowFemale", "ShowWinMale", "ShowPassFemale"})
            animator->Play(state);
        EXPECT_EQ(errors, 0);

        // A window waits for the end of this state, which comes between two fades.
        animator->Play("f_Show");
        bool hasEnded = false;
        // At most 60 steps of 0.1 seconds, so a state that never returns to f_idle fails the test
        // instead of hanging it.
        for (int i = 0; i < 60 && animator->Current().Hash != Engine::NameHash("f_idle"); ++i) {
            animator->Advance(0.1f);
            // The end only counts in a step without a fade. If the fade back to f_idle began too
            // early, Time would not be seen at 1 or more outside a fade.
            hasEnded |= animator->Current().Time >= 1 && !animator->IsFading();
        }
        EXPECT_TRUE(hasEnded);
        EXPECT_EQ(animator->Current().Hash, Engine::NameHash("f_idle"));
    }
}

// The states that a battle uses, by name.
TEST_F(MotionTest, BattleFindsItsStates) {
    const auto animator = figure->GetComponent<Engine::Animator>();
    for (const char* state :
         {"Walk",           "Jump",         "HitDown",        "HitUp",          "HitMove",
          "HitFlyRoll",     "HitFlyStart",  "RushEnd_1",      "RushEnd_2",      "SkillPush",
          "SkillHit",       "SkillHitOn",   "SkillHitOff",    "ShowLoseFemale", "ShowLoseMale",
          "ShowPassFemale", "ShowPassMale", "ShowShowFemale", "ShowShowMale",   "ShowWinFemale",
          "ShowWinMale"})
        animator->CrossFade(Engine::NameHash(state), 0.1f);
    // The last argument is the layer; the states above are all on layer 0.
    animator->CrossFade(Engine::NameHash("Force"), 0.1f, 1);
    animator->CrossFade(Engine::NameHash("SkillPull"), 0.1f, 2);
    animator->CrossFade(Engine::NameHash("Layer2Normal"), 0.1f, 2);
    EXPECT_EQ(errors, 0);
    EXPECT_EQ(controller->Parameters.size(), 19u);
}

TEST_F(MotionTest, StatesFollowTheBattle) {
    const auto animator = figure->GetComponent<Engine::Animator>();
    // The steps build on each other: each starts in the state where the one before it ended, and
    // names only the parameters that change. Landing with a MoveSpeed of 6 is back in Walk after
    // 0.4 seconds, while landing with 0 is still in Land after 0.2 and needs the next step to
    // reach Walk.
    const struct {
        const char* Fade;  // empty for none
        std::vector<std::pair<const char*, float>> Parameters;
        float Seconds;
        const char* State;
        // The last two steps look at layer 2, which has states of its own beside those of layer 0.
        int Layer = 0;
    } steps[] = {
        {"", {{"MoveSpeed", 6}}, 0.1f, "Walk"},
        {"Jump", {{"IsGrounded", 0}, {"VerticalSpeed", 9}}, 0.3f, "Jump"},
        {"", {{"IsGrounded", 1}, {"VerticalSpeed", 0}}, 0.4f, "Walk"},
        {"", {{"IsGrounded", 0}, {"VerticalSpeed", -5}}, 0.4f, "Jump"},
        {"", {{"IsGrounded", 1}, {"MoveSpeed", 0}}, 0.2f, "Land"},
        {"", {}, 0.6f, "Walk"},
        {"", {{"IsRush", 1}}, 0.3f, "Rush"},
        {"RushEnd_2", {}, 1.5f, "RushEnd_2"},
        {"", {{"IsRush", 0}}, 0.3f, "Walk"},
        {"HitDown", {{"IsHited", 1}, {"HitDownDirect", 2}}, 1.0f, "HitMove"},
        {"", {{"IsHitRoll", 1}}, 0.3f, "HitRoll"},
        {"", {{"IsHitRoll", 0}}, 0.4f, "HitMove"},
        {"HitUp", {{"IsHited", 0}}, 1.2f, "Walk"},
        {"HitFlyStart", {}, 1.2f, "HitFlyRoll"},
        {"Walk", {{"ShowType", 12}}, 0.5f, "ShowWinFemale"},
        {"", {{"ShowType", 0}}, 0.5f, "Walk"},
        {"SkillPull", {{"IsSkillPull", 1}}, 1.0f, "SkillPullHold", 2},
        {"", {{"IsSkillPull", 0}}, 0.4f, "Layer2Normal", 2},
    };
    for (const auto& step : steps) {
        // Parameters are set before the fade, so that the new state never advances with the old
        // values.
        for (const auto& [name, value] : step.Parameters) animator->Set(name, value);
        // An empty text begins with its final zero, so this skips the fade. The 0.05 seconds are
        // over well before the shortest step with a fade, which takes 0.3.
        if (*step.Fade) animator->CrossFade(Engine::NameHash(step.Fade), 0.05f, step.Layer);
        // Time passes in small steps, as in a game, so that several transitions can follow each
        // other within one step of the table.
        for (float time = 0; time < step.Seconds; time += 0.02f) animator->Advance(0.02f);
        EXPECT_EQ(animator->Current(step.Layer).Hash, Engine::NameHash(step.State))
            << "after \"" << step.Fade << "\" comes no " << step.State;
    }
}

TEST_F(MotionTest, HairStaysBehind) {
    // In a fall, the hair is above the head; in a run, it is behind.
    const auto tip = [&](const char* clip) {
        Show(Clip(clip), 0.5f);
        const Matrix& tail = figure->Transform().Find("body/hips/chest/head/tail")->Transform().ToWorld();
        // Without the translation this is only the direction from the root of the tail to its tip,
        // so it does not matter how high the head is.
        return Vector3::Transform({0, -0.2f, -0.3f}, tail) - tail.Translation();
    };
    EXPECT_GT(tip("JumpDown").Y, tip("JumpUp").Y + 0.05f);
    EXPECT_LT(tip("Run").Z, tip("Idle").Z);
}

TEST_F(MotionTest, MistakesAreFoundWithFileAndLine) {
    const TempFolder folder;
    std::filesystem::create_directories(folder / "poses");
    std::filesystem::create_directories(folder / "clips");
    const auto write = [&](const char* name, const std::string& text) { folder.Write(name, text); };
    write("body.txt", "stands:\n  hips: 0 0 0 0.2\n");
    const struct {
        const char* Pose;
        const char* Clip;
        const char* Where;
    } cases[] = {
        {"  elbow: 1 2 3\n", "  0: Sit\n", "poses/a.txt:2:"},
        {"  head: 1 2\n", "  0: Sit\n", "poses/a.txt:2:"},
        {"  long: 0\n", "  0: Sit\n", "poses/a.txt:2:"},
        {"", "  0: Lie\n", "clips/a.txt:2:"},
        {"", "  0.5: Sit\n", "clips/a.txt:2:"},
        {"", "  0: Sit\n  0.5: Sit\n  0.4: Sit\n", "clips/a.txt:4:"},
        {"", "  0: Sit\n  2: Sit\n", "clips/a.txt:"},
        {"", "  seconds: 0\n  0: Sit\n", "clips/a.txt:2:"},
        {"", "  seconds: 1\n", "clips/a.txt:1:"},
    };
    for (const auto& [pose, clip, where] : cases) {
        // Both files are written anew each time, so no mistake is left over from the case before.
        write("poses/a.txt", std::string("Sit:\n") + pose);
        write("clips/a.txt", std::string("Rest:\n") + clip);
        try {
            // Reading alone must find the mistake; no clips are made here.
            const Motion motion(folder.Path(), wardrobe.Skeleton());
            ADD_FAILURE() << where << pose << clip;
        } catch (const Varnis::FormatException& error) {
            EXPECT_NE(std::string(error.what()).find(where), std::string::npos) << error.what();
        }
    }
}

}  // namespace
