#pragma once

#include <map>

#include "app/screens/profile/ProfilePage.h"

namespace Quen {

// The skills that the player has, can unlock now, or will be able to unlock later. Of the skills for races
// only the chosen one works; all others always work.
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

    std::vector<std::pair<Skill, std::string>> cells_;  // each skill with the path of its cell
    std::map<std::int32_t, std::int32_t> states_;       // by skill; empty until the server has answered
    Skill chosen_;
};

}  // namespace Quen
