#pragma once

#include "platform/engine/assets/FontAsset.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/lockstep/assets/AssetDatabase.h"
#include "tools/art/Palette.h"
#include "tools/art/course/MeshStore.h"
#include "tools/art/course/Site.h"

namespace Art {

using Engine::GameObject;
using Engine::Handle;

// Makes templates of what stands on courses, from the data of the battle: what one sees is what one hits.
// Main thread only.
//
//     CourseMaker maker(scenes, palette, assets);
//     const Handle<GameObject> race = maker.MakeCourse("MillRace/MillRace");
//     maker.Finish();
class CourseMaker {
public:
    // `scenes`, `palette` and `assets` have to outlive this object. Without a font, boards show no numbers.
    CourseMaker(Engine::Scenes& scenes, const Palette& palette, const Lockstep::AssetDatabase& assets,
                std::shared_ptr<Engine::FontAsset> font = nullptr)
        : scenes_(scenes), palette_(palette), assets_(assets), font_(std::move(font)) {}

    // `map` is the path of the map's file below "Map", without its ending. The course has a child for each
    // entity that can be seen, with the entity's name and place, and one for all that never moves.
    Handle<GameObject> MakeCourse(std::string_view map);
    // Makes an entity that comes onto courses during a match, such as "Ball/Log".
    Handle<GameObject> MakeThing(std::string_view entity);

    // Makes the meshes of all courses and things, several at a time. Until then they are empty.
    void Finish() { meshes_.Finish(); }

private:
    Engine::Scenes& scenes_;
    const Palette& palette_;
    const Lockstep::AssetDatabase& assets_;
    const std::shared_ptr<Engine::FontAsset> font_;
    MeshStore meshes_;
};

}  // namespace Art
