#include "tools/race/Race.h"

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/FightModel.h"
#include "framework/core/base/Exceptions.h"
#include "platform/engine/Application.h"
#include "simulation/model/text/BattleData.h"
#include "tools/art/course/CourseMaker.h"
#include "tools/art/fonts/FontSource.h"

namespace Race {

using Fight::BattleRuns;
using Fight::FightBase;
using Fight::FightModel;
using Simulation::Course;
using Simulation::EGameplayState;
using Simulation::EPlayerType;
using Simulation::LevelType;

namespace {

constexpr int Bots = 15;
constexpr int FlightSeconds = 5;
constexpr float SecondsBetweenRounds = 2.5f;

// Static, since a course refers to its name during the whole run of the program.
std::string& NameOfCourse() {
    static std::string name;
    return name;
}

// The course is made from the data each time, so that every change is visible.
void AddCourse(Engine::Scenes& scenes, const std::string& map) {
    const Art::Palette palette("art/palette.txt");
    const auto font = std::make_shared<Engine::FontAsset>(Art::ReadFontSource("art/fonts/game.txt"));
    Art::CourseMaker maker(scenes, palette, BattleRuns::Instance().Assets(), font);
    const auto original = maker.MakeCourse(map);
    maker.Finish();
    const auto course = scenes.Copy(*original);
    course->SetName(original->Name());
    original->Destroy();
}

}  // namespace

Course FindCourse(const std::string& name) {
    for (const Course& course : Simulation::Courses)
        if (course.Map.ends_with("/" + name)) return course;
    for (const std::string& map : {"Map/" + name + "/" + name, "Map/Obstacles/" + name})
        if (BattleRuns::Instance().GetDetsimAsset(map)) {
            NameOfCourse() = map;
            return {NameOfCourse(), LevelType::Speed, 120};
        }
    throw Varnis::ArgumentException("data/battle has no map " + name);
}

void Build(Engine::Scenes& scenes, const Course& course) {
    AddCourse(scenes, std::string(course.Map.substr(course.Map.find('/') + 1)));
    scenes.Create("Round")->AddComponent<Round>(course);
}

void Round::OnCreated() {
    Prepare();
    FightModel::Instance().StartGame(0, false);
    controller_ = Object().Home().Create("FightController")->AddComponent<Fight::FightController>();
}

void Round::Prepare() const {
    Fight::FightInfo& info = FightBase::Inst()->FightInfo;
    const Lockstep::AssetDatabase& assets = BattleRuns::Instance().Assets();
    info.RuntimeConfig = std::make_shared<Simulation::RuntimeConfig>();
    Simulation::RuntimeConfig& config = *info.RuntimeConfig;
    config.Seed = 7;
    Simulation::SetMap(config, assets, *Simulation::FindBattleAsset(assets, course_.Map));
    config.LevelType = course_.Type;
    config.MaxTime = course_.MaxTime;
    config.GameMode = Simulation::GameMode::CommonMatch;
    config.isNormal = true;
    config.WaitingTime = FlightSeconds + 1;
    config.StartTime = 3;
    config.PlayerCount = Bots + 1;
    config.MaxPassCount = (Bots + 1) / 2;
    for (int i = 0; i < Bots; ++i)
        config.AIPlayers.push_back(
            Simulation::MakePlayer(assets, EPlayerType::AI, 101 + i, "Bot " + std::to_string(i)));
    info.RuntimePlayer = Simulation::MakePlayer(assets, EPlayerType::Player, 1, "You");
    info.StartParams = {};
    info.StartParams.RuntimeConfig = info.RuntimeConfig;
    info.ClientID = "you";
}

void Round::OnUpdate() {
    const EGameplayState state = FightBase::FightState();
    if (state != std::exchange(state_, state)) {
        if (state == EGameplayState::Waiting) controller_->Camera.PlayFreeCamera(FlightSeconds);
        if (state == EGameplayState::InProgress) controller_->Camera.RefreshCameraWhenStartRace();
    }
    isOver_ |= state == EGameplayState::Finished;
    if (!isOver_) return;
    sinceEnd_ += static_cast<float>(Object().Home().Loop().FrameSeconds());
    if (sinceEnd_ > SecondsBetweenRounds) Object().Home().Load(0);
}

void Round::OnDestroyed() {
    BattleRuns::Instance().Runners().ShutdownAll();
}

}  // namespace Race
