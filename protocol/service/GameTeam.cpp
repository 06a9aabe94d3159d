/*
 * Keeps the members of a team in joining order and hands the team out as message data. The map
 * keys come from a counter that only grows, so the first entry is the one who joined earliest
 * among those still there, which the election of a leader relies on. The lock is not recursive:
 * Find and Leader take none and expect the caller to hold it.
 */
#include "protocol/service/GameTeam.h"

#include <algorithm>

#include "framework/core/collections/HashMap.h"
#include "protocol/messages/role/Roles.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

// Takes the lock itself, for IsEmpty and IsFull. A method that already holds it has to read
// members_.size() directly, as AddGameTeamMember does, or it would block itself.
std::int32_t GameTeam::Count() const {
    const std::scoped_lock lock(lock_);
    return static_cast<std::int32_t>(members_.size());
}

GameTeam::Members::const_iterator GameTeam::Find(const Text& uuid) const {
    return std::ranges::find_if(members_,
                                [&](const auto& entry) { return entry.second->Role->uuid == uuid; });
}

bool GameTeam::AddGameTeamMember(const Ref<GameMember>& member) {
    const std::scoped_lock lock(lock_);
    if (static_cast<std::int32_t>(members_.size()) >= MaxCount) return false;
    member->GameTeamId = Teamid;
    // Numbers are not reused: when 0 leaves a team of 0, 1 and 2, the next to join gets 3 and
    // number 1 is first.
    members_.emplace(joined_++, member);
    return true;
}

Ref<GameMember> GameTeam::DelGameTeamMember(const Text& uuid) {
    const std::scoped_lock lock(lock_);
    const auto found = Find(uuid);
    if (found == members_.end()) return nullptr;
    // Copied before erase destroys the reference in the map.
    const Ref<GameMember> member = found->second;
    members_.erase(found);
    member->GameTeamId = nullptr;
    return member;
}

void GameTeam::SetPrepare(const Text& uuid, bool isPrepare) {
    const std::scoped_lock lock(lock_);
    const auto found = Find(uuid);
    if (found != members_.end())
        found->second->RoleState = isPrepare ? GameTeamMemeberState::PREPARE : GameTeamMemeberState::IDLE;
}

bool GameTeam::IsAllReady() const {
    const std::scoped_lock lock(lock_);
    return std::ranges::all_of(
        members_, [](const auto& entry) { return entry.second->RoleState == GameTeamMemeberState::PREPARE; });
}

Ref<GameMember> GameTeam::Leader() const {
    const auto found =
        std::ranges::find_if(members_, [](const auto& entry) { return entry.second->IsLeader; });
    return found != members_.end() ? found->second : nullptr;
}

Ref<GameMember> GameTeam::GetLeader() const {
    const std::scoped_lock lock(lock_);
    return Leader();
}

void GameTeam::ReElectLeader() {
    const std::scoped_lock lock(lock_);
    if (members_.empty() || Leader() != nullptr) return;
    GameMember& first = *members_.begin()->second;
    first.IsLeader = true;
    // IsAllReady asks the leader too, so an idle member who is elected would otherwise hold the
    // team back.
    first.RoleState = GameTeamMemeberState::PREPARE;
}

void GameTeam::Dismiss() {
    const std::scoped_lock lock(lock_);
    members_.clear();
    FixedMap = nullptr;
    Teamid = nullptr;
}

Ref<GameTeamData> GameTeam::CopyAsData() {
    const std::scoped_lock lock(lock_);
    if (data_ == nullptr) data_ = MakeRef<GameTeamData>();
    data_->Teamid = Teamid;
    data_->FixedMap = FixedMap;
    data_->GameTeamState = GameTeamState;
    data_->Type = Type;
    data_->GameTeamTemplateId = GameTeamTemplateId;
    data_->MaxCount = MaxCount;
    data_->MinCount = MinCount;
    data_->PlayerNumMode = PlayerNumMode;
    data_->GameMode = GameMode;
    // Emptied first, so that members who left since the last call do not stay in the message.
    data_->GameTeamMembers->Clear();
    for (const auto& [key, member] : members_) data_->GameTeamMembers->Add(key, member);
    return data_;
}

}  // namespace Kavra::Data::Info
