/*
 * Keeps what one battle needs around its run: settings, services and the start of the run itself.
 * Settings are loaded when the battle is created, and services are made when somebody first asks
 * for them. The frames come from the game in FightStatus, so they can be null at any time between
 * runs.
 */
#include "app/battle/runtime/FightBase.h"

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/CommandBase.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/runtime/SkillBase.h"
#include "app/battle/runtime/TaskBase.h"
#include "app/battle/runtime/TeachBase.h"
#include "app/core/Log.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {
namespace {

template <class T>
T& GetOrMake(std::unique_ptr<T>& service) {
    // Made at the first use and kept as long as the battle, so the references given out stay good
    // until then.
    if (!service) service = std::make_unique<T>();
    return *service;
}

}  // namespace

// Defined here, where the services are complete types; the header only declares them, and their
// unique_ptr members need more to be destroyed.
FightBase::FightBase() = default;
FightBase::~FightBase() = default;

void FightBase::Initialized() {
    fightConfig = LoadSettings<FightConfigAsset>("FightConfig");
    // The paths of the other two settings stand in this one, so without it they stay null.
    if (!fightConfig) return;
    Quen::Log().Info("Load FightConfig Success");
    roleConfig = LoadSettings<RoleViewConfig>(fightConfig->roleConfigPath);
    skillConfig = LoadSettings<SkillConfigAsset>(fightConfig->skillConfigPath);
    if (skillConfig) Quen::Log().Info("Load SkillConfig Success");
}

void FightBase::LogCreation() {
    Quen::Log().Info("=====FightBase Creat=====");
}

const Simulation::Frame* FightBase::VerifiedFrame() {
    return Game() ? static_cast<const Simulation::Frame*>(Game()->VerifiedFrame()) : nullptr;
}

const Simulation::Frame* FightBase::PredictedFrame() {
    return Game() ? static_cast<const Simulation::Frame*>(Game()->PredictedFrame()) : nullptr;
}

Lockstep::Runner& FightBase::StartGame() {
    // Raised before FightInfo is read, so listeners can still change the values that the run
    // starts with.
    GameStartAction();
    const auto assets = std::make_shared<Lockstep::AssetDatabase>(Lockstep::DatabaseKind::Dynamic);
    // Listeners add their assets now, because the run takes the database with its start
    // parameters.
    DynamicAssetDBAction(*assets);
    FightInfo.StartParams.InitialDynamicAssets = assets;
    return BattleRuns::Instance().Runners().Start(FightInfo.ClientID, FightInfo.StartParams);
}

void FightBase::Dispose() {
    UpdateAction.Clear();
    LocalPlayerChanged.Clear();
    DynamicAssetDBAction.Clear();
}

SkillBase& FightBase::Skill() {
    return GetOrMake(skill_);
}
TaskBase& FightBase::Task() {
    return GetOrMake(task_);
}
TeachBase& FightBase::Teach() {
    return GetOrMake(teach_);
}
CommandBase& FightBase::Command() {
    return GetOrMake(command_);
}
InputBase& FightBase::Input() {
    return GetOrMake(input_);
}

}  // namespace Fight
