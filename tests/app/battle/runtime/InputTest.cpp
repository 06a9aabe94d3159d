#include "app/battle/runtime/SkillBase.h"
#include "tests/app/battle/runtime/LocalMatch.h"

namespace Fight {
namespace {

using namespace Simulation;
using namespace std::chrono_literals;
using Window::Key;

// A race of one, whose inputs a test reads tick by tick.
class InputTest : public LocalMatch {
protected:
    InputTest() {
        Prepare("Map/Promenade/Promenade", 0, 0, LevelType::Speed);
        runs.Runners().Callbacks().TickVerified.Add([this](const Lockstep::Game& game) {
            const auto& frame = static_cast<const Simulation::Frame&>(*game.VerifiedFrame());
            ticks.push_back(frame.Global().input[0]);
            isChange = frame.PlayerInputFlags(0) == Lockstep::InputFlags::Press;
        });
        FightModel::Instance().StartGame(0, false);
        AddCourse();
    }
    // Runs until the next tick, and returns its input.
    const Input& Tick() {
        const std::size_t count = ticks.size();
        while (ticks.size() == count) Frame(5ms);
        return ticks.back();
    }

    std::vector<Input> ticks;
    bool isChange = false;  // whether a button went down or up in the last tick
};

TEST_F(InputTest, KeysSteerOnceTheCourseIsThere) {
    Until(EGameplayState::Waiting);
    window->Press(Key::W);
    window->Press(Key::D);
    Frame();
    EXPECT_EQ(fight.Input().Joystickt, Engine::Vector3());
    Until(EGameplayState::InProgress);
    Tick();
    EXPECT_NEAR(fight.Input().Joystickt.Length(), 1, 1e-4f);
    const Lockstep::FixedVector2 direction = Tick().Direction;
    EXPECT_NEAR(direction.X.ToFloat(), 0.707f, 0.01f);
    EXPECT_NEAR(direction.Y.ToFloat(), 0.707f, 0.01f);
}

TEST_F(InputTest, ATapBetweenTwoTicksCountsForOne) {
    Until(EGameplayState::InProgress);
    InputBase& input = fight.Input();
    input.usePCInput = false;
    Tick();
    EXPECT_FALSE(Tick().Jump.IsDown());
    input.Jump = true;
    input.Jump = false;
    EXPECT_TRUE(Tick().Jump.IsDown());
    EXPECT_FALSE(Tick().Jump.IsDown());
    input.Jump = true;
    EXPECT_TRUE(Tick().Jump.IsDown());
    EXPECT_TRUE(isChange);
    EXPECT_TRUE(Tick().Jump.IsDown()) << "it is held";
    EXPECT_FALSE(isChange);
    input.Jump = false;
    input.Jump = true;
    input.Jump = false;
    EXPECT_FALSE(Tick().Jump.IsDown()) << "it was let go before the second tap";
    EXPECT_TRUE(isChange);
    EXPECT_TRUE(Tick().Jump.IsDown());
    EXPECT_FALSE(Tick().Jump.IsDown());
}

TEST_F(InputTest, LocksHoldUntilAllAreGoneAndTheNextMatchHasNone) {
    Until(EGameplayState::InProgress);
    InputBase& input = fight.Input();
    input.usePCInput = false;
    input.Joystickt = {0, 0, 1};
    input.LockJump = 2;
    input.lockJoystickt = 1;
    Tick();
    input.Jump = true;
    input.Jump = false;
    EXPECT_FALSE(Tick().Jump.IsDown());
    EXPECT_EQ(Tick().Direction, Lockstep::FixedVector2());
    EXPECT_EQ(input.Joystickt.Z, 1);
    input.LockJump = 1;
    input.lockJoystickt = 0;
    input.Jump = true;
    EXPECT_FALSE(Tick().Jump.IsDown());
    EXPECT_EQ(Tick().Direction.Y, Lockstep::Fixed(1));
    input.LockJump = 0;
    input.Jump = false;
    EXPECT_FALSE(Tick().Jump.IsDown()) << "a press that was locked is over";

    input.lockCameraX = 3;
    runs.Runners().ShutdownAll();
    Frame();
    FightModel::Instance().StartGame(0, false);
    EXPECT_EQ(input.lockCameraX, 0);
}

TEST_F(InputTest, ASkillIsReadyAgainAfterItsTime) {
    fight.FightInfo.RuntimePlayer.skill = {.type = SkillType::Push, .maxCD = Lockstep::Fixed(5)};
    const SkillBase& skill = fight.Skill();
    EXPECT_FALSE(skill.CanSkill(SkillType::None)) << "nobody is there";
    Until(EGameplayState::InProgress);
    Until([&] { return skill.CanSkill(SkillType::None); });
    EXPECT_EQ(skill.GetCd(SkillType::Hit), -1);
    EXPECT_FALSE(skill.CanSkill(SkillType::Hit));
    fight.Input().usePCInput = false;
    fight.Input().Skill = true;
    Until([&] { return skill.GetCd(SkillType::Push) > 4; });
    fight.Input().Skill = false;
    EXPECT_FALSE(skill.CanSkill(SkillType::None));
    const float left = skill.GetCd(SkillType::None);
    for (int i = 0; i < 100; ++i) Frame();
    EXPECT_NEAR(skill.GetCd(SkillType::None), left - 2, 0.1f);
}

}  // namespace
}  // namespace Fight
