#pragma once

#include "app/screens/profile/ProfilePage.h"
#include "app/ui/content/Rows.h"
#include "base/events/Event.h"

namespace Quen {

// The main page of a profile: figure, name, and what the player has achieved. Players can edit their own;
// others can be liked and asked to be friends.
class HomePage final : public ProfilePage {
public:
    enum class Edit { Name, Sign, Tags, Head, Card, Title };
    Varnis::Event<Edit> EditWanted;

    void ShowRole() override;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    void BindMenu();
    void ShowTags();
    void ShowTitle() const;
    void ShowRanks() const;
    void ShowStrengths() const;
    void ShowJourney() const;
    void ShowFriendship() const;
    Varnis::Task<> ShowClub();
    Varnis::Task<> Like();
    Varnis::Task<> AddFriend();

    using Tag = Varnis::Ref<Kavra::Data::Rows::RoleTag>;
    Rows<Tag> tags_;
    Profile asked_;  // whom the player has just asked to be a friend
    Varnis::Text club_;
};

}  // namespace Quen
