#pragma once

#include "platform/engine/assets/FontAsset.h"
#include "tools/art/course/Props.h"

namespace Art {

using Engine::Handle;

// Makes templates of the places outside of battles. Main thread only.
//
//     PlaceMaker maker(scenes, palette);
//     const Handle<GameObject> lobby = maker.MakeLobby();
//     maker.Finish();
class PlaceMaker {
public:
    // Both must stay for as long as this object.
    PlaceMaker(Engine::Scenes& scenes, const Palette& palette) : scenes_(scenes), props_(palette, meshes_) {}

    // "Lobby": a hilltop by the sea. A figure of 1.5 times its size stands at 0 on a stage and looks along
    // +Z, into the camera. That is at "View/CameraRig/Camera"; the rig stands in the figure and turns around
    // it, and rests as it stands there.
    Handle<GameObject> MakeLobby();
    // "matchscene": a small planet below 0, which turns about its first axis under those who walk on it.
    Handle<GameObject> MakePlanet();
    // "shadow_1": what lies below a figure that is shown alone.
    Handle<GameObject> MakeShadow();
    // "crown": for the best. It stands on 0, is drawn as figures are, and leaves room for what grows through
    // it.
    Handle<GameObject> MakeCrown();

    // "WeakOutScence": stands for 32 people, who look along -Z, where those who are out fall. `font` counts
    // them.
    Handle<GameObject> MakeKnockout(std::shared_ptr<Engine::FontAsset> font);

    // Makes the meshes of all of them, several at a time.
    void Finish() { meshes_.Finish(); }

private:
    Engine::Scenes& scenes_;
    MeshStore meshes_;
    Props props_;
};

}  // namespace Art
