#pragma once

#include <memory>
#include <utility>

#include "app/core/figures/AvatarLoader.h"

namespace Quen {

// Keeps the outfit of an actor in a scene loaded for as long as this object exists.
class AvatarSystem {
public:
    explicit AvatarSystem(std::shared_ptr<AvatarLoader> loader) : actorLoader_(std::move(loader)) {}

    const std::shared_ptr<AvatarLoader>& ActorLoader() const noexcept { return actorLoader_; }

private:
    const std::shared_ptr<AvatarLoader> actorLoader_;
};

}  // namespace Quen
