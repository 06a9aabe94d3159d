#include "platform/lockstep/physics/Collider3D.h"
#include "tests/simulation/rules/match/MatchFrame.h"

namespace Simulation::Testing {
namespace {

using Lockstep::EntityRef;

// A tutorial with these steps, followed by the only player.
struct Lesson : MatchFrame {
    struct Step {
        TeachType Type;
        std::vector<std::int32_t> Values = {};
    };
    explicit Lesson(const std::vector<Step>& steps) {
        auto& heap = Made->Heap();
        auto& teach = Made->GetOrAddSingleton<Simulation::Teach>();
        teach.steps = heap.AllocateList<TeachData>();
        for (const Step& step : steps) {
            TeachData data{.teachType = step.Type};
            if (!step.Values.empty()) {
                data.values = heap.AllocateList<std::int32_t>();
                for (const std::int32_t value : step.Values) heap.Resolve(data.values).Add(value);
            }
            heap.Resolve(teach.steps).Add(data);
        }
        Made->Enable<TeachSystem>();
        TeachRules::Initialize(*Made, teach);
        Made->GetPlayerInput(0).CameraYaw = 180;
        Character = Race(1)[0];
    }
    Simulation::Teach& Teach() const { return Made->GetSingleton<Simulation::Teach>(); }
    // A tick with this input of the player.
    void Play(bool jump, bool walks, int yaw = 0) {
        Made->BeginTick();
        Input input;
        input.Jump = jump;
        input.Direction.Y = walks;
        input.CameraYaw = yaw;
        Made->SetPlayerInput(0, input);
        Made->Update();
    }
    EntityRef Character;
};

TEST(Teach, GoesStepByStep) {
    Lesson lesson(
        {{TeachType::Talk}, {TeachType::ShowArea, {4}}, {TeachType::EnterArea, {4}}, {TeachType::Jump}});
    const EntityRef shown = lesson->Create(), hidden = lesson->Create();
    for (const EntityRef area : {shown, hidden}) {
        lesson->Add<Lockstep::Collider3D>(area);
        lesson->Add<TeachArea>(area).ID = area == shown ? 4 : 5;
    }
    EXPECT_EQ(lesson.Teach().stepIndex, 0);
    TeachRules::NextStep(*lesson, lesson.Teach());
    EXPECT_EQ(lesson.Teach().stepIndex, 2) << "areas are shown at once";
    EXPECT_FALSE(lesson->Get<Lockstep::Collider3D>(shown).IsDisabled);
    EXPECT_TRUE(lesson->Get<Lockstep::Collider3D>(hidden).IsDisabled);

    TeachRules::EnterArea(*lesson, lesson.Teach(), lesson->Get<TeachArea>(hidden));
    EXPECT_EQ(lesson.Teach().stepIndex, 2);
    TeachRules::EnterArea(*lesson, lesson.Teach(), lesson->Get<TeachArea>(shown));
    EXPECT_EQ(lesson.Teach().stepIndex, 3);
    lesson.Play(false, true);
    EXPECT_EQ(lesson.Teach().stepIndex, 3);
    lesson.Play(true, false);
    EXPECT_EQ(lesson.Teach().stepIndex, 4);
    EXPECT_EQ(lesson.Teach().mainTeachData.teachType, TeachType::None);
}

TEST(Teach, AnyWideLookWillDo) {
    const struct {
        int From, To;
        bool Done;
    } cases[] = {{0, 40, false}, {0, 50, true},    {0, 320, false},   {0, 310, true},
                 {0, 180, true}, {350, 30, false}, {350, 40, true},   {170, 130, false},
                 {10, 0, false}, {10, 320, true},  {200, 200, false}, {200, 20, true}};
    for (const auto& one : cases) {
        Lesson lesson({{TeachType::Talk}, {TeachType::Camera}});
        TeachRules::NextStep(*lesson, lesson.Teach());
        lesson.Play(false, false, one.From);
        EXPECT_EQ(lesson.Teach().stepIndex, 1);
        lesson.Play(false, false, one.To);
        EXPECT_EQ(lesson.Teach().stepIndex, one.Done ? 2 : 1) << one.From << ' ' << one.To;
    }
}

TEST(Teach, TheWorldStandsStillBetweenJumpAndRush) {
    Lesson lesson({{TeachType::Rush}, {TeachType::Rush}});
    const auto isFrozen = [&] {
        EXPECT_NE(lesson->IsEnabled<Lockstep::PhysicsSystem3D>(),
                  RoleRules::Is(lesson.Role(lesson.Character), RoleRules::UnKcc));
        return !lesson->IsEnabled<Lockstep::PhysicsSystem3D>();
    };
    RoleRules::Set(lesson.Role(lesson.Character), RoleRules::IsGrounded, true);
    lesson.Play(true, true);
    for (int i = 0; i < 12; ++i) lesson.Play(i > 5, true);
    EXPECT_FALSE(lesson->GetPlayerInput(0).Jump.IsDown()) << "there is no second jump";
    EXPECT_FALSE(isFrozen());
    for (int i = 0; i < 8; ++i) lesson.Play(false, true);
    EXPECT_TRUE(isFrozen());
    EXPECT_EQ(lesson->GetPlayerInput(0).Direction.Y, 0);
    lesson.Play(true, false, 90);
    EXPECT_FALSE(isFrozen());
    const auto stick = lesson->GetPlayerInput(0).Direction;
    const auto way = Lockstep::FixedQuaternion::AngleAxis(90, Lockstep::FixedVector3::Up) *
                     Lockstep::FixedVector3(stick.X, 0, stick.Y);
    const auto ahead = lesson->Get<Lockstep::Transform3D>(lesson.Character).Forward();
    EXPECT_LT((way - ahead).Length(), Lockstep::Fixed::Half) << "he dives to where he looks";
    EXPECT_EQ(lesson.Teach().stepIndex, 1);

    // The physics run again if the character disappears in the middle of a lesson,
    lesson.Play(false, false);
    lesson.Play(true, true);
    for (int i = 0; i < 20; ++i) lesson.Play(false, true);
    EXPECT_TRUE(isFrozen());
    lesson->Destroy(lesson.Character);
    lesson.Tick();
    EXPECT_TRUE(lesson->IsEnabled<Lockstep::PhysicsSystem3D>());
    // and also if the lesson disappears with its map.
    lesson->Disable<Lockstep::PhysicsSystem3D>();
    for (const auto [entity, teach] : lesson->Walk<Simulation::Teach>()) lesson->Destroy(entity);
    lesson.Tick();
    EXPECT_TRUE(lesson->IsEnabled<Lockstep::PhysicsSystem3D>());
}

TEST(Teach, OnePressEndsOneLesson) {
    Lesson lesson({{TeachType::Rush}, {TeachType::Jump}});
    RoleRules::Set(lesson.Role(lesson.Character), RoleRules::IsGrounded, true);
    lesson.Play(true, true);
    for (int i = 0; i < 20; ++i) lesson.Play(false, true);
    lesson.Play(true, true);
    EXPECT_EQ(lesson.Teach().stepIndex, 1);
    lesson.Play(false, true);
    lesson.Play(true, true);
    EXPECT_EQ(lesson.Teach().stepIndex, 2);
}

TEST(Teach, ABotHasNoInputToWaitFor) {
    Lesson lesson({{TeachType::Camera}});
    lesson.Role(lesson.Character).PlayerRef = 501;
    lesson->GetPlayerInput(0).CameraYaw = 0;
    lesson.Lines.clear();
    lesson.Tick(3);
    EXPECT_TRUE(lesson.Lines.empty()) << lesson.Lines[0];
    EXPECT_EQ(lesson.Teach().stepIndex, 0);
}

}  // namespace
}  // namespace Simulation::Testing
