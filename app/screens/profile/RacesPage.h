#pragma once

#include "app/screens/profile/ProfilePage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// The last races of a player. Players can hide them from others.
class RacesPage final : public ProfilePage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    Rows<Varnis::Ref<Kavra::Data::Proto::SeasonRaceItem>> races_;
};

}  // namespace Quen
