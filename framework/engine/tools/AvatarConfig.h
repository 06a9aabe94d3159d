#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "platform/engine/assets/Material.h"
#include "platform/engine/scene/Component.h"

namespace Kavra::Client::Engine::Data {

// The faces that a figure can have. It comes in the template of a bundle.
class AvatarConfig final : public ::Engine::Component {
public:
    using Component::Component;
    using Faces = Varnis::HashMap<Varnis::Text, std::shared_ptr<::Engine::Material>>;

    std::vector<std::shared_ptr<::Engine::Material>> m_FaceConfig;

    // By their names; of two with the same one, the last. It stays as it was when somebody first asked.
    const Faces& FaceConfig();

    void Describe(::Engine::Fields& fields) override;

private:
    std::optional<Faces> faceConfig_;
};

}  // namespace Kavra::Client::Engine::Data
