#include "app/battle/runtime/FightController.h"
#include "app/battle/runtime/FightModel.h"
#include "app/battle/runtime/TeachBase.h"
#include "simulation/headless/CoursePlayer.h"
#include "simulation/headless/MatchSetup.h"
#include "tools/pictures/PictureFight.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using namespace Engine;

constexpr int Width = 960, Height = 540;
constexpr double FrameSeconds = 1.0 / 30;

// Somebody alone on the course of the tutorial, as the game shows it.
class FirstSteps {
public:
    FirstSteps() {
        studio_.Camera().SetEnabled(false);
        fight_.Take(stock_);
        Simulation::RuntimeConfig& config = *fight_.FightInfo.RuntimeConfig;
        Simulation::SetMap(config, stock_.Assets(),
                           *Fight::BattleRuns::Instance().GetDetsimAsset("Map/FirstSteps/FirstSteps"));
        config.LevelType = Simulation::LevelType::Speed;
        config.isNormal = true;
        config.PlayerCount = 1;
        fight_.FightInfo.RuntimePlayer =
            Simulation::MakePlayer(stock_.Assets(), Simulation::EPlayerType::Player, 1, "");
        fight_.FightInfo.StartParams.RuntimeConfig = fight_.FightInfo.RuntimeConfig;
        Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Add([this](Lockstep::InputPoll& poll) {
            const auto& frame = static_cast<const Simulation::Frame&>(*poll.Game.VerifiedFrame());
            poll.Set(player_.Play(frame, poll.Player));
        });
        Fight::FightModel::Instance().StartGame(0, false);
        course_ = stock_.MakeCourse("FirstSteps/FirstSteps")->AddComponent<Fight::FightController>();
    }
    ~FirstSteps() { Fight::BattleRuns::Instance().Runners().ShutdownAll(); }

    // When that step has been shown for so many seconds, and the player looks there.
    std::shared_ptr<Texture> Take(int step, double seconds, float yaw) {
        const auto camera = fight_.CameraRoot->FindComponent<Engine::Camera>(Search::Everything);
        // Nobody has to draw what nobody sees.
        camera->SetEnabled(false);
        while (Step() < step) {
            studio_.Frame(FrameSeconds);
            if (Step() == 0) fight_.Teach().SendCommand_NextStep();
        }
        for (; seconds > 0; seconds -= FrameSeconds) {
            course_->cameraControl->SetRotateX(yaw);
            studio_.Frame(FrameSeconds);
        }
        camera->SetEnabled(true);
        return studio_.Take();
    }

private:
    static int Step() {
        const Lockstep::Game* const game = Fight::FightBase::Game();
        const auto* const teach =
            game ? game->VerifiedFrame()->TryGetSingleton<Simulation::Teach>() : nullptr;
        return teach ? teach->stepIndex : -1;
    }

    Studio studio_{{.size = {Width, Height}}};
    PictureStock stock_{studio_.Scenes()};
    PictureFight& fight_ = Fight::FightBase::Creat<PictureFight>();
    Simulation::CoursePlayer player_;
    Handle<Fight::FightController> course_;
};

}  // namespace

void DrawFirstSteps(const std::filesystem::path& file) {
    struct Moment {
        int Step;
        double Seconds;
        float Yaw;
    };
    constexpr std::array moments = {Moment{2, 1, 0}, Moment{6, 0.3, 90}, Moment{7, 1.2, 90},
                                    Moment{9, 2.2, 0}};
    FirstSteps steps;
    const auto sheet = Texture::Create(2 * Width, 2 * Height);
    for (int i = 0; i < static_cast<int>(moments.size()); ++i) {
        const Moment& moment = moments[static_cast<std::size_t>(i)];
        sheet->SetPixels(i % 2 * Width, (1 - i / 2) * Height,
                         *steps.Take(moment.Step, moment.Seconds, moment.Yaw), 0, 0, Width, Height);
    }
    Studio::Save(*sheet, file);
}

}  // namespace Pictures
