#pragma once

#include <memory>

#include "app/battle/runtime/FightInfo.h"
#include "app/battle/runtime/Services.h"
#include "app/battle/runtime/ViewSettings.h"
#include "app/core/Singleton.h"
#include "base/events/Event.h"
#include "platform/lockstep/run/Game.h"
#include "simulation/model/Enumerations.schema.h"

namespace Simulation {
class Frame;
}

namespace Fight {

class CommandBase;
class EntityView;
class FightBase;
class FightController;
class InputBase;
class SkillBase;
class TaskBase;
class TeachBase;

// Events that the view raises for the game around it. The numbers are those of the client's events.
enum class EventDispatchType { None = 0, EnterAccelerationBand = 1, Rush = 2 };

// The state of the battle, for everything that shows it. FightModel updates it once a frame.
struct FightStatus : Quen::Singleton<FightStatus> {
    std::unique_ptr<FightBase> Inst;
    Lockstep::Game* Game = nullptr;
    Simulation::EGameplayState FightState{};
    Lockstep::Fixed FightStateTime;
    // False on a client that shows nothing: its battles run the same, without a view.
    bool IsShown = true;
};

// The battle as its view sees it: starts runs, tells their state, and gives access to the services of the
// game around it. There is one at a time; Creat disposes of the one before:
//
//     FightBase::Creat<FightRuntime>();
//     if (FightBase::FightState() == EGameplayState::InProgress) FightBase::Inst()->Input().Jump = true;
class FightBase : public Varnis::ListenerOwner {
public:
    FightBase();
    virtual ~FightBase();

    template <class T, class... Arguments>
    static T& Creat(Arguments&&... arguments) {
        FightStatus& status = FightStatus::Instance();
        if (status.Inst) status.Inst->Dispose();
        auto made = std::make_unique<T>(std::forward<Arguments>(arguments)...);
        T& fight = *made;
        status.Inst = std::move(made);
        fight.LogCreation();
        fight.Initialized();
        return fight;
    }
    // Null before the first Creat.
    static FightBase* Inst() { return FightStatus::Instance().Inst.get(); }

    // ---- The state of the battle, updated once a frame

    // Null when no run is in progress.
    static Lockstep::Game* Game() { return FightStatus::Instance().Game; }
    // The verified frame has the confirmed inputs of everybody. The predicted one is what the player sees; it
    // can be some ticks ahead. Both are null without a game.
    static const Simulation::Frame* VerifiedFrame();
    static const Simulation::Frame* PredictedFrame();
    static Simulation::EGameplayState FightState() { return FightStatus::Instance().FightState; }
    // Seconds since FightState began.
    static Lockstep::Fixed FightStateTime() { return FightStatus::Instance().FightStateTime; }
    // Null when no course is loaded. Code below the view uses WatchedCourse::Current instead.
    static FightController* FightCtrl();
    static bool IsShown() { return FightStatus::Instance().IsShown; }

    // ---- The run

    Fight::FightInfo FightInfo;
    // Starts a run with the values in FightInfo.
    Lockstep::Runner& StartGame();
    // FightModel calls this once a frame while a course is loaded.
    void Update() { UpdateAction(); }

    Varnis::Event<> GameStartAction;
    Varnis::Event<> UpdateAction;
    // Raised before a run starts, to add assets that only this match has.
    Varnis::Event<Lockstep::AssetDatabase&> DynamicAssetDBAction;
    // The player whom the camera follows from now on; null for nobody.
    Varnis::Event<const Engine::Handle<EntityView>&> LocalPlayerChanged;

    // ---- Services

    virtual ResourceBase& Resource() = 0;
    virtual ModelBase& Model() = 0;
    virtual AudioBase& Audio() = 0;
    virtual void EventDispatch(EventDispatchType type) = 0;

    SkillBase& Skill();
    TaskBase& Task();
    TeachBase& Teach();
    CommandBase& Command();
    InputBase& Input();

    // ---- Settings of the view, from data/view. Null for a missing file.

    std::shared_ptr<const FightConfigAsset> fightConfig;
    std::shared_ptr<const SkillConfigAsset> skillConfig;
    std::shared_ptr<const RoleViewConfig> roleConfig;

    // Parent of the battle camera, kept across scenes. Null before the first battle, and on clients that show
    // nothing.
    ObjectHandle CameraRoot;

protected:
    virtual void Initialized();
    virtual void Dispose();

private:
    static void LogCreation();

    std::unique_ptr<SkillBase> skill_;
    std::unique_ptr<TaskBase> task_;
    std::unique_ptr<TeachBase> teach_;
    std::unique_ptr<CommandBase> command_;
    std::unique_ptr<InputBase> input_;
};

}  // namespace Fight
