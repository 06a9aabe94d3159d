#include <set>

#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "framework/uikit/lists/List.h"
#include "tests/app/headless/Finger.h"
#include "tests/app/headless/Together.h"

namespace Quen {
namespace {

Kui::Ref<Kui::Component> Place(int index) {
    const auto room = UIManager::Instance().GetUI(UITag::SimulationTrainRoom);
    return room ? room->View()->Child<Kui::List>("teamMemberList")->RowAt(index) : nullptr;
}
bool AreThere(const char* controller, const char* page) {
    return Place(0) && Place(0)->Controller(controller)->SelectedPage() == page &&
           Place(1)->Controller(controller)->SelectedPage() == page;
}

void TrainTogether(ClientProcess& process) {
    process.Until([&] { return process.Client.IsAtHome(); });
    Finger finger(process);
    UIManager::Instance().OpenUI(UITag::SimulationTrainRoom);
    process.Until([] { return AreThere("isFree", "no"); });
    std::set<std::string> names;
    for (const int place : {0, 1}) names.insert(Place(place)->Child("playerNameTxt")->Text());
    EXPECT_EQ(names, (std::set<std::string>{"ann", "bob"}));
    finger.Tap("prepareBtn");
    process.Until([] { return AreThere("showPrepary", "yes"); });
    if (process.Name == "ann") finger.Tap("startMatchBtn");
    process.Until([&] { return process.Client.IsOver(); });
    process.Until([&] {
        for (const char* const button : {"fullscreen_bgBackBtn", "MainContent/backBtn"})
            finger.TryTap(button);
        return UIManager::Instance().IsOnTop(UITag::SimulationTraining);
    });
    if (testing::Test::HasFailure()) throw Varnis::Exception("They have lost each other");
}

TEST(TrainingRoom, WhoeverComesTrainsWithTheOthers) {
    Together together;
    ASSERT_NO_FATAL_FAILURE(together.Play({"ann", "bob"}, TrainTogether));
    together.ExpectSameRankings("ann", "bob", 1);
    together.ExpectAllRan({"ann", "bob"});
}

}  // namespace
}  // namespace Quen
