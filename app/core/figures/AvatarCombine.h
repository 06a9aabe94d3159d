#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "app/core/figures/AvatarBuilder.h"
#include "platform/engine/scene/Widgets.h"

namespace Quen {

// A part of a figure in a scene in which clothes are designed.
struct AvatarConfig {
    std::int32_t part = 0;                    // an AvatarPart
    Engine::Handle<Engine::GameObject> mesh;  // is not changed
    std::shared_ptr<Engine::Material> mat;  // only for the designer; the part is drawn with its own materials

    void Describe(Engine::Fields& fields);
};

// A figure that wears such parts: a copy of a skeleton, below an object of the scene.
class AvatarController {
public:
    AvatarController(const Engine::GameObject& skeleton, Engine::GameObject& owner);

    // The place of the object below which the figure is.
    Engine::Transform& Transform() const { return owner_.Transform(); }
    void Rebuild(std::span<const AvatarConfig> configs);

private:
    Engine::GameObject& owner_;
    AvatarBuilder builder_;
};

// Shows in a scene how parts look together, on a copy of a skeleton below its own object. A click on the
// button, if there is one, dresses the figure again.
class AvatarCombine final : public Engine::Component {
public:
    using Component::Component;

    Engine::Handle<Engine::GameObject> M_RootBone;
    std::vector<AvatarConfig> config;
    Engine::Handle<Engine::Button> btn;
    bool autoInit = true;  // calls Initialize as soon as the scene is there

    // Does nothing without a skeleton. Later calls only dress the figure again.
    void Initialize();
    void OnClick();
    // The part is shown from the next click on.
    void AddAvatarConfig(AvatarConfig entry) { config.push_back(std::move(entry)); }

    void Describe(Engine::Fields& fields) override;

private:
    void OnCreated() override {
        if (autoInit) Initialize();
    }
    void OnDestroyed() override { controller_ = nullptr; }

    std::unique_ptr<AvatarController> controller_;
    Varnis::Subscription click_;
};

}  // namespace Quen
