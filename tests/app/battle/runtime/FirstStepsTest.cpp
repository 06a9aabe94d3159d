#include "app/battle/runtime/TeachBase.h"
#include "tests/app/battle/runtime/LocalMatch.h"

namespace Fight {
namespace {

using namespace Simulation;

// The tutorial, as somebody plays it who hears every line out.
class FirstSteps : public LocalMatch {
protected:
    FirstSteps() {
        Prepare("Map/FirstSteps/FirstSteps", 0, 0, LevelType::Speed);
        fight.FightInfo.RuntimeConfig->MaxTime = 180;
        fight.Teach().TeachChangedAction.Add([this](const TeachChangeData& change) {
            if (change.newData) lessons.push_back(change.newData->tableID);
            printf("%f %d: %d -> %d\n", FightBase::FightStateTime().ToFloat(), change.ID, change.oldData ? (int)change.oldData->Type : -1, change.newData ? (int)change.newData->Type : -1);
        });
        FightModel::Instance().StartGame(0, false);
    }
    std::vector<int> lessons;
};

TEST_F(FirstSteps, LeadThroughAllLessons) {
    LetPlay();
    FightController& course = AddCourse();
    Until(EGameplayState::InProgress);
    Frame();
    fight.Teach().SendCommand_NextStep();
    for (int i = 0; i < 9000 && !course.IsPassPlayer(Self); ++i) {
        Frame();
        if (i % 25 == 0 && course.LocalRole()) {
            const auto& p = Now().Get<Lockstep::Transform3D>(course.LocalPlayerRef).Position;
            printf("  %.1f  %.1f %.1f %.1f\n", FightBase::FightStateTime().ToFloat(), p.X.ToFloat(), p.Y.ToFloat(), p.Z.ToFloat());
        }
    }
    EXPECT_TRUE(course.IsPassPlayer(Self));
}

}  // namespace
}  // namespace Fight
