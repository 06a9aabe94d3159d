#include "app/core/figures/TaskAvatarLoad.h"

#include <utility>

#include "app/core/figures/ModelManager.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Code::System::Resource::ResourceSystem;
using WrapGO = LoaderGroup::WrapGO;

LoaderGroup::~LoaderGroup() {
    for (const auto& [slot, wrap] : Wraps) wrap.Dispose();
}

TaskAvatarLoad::TaskAvatarLoad(std::shared_ptr<AvatarBuilder> builder, const PartMap& worn,
                               AvatarModeType mode)
    : builder_(std::move(builder)), mode_(mode) {
    for (const auto& [slot, id] : worn)
        if (slot != AvatarPart::Skeleton) group_->config.emplace(slot, nullptr);
    ChangeAvatar(worn);
}

TaskAvatarLoad::~TaskAvatarLoad() {
    ResourceSystem::TaskCancel(group_->serial);
}

void TaskAvatarLoad::ChangeAvatar(const PartMap& changed) {
    for (const auto& [slot, id] : changed) {
        const auto worn = group_->config.find(slot);
        if (worn == group_->config.end()) continue;
        const auto row = Kavra::Data::GameDataManager::Instance().GetAvatarTemplate(id);
        if (id != 0 && !row) continue;
        buildImmediately_ = true;
        std::erase(group_->avatar, worn->second);
        if (row) {
            group_->avatar.push_back(worn->second = row);
        } else {
            group_->config.erase(worn);
            if (const auto wrap = group_->Wraps.extract(slot)) wrap.mapped().Dispose();
        }
    }
}

void TaskAvatarLoad::LoadAll() {
    ResourceSystem::TaskCancel(group_->serial);
    const std::int64_t serial = ResourceSystem::Task(false, 0);
    group_->serial = serial;
    group_->IsCompleted = false;
    buildImmediately_ = true;
    for (const auto& row : std::vector(group_->avatar)) {
        const auto arrive = [group = group_, row](std::int64_t, const WrapGO& wrap) {
            // The part may have been changed meanwhile.
            if (!wrap || !wrap->SceneObject() || std::erase(group->avatar, row) == 0) return wrap.Dispose();
            wrap->SceneObject()->SetActive(false);
            std::exchange(group->Wraps[static_cast<AvatarPart>(row->Part)], wrap).Dispose();
        };
        const std::string asset = GetNameByType(row->Resource, mode_);
        ResourceSystem::TaskStepWrapGO(serial, ModelManager::AvatarBundle(asset), asset, arrive, nullptr,
                                       builder_->Root());
    }
    ResourceSystem::TaskAsync(serial).OnComplete([group = group_, serial](const Varnis::Task<bool>& task) {
        if (group->serial == serial) group->IsCompleted = task.GetResult();
    });
}

void TaskAvatarLoad::Update() {
    if (!group_->IsCompleted || !std::exchange(buildImmediately_, false)) return;
    std::vector<AvatarBuilder::ObjectHandle> parts;
    for (const auto& [slot, wrap] : group_->Wraps) parts.push_back(wrap ? wrap->SceneObject() : nullptr);
    builder_->Combine(parts);
}

}  // namespace Quen
