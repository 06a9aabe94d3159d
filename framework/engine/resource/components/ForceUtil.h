#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/engine/assets/Texture.h"
#include "platform/engine/view/FlatPicture.h"

namespace Code::Utility {

// Shows a strength by one picture for each level.
class ForceUtil final : public Engine::Component {
public:
    using Component::Component;

    std::vector<std::shared_ptr<Engine::Texture>> ForceT;
    // Shows the pictures. Unless it is set, the FlatPicture of this object does.
    Engine::Handle<Engine::FlatPicture> Sprite;

    std::int32_t Force() const noexcept { return force_; }
    // For a level without a picture, the old picture stays.
    void SetForce(std::int32_t force);

    void Describe(Engine::Fields& fields) override;

private:
    void OnEnabled() override;

    std::int32_t force_ = 0;
};

}  // namespace Code::Utility
