#pragma once

#include "app/ui/IPage.h"

namespace Quen {

// A card about the player's club.
class ClubDetailPage : public IPage {
protected:
    Varnis::Task<> Refresh() override;
};

}  // namespace Quen
