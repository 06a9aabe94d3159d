#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "app/core/figures/AvatarBuilder.h"
#include "app/core/figures/Outfit.h"
#include "framework/core/threading/Task.h"

namespace Quen {

// An outfit, and the figure that wears it, of which ModelManager hands out copies. The figure is made in a
// single step, once all its parts are loaded, so it is never seen half dressed.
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
    // Takes everything off, and destroys the figure.
    void Clear();
    // Compares the ids that were asked for, even if something else is shown in their place. An empty outfit
    // equals no other.
    bool IsSame(const PartMap& worn) const { return IsSame(config_, worn); }
    static bool IsSame(const PartMap& a, const PartMap& b);

    // ---- The figure

    // The mode for which BuildAll makes the figure.
    AvatarModeType BuildType = AvatarModeType::h_;

    // The figure that was made last, a hidden template for copies. Null before the first one.
    ObjectHandle Avatar() const { return builder_ ? builder_->Root() : nullptr; }
    // Makes the figure, and ends when it wears the outfit of that moment. Until then, the former figure
    // stays. If something cannot be loaded, it stays for good, and the task ends with an exception.
    Varnis::Task<> BuildAll();
    // Puts on rows of the sheet Avatar, each in its slot, and makes the figure. Unknown ids are left out.
    Varnis::Task<> ChangeAvatar(std::span<const std::uint32_t> ids);
    // Puts on a single row. Without `buildNow`, it is shown by the next figure.
    Varnis::Task<> ChangeAvatar(std::uint32_t id, bool buildNow);

    // ---- For ModelManager

    bool IsBuilt(const PartMap& worn, AvatarModeType mode) const {
        return builder_ && builtMode_ == mode && IsSame(built_, worn);
    }
    // Makes the figure of the templates of all visible parts, the skeleton first, and places it beside that.
    // Does nothing when this figure is there already.
    void Build(const PartMap& worn, AvatarModeType mode, const std::vector<ObjectHandle>& templates);
    // A copy of the figure at the root of the active scene, at the origin. With a null `controller`, it has
    // that of its skeleton.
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
