#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "client/modules/ClubModule.h"

// Pages that the contest of the clubs opens.
namespace Quen {

// The clubs by their points of this week, and the place of the player's own.
class ClubRankingPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Club = Varnis::Ref<Kavra::Data::Info::ClubSnap>;

    // `place` counts from 1; 0 is none.
    static void ShowClub(const Club& club, int place, Kui::Component& row);
    void ShowOwn() const;

    Rows<Club> clubs_;
};

// The rewards for each place.
class ClubRewardsPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Reward = Varnis::Ref<Kavra::Data::Rows::QuenRankingReward>;

    void ShowReward(const Reward& reward, Kui::Component& row) const;

    Rows<Reward> rewards_;
};

// The members of the player's club by their points of this week.
class MemberPointsPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    struct Member {
        Varnis::Ref<Kavra::Data::Info::ClubMemberData> Record;
        Varnis::Ref<Kavra::Data::Info::QuenRoleSnap> Player;
    };

    static void ShowMember(const Member& member, int place, Kui::Component& row);

    Rows<Member> members_;
};

}  // namespace Quen
