// Declares the names that the examples in the headers of platform/ and base/events use.

#include <chrono>
#include <iostream>

#include "base/events/Event.h"
#include "platform/engine/Application.h"
#include "platform/engine/JavaSide.h"
#include "platform/engine/StepRoutine.h"
#include "platform/engine/assets/AssetKinds.h"
#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/bundles/BundleWriter.h"
#include "platform/engine/input/Input.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/SceneQueries.h"
#include "platform/engine/puppets/Puppet.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/ComponentKinds.h"
#include "platform/engine/scene/Fields.h"
#include "platform/engine/scene/SceneSingleton.h"
#include "platform/fonts/Font.h"
#include "platform/fonts/Lines.h"
#include "platform/lockstep/events/ViewEvents.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "platform/window/ScriptedWindow.h"

namespace {

void Show(int score);
struct Screen : Varnis::ListenerOwner {
    void OnScore(int score);
    void EventExample(Varnis::Event<int>& scored){
#include "base/events/Event.h.example"
    } Varnis::Subscription scores_;
};

void SceneQueriesExample(Engine::Scenes& scenes, float x, float z, float highest) {
#include "platform/engine/physics/SceneQueries.h.example"
}

void JavaSideExample(std::shared_ptr<Engine::IJavaObject> sdk) {
#include "platform/engine/JavaSide.h.example"
}

namespace RoutineExample {
using namespace Engine;
struct Lamp {
    void Toggle();
};
#include "platform/engine/StepRoutine.h.example"
}  // namespace RoutineExample

#include "platform/engine/scene/Component.h.example"

using Global::Common::SceneSingleton;
#include "platform/engine/scene/SceneSingleton.h.example"

void SingletonsExample(Engine::Application& application) {
    struct World {};
#include "platform/engine/Singletons.h.example"
}

struct LampWindow {
    void SwitchOff();
    void DebugGuiExample() {
        using namespace Engine;
#include "platform/engine/debug/DebugGui.h.example"
    }
    Varnis::Subscription pass_;
};

void Jump();
void InputExample(const Engine::Input& input) {
#include "platform/engine/input/Input.h.example"
}

void ComponentKindsExample() {
    using namespace Engine;
#include "platform/engine/scene/ComponentKinds.h.example"
}

void AssetKindsExample() {
    using namespace Engine;
#include "platform/engine/assets/AssetKinds.h.example"
}

void BundleWriterExample(Engine::Application& application, std::shared_ptr<Engine::AudioClip> clip) {
    using namespace Engine;
#include "platform/engine/bundles/BundleWriter.h.example"
}

namespace FieldsExample {
using namespace Engine;
struct Lamp {
    void Describe(Fields& fields);
    float range_;
    std::string colour_;
    Handle<GameObject> switch_;
};
#include "platform/engine/scene/Fields.h.example"
}  // namespace FieldsExample

class Pond : Engine::Component {
    void OnTouch(Engine::Touch touch, Engine::Collider& other) override;
    void Splash(const Engine::Vector3& place);
};
#include "platform/engine/physics/Collider.h.example"

struct Badge : Varnis::ListenerOwner {
    void OnOpened(Engine::Puppet::Playing& playing);
    void Open(Engine::Puppet* puppet) {
#include "platform/engine/puppets/Puppet.h.example"
    }
};

void FontExample(Fonts::Font& font) {
#include "platform/fonts/Font.h.example"
}

struct JumpEvent : Lockstep::EventBase {
    static constexpr int ID = 1;
    int PlayerRef;
};
void ViewEventsExample(Lockstep::ViewEvents& events) {
#include "platform/lockstep/events/ViewEvents.h.example"
}

namespace ColliderExample {
struct Pond : Engine::Component {
    void OnTouch(Engine::Touch touch, Engine::Collider& other) override;
};
void Splash(const Engine::Vector3& place);
#include "platform/engine/physics/Collider.h.example"
}  // namespace ColliderExample

void PainterExample(const Engine::Application::Settings& settings) {
#include "platform/render/Painter.h.example"
}

void ScriptedWindowExample(Window::ScriptedWindow& window, Engine::Application& application) {
    using namespace std::chrono_literals;
#include "platform/window/ScriptedWindow.h.example"
}

}  // namespace
