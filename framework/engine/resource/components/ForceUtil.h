#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/engine/assets/Texture.h"
#include "platform/engine/view/FlatPicture.h"

namespace Code::Utility {

// Shows how strong something is: one picture for each level.
class ForceUtil final : public Engine::Component {
public:
    using Component::Component;

    std::vector<std::shared_ptr<Engine::Texture>> ForceT;
    // Where they are shown; that of its own object unless set.
    Engine::Handle<Engine::FlatPicture> Sprite;

    std::int32_t Force() const noexcept { return force_; }
    // A level without a picture changes nothing that one sees.
    void SetForce(std::int32_t force);

    void Describe(Engine::Fields& fields) override;

private:
    void OnEnabled() override;

    std::int32_t force_ = 0;
};

}  // namespace Code::Utility
