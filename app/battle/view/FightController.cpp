/*
 * Ties one course to what the client shows and hears. OnUpdate takes up the game, updates the
 * entity views, settles who is watched, and then moves the camera and the listener, which depend
 * on both. localPlayerIndex is the client's own player, curLookPlayerIndex the one that should be
 * watched, and shownPlayer_ the one that the view has really changed to; ChangeLocalPlayer brings
 * the last two together. Events from the simulation are passed on to the camera, tasks, teaching
 * and audio, but only while this controller is the current one and has a game.
 */
#include "app/battle/view/FightController.h"

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/runtime/TaskBase.h"
#include "app/battle/runtime/TeachBase.h"
#include "app/battle/view/EntityComponentTeach.h"
#include "app/battle/view/FightAudioCtrl.h"
#include "app/battle/view/FightEffectCtrl.h"
#include "platform/engine/Application.h"
#include "platform/engine/sound/AudioListener.h"
#include "simulation/model/ViewEvents.schema.h"
#include "simulation/rules/characters/RoleRules.h"

namespace Fight {

using namespace Simulation;

FightController* FightBase::FightCtrl() {
    // The cast is not checked, so a current WatchedCourse must be a FightController or null.
    return static_cast<FightController*>(WatchedCourse::Current());
}

// ---- Its life

void FightController::OnCreated() {
    // A client that shows nothing has no audio, effects, camera or listener from here. Code below
    // therefore tests Camera.Control and audioListen_ before it uses them.
    if (FightBase::IsShown()) {
        Engine::Scenes& scenes = Object().Home();
        scenes.Create("AudioCtrl", Object())->AddComponent<FightAudioCtrl>();
        scenes.Create("EffectCtrl", Object())->AddComponent<FightEffectCtrl>();
        Camera.Create();
        // Newer than the listener of the lobby, so this one hears.
        audioListen_ = scenes.Create("audioListen", Object());
        audioListen_->AddComponent<Engine::AudioListener>();
    }
    Lockstep::RunCallbacks& callbacks = BattleRuns::Instance().Runners().Callbacks();
    callbacks.GameDestroyed.Add<&FightController::OnGameDestroyed>(this);
    callbacks.PollInput.Add<&FightController::PollInput>(this);
    HearEvents();
    Object().Home().Create("Teach", Object())->AddComponent<EntityComponentTeach>();
    FightBase::Inst()->Audio().PlayBGM();
}

void FightController::OnDestroyed() {
    // The subscribed calls hold a plain pointer to this controller, so they must go before it
    // does.
    subscriptions_.clear();
    Figures.End();
    if (game_) OnGameDestroyed(*game_);
}

bool FightController::IsCurrent() const {
    return FightBase::FightCtrl() == this;
}

void FightController::OnUpdate() {
    if (!IsCurrent()) return;
    // The game may appear later than this controller, so it is looked for in each update until
    // there is one.
    if (!game_ && FightBase::Game()) StartGame(*FightBase::Game());
    // Views come first, because ChangeLocalPlayer needs the view of the watched player and the
    // listener takes its position from it.
    entityViewUpdater.Update(static_cast<float>(Object().Home().Loop().FrameSeconds()));
    FindLocalPlayer();
    ChangeLocalPlayer(false);
    if (const Role* const role = LocalRole(); role && Camera.Control)
        Camera.Control->IsLookAtTarget = RoleRules::Is(*role, RoleRules::IsSlideed);
    Camera.ShowEnds();
    Figures.Update();
    MoveAudioListener();
}

void FightController::StartGame(Lockstep::Game& game) {
    game_ = &game;
    const std::vector<int>& players = game.LocalPlayers();
    // Stays -1 for a client without a player of its own, which then sends no player data and
    // watches somebody else.
    localPlayerIndex = players.empty() ? -1 : players.front();
    RuntimePlayer& player = FightBase::Inst()->FightInfo.RuntimePlayer;
    const Frame& frame = *VerifiedFrame();
    // Decided once, when the game starts. FindLocalPlayer and IsRunning rely on it afterwards.
    isJoin_ = localPlayerIndex >= 0 &&
              frame.Global().CanJoinCurGround(frame, player.UserID, frame.AnnouncedRound());
    if (FightBase::IsShown()) entityViewUpdater.Observe(&game);
    // Sent also for a player who is out: no round begins without player data.
    if (localPlayerIndex >= 0) game.SendPlayerData(localPlayerIndex, player);
}

void FightController::OnGameDestroyed(Lockstep::Game& game) {
    // The callback belongs to the shared runners, so it can also report a game that is not the one
    // shown here.
    if (game_ != &game) return;
    game_ = nullptr;
    entityViewUpdater.Observe(nullptr);
}

void FightController::PollInput(Lockstep::InputPoll& poll) {
    // A script that plays for the player may have answered before.
    if (IsCurrent() && !poll.IsSet) FightBase::Inst()->Input().PollInput(poll);
}

// ---- Who is watched

void FightController::SetLookPlayer(int playerRef) {
    curLookPlayerIndex = playerRef;
    // Forced, so that the camera is set up again even for the same player. With -1 the watched
    // player is cleared, and the next update chooses one anew.
    ChangeLocalPlayer(true);
}

void FightController::SetLookLocalPlayer() {
    if (game_) SetLookPlayer(game_->LocalPlayers().empty() ? -1 : game_->LocalPlayers().front());
}

bool FightController::IsRunning() const {
    const int own = FightBase::Inst()->FightInfo.RuntimePlayer.UserID;
    // A player who may join counts as running until his role is found to be finished, so also
    // while no role of his exists yet.
    return isJoin_ && !Standings::FindRole(VerifiedFrame(), [&](const Role& role) {
               return role.UUID == own && RoleRules::Is(role, RoleRules::IsFinished);
           });
}

void FightController::FindLocalPlayer() {
    // Chooses only when nobody is chosen: the own player if he takes part, otherwise the first
    // role found. If there is no role yet, the index stays -1 and the next update tries again.
    if (!game_ || curLookPlayerIndex != -1) return;
    if (isJoin_)
        curLookPlayerIndex = localPlayerIndex;
    else if (const Role* const first = Standings::FindRole(VerifiedFrame(), [](const Role&) { return true; }))
        curLookPlayerIndex = first->PlayerRef;
}

void FightController::ChangeLocalPlayer(bool force) {
    if (curLookPlayerIndex == shownPlayer_ && !force) return;
    if (curLookPlayerIndex == -1) {
        shownPlayer_ = -1;
        LocalPlayerRef = {};
        FightBase::Inst()->LocalPlayerChanged(nullptr);
        return;
    }
    const Role* const role = Standings::FindRole(
        PredictedFrame(), [&](const Role& candidate) { return candidate.PlayerRef == curLookPlayerIndex; });
    if (!role) return;
    const Engine::Handle<EntityView> view = entityViewUpdater.GetView(role->EntityRef);
    // Like a missing role, a missing view ends the attempt before shownPlayer_ is set, so the next
    // update repeats it. A client that shows nothing doesn't wait for a view and reports a null
    // one.
    if (FightBase::IsShown() && !view) return;
    LocalPlayerRef = role->EntityRef;
    shownPlayer_ = curLookPlayerIndex;
    curLookUUID = role->UUID;
    // Point events of this player were ignored while somebody else was watched, so the camera
    // catches up from the state of the role.
    Camera.TriggerCheckPoint(role->nowCheckPointIndex);
    Camera.TriggerCameraPoint(role->nowCameraPointIndex);
    Camera.CameraReturnToTarget();
    FightBase::Inst()->LocalPlayerChanged(view);
}

void FightController::MoveAudioListener() {
    const Role* const role = LocalRole();
    const Engine::Handle<EntityView> view = entityViewUpdater.GetView(LocalPlayerRef);
    // When the player is out or has no view, the listener stays where it was last.
    if (!audioListen_ || !view || !role || !RoleRules::Is(*role, RoleRules::IsEnable)) return;
    audioListen_->Transform().SetPosition(view->Object().Transform().Position());
    audioListen_->Transform().SetRotation(view->Object().Transform().Rotation());
}

ObjectHandle FightController::GetChatTransform(int userId) const {
    const auto found = PlayerChatContent.find(userId);
    return found == PlayerChatContent.end() ? nullptr : found->second;
}

// ---- What the rules tell

template <class TEvent, class Call>
void FightController::Hear(Varnis::Event<TEvent&>& event, Call call) {
    // Tested when the event happens and not when subscribing, because the game comes and goes
    // during the life of the subscription.
    subscriptions_.push_back(event.Subscribe([this, call](TEvent& happened) {
        if (game_ && IsCurrent()) call(happened);
    }));
}

void FightController::HearEvents() {
    Lockstep::ViewEvents& events = BattleRuns::Instance().Runners().Events();
    Hear(events.Of<EventTriggerCheckPoint>(), [this](const auto& event) {
        if (event.role.EntityRef == LocalPlayerRef) Camera.TriggerCheckPoint(event.role.nowCheckPointIndex);
    });
    Hear(events.Of<EventTriggerCameraPoint>(), [this](const auto& event) {
        if (event.role.EntityRef == LocalPlayerRef) Camera.TriggerCameraPoint(event.role.nowCameraPointIndex);
    });
    Hear(events.Of<EventTriggerEnterAccelerationBandsEvent>(), [this](const auto& event) {
        if (IsLocalPlayer(event.playerRef))
            FightBase::Inst()->EventDispatch(EventDispatchType::EnterAccelerationBand);
    });
    Hear(events.AtOnce<EventPlayerRush>(), [this](const auto& event) {
        // Compared with the client's own player, so a rush of somebody who is merely watched
        // dispatches nothing.
        if (event.PlayerRef == localPlayerIndex) FightBase::Inst()->EventDispatch(EventDispatchType::Rush);
    });
    Hear(events.Of<EventPlayerFail>(), [this](const auto& event) {
        // In an elimination level the camera lets go of the watched player who fails. In other
        // levels it keeps its target.
        if (event.UUID == curLookUUID && Camera.Control &&
            VerifiedFrame()->RuntimeConfig().LevelType == LevelType::Eliminate)
            Camera.Control->SetTarget(nullptr);
    });
    Hear(events.Of<EventTaskEvent>(), [this](const auto& event) {
        if (!IsLocalPlayer(event.PlayerRef)) return;
        const Frame& frame = *VerifiedFrame();
        const Role* const role = frame.TryGet<Role>(LocalPlayerRef);
        // A null at one step is carried on to the next, so a missing role, player or task asset
        // ends in no task event. An asset without main tasks is treated the same way.
        const RuntimePlayer* const player = role ? RoleRules::GetRuntimeConfig(frame, *role) : nullptr;
        const GMainTaskConfig* const tasks = player ? frame.FindAsset(player->taskConfig) : nullptr;
        if (tasks && !tasks->mainTasks.empty())
            FightBase::Inst()->Task().OnTaskEvent(event.taskType, event.param);
    });
    // Unlike the events around it, this one is passed on without asking which player it concerns.
    Hear(events.Of<EventTeachChangeEvent>(),
         [](const auto& event) { FightBase::Inst()->Teach().OnTeachChangeEvent(event.id, event.type); });
    Hear(events.Of<EventSpeechEvent>(), [this](const auto& event) {
        if (IsLocalPlayer(event.PlayerRef)) FightBase::Inst()->Audio().PlaySpeech(event.type);
    });
}

}  // namespace Fight
