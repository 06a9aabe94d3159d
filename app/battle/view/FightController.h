#pragma once

#include <map>
#include <vector>

#include "app/battle/runtime/FigureQueue.h"
#include "app/battle/runtime/Standings.h"
#include "app/battle/runtime/WatchedCourse.h"
#include "app/battle/view/EntityViewUpdater.h"
#include "app/battle/view/RaceCamera.h"
#include "base/events/Event.h"
#include "platform/engine/scene/Component.h"
#include "platform/lockstep/run/Callbacks.h"
#include "simulation/model/frame/Frame.h"

namespace Fight {

// Shows one course, and knows who is watched on it. Each loaded course has one; while the next one loads
// there can be two, and FightBase::FightCtrl is the newer one.
//
//     if (FightController* const course = FightBase::FightCtrl()) {
//         course->SetLookPlayer(course->Standings.GetPlayerRefByUserId(userId));
//         course->Camera.CameraReturnToTarget();
//     }
//
// Code below the view uses the base class, WatchedCourse.
class FightController final : public WatchedCourse, public Varnis::ListenerOwner {
public:
    using WatchedCourse::WatchedCourse;

    // ---- Who is watched

    // Whether the local player still runs in this round.
    bool IsRunning() const;
    void SetLookPlayer(int playerRef);
    void SetLookLocalPlayer();

    // ---- Places above heads, by user id. They come and go with the runners.

    std::map<int, ObjectHandle> PlayerNamePos;  // inactive while the runner is not seen
    std::map<int, ObjectHandle> PlayerChatContent;
    ObjectHandle GetChatTransform(int userId) const;

    // ---- Its parts

    ::Fight::Standings Standings{*this};            // who takes part, places and scores
    RaceCamera Camera{*this};                       // the way of the camera through the race
    FigureQueue Figures;                            // loads the figures of the runners
    EntityViewUpdater entityViewUpdater{Object()};  // objects for all that moves

private:
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // False when a newer course is there already.
    bool IsCurrent() const;

    void StartGame(Lockstep::Game& game);
    void OnGameDestroyed(Lockstep::Game& game);
    void PollInput(Lockstep::InputPoll& poll);

    void FindLocalPlayer();
    void ChangeLocalPlayer(bool force);
    void MoveAudioListener();

    // Calls `call` with each event while this is the newest course and shows a game.
    template <class TEvent, class Call>
    void Hear(Varnis::Event<TEvent&>& event, Call call);
    void HearEvents();

    int shownPlayer_ = -1;  // the player whom the camera was told to follow
    ObjectHandle audioListen_;
    std::vector<Varnis::Subscription> subscriptions_;
};

}  // namespace Fight
