#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"
#include "platform/engine/assets/Material.h"
#include "platform/engine/scene/Component.h"

namespace Kavra::Client::Engine::Data {

// The faces that a figure can have. This component is part of a template in a bundle.
class AvatarConfig final : public ::Engine::Component {
public:
    using Component::Component;
    using Faces = Varnis::HashMap<Varnis::Text, std::shared_ptr<::Engine::Material>>;

    std::vector<std::shared_ptr<::Engine::Material>> m_FaceConfig;

    // The faces by their names. If two have the same name, the last one counts. Later changes of m_FaceConfig
    // have no effect.
    const Faces& FaceConfig();

    void Describe(::Engine::Fields& fields) override;

private:
    std::optional<Faces> faceConfig_;
};

}  // namespace Kavra::Client::Engine::Data
