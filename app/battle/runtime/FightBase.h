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

// What the view tells the game around it. The numbers are those of client events.
enum class EventDispatchType { None = 0, EnterAccelerationBand = 1, Rush = 2 };

// What all who show the battle share. FightModel writes it.
struct FightStatus : Quen::Singleton<FightStatus> {
    std::unique_ptr<FightBase> Inst;
    Lockstep::Game* Game = nullptr;
    Simulation::EGameplayState FightState{};
    Lockstep::Fixed FightStateTime;
    // Without it, battles take the same course, and nobody sees or hears anything of them.
    bool IsShown = true;
};

// What a battle is to those who show it: the start of its run, where it stands, and the services of the game
// around it. There is one at a time, and the next one ends it:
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
    // Null before the first one.
    static FightBase* Inst() { return FightStatus::Instance().Inst.get(); }

    // ---- Where the battle stands, once in each frame

    // Null when there is none.
    static Lockstep::Game* Game() { return FightStatus::Instance().Game; }
    // What is certain, and what the player sees. Null without a game.
    static const Simulation::Frame* VerifiedFrame();
    static const Simulation::Frame* PredictedFrame();
    static Simulation::EGameplayState FightState() { return FightStatus::Instance().FightState; }
    // Seconds in that state.
    static Lockstep::Fixed FightStateTime() { return FightStatus::Instance().FightStateTime; }
    // Null when no course is there. Only the view and those above it know more of it than a WatchedCourse.
    static FightController* FightCtrl();
    static bool IsShown() { return FightStatus::Instance().IsShown; }

    // ---- The run

    Fight::FightInfo FightInfo;
    // Runs with what stands in FightInfo.
    Lockstep::Runner& StartGame();
    // Once in each frame, as long as there is a course.
    void Update() { UpdateAction(); }

    Varnis::Event<> GameStartAction;
    Varnis::Event<> UpdateAction;
    // With what only this match has.
    Varnis::Event<Lockstep::AssetDatabase&> DynamicAssetDBAction;
    // Whom the camera follows from now on; null for nobody.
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

    // ---- How it is shown. Null where data/view has no such text.

    std::shared_ptr<const FightConfigAsset> fightConfig;
    std::shared_ptr<const SkillConfigAsset> skillConfig;
    std::shared_ptr<const RoleViewConfig> roleConfig;

    // Has the camera. It is there from the first battle on, and stays across scenes.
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
