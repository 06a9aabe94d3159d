/*
 * Drives the battle runs from the frame loop and mirrors their state into FightStatus. Each update
 * lets the current course act, then steps the runners, then copies state and time out of the
 * verified frame. Callbacks from the runners set and clear the game pointer there. Player queries
 * read the same frame, and data saved before a later round begins answer for those who are no
 * longer in it.
 */
#include "app/battle/runtime/FightModel.h"

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/WatchedCourse.h"

namespace Fight {

using namespace Simulation;

namespace {

// The verified frame; null without a match.
const Frame* FrameOfMatch() {
    const Frame* const frame = FightBase::VerifiedFrame();
    // A frame without the Fight singleton counts as no match too, so a caller that gets a frame
    // may read fight() from it.
    return frame && frame->TryGetSingleton<Simulation::Fight>() ? frame : nullptr;
}

// Calls `call` with the data of each player of the present round, people before bots.
template <class Call>
void ForEachPlayer(const Frame& frame, const Call& call) {
    for (int player = 0; player < Lockstep::MaxPlayers; ++player)
        if (const RuntimePlayer* const data = frame.GetPlayerData(player)) call(*data);
    for (const RuntimePlayer& bot : frame.RuntimeConfig().AIPlayers) call(bot);
}

}  // namespace

void FightModel::OnCreated() {
    Lockstep::RunCallbacks& callbacks = BattleRuns::Instance().Runners().Callbacks();
    callbacks.GameStarted.Add<&FightModel::OnGameStarted>(this);
    callbacks.GameDestroyed.Add<&FightModel::OnGameDestroyed>(this);
    // The callbacks are added before this return because FightStatus is needed without a display
    // as well. The camera handles then stay null, which is why later methods test mainCamera_.
    if (!FightBase::IsShown()) return;

    Engine::Scenes& scenes = Object().Home();
    container_ = scenes.Find("CamerContainer");
    if (!container_) {
        container_ = scenes.Create("CamerContainer");
        const auto camera = scenes.Create("Camera", *container_)->AddComponent<Engine::Camera>();
        camera->IsMain = true;
        camera->FieldOfView = 52;
    }
    container_->KeepAcrossScenes();
    mainCamera_ = container_->FindComponent<Engine::Camera>(Engine::Search::Everything);
    if (!mainCamera_) return;
    const auto poseOf = [](const Engine::Transform& place) -> Pose {
        return {place.Position(), place.Rotation()};
    };
    // Both poses and the mask are taken before any battle moves the camera; ResetCamera puts
    // exactly these values back.
    containerStart_ = poseOf(container_->Transform());
    cameraStart_ = poseOf(mainCamera_->Object().Transform());
    cullMask_ = mainCamera_->CullingMask;
    mainCamera_->SetEnabled(false);
}

void FightModel::StartGame(int curGround, bool isReconnect) {
    FightBase& fight = *FightBase::Inst();
    fight.CameraRoot = container_;
    // Round 2 with a live game continues that run, while round 2 after a reconnect, or without a
    // game, starts a new one. RememberPlayers has to come before BeginRound, while the frame still
    // holds the players of the round that ends.
    if (curGround != 0 && !isReconnect && FightBase::Game()) {
        RememberPlayers();
        FightBase::Game()->BeginRound(*fight.FightInfo.RuntimeConfig);
    } else {
        FightStatus::Instance().FightState = EGameplayState::None;
        // Saved players belong to one run; kept any longer, they would answer for user ids of an
        // earlier match.
        formerPlayers_.clear();
        fight.StartGame();
    }
    if (mainCamera_) mainCamera_->SetEnabled(true);
}

void FightModel::ResetCamera() {
    if (!mainCamera_) return;
    const auto put = [](Engine::Transform& place, const Pose& pose) {
        place.SetPosition(pose.Position);
        place.SetRotation(pose.Rotation);
    };
    put(container_->Transform(), containerStart_);
    put(mainCamera_->Object().Transform(), cameraStart_);
    mainCamera_->CullingMask = cullMask_;
    mainCamera_->SetEnabled(false);
}

void FightModel::SetGameState(EGameplayState state) {
    if (FrameOfMatch()) FightStatus::Instance().FightState = state;
}

void FightModel::SetGameStateTime(float seconds) {
    if (FrameOfMatch()) FightStatus::Instance().FightStateTime = Lockstep::Fixed::FromFloat(seconds);
}

std::vector<int> FightModel::GetPassPlayerId(int curRound) const {
    const Frame* const frame = FrameOfMatch();
    return frame ? frame->Global().GetPassPlayer(*frame, curRound) : std::vector<int>();
}

const RuntimePlayer* FightModel::GetRuntimePlayerId(int userId) const {
    const RuntimePlayer* found = nullptr;
    if (const Frame* const frame = FrameOfMatch())
        ForEachPlayer(*frame, [&](const RuntimePlayer& player) {
            // ForEachPlayer cannot stop early, so the test of `found` keeps the first match: a
            // person wins over a bot with the same id.
            if (!found && player.UserID == userId) found = &player;
        });
    if (found) return found;
    const auto former = formerPlayers_.find(userId);
    return former == formerPlayers_.end() ? nullptr : &former->second;
}

void FightModel::RememberPlayers() {
    // Entries are overwritten, so a player of several rounds is kept with the data of the latest
    // one.
    if (const Frame* const frame = FrameOfMatch())
        ForEachPlayer(*frame, [&](const RuntimePlayer& player) { formerPlayers_[player.UserID] = player; });
}

void FightModel::OnUpdate() {
    // Inputs are read first, so that the next tick has them.
    if (WatchedCourse::Current()) FightBase::Inst()->Update();
    // The frame time is in seconds as a double, and the runners take whole nanoseconds: 0.02
    // becomes 20,000,000.
    const std::chrono::duration<double> passed(Object().Home().Loop().FrameSeconds());
    BattleRuns::Instance().Runners().Update(std::chrono::duration_cast<std::chrono::nanoseconds>(passed));
    const Frame* const frame = FrameOfMatch();
    if (!frame) return;
    FightStatus& status = FightStatus::Instance();
    const Simulation::Fight& fight = frame->fight();
    // A state beyond Finished is not taken over, so FightState keeps its last value while the time
    // below still follows the frame.
    if (fight.State <= EGameplayState::Finished) status.FightState = fight.State;
    status.FightStateTime = fight.StateTime;
}

void FightModel::OnGameStarted(Lockstep::Game& game) {
    FightStatus::Instance().Game = &game;
}

void FightModel::OnGameDestroyed(Lockstep::Game& game) {
    FightStatus& status = FightStatus::Instance();
    // A new run may have begun before this one was destroyed.
    if (status.Game != &game) return;
    status.Game = nullptr;
    status.FightState = EGameplayState::None;
}

}  // namespace Fight
