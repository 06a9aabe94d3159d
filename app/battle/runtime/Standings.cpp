#include "app/battle/runtime/Standings.h"

#include <algorithm>

#include "app/battle/runtime/WatchedCourse.h"

namespace Fight {

using namespace Simulation;

int Standings::ShowRandNum() const {
    const Frame* const frame = course_.VerifiedFrame();
    const auto* const fight = frame ? frame->TryGetSingleton<Simulation::Fight>() : nullptr;
    return fight ? fight->PassCount : 0;
}

int Standings::CountLeft() const {
    const Frame* const frame = course_.VerifiedFrame();
    int count = 0;
    if (frame)
        for (const auto [entity, role] : frame->Walk<Role>())
            if (RoleRules::TakesPart(*role) &&
                (!RoleRules::Is(*role, RoleRules::IsFinished) || RoleRules::Is(*role, RoleRules::IsWin)))
                ++count;
    return count;
}

int Standings::GetPlayerRank(int userId) const {
    const Frame* const frame = course_.VerifiedFrame();
    return frame ? frame->Global().GetPlayerRank(*frame, userId) : 0;
}

bool Standings::IsPassPlayer(int userId) const {
    const Frame* const frame = course_.VerifiedFrame();
    return frame && frame->Global().IsPassCurGround(*frame, userId);
}

const std::vector<int>& Standings::RefreshNoPassPlayerRef() {
    const Frame* const frame = course_.VerifiedFrame();
    if (!frame) noPassPlayerRef_.clear();
    const auto runs = [&](int player) {
        return FindRole(frame, [&](const Role& role) {
            return role.PlayerRef == player && !RoleRules::Is(role, RoleRules::IsFinished);
        });
    };
    std::erase_if(noPassPlayerRef_, [&](int player) { return !runs(player); });
    if (frame)
        for (const auto [entity, role] : frame->Walk<Role>())
            if (RoleRules::TakesPart(*role) && !RoleRules::Is(*role, RoleRules::IsFinished) &&
                std::ranges::find(noPassPlayerRef_, role->PlayerRef) == noPassPlayerRef_.end())
                noPassPlayerRef_.push_back(role->PlayerRef);
    return noPassPlayerRef_;
}

std::string Standings::GetName(int playerRef) const {
    const Frame* const frame = course_.VerifiedFrame();
    const Role* const role =
        FindRole(frame, [&](const Role& candidate) { return candidate.PlayerRef == playerRef; });
    const RuntimePlayer* const player = role ? RoleRules::GetRuntimeConfig(*frame, *role) : nullptr;
    return player ? player->Nickname.value_or("") : "";
}

int Standings::GetPlayerRefByUserId(int userId) const {
    const Role* const role =
        FindRole(course_.PredictedFrame(), [&](const Role& candidate) { return candidate.UUID == userId; });
    return role ? role->PlayerRef : -1;
}

// ---- Teams

std::vector<TeamScoreData> Standings::GetTeamScores() const {
    const Frame* const frame = course_.VerifiedFrame();
    const auto* const fight = frame ? frame->TryGetSingleton<Simulation::Fight>() : nullptr;
    if (!fight) return {};
    const auto scores = frame->Heap().TryResolve(fight->teamScores);
    return scores ? std::vector<TeamScoreData>(scores.begin(), scores.end()) : std::vector<TeamScoreData>();
}

int Standings::GetTeamIndex() const {
    return GetTeamIndex(course_.curLookUUID);
}

int Standings::GetTeamIndex(int userId) const {
    const Role* const role =
        FindRole(course_.VerifiedFrame(), [&](const Role& candidate) { return candidate.UUID == userId; });
    return role ? role->_teamIndex : -1;
}

bool Standings::IsTeammate(int userId) const {
    const Frame* const frame = course_.VerifiedFrame();
    return frame && course_.IsJoin() && course_.curLookUUID != -1 && userId != course_.curLookUUID &&
           frame->Global().IsTeammate(*frame, userId, course_.curLookUUID);
}

}  // namespace Fight
