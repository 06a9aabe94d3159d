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

// Parts that are loaded together, by one task of the resource system. They are disposed of with the group.
struct LoaderGroup {
    using Row = Varnis::Ref<Kavra::Data::Table::Data::Avatar>;
    using WrapGO = Code::System::Pool::Pooled<Code::System::Resource::WrapGO>;

    LoaderGroup() = default;
    ~LoaderGroup();
    LoaderGroup(const LoaderGroup&) = delete;
    LoaderGroup& operator=(const LoaderGroup&) = delete;

    std::map<AvatarPart, Row> config;    // all that is worn
    std::vector<Row> avatar;             // what is still to be loaded
    std::map<AvatarPart, WrapGO> Wraps;  // what is loaded
    std::int64_t serial = 0;             // number of the task
    bool IsCompleted = false;            // whether the task has run to its end
};

// Dresses a skeleton that is in a scene already. The owner updates it in each frame:
//
//     TaskAvatarLoad load(builder, worn, AvatarModeType::l_);
//     load.LoadAll();
//     …
//     load.Update();
//
// All parts are shown at once. A part that cannot be loaded is missing, and the next LoadAll tries again.
// Main thread only.
class TaskAvatarLoad {
public:
    // The skeleton of `worn` is not used, and unknown rows are left out.
    TaskAvatarLoad(std::shared_ptr<AvatarBuilder> builder, const PartMap& worn, AvatarModeType mode);
    ~TaskAvatarLoad();
    TaskAvatarLoad(const TaskAvatarLoad&) = delete;
    TaskAvatarLoad& operator=(const TaskAvatarLoad&) = delete;

    // Loads all parts that are not loaded yet.
    void LoadAll();
    bool IsAllComplete() const noexcept { return group_->IsCompleted; }
    // Changes slots in which something is worn; 0 takes it off. New parts are loaded by the next LoadAll.
    void ChangeAvatar(const PartMap& changed);
    void Update();

private:
    const std::shared_ptr<AvatarBuilder> builder_;
    const AvatarModeType mode_;
    const std::shared_ptr<LoaderGroup> group_ = std::make_shared<LoaderGroup>();
    bool buildImmediately_ = false;
};

}  // namespace Quen
