#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/core/figures/AvatarBuilder.h"
#include "app/core/figures/Outfit.h"

namespace Quen {

// An outfit, and the figure that wears it, of which ModelManager hands out copies. It is made in a single
// step, once all that it needs is loaded, so nobody meets one that is half dressed.
class AvatarLoader {
public:
    using ObjectHandle = AvatarBuilder::ObjectHandle;
    using Controller = std::shared_ptr<Engine::AnimatorController>;

    explicit AvatarLoader(std::string uuid) : UUID(std::move(uuid)) {}

    const std::string UUID;

    const PartMap& Worn() const noexcept { return config_; }
    void SetData(PartMap worn) { config_ = std::move(worn); }
    // Puts on these rows of the sheet Avatar, each in its slot. Unknown ones are left out.
    void ChangeAvatar(std::span<const std::uint32_t> ids);
    // By the ids that were asked for, whatever shows in their place. An empty outfit is like no other.
    bool IsSame(const PartMap& worn) const { return IsSame(config_, worn); }

    bool IsBuilt(const PartMap& worn, AvatarModeType mode) const {
        return builder_ && builtMode_ == mode && IsSame(built_, worn);
    }
    // Of the templates of all parts that show, the skeleton first. The figure stands below `store`.
    void Build(const PartMap& worn, AvatarModeType mode, const std::vector<ObjectHandle>& templates,
               Engine::GameObject& store);
    // A copy at the root of the active scene, at the origin. Null for the controller of its skeleton.
    ObjectHandle CopyAvatar(const Controller& controller) const;

private:
    static bool IsSame(const PartMap& a, const PartMap& b);

    PartMap config_;
    std::unique_ptr<AvatarBuilder> builder_;
    PartMap built_;
    AvatarModeType builtMode_{};
    Controller ownController_;
};

}  // namespace Quen
