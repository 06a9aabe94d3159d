#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/startup/MPQVersion.h"
#include "framework/uikit/RootFrames.h"
#include "platform/engine/assets/FontAsset.h"

namespace Quen {

// Shows the update screen in a window. MPQVersion's widgets keep the state; this component draws it, and
// passes a tap on "retry" back to them. It opens when there is something to show. It belongs to the first
// scene and ends with it, so that the next one can have an interface of its own:
//
//     const auto screen = scene.Build(scenes);
//     scenes.Create("UpdateView")->AddComponent<UpdateView>(screen, read, "en");
class UpdateView final : public Engine::Component, public Varnis::ListenerOwner {
public:
    // Reads a file by its path below "/res/" from the disk, since no archive is mounted yet.
    using Reader = std::function<std::vector<std::byte>(const std::string& name)>;

    UpdateView(Engine::GameObject& object, Engine::Handle<MPQVersion> screen, Reader read,
               std::string language);

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    bool HasSomethingToShow() const;
    void Open();
    void ShowBackground();
    void ShowState() const;
    void ShowText(const char* child, const Engine::Handle<Engine::TextLine>& line) const;
    void OnRetry() const;

    const Engine::Handle<MPQVersion> screen_;
    const Reader read_;
    const std::string language_;
    double start_ = 0;
    std::shared_ptr<Engine::FontAsset> font_;
    Kui::Ref<Kui::Root> root_;
    std::unique_ptr<Kui::RootFrames> frames_;
    Kui::Ref<Kui::Component> window_;
    std::shared_ptr<const Engine::Texture> background_;
};

}  // namespace Quen
