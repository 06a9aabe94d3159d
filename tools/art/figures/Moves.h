#pragma once

#include <array>

#include "platform/engine/animation/AnimatorController.h"
#include "tools/art/bundles/Maker.h"
#include "tools/art/figures/Wardrobe.h"

namespace Art {

// The three animator controllers that all figures share, each in a bundle of its own.
class Moves {
public:
    using Controller = std::shared_ptr<Engine::AnimatorController>;

    // Reads poses, clips and controllers from `folder`. Raises FormatException with file and line for a
    // mistake in them.
    Moves(const std::filesystem::path& folder, const Skeleton& skeleton);

    const Controller& Battle() const noexcept { return all_[0]; }
    // The controllers "common_animator_boy" and "common_animator_gril" are for the lobby and for windows.
    const Controller& Boys() const noexcept { return all_[1]; }
    const Controller& Girls() const noexcept { return all_[2]; }
    const std::array<Controller, 3>& All() const noexcept { return all_; }

    // The controller of skeletons with this detail.
    const Controller& For(Detail detail) const noexcept { return detail == Detail::High ? Boys() : Battle(); }

    void Write(IOutput& output, const Engine::AssetKinds& kinds) const;
    // Lets a bundle with figures refer to the controllers, which lie in bundles of their own.
    void LeaveOut(Engine::BundleWriter& bundle) const;

private:
    std::array<Controller, 3> all_;
};

}  // namespace Art
