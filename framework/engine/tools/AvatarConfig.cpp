#include "framework/engine/tools/AvatarConfig.h"

#include "platform/engine/scene/Fields.h"

namespace Kavra::Client::Engine::Data {

const AvatarConfig::Faces& AvatarConfig::FaceConfig() {
    if (!faceConfig_) {
        faceConfig_.emplace();
        for (const auto& face : m_FaceConfig)
            if (face) faceConfig_->Put(face->Name(), face);
    }
    return *faceConfig_;
}

void AvatarConfig::Describe(::Engine::Fields& fields) {
    fields("faces", m_FaceConfig);
}

}  // namespace Kavra::Client::Engine::Data
