#pragma once

#include <map>

#include "app/screens/profile/ProfilePage.h"

namespace Quen {

// What the player has learned, could learn now, and will learn later. One of the skills for races goes along
// into the next one; all others always work.
class SkillsPage final : public ProfilePage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Skill = Varnis::Ref<Kavra::Data::Rows::Skill>;

    Varnis::Task<> LookAgain();
    void ShowAll();
    void ShowCell(const Skill& skill, Kui::Component& cell);
    void ShowDetails() const;
    Varnis::Task<> Learn();
    Varnis::Task<> TakeAlong();

    std::vector<std::pair<Skill, std::string>> cells_;  // with their places
    std::map<std::int32_t, std::int32_t> states_;       // empty until the server has told
    Skill chosen_;
};

}  // namespace Quen
