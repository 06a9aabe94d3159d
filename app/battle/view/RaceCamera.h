#pragma once

#include "app/battle/view/CameraController.h"
#include "app/battle/view/CameraPath.h"
#include "app/battle/view/PlayerView.h"

namespace Fight {

class FightController;

// Leads the camera through a race: over the course, to the runner whom everybody should see, and back behind
// the watched one. On a client that shows nothing, no function does anything.
//
//     course.Camera.PlayFreeCamera(seconds);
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

    // Flies over the whole course in this time, and then returns to the watched runner.
    void PlayFreeCamera(float seconds);
    void StopFreeCameraImmediately();
    // Looks into the face of the player whom everybody should see, by user id.
    void LookAtPlayer(int userId);
    void StopLookAtPlayer();
    // Ends the flight and LookAtPlayer, and returns to the watched runner.
    void RefreshCameraWhenStartRace();

    // ---- After the finish

    // Call it once a frame. When the watched runner has ended his race, the camera looks into his face. When
    // he is gone, the best runner who is still there is watched.
    void ShowEnds();

    // ---- For the components of the course

    void Create();
    // Call them when the watched runner has come to a checkpoint, or to a point that moves the camera. -1 is
    // the start.
    void TriggerCheckPoint(int index);
    void TriggerCameraPoint(int index);
    // Call it when the watched runner is visible again after a fall; with null when he no longer is.
    void Follow(Engine::Transform* runner);

private:
    void EndBestPlayer();
    const Simulation::Role* FindBest() const;

    FightController& course_;
    int defaultRotXZ_ = 0;
    float goneSeconds_ = 0;  // seconds since the watched runner, whose race has ended, left the course
    Engine::Handle<CameraPath> path_;
    Engine::Handle<PlayerView> bestPlayerView_;
};

}  // namespace Fight
