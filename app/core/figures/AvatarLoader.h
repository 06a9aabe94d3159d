#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "app/core/figures/AvatarBuilder.h"
#include "app/core/figures/Outfit.h"
#include "framework/core/threading/Task.h"

namespace Quen {

// An outfit, and the figure that wears it, of which ModelManager hands out copies. It is made in a single
// step, once all that it needs is loaded, so nobody meets one that is half dressed.
//
//     const auto loader = ModelManager::Instance().GetLoader(uuid);
//     loader->SetData(worn);
//     co_await loader->BuildAll();
//     co_await loader->ChangeAvatar({{hat, shoes}});
class AvatarLoader : public std::enable_shared_from_this<AvatarLoader> {
public:
    using ObjectHandle = AvatarBuilder::ObjectHandle;
    using Controller = std::shared_ptr<Engine::AnimatorController>;

    explicit AvatarLoader(std::string uuid) : UUID(std::move(uuid)) {}

    const std::string UUID;

    // ---- What is worn. It shows with the next figure.

    const PartMap& Worn() const noexcept { return config_; }
    void SetData(PartMap worn, AvatarModeType mode = AvatarModeType::h_);
    void RemovePart(AvatarPart part) { config_.Remove(part); }
    // Takes off everything, and the figure goes.
    void Clear();
    // By the ids that were asked for, whatever shows in their place. An empty outfit is like no other.
    bool IsSame(const PartMap& worn) const { return IsSame(config_, worn); }
    static bool IsSame(const PartMap& a, const PartMap& b);

    // ---- The figure

    // Of BuildAll.
    AvatarModeType BuildType = AvatarModeType::h_;

    // The template that was made last, which nobody sees; null before.
    ObjectHandle Avatar() const { return builder_ ? builder_->Root() : nullptr; }
    // Ends when the figure wears all that is worn by then. The one before stays until that, and for good when
    // something cannot be loaded, which is an exception.
    Varnis::Task<> BuildAll();
    // Puts on rows of the sheet Avatar, each in its slot, and makes the figure. Unknown ones are left out.
    Varnis::Task<> ChangeAvatar(std::span<const std::uint32_t> ids);
    // A single one, which can wait for the next figure.
    Varnis::Task<> ChangeAvatar(std::uint32_t id, bool buildNow);

    // ---- For ModelManager

    bool IsBuilt(const PartMap& worn, AvatarModeType mode) const {
        return builder_ && builtMode_ == mode && IsSame(built_, worn);
    }
    // Of the templates of all parts that show, the skeleton first. The figure stands beside that one. Does
    // nothing when it is there already.
    void Build(const PartMap& worn, AvatarModeType mode, const std::vector<ObjectHandle>& templates);
    // A copy at the root of the active scene, at the origin. Null for the controller of its skeleton.
    ObjectHandle CopyAvatar(const Controller& controller) const;

private:
    void PutOn(std::uint32_t id);

    PartMap config_;
    std::unique_ptr<AvatarBuilder> builder_;
    PartMap built_;
    AvatarModeType builtMode_{};
    Controller ownController_;
};

}  // namespace Quen
