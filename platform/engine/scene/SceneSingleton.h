#pragma once

#include <string>

#include "platform/engine/Application.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Scenes.h"

namespace Global::Common {

// Base of a component that exists once in the game, unless a scene contains another one:
//
//     class Music : public SceneSingleton<Music> {
//     public:
//         static constexpr std::string_view kFullTypeName = "Global.Common.Music";
//         using SceneSingleton::SceneSingleton;
//     };
//
// Its object is named by the full type name, by which Scenes::Send finds it.
template <class T>
class SceneSingleton : public Engine::Component {
public:
    using Component::Component;

    // The T of the loaded scenes. If there is none, makes one that stays across scenes, and calls its Init.
    // An exception of Init is passed on, and the T stays. Main thread only.
    static T& Instance() {
        Engine::Scenes& scenes = Engine::Application::Current().Scenes();
        if (const auto present = scenes.FindComponent<T>()) return *present;
        const auto object = scenes.Create(std::string(T::kFullTypeName));
        object->KeepAcrossScenes();
        T& made = *object->template AddComponent<T>();
        static_cast<SceneSingleton&>(made).Init();
        return made;
    }

protected:
    virtual void Init() {}
};

}  // namespace Global::Common
