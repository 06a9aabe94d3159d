/*
 * Dresses a copy of a skeleton with the meshes listed in a component's configuration. The first
 * Initialize copies the skeleton below the component's own object and subscribes to the button.
 * That call, later ones and clicks all end in Rebuild, which hands the whole list to the builder
 * again.
 */
#include "app/core/figures/AvatarCombine.h"

#include "platform/engine/scene/Fields.h"
#include "platform/engine/scene/Scenes.h"

namespace Quen {

void AvatarConfig::Describe(Engine::Fields& fields) {
    fields("part", part);
    fields("mesh", mesh);
    fields("mat", mat);
}

namespace {

Engine::Handle<Engine::GameObject> CopyOf(const Engine::GameObject& skeleton, Engine::GameObject& owner) {
    const auto copy = owner.Home().Copy(skeleton, &owner, Engine::Stays::PlaceBelowParent);
    copy->SetName(skeleton.Name());
    return copy;
}

}  // namespace

AvatarController::AvatarController(const Engine::GameObject& skeleton, Engine::GameObject& owner)
    : owner_(owner), builder_(CopyOf(skeleton, owner), owner) {}

void AvatarController::Rebuild(std::span<const AvatarConfig> configs) {
    std::vector<AvatarBuilder::ObjectHandle> parts;
    // Only the mesh handles go on, in the order of the list; `part` and `mat` do not affect the
    // result.
    for (const AvatarConfig& one : configs) parts.push_back(one.mesh);
    builder_.Combine(parts);
}

void AvatarCombine::Describe(Engine::Fields& fields) {
    fields("rootBone", M_RootBone);
    fields("config", config);
    fields("button", btn);
    fields("autoInit", autoInit);
}

void AvatarCombine::Initialize() {
    if (!M_RootBone) return;
    // Made once, so that later calls neither copy the skeleton again nor subscribe twice.
    if (!controller_) {
        controller_ = std::make_unique<AvatarController>(*M_RootBone, Object());
        if (btn) click_ = btn->OnClick([this] { OnClick(); });
    }
    OnClick();
}

void AvatarCombine::OnClick() {
    if (controller_) controller_->Rebuild(config);
}

}  // namespace Quen
