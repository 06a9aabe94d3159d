#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/engine/Log.h"
#include "platform/engine/bundles/Bundle.h"
#include "platform/engine/bundles/TreeBuilder.h"

namespace Engine {

// Makes the objects of a bundle that has been read, in small steps on the main thread.
class BundleAssembly {
public:
    BundleAssembly(BundleContents contents, Scenes& scenes, Log& log);

    // Does a small part of the work. False when all is done. Throws std::invalid_argument for a broken
    // bundle.
    bool Step();
    const std::shared_ptr<Engine::Bundle>& Bundle() const noexcept { return bundle_; }

private:
    const std::shared_ptr<Engine::Bundle> bundle_;
    Scenes& scenes_;
    std::vector<std::optional<ComponentKind>> kinds_;
    std::size_t tree_ = 0;
    std::optional<TreeBuilder> builder_;
};

}  // namespace Engine
