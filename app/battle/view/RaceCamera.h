#pragma once

#include "app/battle/view/CameraController.h"
#include "app/battle/view/CameraPath.h"
#include "app/battle/view/PlayerView.h"

namespace Fight {

class FightController;

// Leads the camera through a race: over the course, to the runner whom everybody should see, and back behind
// the one who is watched. On a client that shows nothing, all of this does nothing.
//
//     course.Camera.PlayFreeCamera();
//     course.Camera.LookAtPlayer(userId);
//     course.Camera.RefreshCameraWhenStartRace();
class RaceCamera {
public:
    explicit RaceCamera(FightController& course) : course_(course) {}

    // Follows the watched runner. Null on a client that shows nothing.
    Engine::Handle<CameraController> Control;
    void CameraReturnToTarget();
    void CameraMove(const Engine::Transform& place, float duration);
    void ChangeCameraUpdateState(bool state);
    void RefreshCameraControlSetting(float value);

    // ---- Before the race

    void PlayFreeCamera();
    void StopFreeCameraImmediately();
    // The runner whom everybody should see.
    void LookAtPlayer(int userId);
    void StopLookAtPlayer();
    // Ends all of that.
    void RefreshCameraWhenStartRace();

    // ---- Behind the finish

    // Once in each frame: whoever has ended his race shows his face. When the watched one is gone, the best
    // of those who are there takes his place.
    void ShowEnds();

    // ---- By the course

    void Create();
    // The watched runner has come to one; -1 for the start.
    void TriggerCheckPoint(int index);
    void TriggerCameraPoint(int index);
    // The watched runner shows again after a fall; null when he no longer does.
    void Follow(Engine::Transform* runner);

private:
    void EndBestPlayer();
    const Simulation::Role* FindBest() const;

    FightController& course_;
    int defaultRotXZ_ = 0;
    float goneSeconds_ = 0;  // since the watched one has ended where nobody sees him
    Engine::Handle<CameraPath> path_;
    Engine::Handle<PlayerView> bestPlayerView_;
};

}  // namespace Fight
