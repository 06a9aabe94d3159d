#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <set>

#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Kavra::Data::Info {

// A team that players join, get ready in and lead. Its creator sets the public fields. Any thread may ask for
// members and change them; each operation is complete in itself.
class GameTeam {
public:
    Varnis::Text Teamid;
    std::int32_t Type = 0;
    std::int32_t GameTeamTemplateId = 0;
    std::int32_t MaxCount = 0;
    std::int32_t MinCount = 0;
    Varnis::Ref<Varnis::Array<std::int32_t>> FixedMap;
    Info::GameTeamState GameTeamState = Info::GameTeamState::FREE;
    Info::GameMode GameMode{};
    Info::PlayerNumMode PlayerNumMode{};
    // The uuids of roles whom the leader has sent away, once for each time.
    std::multiset<Varnis::Text> SentAway;

    // False when the team is full.
    bool AddGameTeamMember(const Varnis::Ref<GameMember>& member);
    // By the uuid of the role. Null when there is no such member.
    Varnis::Ref<GameMember> DelGameTeamMember(const Varnis::Text& uuid);
    void SetPrepare(const Varnis::Text& uuid, bool isPrepare);

    bool IsClubMode() const {
        return GameMode == Info::GameMode::CLUB || GameMode == Info::GameMode::CLUBCURLING;
    }
    bool IsFree() const { return GameTeamState == Info::GameTeamState::FREE; }
    bool IsEmpty() const { return Count() == 0; }
    bool IsFull() const { return Count() >= MaxCount; }
    // True also for a team without members.
    bool IsAllReady() const;

    // Null when nobody leads.
    Varnis::Ref<GameMember> GetLeader() const;
    // If the team has no leader, the member who joined first becomes its leader, and is ready.
    void ReElectLeader();

    // Drops everything. The team is of no use afterwards.
    void Dismiss();

    // The team as messages carry it. Returns the same object each time, filled anew, which shares the members
    // with the team.
    Varnis::Ref<GameTeamData> CopyAsData();

private:
    using Members = std::map<std::int32_t, Varnis::Ref<GameMember>>;

    std::int32_t Count() const;
    Members::const_iterator Find(const Varnis::Text& uuid) const;
    Varnis::Ref<GameMember> Leader() const;

    mutable std::mutex lock_;
    Members members_;  // in the order in which they joined
    std::int32_t joined_ = 0;
    Varnis::Ref<GameTeamData> data_;
};

}  // namespace Kavra::Data::Info
