#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "client/modules/ClubModule.h"

// What stands behind the contest of the clubs.
namespace Quen {

// Which club has most points this week, and where the own one is.
class ClubRankingPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Club = Varnis::Ref<Kavra::Data::Info::ClubSnap>;

    // 0 for no place.
    static void ShowClub(const Club& club, int place, Kui::Component& row);
    void ShowOwn() const;

    Rows<Club> clubs_;
};

// What each place brings.
class ClubRewardsPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Reward = Varnis::Ref<Kavra::Data::Rows::QuenRankingReward>;

    void ShowReward(const Reward& reward, Kui::Component& row) const;

    Rows<Reward> rewards_;
};

// Which member has most points this week.
class MemberPointsPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    struct Member {
        Varnis::Ref<Kavra::Data::Info::ClubMemberData> Record;
        Varnis::Ref<Kavra::Data::Info::QuenRoleSnap> Player;
    };

    void LookAgain();
    static void ShowMember(const Member& member, int place, Kui::Component& row);

    Rows<Member> members_;
};

}  // namespace Quen
