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
// there can be two, and FightBase::FightCtrl is the younger one.
//
//     if (FightController* const course = FightBase::FightCtrl()) {
//         course->SetLookPlayer(course->Standings.GetPlayerRefByUserId(userId));
//         course->Camera.CameraReturnToTarget();
//     }
//
// What those below the view have to know of it stands in the WatchedCourse.
class FightController final : public WatchedCourse, public Varnis::ListenerOwner {
public:
    using WatchedCourse::WatchedCourse;

    // ---- Who is watched

    // Whether the local player still runs in this round.
    bool IsRunning() const;
    void SetLookPlayer(int playerRef);
    void SetLookLocalPlayer();

    // ---- Places above heads, by user id. They come and go with the runners.

    std::map<int, ObjectHandle> PlayerNamePos;  // switched off while one does not see the runner
    std::map<int, ObjectHandle> PlayerChatContent;
    ObjectHandle GetChatTransform(int uuid) const;

    // ---- Its parts

    Fight::Standings Standings{*this};              // who takes part, places and scores
    RaceCamera Camera{*this};                       // where one looks
    FigureQueue Figures;                            // of the runners
    EntityViewUpdater entityViewUpdater{Object()};  // objects for all that moves

private:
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
    void MoveAudioListener();

    // Calls `call` with each event that tells of the present course.
    template <class TEvent, class Call>
    void Hear(Varnis::Event<TEvent&>& event, Call call);
    void HearEvents();

    int shownPlayer_ = -1;  // whom the camera has been told to follow
    ObjectHandle audioListen_;
    std::vector<Varnis::Subscription> subscriptions_;
};

}  // namespace Fight
