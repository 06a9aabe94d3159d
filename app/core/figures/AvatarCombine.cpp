#include "app/core/figures/AvatarCombine.h"

#include "platform/engine/scene/Fields.h"
#include "platform/engine/scene/Scenes.h"

namespace Quen {

void AvatarConfig::Describe(Engine::Fields& fields) {
    fields("part", part);
    fields("mesh", mesh);
}

void AvatarCombine::Describe(Engine::Fields& fields) {
    fields("rootBone", M_RootBone);
    fields("config", config);
    fields("button", btn);
    fields("autoInit", autoInit);
}

void AvatarCombine::Initialize() {
    if (!M_RootBone) return;
    if (!controller_) {
        const auto skeleton = Object().Home().Copy(*M_RootBone, &Object(), Engine::Stays::PlaceBelowParent);
        skeleton->SetName(M_RootBone->Name());
        controller_ = std::make_unique<AvatarBuilder>(skeleton, Object());
        if (btn) click_ = btn->OnClick([this] { Rebuild(); });
    }
    Rebuild();
}

void AvatarCombine::Rebuild() {
    std::vector<AvatarBuilder::ObjectHandle> parts;
    for (const AvatarConfig& one : config) parts.push_back(one.mesh);
    controller_->Combine(parts);
}

}  // namespace Quen
