#include <algorithm>

#include "framework/core/collections/HashMap.h"
#include "protocol/messages/team/GameTeams.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

bool GameTeamData::IsAllReady() const {
    const auto members = GameTeamMembers->Values();
    return std::all_of(members.begin(), members.end(),
                       [](const auto& member) { return member->RoleState == GameTeamMemeberState::PREPARE; });
}

Ref<GameMember> GameTeamData::GetLeader() const {
    for (const Ref<GameMember>& member : GameTeamMembers->Values())
        if (member->IsLeader) return member;
    return nullptr;
}

bool GameTeamData::IsClubMode() const {
    return GameMode == Info::GameMode::CLUB || GameMode == Info::GameMode::CLUBCURLING;
}

}  // namespace Kavra::Data::Info
