#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/startup/MPQVersion.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

// Shows the update screen in a window. The screen's widgets keep their state; this draws it, and brings a tap
// on "retry" back to them. It belongs into the first scene, and goes with it:
//
//     const auto screen = FirstScene().Build(scenes);
//     scenes.Create("UpdateView")->AddComponent<UpdateView>(screen, root, read);
class UpdateView final : public Engine::Component, public Varnis::ListenerOwner {
public:
    // Gives a bundle by its place below "/res/", as it lies beside the program: no archive is mounted yet.
    using Reader = std::function<std::vector<std::byte>(const std::string& name)>;

    UpdateView(Engine::GameObject& object, Engine::Handle<MPQVersion> screen, Kui::Ref<Kui::Root> root,
               Reader read);

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    void ShowBackground();
    void ShowText(const char* child, const Engine::Handle<Engine::TextLine>& line) const;
    void OnRetry() const;

    const Engine::Handle<MPQVersion> screen_;
    const Kui::Ref<Kui::Root> root_;
    const Reader read_;
    Kui::Ref<Kui::Component> window_;
    std::shared_ptr<const Engine::Texture> background_;
};

}  // namespace Quen
