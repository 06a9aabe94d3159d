/*
 * Keeps the outfit that is wanted apart from the figure that was built last, and brings the second
 * in line with the first. Changes go into config_ at once; BuildAll then loads the templates and
 * calls Build, which replaces builder_, built_ and builtMode_ together. CopyAvatar copies the
 * finished figure.
 */
#include "app/core/figures/AvatarLoader.h"

#include "app/core/figures/ModelManager.h"
#include "framework/engine/driver/EngineHelper.h"
#include "platform/engine/scene/Scenes.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Varnis::Task;

// ---- What is worn

void AvatarLoader::SetData(PartMap worn, AvatarModeType mode) {
    config_ = std::move(worn);
    BuildType = mode;
}

void AvatarLoader::PutOn(std::uint32_t id) {
    if (const auto row = Kavra::Data::GameDataManager::Instance().GetAvatarTemplate(id))
        config_.Put(static_cast<AvatarPart>(row->Part), id);
}

void AvatarLoader::Clear() {
    config_.Clear();
    // built_ keeps its old value, but without a builder IsBuilt is false, so the same outfit is
    // built again.
    builder_ = nullptr;
}

bool AvatarLoader::IsSame(const PartMap& a, const PartMap& b) {
    // Some records also list the slots that are empty, with a 0.
    const auto isIn = [](const PartMap& one, const PartMap& other) {
        for (const auto& [slot, id] : one)
            if (other.Get(slot) != id) return false;
        return true;
    };
    // One direction is not enough: with 5 in one slot against 5 there and 7 in another, the first
    // check holds, and only the second finds the 7.
    return a.Count() > 0 && b.Count() > 0 && isIn(a, b) && isIn(b, a);
}

// ---- The figure

Task<> AvatarLoader::BuildAll() {
    // Keeps the loader alive while the task waits, even if its owner lets go of it.
    const auto self = shared_from_this();
    // The outfit may change while its parts are loading.
    while (!IsBuilt(config_, BuildType)) {
        const PartMap worn = config_;
        const AvatarModeType mode = BuildType;
        const auto templates = co_await ModelManager::Instance().LoadParts(worn, mode);
        // If a hat was changed from 5 to 7 during the load, the templates with 5 are not used, and
        // the next round loads those with 7.
        if (mode == BuildType && IsSame(worn)) Build(worn, mode, templates);
    }
}

Task<> AvatarLoader::ChangeAvatar(std::span<const std::uint32_t> ids) {
    // This method is no coroutine, so the ids are read before it returns, and the span need not
    // outlive the call.
    for (const std::uint32_t id : ids) PutOn(id);
    return BuildAll();
}

Task<> AvatarLoader::ChangeAvatar(std::uint32_t id, bool buildNow) {
    PutOn(id);
    return buildNow ? BuildAll() : Task<>::FromResult();
}

void AvatarLoader::Build(const PartMap& worn, AvatarModeType mode,
                         const std::vector<ObjectHandle>& templates) {
    // Two tasks may have waited for the same outfit; the second one finds it built.
    if (IsBuilt(worn, mode)) return;
    Engine::GameObject& store = *templates.at(0)->Transform().Parent();
    const ObjectHandle skeleton =
        store.Home().Copy(*templates.at(0), &store, Engine::Stays::PlaceBelowParent);
    skeleton->SetName(templates[0]->Name());
    // The mesh of a whole outfit becomes a part of the figure, so the skeleton shows none itself.
    for (const auto& own : skeleton->FindComponents<Engine::FigureRenderer>(Engine::Search::Everything))
        own->Mesh = own->FarMesh = nullptr;
    // Held locally until it is complete: if Combine raises an exception, the former figure and the
    // record of what it wears stay as they were.
    auto builder = std::make_unique<AvatarBuilder>(skeleton, store);
    builder->Root()->SetName(UUID);
    builder->Combine(templates);
    // Parts are never drawn by themselves, so the graphics device need not keep them.
    for (const ObjectHandle& part : templates)
        for (const auto& own : part->FindComponents<Engine::FigureRenderer>(Engine::Search::Everything))
            for (const auto& mesh : {own->Mesh, own->FarMesh})
                if (mesh) mesh->Device.Kept = nullptr;
    Varnis::Engine3D::EngineHelper::SetLayer(*builder->Root(), "player");
    // CopyAvatar may put another controller on the template, so the original one is kept here for
    // later copies.
    ownController_ = builder->Animator() ? builder->Animator()->Controller() : nullptr;
    builder_ = std::move(builder);
    built_ = worn;
    builtMode_ = mode;
}

AvatarLoader::ObjectHandle AvatarLoader::CopyAvatar(const Controller& controller) const {
    // Needs a figure that is built. The template itself gets the controller before it is copied,
    // and keeps it until a later call chooses another.
    const Controller& chosen = controller ? controller : ownController_;
    const auto& animator = builder_->Animator();
    if (animator && animator->Controller() != chosen) animator->SetController(chosen);
    const Engine::GameObject& avatar = *builder_->Root();
    return avatar.Home().Copy(avatar, nullptr, Engine::Stays::PlaceBelowParent);
}

}  // namespace Quen
