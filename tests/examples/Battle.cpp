// Declares the names that the examples in the headers of battles use.

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/session/FightRuntime.h"
#include "app/battle/session/MatchManager.h"
#include "app/battle/session/StoryReports.h"
#include "app/battle/session/WeakOutShow.h"
#include "app/battle/view/ClearSight.h"
#include "app/battle/view/EntityViewUpdater.h"
#include "app/battle/view/FightController.h"
#include "app/battle/view/FightEffect.h"
#include "app/battle/view/Lookout.h"

using namespace Quen;
using Fight::FightBase;
using Fight::FightRuntime;
using Simulation::EGameplayState;

void FightBaseExample() {
#include "app/battle/runtime/FightBase.h.example"
}

void BattleWayExample(void (*ShowRound)(int round)) {
#include "app/battle/session/BattleWay.h.example"
}

void MatchManagerExample(const std::string& appId) {
#include "app/battle/session/MatchManager.h.example"
}

void BattleRoomExample(const std::string& appId) {
#include "app/battle/session/BattleRoom.h.example"
}

void RaceResultsExample(int userId, void (*ShowPlace)(int rank)) {
#include "app/battle/session/RaceResults.h.example"
}

void SoloGameExample(){
#include "app/battle/session/SoloGame.h.example"
}

Varnis::Task<> StoryReportsExample(StoryReports& reports, const StoryReports::Result& result) {
#include "app/battle/session/StoryReports.h.example"
}

void FightControllerExample(int userId) {
    using Fight::FightController;
#include "app/battle/view/FightController.h.example"
}

void StandingsExample(int userId, void (*ShowPlace)(int rank)) {
    using Fight::FightController;
#include "app/battle/runtime/Standings.h.example"
}

void RaceCameraExample(Fight::FightController& course, float seconds, int userId) {
#include "app/battle/view/RaceCamera.h.example"
}

void ClearSightExample(Fight::ClearSight& clearSight, const Engine::Camera& camera,
                       const Engine::Handle<Engine::GameObject>& runner, float seconds) {
#include "app/battle/view/ClearSight.h.example"
}

void LookoutExample(Fight::Lookout& lookout, Engine::Transform& pivot, const Engine::Vector3& runner,
                    std::optional<float> groundBelow, float yaw, float seconds) {
#include "app/battle/view/Lookout.h.example"
}

void FigureQueueExample(Fight::FigureQueue& figures, int userId, int playerRef,
                        void (*Show)(const Fight::ObjectHandle& figure)) {
    using Fight::ObjectHandle;
#include "app/battle/runtime/FigureQueue.h.example"
}

void WeakOutShowExample(double seconds, bool hasNext){
#include "app/battle/session/WeakOutShow.h.example"
}

Varnis::Task<> BattleModelsExample(BattleModels& models, Varnis::Ref<PartMap> worn, int userId,
                                   Engine::GameObject& stage) {
#include "app/battle/session/BattleModels.h.example"
}

void FightEffectExample(Engine::Scenes& scenes, const Fight::ObjectHandle& loaded) {
    using Fight::FightEffect;
#include "app/battle/view/FightEffect.h.example"
}

void EntityViewUpdaterExample(const Fight::ObjectHandle& object, Lockstep::Game& game, float frameSeconds) {
    using Fight::EntityViewUpdater;
#include "app/battle/view/EntityViewUpdater.h.example"
}
