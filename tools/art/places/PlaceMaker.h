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
    // `scenes` and `palette` have to outlive this object.
    PlaceMaker(Engine::Scenes& scenes, const Palette& palette) : scenes_(scenes), props_(palette, meshes_) {}

    // "Lobby": a hilltop by the sea. A figure of 1.5 times the usual size stands on a stage at 0 and looks
    // along +Z, into the camera at "View/CameraRig/Camera". The rig stands in the figure, and turning it
    // moves the camera around the figure.
    Handle<GameObject> MakeLobby();
    // "matchscene": a small planet below 0, which turns about its X axis below the figures that walk on it.
    Handle<GameObject> MakePlanet();
    // "shadow_1": the shadow below a figure that is shown alone.
    Handle<GameObject> MakeShadow();
    // "crown": a crown that stands on 0 and is drawn as figures are. It is hollow, so that hair and ears fit
    // in.
    Handle<GameObject> MakeCrown();

    // "WeakOutScence": stands for 32 players, who look along -Z. Those who are out fall there. `font` is for
    // the number on the board.
    Handle<GameObject> MakeKnockout(std::shared_ptr<Engine::FontAsset> font);

    // Makes the meshes of all places, several at a time. Until then they are empty.
    void Finish() { meshes_.Finish(); }

private:
    Engine::Scenes& scenes_;
    MeshStore meshes_;
    Props props_;
};

}  // namespace Art
