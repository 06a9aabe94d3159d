#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "app/core/figures/AvatarBuilder.h"
#include "platform/engine/scene/Widgets.h"

namespace Quen {

// A part in the scene of somebody who designs clothes.
struct AvatarConfig {
    std::int32_t part = 0;                    // its slot
    Engine::Handle<Engine::GameObject> mesh;  // stays as it is
    std::shared_ptr<Engine::Material> mat;    // for the designer; it is drawn with its own

    void Describe(Engine::Fields& fields);
};

// What such parts are worn by: a copy of a skeleton, below an object of the scene.
class AvatarController {
public:
    AvatarController(const Engine::GameObject& skeleton, Engine::GameObject& owner);

    // Of the owner.
    Engine::Transform& Transform() const { return owner_.Transform(); }
    void Rebuild(std::span<const AvatarConfig> configs);

private:
    Engine::GameObject& owner_;
    AvatarBuilder builder_;
};

// Shows in a scene how parts look together: on a copy of a skeleton, below its own object. A click on the
// button, if there is one, dresses the figure again.
class AvatarCombine final : public Engine::Component {
public:
    using Component::Component;

    Engine::Handle<Engine::GameObject> M_RootBone;
    std::vector<AvatarConfig> config;
    Engine::Handle<Engine::Button> btn;
    bool autoInit = true;  // as soon as the scene is there

    // Does nothing without a skeleton. The second call only dresses it again.
    void Initialize();
    void OnClick();
    // Shows with the next click.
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
