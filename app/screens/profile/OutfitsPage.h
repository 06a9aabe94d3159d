#pragma once

#include "app/screens/profile/ProfilePage.h"
#include "app/ui/content/Rows.h"
#include "base/events/Event.h"

namespace Quen {

// The clothes that a player shows to others, on fifteen hangers.
class OutfitsPage final : public ProfilePage {
public:
    // The player has tapped a free hanger.
    Varnis::Event<> PickWanted;

    void ShowRole() override;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    void ShowHanger(std::int32_t id, Kui::Component& hanger);
    Varnis::Task<> TakeDown(std::int32_t id);

    Rows<std::int32_t> hangers_;  // items; 0 for a free hanger
};

// Clothes that the player owns and does not show yet.
class OutfitPicker final : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    Varnis::Task<> ShowChosen();

    Rows<std::int32_t> clothes_;
};

}  // namespace Quen
