/*
 * Edits a map of member records keyed by role id and answers questions about it. Adding builds a
 * whole record from the arguments and replaces what stood under the same id. The first member is
 * found by the index stored in the records, not by the order of the map, and nothing here takes a
 * lock.
 */
#include <utility>

#include "framework/core/collections/HashMap.h"
#include "protocol/messages/team/Teams.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

void Members::AddMember(Text roleName, Text roleId, std::int32_t segScore, std::uint32_t iconId,
                        std::uint32_t frameId, std::int32_t index, Text logicServiceName,
                        Text sessionServiceName, Text digitId, std::int32_t ELO,
                        Ref<HashMap<Table::Data::AvatarPart, std::uint32_t>> avatar) {
    auto member = MakeRef<Member>();
    member->RoleName = std::move(roleName);
    // Copied, not moved, because the id is still needed below as the key.
    member->RoleId = roleId;
    member->RoleSegmentScore = segScore;
    member->IconId = iconId;
    member->FrameId = frameId;
    member->index = index;
    member->LogicServiceName = std::move(logicServiceName);
    member->SessionServiceName = std::move(sessionServiceName);
    member->DigitId = std::move(digitId);
    member->ELO = ELO;
    member->Avatar = std::move(avatar);
    // Removes an earlier entry first, so that the new one stands where the map adds entries.
    members->Remove(roleId);
    members->Add(std::move(roleId), std::move(member));
}

void Members::DelMember(const Text& roleId) {
    members->Remove(roleId);
}

void Members::Clear() {
    members->Clear();
}

bool Members::Exist(const Text& roleId) const {
    return members->ContainsKey(roleId);
}

std::int32_t Members::Length() const {
    return members->Count();
}

Text Members::GetFirstMemberRoleId() const {
    const Member* first = nullptr;
    Text roleId;
    for (const auto& [id, member] : *members) {
        // On equal indices the entry met earlier stays: with 3, 1, 1 the second one wins. An empty
        // map leaves the id in its default state.
        if (first != nullptr && member->index >= first->index) continue;
        first = &*member;
        roleId = id;
    }
    return roleId;
}

}  // namespace Kavra::Data::Info
