#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "app/battle/runtime/Services.h"
#include "app/battle/view/CameraRig.h"
#include "app/battle/view/EntityViewUpdater.h"
#include "app/battle/view/PlayerView.h"
#include "framework/events/Event.h"
#include "platform/engine/scene/Component.h"
#include "platform/lockstep/run/Callbacks.h"
#include "simulation/model/ViewEvents.schema.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// Shows one course: whom the camera follows, and what the race's display asks about the match. Each loaded
// course has one; while the next one loads there can be two, and FightBase::FightCtrl is the younger one.
//
// Players are meant by their number in the match (playerRef) or by their user id (uuid).
class FightController final : public Engine::Component, public Varnis::ListenerOwner {
public:
    using Component::Component;

    // ---- Who is watched

    // Whether the local player runs in this round. Whoever is out only looks on.
    bool IsJoin() const noexcept { return isJoin_; }
    // Whether he still does.
    bool IsRunning() const;
    void SetLookPlayer(int playerRef);
    void SetLookLocalPlayer();
    int curLookPlayerIndex = -1;  // -1 as long as nobody is
    int curLookUUID = -1;
    int localPlayerIndex = -1;
    Lockstep::EntityRef LocalPlayerRef;
    // Whether this is the watched player.
    bool IsLocalPlayer(int playerRef) const noexcept { return playerRef == curLookPlayerIndex; }
    // As predicted. Null for nobody; look it up anew in each frame.
    const Simulation::Role* LocalRole() const;

    // ---- The match. Without one: 0, -1, false, or nothing.

    Lockstep::Game* Game() const noexcept { return game_; }
    // Null without one.
    const Simulation::Frame* VerifiedFrame() const;
    const Simulation::Frame* PredictedFrame() const;
    int ShowRandNum() const;  // how many have passed
    std::vector<Simulation::TeamScoreData> GetTeamScores() const;
    int GetTeamIndex() const;
    int GetPlayerRank(int uuid) const;
    bool IsPassPlayer(int uuid) const;
    bool IsTeammate(int uuid) const;
    // Those who still run, in the order in which they were seen first.
    const std::vector<int>& RefreshNoPassPlayerRef();
    void RemovePassPlayer(int playerRef);
    std::string GetName(int playerRef) const;
    int GetPlayerRefByUserId(int userId) const;  // -1 for nobody

    // ---- Places above heads, by user id. They come and go with the runners.

    std::map<int, ObjectHandle> PlayerNamePos;  // switched off while one does not see the runner
    std::map<int, ObjectHandle> PlayerChatContent;
    ObjectHandle GetChatTransform(int uuid) const;

    // ---- Figures, one after the other. `callback` gets one that belongs to it. Those that cannot be made
    // are tried again, once a second, behind all others.

    void AddLoadMod(int skinId, std::function<void(ObjectHandle)> callback, int playerRef);

    // ---- The camera. Without one, all of this does nothing.

    // Null on a client that shows nothing.
    Engine::Handle<CameraController> cameraControl;
    void CameraReturnToTarget();
    void CameraMove(const Engine::Transform& place, float duration);
    void SetDefaultRotXZ(int degrees) { defaultRotXZ_ = degrees; }
    void PlayFreeCamera();
    void StopFreeCamera();
    void StopFreeCameraImmediately();
    void ChangeCameraUpdateState(bool state);
    void LockCameraInput(bool state);
    void RefreshCameraControlSetting(float value);
    // The runner whom everybody should see before the race.
    void LookAtPlayer(int userId);
    void StopLookAtPlayer();

    // ---- What the session tells

    void OnRaceStarted();
    void OnGameStateWait() {}

    EntityViewUpdater entityViewUpdater{Object()};

private:
    struct LoadData {
        int SkinId = 0;
        std::function<void(ObjectHandle)> Callback;
        int PlayerRef = 0;
        double NotBefore = 0;  // in game time
    };

    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // False while the next course is there already.
    bool IsCurrent() const;

    void StartGame(Lockstep::Game& game);
    void OnGameDestroyed(Lockstep::Game& game);
    void PollInput(Lockstep::InputPoll& poll);

    void FindLocalPlayer();
    void ChangeLocalPlayer(bool force);
    void TriggerCheckPoint(int index);
    void TriggerCameraPoint(int index);
    void MoveAudioListener();
    void EndBestPlayer();

    // Calls `call` with each event that tells of the present course.
    template <class TEvent, class Call>
    void Hear(Varnis::Event<TEvent&>& event, Call call);
    void HearEvents();

    void LoadNextMod();
    void OnModLoaded(LoadData data, const ObjectHandle& model);

    Lockstep::Game* game_ = nullptr;
    bool isJoin_ = false;
    int shownPlayer_ = -1;  // whom the camera has been told to follow
    int defaultRotXZ_ = 0;
    std::vector<int> noPassPlayerRef_;
    Engine::Handle<CameraPath> cameraPath_;
    Engine::Handle<PlayerView> bestPlayerView_;
    ObjectHandle audioListen_;
    std::deque<LoadData> waitLoadMods_;
    bool isLoadingMod_ = false;
    std::vector<Varnis::Subscription> subscriptions_;
};

}  // namespace Fight
