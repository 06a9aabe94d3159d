/*
 * Turns the trees of a bundle into objects, one after another, with one small TreeBuilder step for
 * each call of Step.
 */
#include "platform/engine/bundles/BundleAssembly.h"

namespace Engine {

BundleAssembly::BundleAssembly(BundleContents contents, Scenes& scenes, Log& log)
    : bundle_(new Engine::Bundle(std::move(contents))), scenes_(scenes) {
    for (const std::string& name : bundle_->contents_.Components) {
        const ComponentKind* const kind = scenes.Kinds().Find(name);
        // An unknown name still takes a place, so that indexes in kinds_ match those in
        // Components.
        kinds_.push_back(kind ? std::optional(*kind) : std::nullopt);
        if (!kind) log.Error("The bundle " + bundle_->Name() + " goes without its components " + name);
    }
}

bool BundleAssembly::Step() {
    std::vector<BundleContents::Tree>& trees = bundle_->contents_.Trees;
    if (tree_ == trees.size()) return false;
    if (!builder_) builder_.emplace(bundle_->contents_, tree_, kinds_, scenes_);
    if (!builder_->Step()) {
        builder_.reset();
        // Frees the memory, which "= {}" would keep.
        trees[tree_++].Bytes = std::vector<std::byte>();
    }
    // Also true when a tree has just ended; the next call finds out whether another follows.
    return true;
}

}  // namespace Engine
