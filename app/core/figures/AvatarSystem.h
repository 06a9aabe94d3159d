#pragma once

#include <memory>
#include <utility>

#include "app/core/figures/AvatarLoader.h"

namespace Quen {

// Whoever acts in a scene, with the outfit that he wears, which stays for as long as this does.
class AvatarSystem {
public:
    explicit AvatarSystem(std::shared_ptr<AvatarLoader> loader) : actorLoader_(std::move(loader)) {}

    const std::shared_ptr<AvatarLoader>& ActorLoader() const noexcept { return actorLoader_; }

private:
    const std::shared_ptr<AvatarLoader> actorLoader_;
};

}  // namespace Quen
