#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBaseDebug.h"
#include "app/battle/runtime/FightController.h"
#include "app/battle/runtime/FightModel.h"
#include "app/battle/runtime/TeachBase.h"
#include "framework/engine/PathIndexer.h"
#include "simulation/headless/CoursePlayer.h"
#include "simulation/headless/MatchSetup.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using namespace Engine;
using Simulation::TeachType;

// Somebody alone on the course of the tutorial, as the game shows it.
class FirstSteps {
public:
    FirstSteps() {
        studio_.Camera().SetEnabled(false);
        Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
        Kavra::Client::Engine::PathIndexer::Res = "build/art/res/";
        Fight::FightBaseDebug& fight = Fight::FightBase::Creat<Fight::FightBaseDebug>();
        Fight::BattleRuns& runs = Fight::BattleRuns::Instance();
        Simulation::RuntimeConfig& config = *fight.FightInfo.RuntimeConfig;
        Simulation::SetMap(config, runs.Assets(), *runs.GetDetsimAsset("Map/FirstSteps/FirstSteps"));
        config.LevelType = Simulation::LevelType::Speed;
        config.isNormal = true;
        config.PlayerCount = 1;
        fight.FightInfo.RuntimePlayer =
            Simulation::MakePlayer(runs.Assets(), Simulation::EPlayerType::Player, 1, "");
        fight.FightInfo.StartParams.RuntimeConfig = fight.FightInfo.RuntimeConfig;
        runs.Runners().Callbacks().PollInput.Add([this](Lockstep::InputPoll& poll) {
            poll.Set(
                player_.Play(static_cast<const Simulation::Frame&>(*poll.Game.VerifiedFrame()), poll.Player));
        });
        Fight::FightModel::Instance().StartGame(0, false);

        const auto scene = fight.Resource().Load<SceneTemplate>("scene", "FirstSteps");
        studio_.Scenes().Add("FirstSteps");
        studio_.Frame();
        studio_.Scenes().SetActive(*studio_.Scenes().FindScene("FirstSteps"));
        studio_.Scenes().Create("FightController")->AddComponent<Fight::FightController>();
    }
    // Until that step has been shown for so many seconds.
    std::shared_ptr<Texture> Take(int step, double seconds) {
        // Nobody looks until then.
        const auto camera =
            Fight::FightBase::Inst()->CameraRoot->FindComponent<Engine::Camera>(Search::Everything);
        camera->SetEnabled(false);
        while (Step() < step) {
            studio_.Frame(0.03);
            if (Step() == 0) Fight::FightBase::Inst()->Teach().SendCommand_NextStep();
        }
        for (double passed = 0; passed < seconds; passed += 0.03) studio_.Frame(0.03);
        camera->SetEnabled(true);
        return studio_.Take();
    }

private:
    static int Step() {
        const auto* const game = Fight::FightBase::Game();
        const auto* const teach =
            game ? game->VerifiedFrame()->TryGetSingleton<Simulation::Teach>() : nullptr;
        return teach ? teach->stepIndex : -1;
    }

    Studio studio_{{.size = {960, 540}}};
    Simulation::CoursePlayer player_;
};

}  // namespace

void DrawFirstSteps(const std::filesystem::path& file) {
    FirstSteps steps;
    const auto sheet = Texture::Create(1920, 1080);
    int number = 0;
    for (const auto& [step, seconds] :
         {std::pair(2, 1.0), std::pair(4, 0.5), std::pair(7, 1.2), std::pair(9, 0.6)}) {
        sheet->SetPixels(number % 2 * 960, (1 - number / 2) * 540, *steps.Take(step, seconds), 0, 0, 960,
                         540);
        ++number;
    }
    Studio::Save(*sheet, file);
}

}  // namespace Pictures
