/*
 * Joins a loaded course to the run in progress. OnUpdate picks up the game when it appears,
 * updates the entity views, settles who is watched, and then loads waiting figures and moves the
 * listener. Events of the rules arrive through Hear, which lets them pass only for the current
 * controller with a game. curLookPlayerIndex is the player who should be watched and shownPlayer_
 * the one who is; ChangeLocalPlayer brings them together as soon as role and view exist. What
 * follows the watched player reads the predicted frame, while ranks, teams and results read the
 * verified one.
 */
#include "app/battle/runtime/FightController.h"

#include <algorithm>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/EntityComponentTeach.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/InputBase.h"
#include "app/battle/runtime/TaskBase.h"
#include "app/battle/runtime/TeachBase.h"
#include "app/battle/view/FightAudioCtrl.h"
#include "app/battle/view/FightEffectCtrl.h"
#include "platform/engine/Application.h"
#include "platform/engine/sound/AudioListener.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/FightRules.h"

namespace Fight {

using namespace Simulation;

namespace {

// Null when `condition` holds for nobody.
template <class Condition>
const Role* FindRole(const Frame* frame, const Condition& condition) {
    // The first match in the order of the walk wins. A role for which TakesPart is false is passed
    // over even when the condition holds for it. Callers may hand in a frame that is null.
    if (frame)
        for (const auto [entity, role] : frame->Walk<Role>())
            if (RoleRules::TakesPart(*role) && condition(*role)) return role;
    return nullptr;
}

bool IsInProgress() {
    return FightBase::FightState() == EGameplayState::InProgress;
}

// How long a figure that could not be loaded waits. Without a pause it would be asked for again in
// each frame.
constexpr double SecondsBetweenTries = 1;

}  // namespace

// ---- Its life

void FightController::OnCreated() {
    // On a client that shows nothing, camera, path and listener are not made. This is why the
    // methods below test for them before use.
    if (FightBase::IsShown()) {
        Engine::Scenes& scenes = Object().Home();
        scenes.Create("AudioCtrl", Object())->AddComponent<FightAudioCtrl>();
        scenes.Create("EffectCtrl", Object())->AddComponent<FightEffectCtrl>();
        const CameraRig rig = MakeCameraRig(Object());
        cameraControl = rig.Control;
        cameraPath_ = rig.Path;
        // Younger than that of the lobby, so this one hears.
        audioListen_ = scenes.Create("audioListen", Object());
        audioListen_->AddComponent<Engine::AudioListener>();
    }
    // Needed without a view as well, since input and the end of a game concern each client.
    Lockstep::RunCallbacks& callbacks = BattleRuns::Instance().Runners().Callbacks();
    callbacks.GameDestroyed.Add<&FightController::OnGameDestroyed>(this);
    callbacks.PollInput.Add<&FightController::PollInput>(this);
    HearEvents();
    Object().Home().Create("Teach", Object())->AddComponent<EntityComponentTeach>();
    FightBase::Inst()->Audio().PlayBGM();
}

void FightController::OnDestroyed() {
    // The subscriptions hold a bare pointer to this object, so they go first. A figure still being
    // loaded is dealt with in LoadNextMod.
    subscriptions_.clear();
    waitLoadMods_.clear();
    if (game_) OnGameDestroyed(*game_);
}

bool FightController::IsCurrent() const {
    // Another controller can have taken over while this one still exists. The old one then takes
    // no updates, input or events.
    return FightBase::FightCtrl() == this;
}

void FightController::OnUpdate() {
    if (!IsCurrent()) return;
    // The game may start after the course is there, so it is looked for in each frame until
    // StartGame has set game_.
    if (!game_ && FightBase::Game()) StartGame(*FightBase::Game());
    // Comes before the watched player is settled, because ChangeLocalPlayer needs the view of his
    // role.
    entityViewUpdater.Update(static_cast<float>(Object().Home().Loop().FrameSeconds()));
    FindLocalPlayer();
    // Costs next to nothing when nothing has changed, and tries again in each frame when role or
    // view was not there yet.
    ChangeLocalPlayer(false);
    if (const Role* const role = LocalRole(); role && cameraControl)
        cameraControl->IsLookAtTarget = RoleRules::Is(*role, RoleRules::IsSlideed);
    LoadNextMod();
    MoveAudioListener();
}

void FightController::StartGame(Lockstep::Game& game) {
    game_ = &game;
    const std::vector<int>& players = game.LocalPlayers();
    // -1 means that nobody plays on this client.
    localPlayerIndex = players.empty() ? -1 : players.front();
    RuntimePlayer& player = FightBase::Inst()->FightInfo.RuntimePlayer;
    // Works only after game_ is set, as VerifiedFrame reads from it.
    const Frame& frame = *VerifiedFrame();
    isJoin_ = localPlayerIndex >= 0 && frame.Global().CanJoinCurGround(frame, player.UserID);
    if (FightBase::IsShown()) entityViewUpdater.Observe(&game);
    // Also of somebody who is out: no round begins without player data.
    if (localPlayerIndex >= 0) game.SendPlayerData(localPlayerIndex, player);
}

void FightController::OnGameDestroyed(Lockstep::Game& game) {
    // The callback tells of any game that ends, so others are ignored. A second call for the same
    // game ends here too, because game_ is null by then.
    if (game_ != &game) return;
    game_ = nullptr;
    entityViewUpdater.Observe(nullptr);
}

void FightController::PollInput(Lockstep::InputPoll& poll) {
    // Who plays for the player, as a script, has answered before.
    if (IsCurrent() && !poll.IsSet) FightBase::Inst()->Input().PollInput(poll);
}

const Frame* FightController::VerifiedFrame() const {
    return game_ ? static_cast<const Frame*>(game_->VerifiedFrame()) : nullptr;
}

const Frame* FightController::PredictedFrame() const {
    return game_ ? static_cast<const Frame*>(game_->PredictedFrame()) : nullptr;
}

// ---- Who is watched

void FightController::SetLookPlayer(int playerRef) {
    curLookPlayerIndex = playerRef;
    // Forced, so that choosing the player who is already watched still sets up the camera again
    // and tells the listeners.
    ChangeLocalPlayer(true);
}

void FightController::SetLookLocalPlayer() {
    // Without a local player this asks for -1, nobody. FindLocalPlayer then picks somebody in the
    // next update.
    if (game_) SetLookPlayer(game_->LocalPlayers().empty() ? -1 : game_->LocalPlayers().front());
}

const Role* FightController::LocalRole() const {
    const Frame* const frame = PredictedFrame();
    return frame ? frame->TryGet<Role>(LocalPlayerRef) : nullptr;
}

bool FightController::IsRunning() const {
    const int own = FightBase::Inst()->FightInfo.RuntimePlayer.UserID;
    // Only a finished role ends the run. Somebody who joined also counts as running while his role
    // is not in the frame.
    return isJoin_ && !FindRole(VerifiedFrame(), [&](const Role& role) {
               return role.UUID == own && RoleRules::Is(role, RoleRules::IsFinished);
           });
}

void FightController::FindLocalPlayer() {
    if (!game_ || curLookPlayerIndex != -1) return;
    // Who plays watches himself. Others get the first role that takes part, and are asked again in
    // the next frame when there is none.
    if (isJoin_)
        curLookPlayerIndex = localPlayerIndex;
    else if (const Role* const first = FindRole(VerifiedFrame(), [](const Role&) { return true; }))
        curLookPlayerIndex = first->PlayerRef;
}

void FightController::ChangeLocalPlayer(bool force) {
    // Without force, work is left only when the wished player differs from the shown one.
    if (curLookPlayerIndex == shownPlayer_ && !force) return;
    if (curLookPlayerIndex == -1) {
        // Both are reset before listeners hear of it, so they find nobody watched when they ask.
        shownPlayer_ = -1;
        LocalPlayerRef = {};
        FightBase::Inst()->LocalPlayerChanged(nullptr);
        return;
    }
    const Role* const role = FindRole(
        PredictedFrame(), [&](const Role& candidate) { return candidate.PlayerRef == curLookPlayerIndex; });
    // shownPlayer_ stays as it was here and after the next test, so the next update tries again.
    if (!role) return;
    const Engine::Handle<EntityView> view = entityViewUpdater.GetView(role->EntityRef);
    // A client that shows nothing has no view to wait for, and goes on without one.
    if (FightBase::IsShown() && !view) return;
    // Comes first, since LocalRole, and through it TriggerCheckPoint, looks up the role by this
    // reference. The check point sets the direction that CameraReturnToTarget turns to, so that
    // follows, and listeners are told last.
    LocalPlayerRef = role->EntityRef;
    shownPlayer_ = curLookPlayerIndex;
    curLookUUID = role->UUID;
    TriggerCheckPoint(role->nowCheckPointIndex);
    TriggerCameraPoint(role->nowCameraPointIndex);
    CameraReturnToTarget();
    FightBase::Inst()->LocalPlayerChanged(view);
}

void FightController::TriggerCheckPoint(int index) {
    const Frame* const frame = PredictedFrame();
    const Role* const role = LocalRole();
    // Covers the frame as well: LocalRole reads the same one and gives null without it.
    if (!role) return;
    // -1 stands for no check point yet, and the direction of the start position is used below. An
    // index past the end keeps the last direction. In each case it is only stored, and the camera
    // turns at the next CameraReturnToTarget.
    if (index != -1) {
        const auto& points = FightRules::GetMapSetting(*frame).checkPoints;
        if (index < static_cast<int>(points.size()))
            defaultRotXZ_ = points[static_cast<std::size_t>(index)].rebirthRotation.ToInt();
        return;
    }
    const auto points = frame->Heap().Resolve(frame->fight().startPointsAll);
    if (role->startPositionIndex >= 0 && role->startPositionIndex < points.Count())
        defaultRotXZ_ = points[role->startPositionIndex].rotation.ToInt();
}

void FightController::TriggerCameraPoint(int index) {
    if (index == -1 || !cameraControl) return;
    // The frame is not tested, so this needs a game whenever there is a camera and an index other
    // than -1.
    const auto& points = FightRules::GetMapSetting(*PredictedFrame()).cameraPoints;
    if (index >= static_cast<int>(points.size())) return;
    cameraControl->SetCamera(ToVector(points[static_cast<std::size_t>(index)].position));
}

void FightController::MoveAudioListener() {
    const Role* const role = LocalRole();
    const Engine::Handle<EntityView> view = entityViewUpdater.GetView(LocalPlayerRef);
    // While the player is dead the listener stays where it was last.
    if (!audioListen_ || !view || !role || RoleRules::Is(*role, RoleRules::IsDied)) return;
    audioListen_->Transform().SetPosition(view->Object().Transform().Position());
    audioListen_->Transform().SetRotation(view->Object().Transform().Rotation());
}

// ---- The match

int FightController::ShowRandNum() const {
    // The number shown is PassCount of the verified frame. 0 can also mean that there is no frame
    // or no Fight in it.
    const Frame* const frame = VerifiedFrame();
    const auto* const fight = frame ? frame->TryGetSingleton<Simulation::Fight>() : nullptr;
    return fight ? fight->PassCount : 0;
}

std::vector<TeamScoreData> FightController::GetTeamScores() const {
    const Frame* const frame = VerifiedFrame();
    const auto* const fight = frame ? frame->TryGetSingleton<Simulation::Fight>() : nullptr;
    if (!fight) return {};
    const auto scores = frame->Heap().TryResolve(fight->teamScores);
    // Copied out of the heap of the frame, so the caller can keep the scores when the frame
    // changes.
    return scores ? std::vector<TeamScoreData>(scores.begin(), scores.end()) : std::vector<TeamScoreData>();
}

int FightController::GetTeamIndex() const {
    // The team of the watched player, who need not be the one of this client. -1 when he has no
    // role.
    const Role* const role =
        FindRole(VerifiedFrame(), [&](const Role& candidate) { return candidate.UUID == curLookUUID; });
    return role ? role->_teamIndex : -1;
}

int FightController::GetPlayerRank(int uuid) const {
    const Frame* const frame = VerifiedFrame();
    // 0 stands for no frame here.
    return frame ? frame->Global().GetPlayerRank(*frame, uuid) : 0;
}

bool FightController::IsPassPlayer(int uuid) const {
    const Frame* const frame = VerifiedFrame();
    return frame && frame->Global().IsPassCurGround(*frame, uuid);
}

bool FightController::IsTeammate(int uuid) const {
    const Frame* const frame = VerifiedFrame();
    // Compares with the watched player. It is false for that player himself, and for everybody on
    // a client that has not joined.
    return frame && isJoin_ && curLookUUID != -1 && uuid != curLookUUID &&
           frame->Global().IsTeammate(*frame, uuid, curLookUUID);
}

const std::vector<int>& FightController::RefreshNoPassPlayerRef() {
    const Frame* const frame = VerifiedFrame();
    // Nobody is left to wait for without a frame, and the steps below then find nothing to do.
    if (!frame) noPassPlayerRef_.clear();
    const auto runs = [&](int player) {
        return FindRole(frame, [&](const Role& role) {
            return role.PlayerRef == player && !RoleRules::Is(role, RoleRules::IsFinished);
        });
    };
    // Those who stay keep their places and new ones go to the end. With 2, 5, 7 in the list, 5
    // finished and 9 new, the result is 2, 7, 9.
    std::erase_if(noPassPlayerRef_, [&](int player) { return !runs(player); });
    if (frame)
        for (const auto [entity, role] : frame->Walk<Role>())
            if (RoleRules::TakesPart(*role) && !RoleRules::Is(*role, RoleRules::IsFinished) &&
                std::ranges::find(noPassPlayerRef_, role->PlayerRef) == noPassPlayerRef_.end())
                noPassPlayerRef_.push_back(role->PlayerRef);
    // A reference to the member: the next refresh or RemovePassPlayer changes what the caller
    // holds.
    return noPassPlayerRef_;
}

void FightController::RemovePassPlayer(int playerRef) {
    // Takes him out at once. The next refresh puts him back if the verified frame still has him
    // unfinished.
    std::erase(noPassPlayerRef_, playerRef);
}

std::string FightController::GetName(int playerRef) const {
    const Frame* const frame = VerifiedFrame();
    const Role* const role =
        FindRole(frame, [&](const Role& candidate) { return candidate.PlayerRef == playerRef; });
    const RuntimePlayer* const player = role ? RoleRules::GetRuntimeConfig(*frame, *role) : nullptr;
    // Empty for an unknown player, for one without player data and for one without a nickname
    // alike.
    return player ? player->Nickname.value_or("") : "";
}

int FightController::GetPlayerRefByUserId(int userId) const {
    // Uses the predicted frame, unlike GetName, so a number found here may not have a name yet.
    const Role* const role =
        FindRole(PredictedFrame(), [&](const Role& candidate) { return candidate.UUID == userId; });
    return role ? role->PlayerRef : -1;
}

ObjectHandle FightController::GetChatTransform(int uuid) const {
    const auto found = PlayerChatContent.find(uuid);
    return found == PlayerChatContent.end() ? nullptr : found->second;
}

// ---- What the rules tell

template <class TEvent, class Call>
void FightController::Hear(Varnis::Event<TEvent&>& event, Call call) {
    // Kept in subscriptions_ until OnDestroyed. The test for a game is what allows the handlers to
    // use VerifiedFrame without testing it.
    subscriptions_.push_back(event.Subscribe([this, call](TEvent& happened) {
        if (game_ && IsCurrent()) call(happened);
    }));
}

void FightController::HearEvents() {
    Lockstep::ViewEvents& events = BattleRuns::Instance().Runners().Events();
    Hear(events.Of<EventTriggerCheckPoint>(), [this](const auto& event) {
        if (event.role.EntityRef == LocalPlayerRef) TriggerCheckPoint(event.role.nowCheckPointIndex);
    });
    Hear(events.Of<EventTriggerCameraPoint>(), [this](const auto& event) {
        if (event.role.EntityRef == LocalPlayerRef) TriggerCameraPoint(event.role.nowCameraPointIndex);
    });
    Hear(events.Of<EventDieEvent>(), [this](const auto& event) {
        // The camera turns to the direction that the last check point or the start position has
        // set.
        if (event.role.EntityRef == LocalPlayerRef) CameraReturnToTarget();
    });
    Hear(events.Of<EventTriggerEnterAccelerationBandsEvent>(), [this](const auto& event) {
        if (IsLocalPlayer(event.playerRef))
            FightBase::Inst()->EventDispatch(EventDispatchType::EnterAccelerationBand);
    });
    Hear(events.AtOnce<EventPlayerRush>(), [this](const auto& event) {
        // Compares with the player of this client, even while somebody else is watched.
        if (event.PlayerRef == localPlayerIndex) FightBase::Inst()->EventDispatch(EventDispatchType::Rush);
    });
    Hear(events.Of<EventPlayerFail>(), [this](const auto& event) {
        // In levels of this type the camera lets go of a watched player who has failed. In others
        // it stays with him.
        if (event.UUID == curLookUUID && cameraControl &&
            VerifiedFrame()->RuntimeConfig().LevelType == LevelType::Eliminate)
            cameraControl->SetTarget(nullptr);
    });
    Hear(events.Of<EventTaskEvent>(), [this](const auto& event) {
        if (!IsLocalPlayer(event.PlayerRef)) return;
        const Frame& frame = *VerifiedFrame();
        const Role* const role = frame.TryGet<Role>(LocalPlayerRef);
        const RuntimePlayer* const player = role ? RoleRules::GetRuntimeConfig(frame, *role) : nullptr;
        const GMainTaskConfig* const tasks = player ? frame.FindAsset(player->taskConfig) : nullptr;
        // Task events count only for a player whose configuration has main tasks; for others they
        // end here.
        if (tasks && !tasks->mainTasks.empty())
            FightBase::Inst()->Task().OnTaskEvent(event.taskType, event.param);
    });
    // Passed on whoever it concerns, as no player is compared.
    Hear(events.Of<EventTeachChangeEvent>(),
         [](const auto& event) { FightBase::Inst()->Teach().OnTeachChangeEvent(event.id, event.type); });
    Hear(events.Of<EventSpeechEvent>(), [this](const auto& event) {
        if (IsLocalPlayer(event.PlayerRef)) FightBase::Inst()->Audio().PlaySpeech(event.type);
    });
}

// ---- Figures

void FightController::AddLoadMod(int skinId, std::function<void(ObjectHandle)> callback, int playerRef) {
    // Only queued here: the callback runs during a later update at the earliest. A time of 0 lets
    // the figure be loaded at the next chance.
    waitLoadMods_.push_back({skinId, std::move(callback), playerRef, 0});
}

void FightController::LoadNextMod() {
    // One figure at a time. OnModLoaded clears the flag, so the model service has to answer each
    // request, with null if need be.
    if (isLoadingMod_) return;
    const double now = Object().Home().Loop().GameSeconds();
    // The first whose time has come, so one that waits for its next try does not hold up those
    // behind it.
    const auto next = std::ranges::find_if(waitLoadMods_,
                                           [&](const LoadData& waiting) { return waiting.NotBefore <= now; });
    if (next == waitLoadMods_.end()) return;
    // Moved out before the entry is erased, as erasing ends the life of what `next` points to.
    LoadData data = std::move(*next);
    waitLoadMods_.erase(next);
    // Set before the call, because the service may answer before it returns, as ModelBaseDebug
    // does. Set afterwards, the flag would stay true and no further figure would load.
    isLoadingMod_ = true;
    // Copied first: `data` is moved into the callback within the same call, and the order in which
    // arguments are evaluated is not fixed.
    const int skin = data.SkinId, player = data.PlayerRef;
    FightBase::Inst()->Model().Load(
        skin, player,
        [self = Engine::Handle<FightController>(*this), data = std::move(data)](const ObjectHandle& model) {
            if (self)
                self->OnModLoaded(data, model);
            else if (model)
                model->Destroy();
        });
}

void FightController::OnModLoaded(LoadData data, const ObjectHandle& model) {
    // Cleared before the callback runs, and also when loading failed, or the queue would stand
    // still.
    isLoadingMod_ = false;
    if (model) return data.Callback(model);
    // A figure that failed at second 12 is tried again from second 13 on, behind the others, and
    // so on until it comes or the controller goes.
    data.NotBefore = Object().Home().Loop().GameSeconds() + SecondsBetweenTries;
    waitLoadMods_.push_back(std::move(data));
}

// ---- The camera

void FightController::CameraReturnToTarget() {
    if (!cameraControl) return;
    cameraControl->KillTweener();
    // Uses what TriggerCheckPoint stored last, so a new check point has to be set before this is
    // called.
    cameraControl->SetRotateValue(static_cast<float>(defaultRotXZ_), 0);
    cameraControl->ReturnCamera(0.5f);
}

void FightController::CameraMove(const Engine::Transform& place, float duration) {
    if (cameraControl) cameraControl->SetCameraPos(place, duration);
}

void FightController::PlayFreeCamera() {
    // OnCreated makes the path together with the control, so testing one is enough for both. No
    // flight starts during the race.
    if (!cameraControl || !game_ || IsInProgress()) return;
    // Stays locked after the flight, until LockCameraInput(false) is called, as OnRaceStarted
    // does.
    cameraControl->lockInputRot = true;
    AddFlight(*cameraPath_, *PredictedFrame(), static_cast<float>(FightBase::Inst()->FightInfo.CameraTime));
    cameraPath_->PlayPath(0, [this] {
        // Tested again, as the race can begin while the flight lasts, and OnRaceStarted has then
        // set the camera already.
        if (!IsInProgress()) CameraReturnToTarget();
    });
}

void FightController::StopFreeCamera() {
    if (cameraPath_) cameraPath_->StopPath();
}

void FightController::StopFreeCameraImmediately() {
    if (cameraPath_) cameraPath_->StopPathImmediately();
}

void FightController::ChangeCameraUpdateState(bool state) {
    if (!cameraControl) return;
    if (state)
        cameraControl->StartCameraUpdate();
    else
        cameraControl->StopCameraUpdate();
}

void FightController::LockCameraInput(bool state) {
    if (cameraControl) cameraControl->lockInputRot = state;
}

void FightController::RefreshCameraControlSetting(float value) {
    if (cameraControl) cameraControl->RefreshCameraControlSetting(value);
}

void FightController::LookAtPlayer(int userId) {
    if (IsInProgress()) return;
    // The camera stands still for the close view. StopLookAtPlayer or OnRaceStarted sets its
    // update going again.
    ChangeCameraUpdateState(false);
    const Role* const role =
        FindRole(VerifiedFrame(), [&](const Role& candidate) { return candidate.UUID == userId; });
    const auto view = role ? entityViewUpdater.GetView(role->EntityRef) : nullptr;
    // Whoever should be seen may never have come.
    if (!view || !cameraControl) return CameraReturnToTarget();
    cameraControl->LookInFace(view->Object().Transform());
    // The figure shown before loses its light and pose first, so no more than one is ever
    // presented.
    EndBestPlayer();
    bestPlayerView_ = view->Object().GetComponent<PlayerView>();
    bestPlayerView_->ShowLightEffect();
    if (bestPlayerView_->Animation()) bestPlayerView_->Animation()->PlayerShowAnimat(ShowType_Animat::Show);
    FightBase::Inst()->Audio().PlaySpeech(SpeechType::BestPlayer);
}

void FightController::StopLookAtPlayer() {
    // During the race there is nothing to undo, because OnRaceStarted has done the same steps.
    if (IsInProgress()) return;
    ChangeCameraUpdateState(true);
    CameraReturnToTarget();
    EndBestPlayer();
}

void FightController::EndBestPlayer() {
    // The member is emptied first, so a second call finds nothing to end. The handle can also be
    // null because the figure has left the scene.
    const Engine::Handle<PlayerView> best = std::exchange(bestPlayerView_, nullptr);
    if (!best) return;
    best->HideLightEffect();
    if (best->Animation()) best->Animation()->PlayerShowAnimat(ShowType_Animat::None);
}

void FightController::OnRaceStarted() {
    // The race may begin while everybody still looks at him.
    EndBestPlayer();
    // The flight has to end before the camera returns, or both would move it. Then the camera gets
    // back its update, which LookAtPlayer stops, and its input, which PlayFreeCamera locks.
    StopFreeCameraImmediately();
    CameraReturnToTarget();
    ChangeCameraUpdateState(true);
    LockCameraInput(false);
}

}  // namespace Fight
