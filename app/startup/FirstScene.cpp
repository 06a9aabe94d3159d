#include "app/startup/FirstScene.h"

namespace Quen {

namespace {

template <class Widget>
Engine::Handle<Widget> Make(Engine::Scenes& scenes, const char* name, bool isVisible = true) {
    const auto object = scenes.Create(name);
    object->SetActive(isVisible);
    return object->AddComponent<Widget>();
}

}  // namespace

Engine::Handle<MPQVersion> FirstScene::Build(Engine::Scenes& scenes) const {
    const auto screen = scenes.Create("Update")->AddComponent<MPQVersion>();
    screen->UseMPQ = UseMPQ;
    screen->IsFullPackage = IsFullPackage;
    screen->mpqName = mpqName;
    screen->States = States;
    screen->m_Bg = Make<Engine::RawImage>(scenes, "background");
    screen->m_Content = Make<Engine::TextLine>(scenes, "content");
    screen->m_State = Make<Engine::TextLine>(scenes, "state");
    screen->m_Mbps = Make<Engine::TextLine>(scenes, "bytes");
    screen->m_Progress = Make<Engine::Slider>(scenes, "progress");
    screen->m_Btn = Make<Engine::Button>(scenes, "button", false);
    screen->m_BtnRetry = Make<Engine::Button>(scenes, "retry", false);
    return screen;
}

}  // namespace Quen
