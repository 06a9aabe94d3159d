#pragma once

#include <string>

#include "platform/engine/Application.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/Scenes.h"

namespace Global::Common {

// Base of a component that exists once, for the whole game unless a scene brings its own:
//
//     class Music : public SceneSingleton<Music> {
//     public:
//         static constexpr std::string_view kFullTypeName = "Global.Common.Music";
//         using SceneSingleton::SceneSingleton;
//     };
//
// The object that carries it has the full type name, by which texts from outside find it.
template <class T>
class SceneSingleton : public Engine::Component {
public:
    using Component::Component;

    // The T of the loaded scenes. When there is none, makes one that stays across scenes, and calls its Init;
    // what that throws reaches the caller, and the T stays. Main thread only.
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
