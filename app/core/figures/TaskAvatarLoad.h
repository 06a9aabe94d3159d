#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "app/core/figures/AvatarBuilder.h"
#include "app/core/figures/Outfit.h"
#include "framework/engine/resource/objects/WrapGO.h"
#include "tables/sheets/AvatarRows.schema.h"

namespace Quen {

// Parts that are loaded together, by one task of the resource system. They end with the group.
struct LoaderGroup {
    using Row = Varnis::Ref<Kavra::Data::Table::Data::Avatar>;
    using WrapGO = Code::System::Pool::Pooled<Code::System::Resource::WrapGO>;

    LoaderGroup() = default;
    ~LoaderGroup();
    LoaderGroup(const LoaderGroup&) = delete;
    LoaderGroup& operator=(const LoaderGroup&) = delete;

    std::map<AvatarPart, Row> config;    // all that is worn
    std::vector<Row> avatar;             // what has not come yet
    std::map<AvatarPart, WrapGO> Wraps;  // what has
    std::int64_t serial = 0;             // of the task
    bool IsCompleted = false;            // it has run to its end
};

// Dresses a skeleton that stands somewhere already, for an owner who looks after it in each frame:
//
//     TaskAvatarLoad load(builder, worn, AvatarModeType::l_);
//     load.LoadAll();
//     …
//     load.Update();
//
// All parts show at once. One that cannot be loaded stays away, and the next LoadAll tries again. Main thread
// only.
class TaskAvatarLoad {
public:
    // Of the outfit, the skeleton does not count, nor do unknown rows.
    TaskAvatarLoad(std::shared_ptr<AvatarBuilder> builder, const PartMap& worn, AvatarModeType mode);
    ~TaskAvatarLoad();
    TaskAvatarLoad(const TaskAvatarLoad&) = delete;
    TaskAvatarLoad& operator=(const TaskAvatarLoad&) = delete;

    // Whatever has not come yet.
    void LoadAll();
    bool IsAllComplete() const noexcept { return group_->IsCompleted; }
    // Something else for slots in which something is worn; 0 takes it off. What is new has to be loaded.
    void ChangeAvatar(const PartMap& changed);
    void Update();

private:
    const std::shared_ptr<AvatarBuilder> builder_;
    const AvatarModeType mode_;
    const std::shared_ptr<LoaderGroup> group_ = std::make_shared<LoaderGroup>();
    bool buildImmediately_ = false;
};

}  // namespace Quen
